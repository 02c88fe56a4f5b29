import { getStore } from '@/host'

declare module '@/utils/api' {
  interface Services {
    /** Finds the private room of the user and a farm, or makes it. */
    'POST /im/api/chat/room/private': (sent: { room_type: 2; to_type: 'farm'; to: string }) => {
      root?: ChatRoomRecord
      chat_item: ChatRoomItem
    }
    /** Those before `last_message_id`, the oldest first; "0" asks for the newest. */
    'GET /im/api/chat/messages/:room_id': (
      sent: ChatRoomRecord & { last_message_id: MessageId; limit: number },
    ) => ChatMessage[]
  }
}

export interface ChatRoomRecord {
  room_id: string | number
}

/** A private room as the user sees it: the other side. */
export interface ChatRoomItem {
  farm_id: number
  sender_user?: Partial<{ user_name: string; header: string }>
}

export const ChatMessageType = { text: 1, image: 2, system: 4, card: 5, enter: 6, leave: 7 } as const

export type MessageId = string | number

/** What the chat server keeps of a message. The times of some are in seconds, of others in milliseconds. */
export interface ChatMessage {
  id: MessageId
  type: number
  /** The words, the address of a picture, or the caption of a card. */
  text: string
  card_type?: number
  path?: string
  /** What names the thing that a card shows. */
  params?: CardParams
  /** Of the message that this one quotes, which may be gone. */
  reply_id?: MessageId
  reply_message?: { type: number; text: string }
  /** The sender as the chat server knows them, and as the app does. */
  sender_id: MessageId
  sender_name: string
  sender_user?: Partial<{ user_id: number | string; user_name: string; header: string; user_type: string }>
  send_time: number
  /** Who has read it: a list as it comes, a set once somebody reads it here. */
  read_by?: Set<MessageId> | MessageId[]
}

export interface CardParams {
  goods_id?: number
  goods_sku_id?: number
  group_id?: number
  order_id?: number
}

/** What the app sends. */
export type ChatContent = Pick<ChatMessage, 'type' | 'text' | 'card_type' | 'path' | 'params' | 'reply_id'>

export const isRead = ({ read_by }: ChatMessage) =>
  !!read_by && (Array.isArray(read_by) ? read_by.length : read_by.size) > 0

/** A message in one line, for quotes and lists. */
export const summaryOf = ({ type, text }: Pick<ChatMessage, 'type' | 'text'>) =>
  type === ChatMessageType.image ? '[图片]' : text

/** Tells the user's own messages. One and the same id may come as a number or as text. */
export function ownMessages() {
  const id = (getStore('user_Info') || undefined)?.account_id || getStore('user_id')
  return ({ sender_user }: ChatMessage) => String(sender_user?.user_id) === String(id)
}
