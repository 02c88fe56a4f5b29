import { sendTimeout, useChatInput } from '@/components/chat/input'
import { toast, withLoading } from '@/host'
import { useConversation } from './conversation'
import { ChatMessageType, ownMessages, type ChatContent, type ChatMessage } from '@/components/chat/messages'
import { HandledError } from '@/utils/failures'
import { usePhotos } from './photos'

/** The conversation with a farm, and what the user sends into it, of which nothing gets lost without a word. */
export function useSending(farm_id: string) {
  const isOwn = ownMessages()
  const input = useChatInput<ChatMessage>({ room: `farm/${farm_id}`, giveUp: () => chat.giveUp() })
  const chat = useConversation(farm_id, { arrived, ended, leave: input.leave })
  /** Photos and cards that the connection has taken. */
  const underway = new Set<ChatContent>()
  /** Cards that went out on a connection that broke: they may have arrived. */
  const inDoubt = new Set<string>()
  const cardKey = ({ card_type, params }: Pick<ChatContent, 'card_type' | 'params'>) =>
    JSON.stringify([card_type, params])
  const photos = usePhotos(farm_id, (text, isWanted) => deliver({ type: ChatMessageType.image, text }, isWanted))

  function arrived(message: ChatMessage, isLive?: boolean) {
    if (!isOwn(message)) return
    if (message.type === ChatMessageType.text) return input.arrived(message.text, isLive)
    const alike = [...underway].filter(({ type }) => type === message.type)
    const same = alike.find(({ text }) => text === message.text) ?? (isLive && alike[0]) // servers may move a picture
    if (same) underway.delete(same)
    if (message.type === ChatMessageType.image) photos.arrived(same ? same.text : message.text)
    inDoubt.delete(cardKey(message))
  }

  const tellLost = () => toast('发送失败，聊天连接已断开')
  async function ended(hasSlept?: boolean) {
    const texts = input.underway()
    const others = [...underway]
    if (hasSlept && (texts.length || others.length)) await chat.connect().catch(() => {}) // most of it has arrived
    const lost = others.filter((one) => underway.delete(one))
    for (const one of lost) {
      if (one.type === ChatMessageType.card) inDoubt.add(cardKey(one))
      else photos.lose(one.text)
    }
    if (input.ended(texts) || lost.length) tellLost()
  }

  /** Sends what is typed. Without a connection it stays in the input, and the tap opens another one. */
  async function say() {
    if (!input.text) return
    if (!chat.isOpen && !(await withLoading(chat.ready()))) {
      tellLost()
      return chat.connect()
    }
    if (input.isInDoubt) {
      await withLoading(chat.readNewest())
      input.settle()
    }
    if (!input.text) return // it has arrived after all, or a second tap has waited with the first
    const line = input.take()
    const content = { type: ChatMessageType.text, text: line.text, reply_id: line.quote?.id }
    const isSent = await chat.send(content).catch(tellLost)
    if (!isSent) input.putBack(line)
  }

  /** Sends what was chosen on another screen, which may have cost the connection: it waits for the next one. */
  async function deliver(content: ChatContent, isWanted = () => true) {
    let isSent = false
    try {
      await chat.connect()
      if (!isWanted()) return false
      underway.add(content)
      isSent = chat.isOpen && (await chat.send(content))
    } catch (error) {
      if (error instanceof HandledError) return false
    }
    if (isSent) setTimeout(() => underway.has(content) && chat.giveUp(), sendTimeout)
    else {
      underway.delete(content)
      if (isWanted()) tellLost()
    }
    return isSent
  }

  function sendCard(card: Pick<ChatMessage, 'card_type' | 'text' | 'path' | 'params'>) {
    const key = cardKey(card)
    const isAgain = inDoubt.has(key)
    return deliver({ type: ChatMessageType.card, ...card }, () => !isAgain || inDoubt.has(key))
  }

  return { chat, input, photos: photos.list, addPhoto: photos.add, isOwn, say, sendCard }
}
