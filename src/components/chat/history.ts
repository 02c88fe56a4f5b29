import { ref, type Ref } from 'vue'
import { unlessRefused } from '@/utils/failures'
import { isSameId } from '@/utils/ids'
import type { ChatMessage, MessageId } from './messages'

interface Room<Line> {
  /** A page of what was said before a message, the oldest first; "0" asks for the newest. Nothing when that was refused. */
  load(last_message_id: MessageId): Promise<ChatMessage[] | undefined>
  /** The server has this message, which was missing here. */
  arrived(message: ChatMessage): void
  /** What the app itself says below the page with which the room begins. */
  ending?: Line[]
}

const without = <Line extends Partial<ChatMessage>>(lines: Line[], known: Partial<ChatMessage>[]) =>
  lines.filter(({ id }) => !known.some((one) => isSameId(one.id, id)))

/** The lines of a room: what its server keeps of them, page by page, and below that what comes by the connection. */
export function useHistory<Line extends Partial<ChatMessage>>({
  load,
  arrived,
  ending = [],
}: Room<Line | ChatMessage>) {
  const lines = ref([]) as Ref<(Line | ChatMessage)[]>

  /** How often the newest page has come. What the connection brings may be faster. */
  let readings = 0
  /** Older lines stay, unless so much was said meanwhile that others are missing between. */
  async function readNewest(): Promise<void> {
    const last = lines.value.at(-1)
    const known = readings
    const page = unlessRefused(await load('0'))
    if (readings !== known) return readNewest() // another answer has changed the lines meanwhile
    const end = last ? lines.value.indexOf(last) + 1 : 0
    const before = lines.value.slice(0, end)
    const since = lines.value.slice(end)
    const missed = without(page, lines.value)
    lines.value =
      without(page, before).length < page.length
        ? [...before.map((line) => page.find(({ id }) => isSameId(id, line.id)) ?? line), ...missed, ...since]
        : [...page, ...ending, ...without(since, page)]
    readings++
    for (const message of missed) arrived(message)
  }

  let isLoading = false
  /** Somebody wants to read on, but the older lines have not arrived. */
  let isOlderDue = false
  async function loadOlder() {
    const oldest = lines.value.find(({ id }) => id)?.id
    if (!oldest || !readings || isLoading) return
    isLoading = isOlderDue = true
    const page = await load(oldest).finally(() => (isLoading = false))
    isOlderDue = false
    if (page && lines.value.find(({ id }) => id)?.id === oldest)
      lines.value = [...without(page, lines.value), ...lines.value]
  }

  let caughtUp: Promise<unknown> | undefined
  /** Reads what a connection could not tell, as it wasn't `ready` yet, once for each. */
  async function catchUp(ready: Promise<unknown>) {
    if (caughtUp !== ready) {
      if (!readings) await readNewest() // people needn't wait for the connection
      await ready
      await readNewest()
      caughtUp = ready
    }
    if (isOlderDue) await loadOlder()
  }

  return {
    lines,
    /** Adds what the connection has brought. */
    add: (line: Line | ChatMessage) => void lines.value.push(...without([line], lines.value)),
    readNewest,
    catchUp,
    loadOlder,
  }
}
