import { reactive, ref, shallowRef } from 'vue'

/** A text on its way from the input to the server, and what it answers. */
export interface Typed<Quote> {
  text: string
  quote?: Quote
}

/** How long a server may take to show what was sent, in ms: phones notice a lost connection late, if at all. */
export const patience = 15_000

/**
 * What somebody types into a chat. A text leaves the input at once, so that a double tap sends it once, and comes back
 * unless the server shows that it has it. `late` hears when it takes too long: the connection is none any more.
 */
export function useChatInput<Quote = never>(late: () => void = () => {}) {
  const text = ref('')
  const quote = shallowRef<Quote>()
  let underway: Typed<Quote>[] = []
  /** What came back, as long as it may stand in the input. */
  let returned: string[] = []

  function take() {
    const typed: Typed<Quote> = { text: text.value, quote: quote.value }
    underway.push(typed)
    setTimeout(() => underway.includes(typed) && late(), patience)
    returned = []
    text.value = ''
    quote.value = undefined
    return typed
  }

  /** The server has sent these words to everybody. If they came back because nobody knew, they leave the input again. */
  function arrived(words: string) {
    const first = underway.findIndex((typed) => typed.text === words)
    if (first >= 0) underway.splice(first, 1)
    else if (returned.includes(words) && text.value.startsWith(words))
      text.value = text.value.slice(words.length).replace(/^\n/, '')
  }

  /** Puts one text back that could not be sent, or all when the connection has ended; false when there is none. */
  function putBack(only?: Typed<Quote>) {
    const lost = underway.filter((typed) => !only || typed === only)
    underway = underway.filter((typed) => !lost.includes(typed))
    returned.push(...lost.map((typed) => typed.text))
    // Before whatever was typed since.
    text.value = [...lost.map((typed) => typed.text), text.value].filter(Boolean).join('\n')
    quote.value ??= lost.find((typed) => typed.quote)?.quote
    return lost.length > 0
  }

  return reactive({ text, quote, take, arrived, putBack })
}
