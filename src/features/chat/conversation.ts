import { computed, onUnmounted, reactive, ref, shallowRef } from 'vue'
import { ask, HandledError } from '@/utils/api'
import { lastOnly } from '@/utils/latest'
import { listIn } from '@/utils/pager'
import { isSignedIn, promptLogin } from '@/utils/session'
import { settings } from '@/utils/settings'
import { useChatSocket, type ChatLogin } from './chatSocket'
import type { ChatMessage, ChatRoomItem, ChatRoomRecord, MessageId } from '@/components/chat/messages'

interface Listener {
  /** The server has this message: it has just come, or it was missing here until now. */
  arrived(message: ChatMessage): void
  /** The connection has ended by itself. */
  ended(): void
  /** The page closes: to be told when nobody needs the connection any more. */
  leave(close: () => void): void
}

/** The user's private room with a farm: its messages, and the connection that brings new ones. */
export function useConversation(farm_id: string, { arrived, ended, leave }: Listener) {
  const room = shallowRef<ChatRoomRecord>()
  /** The farm, as the list of conversations shows it. */
  const farm = shallowRef<ChatRoomItem>()
  const messages = ref<ChatMessage[]>([])
  const login = ref<ChatLogin>()
  const socket = shallowRef<ReturnType<typeof useChatSocket>>()
  const state = ref<'loading' | 'shown' | 'failed'>('loading')

  let hasLeft = false
  onUnmounted(() => {
    hasLeft = true
    leave(() => socket.value?.closeWebSocket())
  })

  async function findRoom() {
    if (!isSignedIn()) {
      promptLogin()
      throw new HandledError('sign-in required')
    }
    const found = await ask('POST /im/api/chat/room/private', { room_type: 2, to_type: 'farm', to: farm_id })
    if (!found?.root?.room_id) throw new HandledError('no room')
    farm.value = found.chat_item
    room.value = found.root
  }

  const begin = lastOnly()
  async function load(last_message_id: MessageId, show: (page: ChatMessage[]) => void) {
    const isLast = begin()
    state.value = 'loading'
    let page: ChatMessage[] | undefined
    try {
      const { room_id } = room.value!
      page = listIn(await ask('GET /im/api/chat/messages/:room_id', { room_id, last_message_id, limit: 10 }))
    } finally {
      if (isLast()) state.value = Array.isArray(page) ? 'shown' : 'failed'
    }
    if (isLast() && Array.isArray(page)) show(page)
  }
  const without = (lines: ChatMessage[], known: ChatMessage[]) =>
    lines.filter(({ id }) => !known.some((one) => one.id === id))

  let hasNewest = false
  /** The newest page takes the place of the lines shown, but not of those that came by the connection meanwhile. */
  function loadNewest() {
    const before = [...messages.value]
    return load('0', (page) => {
      const since = without(messages.value.slice(before.length), page)
      messages.value = [...page, ...since]
      hasNewest = true
      without(page, before).forEach(arrived)
    })
  }
  let reading: Promise<void> | undefined
  /** Reads what was said until the connection was opened, once for each; true when it is known. */
  async function readNewest() {
    if (hasNewest) return true
    const mine = (reading ??= loadNewest())
    await mine.finally(() => reading === mine && (reading = undefined))
    return hasNewest
  }

  async function loadOlder() {
    const oldest = messages.value.find(({ id }) => id)
    if (!oldest || state.value === 'loading') return
    await load(oldest.id, (page) => (messages.value = [...without(page, messages.value), ...messages.value]))
  }

  let finding: Promise<void> | undefined
  /** Opens what is not open, or has ended. */
  async function connect() {
    if (!room.value) {
      state.value = 'loading'
      finding ??= findRoom().finally(() => (finding = undefined))
      await finding.catch((error) => {
        state.value = 'failed'
        throw error
      })
    }
    if (hasLeft) return
    if (!socket.value || socket.value.hasEnded.value) {
      reading = undefined
      const about = { url: settings.IM_WS_URL, roomInfo: room.value!, messageList: messages, loginInfo: login }
      socket.value = useChatSocket({ ...about, heard: arrived, ended })
      hasNewest = false
      readNewest()
    } else if (state.value === 'failed') readNewest()
  }

  return reactive({
    room,
    farm,
    messages,
    login,
    /** Of the room, or of the page of messages that was asked for last. */
    state,
    isOpen: computed(() => !!socket.value?.socketStatus.value),
    connect,
    loadOlder,
    readNewest,
    /** Opens the connection if it must; whether it is there then, and what was said until now is known. */
    async ready() {
      await connect()
      return !!(await socket.value?.ready) && (await readNewest())
    },
    giveUp: () => socket.value?.giveUp(),
    send: ((...frame) => socket.value!.sendMessage(...frame)) as ReturnType<typeof useChatSocket>['sendMessage'],
  })
}
export type Conversation = ReturnType<typeof useConversation>
