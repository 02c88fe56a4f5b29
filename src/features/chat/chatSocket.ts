import { computed, type Ref } from 'vue'
import { toast, withQuery } from '@/host'
import { checkContentAllowed } from '@/utils/forms'
import { isSameId } from '@/utils/ids'
import { openConnection } from '@/utils/liveConnection'
import { currentToken } from '@/utils/session'
import type { ChatContent, ChatMessage, ChatRoomRecord, MessageId } from '@/components/chat/messages'

/** Who the chat server takes the user for. */
export interface ChatLogin {
  user: { chat_id: MessageId; user_name?: string }
}

interface ReadUpTo {
  link_type: 1
  read_id: MessageId
}
export type ChatClientFrame = { type: 'message'; content: ChatContent } | { type: 'updateStatus'; content: ReadUpTo }

export type ChatServerFrame =
  | { code: number; type: 'message' | 'systemNotify'; data?: ChatMessage }
  | { code: number; type: 'login'; data: ChatLogin }
  | {
      code: number
      type: 'updateStatus'
      data: { update_status_response: { read_id: MessageId; sender_id: MessageId } }
    }

interface Room {
  url: string
  roomInfo: ChatRoomRecord
  /** The page's list: what comes is added at its end. */
  messageList: Ref<ChatMessage[]>
  loginInfo: Ref<ChatLogin | undefined>
  /** Hears every message, also one that is in the list already. */
  heard?(message: ChatMessage): void
  /** The connection has ended by itself; `hasSlept`: because the phone has. */
  ended?(hasSlept?: boolean): void
}

/** Opens the live connection of a room. It lasts until it breaks or is closed; then the page opens another one. */
export function useChatSocket({ url, roomInfo, messageList, loginInfo, heard, ended }: Room) {
  const token = currentToken()
  if (!token) throw new Error('nobody is signed in')

  function markRead({ read_id, sender_id }: { read_id: MessageId; sender_id: MessageId }) {
    const last = messageList.value.findIndex(({ id }) => isSameId(id, read_id))
    for (const message of messageList.value.slice(0, last + 1)) {
      if (!(message.read_by instanceof Set)) message.read_by = new Set(message.read_by)
      message.read_by.add(sender_id)
    }
  }

  function hear(frame: ChatServerFrame) {
    if (frame.code !== 200 || !frame.data) return
    if (frame.type === 'login') loginInfo.value = frame.data
    else if (frame.type === 'updateStatus') markRead(frame.data.update_status_response)
    else if (frame.type === 'systemNotify') messageList.value.push(frame.data)
    else if (frame.type === 'message') {
      const message = frame.data
      if (!messageList.value.some(({ id }) => isSameId(id, message.id))) messageList.value.push(message)
      heard?.(message)
    }
  }

  const connection = openConnection<ChatServerFrame>(withQuery(url, { token, room_id: roomInfo.room_id }), {
    heard: hear,
    failed: () => console.error('websocket连接错误'),
    ended,
  })

  /** False when the text may not be sent; fails when the connection doesn't take it. */
  async function sendMessage<Type extends ChatClientFrame['type'] = 'message'>(
    content: Extract<ChatClientFrame, { type: Type }>['content'],
    type = 'message' as Type,
  ) {
    if (type === 'message' && !(await checkContentAllowed((content as ChatContent).text))) return false
    if (connection.state.value !== 'open') throw new Error('消息发送失败!请检查socket连接')
    if (connection.send({ type, content })) return true
    toast('发送失败，聊天连接已断开')
    throw new Error('sendSocketMessage:fail')
  }

  return {
    sendMessage,
    closeWebSocket: connection.close,
    giveUp: connection.giveUp,
    loginInfo,
    socketStatus: computed(() => connection.state.value === 'open'),
    hasEnded: computed(() => connection.state.value === 'ended'),
    /** Whether it could be opened, once that is known. */
    ready: connection.ready,
  }
}
