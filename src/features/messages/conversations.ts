import { toMilliseconds } from '@/components/chat/times'
import type { ChatMessage } from '@/components/chat/messages'
import { formatTime } from '@/utils/format'

declare module '@/utils/api' {
  interface Services {
    /** A page of the conversations, or all up to it. */
    'GET /im/room/chats/items': (sent: { pages: number; limit: number }) => ChatListItem[]
    'POST /im/room/chats/top': (sent: { top: boolean; id: string | number }) => void
    /** Takes a conversation out of the list until its next message. */
    'POST /im/room/chats/show': (sent: { id: string | number }) => void
  }
}

/** A conversation with a farm. */
export interface ChatListItem {
  id: number | string
  farm_id: number
  /** Pinned. */
  top: boolean
  unread_count: number
  last_message: ChatMessage | null
  /** The farm. */
  sender_user?: Partial<{ user_name: string; header: string }>
}

const midnight = (daysAgo: number) => {
  const date = new Date()
  date.setDate(date.getDate() - daysAgo)
  return date.setHours(0, 0, 0, 0)
}

/** When the last message of a conversation was sent, as short as it can be told. */
export function formatChatListTime(send_time?: number) {
  if (!send_time) return ''
  const time = toMilliseconds(send_time)
  if (time >= midnight(0)) return formatTime(time / 1000, 'h:m')
  if (time >= midnight(1)) return '昨天'
  if (time >= midnight(2)) return '前天'
  const isThisYear = new Date(time).getFullYear() === new Date().getFullYear()
  return formatTime(time / 1000, isThisYear ? 'M-D h:m' : 'Y-M-D h:m')
}
