import { reactive, ref, shallowRef } from 'vue'
import { remember } from '@/host'
import { useDraft, type Draft } from '@/utils/drafts'

declare module '@/host/storage' {
  interface Stored {
    /** What somebody was typing in a room, of which each has its own. */
    chatText: Draft<{ text: string }>
  }
}

/** A text on its way from the input to the server, and what it answers. */
export interface Typed<Quote> {
  text: string
  quote?: Quote
}

/** How long a server may take to show what was sent, in ms: phones notice a lost connection late, if at all. */
export const sendTimeout = 15_000

interface Room {
  /** Tells the rooms apart: what is typed waits in each. */
  room: string
  /** It takes the server too long to show what was sent: ends the connection, which is none any more. */
  giveUp(): void
}

/**
 * What somebody types into a chat. A text leaves the input at once, so that a double tap sends it once, and comes back
 * unless the server shows that it has it.
 */
export function useChatInput<Quote = never>({ room, giveUp }: Room) {
  const text = ref('')
  const quote = shallowRef<Quote>()
  remember('quote', quote)
  let underway: Typed<Quote>[] = []
  /** What came back, as long as it may stand in the input. */
  let returned: string[] = []
  /** What came back with a broken connection may have arrived all the same: the room's newest lines tell. */
  const isInDoubt = ref(false)

  const draft = useDraft('chatText', () => (text.value ? { text: text.value } : undefined), { about: room })
  draft.follow((kept) => void (text.value = kept?.text ?? ''))

  function take() {
    const typed: Typed<Quote> = { text: text.value, quote: quote.value }
    underway.push(typed)
    setTimeout(() => underway.includes(typed) && giveUp(), sendTimeout)
    returned = []
    text.value = ''
    quote.value = undefined
    draft.save() // there is none any more
    return typed
  }

  let hasLeft = false
  let end = () => {}
  function endOnceSaid() {
    if (hasLeft && !underway.length) end()
  }
  /** The page closes: the connection stays until the server has all that was said, or doesn't answer. */
  function leave(close: () => void) {
    hasLeft = true
    end = close
    endOnceSaid()
  }

  function takeBack(words: string) {
    const lines = `\n${text.value}\n`
    const place = lines.indexOf(`\n${words}\n`)
    if (place >= 0) text.value = (lines.slice(0, place) + lines.slice(place + words.length + 1)).slice(1, -1)
  }
  /**
   * The server has sent these words to everybody. If they came back because nobody knew, they leave the input again.
   * `isLive`: they have just come by the connection; servers may have trimmed them, or hidden a word.
   */
  function arrived(words: string, isLive = false) {
    const isSame = (text: string) => text.trim() === words.trim()
    const first = underway.findIndex(({ text }) => isSame(text))
    const place = first < 0 ? returned.findIndex(isSame) : -1
    if (place >= 0) return takeBack(returned.splice(place, 1)[0]!)
    if (first < 0 && !isLive) return
    underway.splice(Math.max(first, 0), 1)
    endOnceSaid()
  }

  function restore(lost: Typed<Quote>[]) {
    underway = underway.filter((typed) => !lost.includes(typed))
    // Before whatever was typed since.
    text.value = [...lost.map((typed) => typed.text), text.value].filter(Boolean).join('\n')
    quote.value ??= lost.find((typed) => typed.quote)?.quote
    endOnceSaid()
  }
  /** The connection has ended: what was on its way, and hasn't arrived since, comes back; false when there was none. */
  function ended(sent = underway) {
    const lost = sent.filter((typed) => underway.includes(typed))
    restore(lost)
    returned.push(...lost.map((typed) => typed.text))
    isInDoubt.value ||= lost.length > 0
    if (hasLeft && lost.length) draft.save() // it stands there when the room is opened again
    return lost.length > 0
  }
  /** The room's newest lines have been read, and `arrived` knows of them. */
  const settle = () => void (isInDoubt.value = false)

  return reactive({
    text,
    quote,
    isInDoubt,
    underway: () => [...underway],
    take,
    arrived,
    /** Puts one text back that could not be sent, if it hasn't come back with the connection's end. */
    putBack: (typed: Typed<Quote>) => underway.includes(typed) && restore([typed]),
    ended,
    settle,
    leave,
  })
}
export type ChatInput<Quote> = ReturnType<typeof useChatInput<Quote>>
