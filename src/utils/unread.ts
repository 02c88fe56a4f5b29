import { ask } from './api'

declare module './api' {
  interface Answers {
    '/api/messageIndex': MessageCount[]
    'GET /im/room/chats/unread/total': { total_unread_count?: number }
  }
}

/** How many messages of a type are unread. */
export interface MessageCount {
  type: number
  count: number
}
export interface UnreadSummary {
  count: number
  chatMsg: number
  /** The types of messages with their counts, once the server has told them. */
  msgType?: MessageCount[]
}

// Asked every few seconds: nobody wants to be told that it failed.
export const countMessages = () => ask('/api/messageIndex', {}, { mute: true })
export const countUnreadChats = () => ask('GET /im/room/chats/unread/total', {}, { mute: true })
