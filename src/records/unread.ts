import { ask } from '@/utils/api'
import { askList } from '@/utils/pager'
import { recordIn } from '@/utils/record'

declare module '@/utils/api' {
  interface Answers {
    '/api/messageIndex': MessageCount[]
    'GET /im/room/chats/unread/total': { total_unread_count?: number }
  }
}

/** How many messages of a group are unread, and the latest of them all. */
export interface MessageCount {
  message_id: number
  type: number
  count: number
  message?: { time_text: string; content: string } | null
}
export interface UnreadSummary {
  count: number
  chatMsg: number
  /** The types of messages with their counts, once the server has told them. */
  msgType?: MessageCount[]
}

// Asked every few seconds: nobody wants to be told that it failed.
export const countMessages = () => askList('/api/messageIndex', {}, { tell: 'never' })
export const countUnreadChats = async () =>
  recordIn(await ask('GET /im/room/chats/unread/total', {}, { tell: 'never' }))
