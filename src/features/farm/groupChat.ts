/*
 * Runs the live chat of one farm: `join` fetches the room, opens a connection for signed-in
 * viewers and then reads the history, while guests only read. Frames from the connection go
 * through `hear`, which sends comings and goings to a short-lived presence display and written
 * lines to the history. The viewer's own lines are also reported to the input, which thereby
 * learns that what it sent has arrived. When a connection ends, lines still underway return to the
 * input, and the next `say` checks whether they arrived before sending again.
 */
import { onUnmounted, reactive, ref, shallowRef, watch } from 'vue'
import { useHistory } from '@/components/chat/history'
import { useChatInput } from '@/components/chat/input'
import {
  ChatMessageType,
  ownMessages,
  type ChatMessage,
  type ChatRoomRecord,
  type MessageId,
} from '@/components/chat/messages'
import type { FarmMember } from '@/features/membership/members'
import { toast, withLoading, withQuery } from '@/host'
import { ask } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import { openConnection, useConnecting } from '@/utils/liveConnection'
import { askList } from '@/utils/pager'
import { currentToken, isSignedIn } from '@/utils/session'
import { settings } from '@/utils/settings'

declare module '@/utils/api' {
  interface Services {
    /** Everybody at a farm's page talks in its one room. */
    'POST /im/api/chat/room/farm': (sent: { farm_id: string }) => ChatRoomRecord
  }
}

/** A line of the room; the app adds one of its own, without an id. */
export type RoomLine = Partial<ChatMessage> & { isNotice?: boolean }

/**
 * What the connection delivers. The login frame also tells under which id the room knows the
 * viewer.
 */
type Frame =
  | { type: 'message'; data: ChatMessage }
  | { type: 'login'; data: { user: ChatMessage['sender_user'] & { chat_id?: MessageId } } }
  | { type: 'systemNotify'; data: { text: string; user_name: string; user_id: number } }

const announcement: RoomLine = {
  sender_user: { user_name: '系统公告', user_type: 'webSystem', user_id: -1 },
  text: '官方倡导绿色互动，请勿发布违法、低俗、暴力、广告等内容，警惕网络诈骗，禁止违规交易，凡是诱导私下交易，请谨慎判断，以免上当受骗。被侵害请及时举报，违规者将被封禁账号。',
}

/**
 * Such messages go to the presence display when they come in live, not among the lines.
 */
export const isPresence = ({ type }: RoomLine) => type === ChatMessageType.enter || type === ChatMessageType.leave
export const isSystem = ({ sender_user, isNotice }: RoomLine) => isNotice || sender_user?.user_type === 'webSystem'
export const isFarm = ({ sender_user }: RoomLine) => sender_user?.user_type === 'farm_account'

/** Who came or went last, for a moment. */
function usePresence() {
  const entries = ref<RoomLine[]>([])
  const isShown = ref(false)
  let timer = 0
  onUnmounted(() => clearTimeout(timer))
  // Keeps the last five entries. Each new one restarts the three seconds: entries at 0 and 2
  // seconds hide together at 5.
  function tell(entry: RoomLine) {
    entries.value = [...entries.value, entry].slice(-5)
    isShown.value = true
    clearTimeout(timer)
    timer = window.setTimeout(() => (isShown.value = false), 3000)
  }
  return { entries, isShown, tell }
}

/** The levels of all who have written, or come in. */
function useSenderLevels(farm: number, lines: () => RoomLine[]) {
  const members = shallowRef<FarmMember[]>([])
  // Joined to a string so that the watcher compares by value: writers 7, 9 and 7 give "7,9", and
  // another line by 9 asks for nothing new. A fresh array would look changed each time.
  const writers = () =>
    [...new Set(lines().flatMap(({ sender_user }) => (sender_user?.user_id ? Number(sender_user.user_id) : [])))].join()
  watch(writers, async (ids) => {
    if (!ids) return
    const body = { farm, farm_id: farm, user_ids: ids.split(',').map(Number) }
    const path = '/api/ma/farmMember/user/query/memberInfoList/:farm'
    const found = await ask(path, body).catch(() => undefined)
    // An answer for an earlier set of writers is dropped, since a newer question is on its way. A
    // failed one leaves nobody with a level.
    if (ids === writers()) members.value = found ?? []
  })
  /** Nothing for people without an active membership. */
  return function levelOf({ sender_user }: RoomLine) {
    // Compared as strings, because an id may come as a number or as text.
    const member = members.value.find(({ user_id }) => String(user_id) === String(sender_user?.user_id))
    return member?.status ? (member.level_info ?? member.level_snapshot) : undefined
  }
}

/** The one room of a farm, in which its visitors and the farm talk. */
export function useGroupChat(farm_id: number, { came }: { /** Somebody else has written. */ came: () => void }) {
  const history = useHistory<RoomLine>({
    async load(last_message_id) {
      // Needs the room, so `join` fetches that before it reads.
      return askList('GET /im/api/chat/messages/:room_id', { room_id: room!.room_id, last_message_id, limit: 20 })
    },
    arrived,
    ending: [announcement],
  })
  const { lines } = history
  const presence = usePresence()
  const levelOf = useSenderLevels(farm_id, () => [...lines.value, ...presence.entries.value])
  /** As whom the room knows the viewer: a farm's owner speaks there as the farm. */
  let chat_id: MessageId | undefined
  const isViewer = ownMessages()
  // Until a login frame has brought the `chat_id`, the viewer is told by `ownMessages` instead.
  const isOwn = (line: ChatMessage) => (chat_id ? isSameId(line.sender_id, chat_id) : isViewer(line))
  function arrived(message: ChatMessage, isLive?: boolean) {
    if (isOwn(message)) input.arrived(message.text, isLive)
    else if (!['LogInNotify', 'LogOutNotify'].includes(String(message.sender_id))) came()
  }
  // Looks the connection up when called, as each new join may have replaced it.
  const input = useChatInput({ room: `group/${farm_id}`, giveUp: () => connection?.giveUp() })
  let room: ChatRoomRecord | null | undefined
  let connection: ReturnType<typeof openConnection<Frame>> | undefined
  // One that is still opening counts too, which keeps `join` from opening a second beside it.
  const isConnected = () => Boolean(connection) && connection!.state.value !== 'ended'

  let hasLeft = false
  onUnmounted(() => {
    hasLeft = true
    input.leave(() => connection?.close())
  })

  function hear({ type, data }: Frame) {
    if (!data) return
    if (type === 'login') {
      if (!chat_id) presence.tell({ sender_user: data.user, type: ChatMessageType.enter }) // not after each break
      chat_id = data.user.chat_id
    } else if (type === 'systemNotify') {
      const { text, user_name, user_id } = data
      // Has no id and is put straight among the lines; `isNotice` makes `isSystem` hold for it.
      lines.value.push({ text, sender_user: { user_name, user_id }, isNotice: true })
    } else if (type === 'message' && isPresence(data)) presence.tell(data)
    else if (type === 'message') {
      history.add(data)
      arrived(data, true)
    }
  }

  const tellLost = () => toast('发送失败，聊天连接已断开')
  // Notes what is underway before anything else. After a sleep it joins again first, so that
  // catching up can show those lines as arrived, and only then tells the user if something is
  // still lost.
  async function ended(hasSlept?: boolean) {
    const sent = input.underway()
    joining.ended()
    if (hasSlept && sent.length) await joining.connect().catch(() => {}) // most of it has arrived
    if (input.ended(sent)) tellLost()
  }

  async function join() {
    if (!room?.room_id) room = await ask('POST /im/api/chat/room/farm', { farm_id: String(farm_id) }, { tell: 'never' })
    // The page may have been left while the room was asked for; a connection opened now would
    // outlive it. Without a room, the next join asks again.
    if (!room?.room_id || hasLeft) return
    const token = currentToken()
    if (token && !isConnected()) {
      const address = withQuery(settings.IM_WS_URL, { token, room_id: room.room_id })
      connection = openConnection<Frame>(address, { heard: hear, ended })
    }
    await (connection ? history.catchUp(connection.ready) : history.readNewest())
  }
  const joining = useConnecting(join)

  /** Sends what is typed; true once the connection has it. Without one the text stays, and the tap opens another. */
  async function say() {
    if (!input.text.trim()) return false
    if (connection?.state.value === 'opening') await withLoading(connection.ready)
    // Looked at anew, because the opening just waited for may have failed.
    if (connection?.state.value !== 'open') {
      tellLost()
      if (isSignedIn()) void joining.connect()
      return false
    }
    // An earlier line was sent but never seen to arrive. Reading the newest lines first keeps it
    // from standing in the room twice.
    if (input.isInDoubt) {
      await withLoading(history.readNewest())
      input.settle()
    }
    if (!input.text) return true // it has arrived after all, or a second tap has waited with the first
    // Taking the text empties the input, with no waiting before the send, so a second tap finds
    // nothing to send.
    const typed = input.take()
    const isSent = connection.send({ type: 'message', content: { text: typed.text, type: ChatMessageType.text } })
    if (!isSent) {
      input.putBack(typed)
      tellLost()
    }
    return isSent
  }

  return reactive({ lines, presence, levelOf, input, loadOlder: history.loadOlder, say })
}
