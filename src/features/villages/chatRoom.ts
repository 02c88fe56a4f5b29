import { onUnmounted, reactive, ref } from 'vue'
import { useChatInput } from '@/components/chat/input'
import { getStore, RequestError, tellAll, toast, withLoading } from '@/host'
import { apiRequest } from '@/utils/api'
import { HandledError } from '@/utils/failures'
import { openConnection, useConnecting } from '@/utils/liveConnection'
import type { PageRequest } from '@/utils/pager'
import { isSignedIn } from '@/utils/session'
import { settings } from '@/utils/settings'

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
  interface Services {
    /** The newest first. */
    '/api/ma/village/chatList': (sent: PageRequest & { village_id: string }) => VillageChatLine[]
  }
}

declare module '@/host/events' {
  interface Events {
    /** The viewer isn't counted in this village's room any more. */
    villageRoomLeft: string
  }
}

export const speakerOf = ({ client_name, from_client_name }: VillageChatLine) => client_name ?? from_client_name ?? ''

const pageSize = 20
const mostAttempts = 5

/** A village's room: what is said in it, and the connection, which comes back by itself some times. */
export function useChatRoom(village_id: string) {
  const { header = '', user_name = '' } = getStore('user_Info') || {}
  const speaker: Speaker = { village_id, user_id: getStore('user_id') || 0, header, client_name: user_name }
  const lines = ref<VillageChatLine[]>([])
  const input = useChatInput({ room: `village/${village_id}`, giveUp: () => connection?.giveUp() })

  const isSame = (one: VillageChatLine, other?: VillageChatLine) =>
    speakerOf(one) === (other && speakerOf(other)) && one.content === other?.content
  const isSaid = ({ type }: VillageChatLine) => type === 'say'
  /** Who speaks for a village is named as the village: only the words tell that they were the user's. */
  function arrived(line: VillageChatLine, isLive = false) {
    const isOwn = speakerOf(line) === user_name
    if (isSaid(line) && (isOwn || line.is_village)) input.arrived(line.content ?? '', isLive && isOwn)
  }

  let hasOlder = true
  /** One page of the history, the oldest first; nothing when it did not arrive. */
  async function loadPage(current_page: number) {
    try {
      const page = { current_page, page_size: pageSize, village_id }
      const { code, data, message } = await apiRequest('/api/ma/village/chatList', page, { tell: 'never' })
      if (code !== 200) return void toast(message || 'Failed to get history messages', { duration: 2000 })
      const found = data ?? []
      hasOlder = found.length === pageSize
      return found.reverse().map((line) => ({ ...line, type: 'say' as const }))
    } catch (error) {
      if (!(error instanceof RequestError)) throw error
      toast('Network error, please try again later', { duration: 2000 })
    }
  }

  let isLoading = false
  /** What was said before the connection was there is known. */
  let isRead = false
  /** New lines push the pages of the history on: what is shown already is left out. */
  async function loadOlder() {
    if (isLoading || !hasOlder || !lines.value.length) return
    isLoading = true
    try {
      const known = lines.value.filter(isSaid).length
      const page = await loadPage(Math.floor(known / pageSize))
      if (page) lines.value = [...page.slice(0, page.length - (known % pageSize)), ...lines.value]
    } finally {
      isLoading = false
    }
  }

  /** How many of the newest lines begin this page: words alone tell, and people repeat them. */
  function countKnown(page: VillageChatLine[]) {
    const known = lines.value.filter(isSaid)
    let count = Math.min(known.length, page.length)
    while (!page.slice(0, count).every((line, i) => isSame(line, known[known.length - count + i]))) count--
    return count
  }
  /** What was said since the connection ended is added, or takes the place of all when it was too much. */
  async function loadNewest() {
    isLoading = true
    try {
      const page = await loadPage(0)
      if (!page) return false
      const known = countKnown(page)
      const missed = page.slice(known)
      for (const line of missed) arrived(line)
      if (known || !page.length) lines.value.push(...missed)
      else lines.value = page
      return (isRead = true)
    } finally {
      isLoading = false
    }
  }

  let connection: ReturnType<typeof openConnection> | undefined
  let isIn = false
  let entering: Promise<void> | undefined
  let reconnectAttempts = 0
  let hasLeft = false
  const timers: ReturnType<typeof setTimeout>[] = []

  function connect() {
    if (connection && connection.state.value !== 'ended') return
    const mine = openConnection<VillageChatLine>(settings.VILLAGE_CHAT_WS_URL, {
      opened: () => void (entering = enter()),
      heard(line) {
        if (line?.type !== 'login' && line?.type !== 'say') return
        // Whoever has looked at another app comes in anew.
        const told = speakerOf(line) === user_name ? lines.value : lines.value.slice(-1)
        if (line.type === 'login' && told.some((one) => isSame(one, line))) return
        lines.value.push(line)
        arrived(line, true)
      },
      failed() {
        isIn = false
        toast('Connection failed', { icon: 'error' })
        tryAgain()
      },
      async ended(hasSlept) {
        isIn = false
        const sent = input.underway()
        if (!hasSlept) tryAgain()
        else if (sent.length && !hasLeft) {
          connect()
          await isEntered() // most of it has arrived
        }
        if (input.ended(sent)) toast('Send failed', { icon: 'error' })
      },
      closed: () => hasLeft && tellAll('villageRoomLeft', village_id),
    })
    connection = mine

    async function enter() {
      isRead = false
      try {
        await loadNewest()
      } catch (error) {
        if (error instanceof HandledError) return // a sign-in is needed
        throw error
      }
      isIn = mine.send({ type: 'login', ...speaker } satisfies VillageChatFrame)
    }
  }

  /** Waits for a connection that is being opened, and for what is read then. */
  async function isEntered() {
    await connection?.ready
    await entering
    return isIn
  }

  function tryAgain() {
    if (hasLeft) return
    if (reconnectAttempts >= mostAttempts)
      return toast('Connection failed, please refresh and retry', { icon: 'error' })
    reconnectAttempts++
    timers.push(setTimeout(connect, 3000 * reconnectAttempts))
  }

  useConnecting(async () => {
    if (!village_id || !isSignedIn()) return
    if (isIn && !isRead) await loadNewest()
    connect()
  })

  /** Sends what is typed. Without a connection it stays in the input, and the tap opens another one. */
  async function say() {
    if (!input.text.trim()) return
    if (!isIn && !(await withLoading(isEntered()))) {
      toast('Connection lost, please re-enter')
      return connect()
    }
    if (input.isInDoubt) {
      if (!(await withLoading(loadNewest()))) return
      input.settle()
    }
    const text = input.text.replace(/\n/g, '').trim()
    if (!text) return // it has arrived after all
    input.text = text
    const typed = input.take()
    if (connection!.send({ type: 'say', text, ...speaker } satisfies VillageChatFrame)) return
    input.putBack(typed)
    toast('Send failed', { icon: 'error' })
  }

  onUnmounted(() => {
    hasLeft = true
    timers.forEach(clearTimeout)
    input.leave(() => connection?.close())
  })

  return reactive({ lines, input, loadOlder, say })
}
