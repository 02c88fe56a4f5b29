import { ask, type AskOptions } from '@/utils/api'
import { askList } from '@/utils/pager'
import { recordIn } from '@/utils/record'

declare module '@/utils/api' {
  interface Services {
    '/api/messageIndex': () => ToldCount[] | { list?: ToldCount[] }
    'GET /im/room/chats/unread/total': () => { total_unread_count?: number }
  }
}

/** How many messages of a group are unread, and the latest of them all. */
export interface MessageIndexEntry {
  type: number
  count: number
  message?: { time_text: string; content: string } | null
}
/** Some servers call the count `unread`. */
type ToldCount = Omit<MessageIndexEntry, 'count'> & { message_id?: number; count?: number; unread?: number }

export interface UnreadSummary {
  count: number
  chatMsg: number
  /** The types of messages with their counts, once the server has told them. */
  msgType?: MessageIndexEntry[]
}

// Asked every few seconds: nobody wants to be told that it failed.
export async function countMessages(tell: AskOptions['tell'] = 'silent') {
  const groups = await askList('/api/messageIndex', {}, { tell })
  return groups?.map(({ unread = 0, ...group }): MessageIndexEntry => ({ count: unread, ...group }))
}
export const countUnreadChats = async () =>
  recordIn(await ask('GET /im/room/chats/unread/total', {}, { tell: 'never' }))
