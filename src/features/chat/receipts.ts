import { onUnmounted, watch, type Ref } from 'vue'
import { isSameId } from '@/utils/ids'
import type { Conversation } from './conversation'
import { isRead, type ChatMessage, type MessageId } from '@/components/chat/messages'

/** Where a line stands on the screen, from the upper edge of the list. */
interface Place {
  top: number
  bottom: number
}

/**
 * The message up to which somebody has read, if the others can't know yet: of all unread ones the one that ends nearest
 * to the lower edge of the list, though none that begins below it.
 */
export function readUpTo(messages: ChatMessage[], places: Place[], height: number, chat_id: MessageId) {
  let nearest: { id: MessageId; distance: number } | undefined
  messages.forEach((message, index) => {
    const place = places[index]
    const isNews = message.id && !isSameId(message.sender_id, chat_id) && !isRead(message)
    if (!isNews || !place || place.top >= height) return
    const distance = Math.abs(place.bottom - height)
    if (!nearest || distance < nearest.distance) nearest = { id: message.id, distance }
  })
  return nearest?.id
}

interface List {
  places(): { lines: ChatMessage[]; places: Place[]; height: number }
}

/** Tells the others what the user has read, as long as the page is on the screen. To be asked to look when it scrolls. */
export function useReceipts(chat: Conversation, list: Readonly<Ref<List | null>>, isShown: Ref<boolean>) {
  function look() {
    if (!isShown.value || !chat.isOpen || !chat.login || !list.value) return
    const { lines, places, height } = list.value.places()
    const read_id = readUpTo(lines, places, height, chat.login.user.chat_id)
    if (read_id) chat.send({ link_type: 1, read_id }, 'updateStatus').catch(() => {}) // the next look tells it
  }

  let timer = 0
  function lookSoon() {
    clearTimeout(timer)
    timer = window.setTimeout(look, 500)
  }
  watch([() => chat.messages.length, () => chat.messages.at(-1), () => chat.login, isShown], lookSoon)
  onUnmounted(() => clearTimeout(timer))
  return lookSoon
}
