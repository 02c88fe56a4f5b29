interface Speaker {
  village_id: string
  user_id: number
  header: string
  client_name: string
}
/** What the app sends: that somebody has come in, or says something. */
export type VillageChatFrame = ({ type: 'login' } | { type: 'say'; text: string }) & Speaker

/** A line of the room, as it comes from the connection or from the history. */
export interface VillageChatLine {
  type: 'login' | 'say'
  client_name?: string
  from_client_name?: string
  content?: string
  /** The village itself says it. */
  is_village?: boolean | number
}

declare module '@/utils/api' {
  interface Answers {
    /** The newest first. */
    '/api/ma/village/chatList': VillageChatLine[]
  }
}
