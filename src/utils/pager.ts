import { computed, reactive, ref, type Ref } from 'vue'
import { ask, type Answer, type AskOptions, type Fieldless, type Message, type Question, type Sent } from './api'
import { useRereading } from './failures'
import { keepCurrent } from './keepCurrent'

export interface PageRequest {
  current_page: number
  page_size: number
}

/** One page of a list. `more` says whether others follow, where a short page is not the end. */
export type PageOfRows<Row> = Row[] | { rows: Row[]; more: boolean }

/** An answer that is a list, or the list in it: empty where the server has left it out, and nothing where there is no answer. */
export function listIn<Row>(answer: Row[] | null | undefined | void): Row[] | undefined
export function listIn<Answer extends object, Name extends keyof Answer>(
  answer: Answer | null | undefined | void,
  name: Name,
): NonNullable<Answer[Name]> | undefined
export function listIn(answer: object | null | undefined | void, name?: string) {
  if (answer === undefined) return undefined
  return (name ? (answer as Record<string, unknown[]> | null)?.[name] : answer) ?? []
}

type RowIn<Answer> = Answer extends (infer Row)[]
  ? Row
  : Answer extends { list?: (infer Row)[] } | { items?: (infer Row)[] }
    ? Row
    : never

/** Asks a service for a list: its answer, or the `list` or `items` in it. Nothing when it refused. */
export async function askList<Address extends Question & Fieldless>(
  address: Address,
): Promise<RowIn<Answer<Address>>[] | undefined>
export async function askList<Address extends Question, const Given extends Sent<Address>>(
  address: Address,
  sent: Message<Address, Given>,
  options?: AskOptions,
): Promise<RowIn<Answer<Address>>[] | undefined>
export async function askList(address: Question, data?: object, options?: AskOptions) {
  const answer: unknown = await ask(address, data as never, options)
  if (answer === undefined || Array.isArray(answer)) return answer
  const { list, items } = (answer ?? {}) as { list?: unknown[]; items?: unknown[] }
  return list ?? items ?? []
}

/** For a list whose pages may be short: only an empty one ends it. */
export const untilEmpty = <Row>(rows: Row[] | undefined) => rows && { rows, more: rows.length > 0 }

/** Each row once: after somebody has added one to a list, its next page begins with the last row of the page before. */
export function eachOnce<Row>(rows: Row[], keyOf: (row: Row) => unknown) {
  const known = new Set<unknown>()
  return rows.filter((row) => {
    const key = keyOf(row)
    return !known.has(key) && known.add(key)
  })
}

type Load<Page> = (page: PageRequest) => Promise<Page | null | undefined>

/**
 * A list that arrives page by page. Where `load` gives nothing, since the server refused, the same page is asked for
 * again, by a tap on the list's end or the next scroll. `inOne` is for long lists of short pages: whatever is shown is read
 * anew by one request.
 */
export function usePager<Row>(size: number, load: Load<PageOfRows<Row>>, { inOne = false } = {}) {
  const rows = ref([]) as Ref<Row[]>
  const state = ref<'more' | 'loading' | 'failed' | 'noMore'>('more')
  const handleFailure = useRereading()
  /** How many pages are shown. */
  let count = 0
  /** What didn't come, from its first page to its last; the list's end asks for it again. */
  let missing: [first: number, last: number] | undefined
  /** Somebody stands at the end, and waits for the next page; the end says so only once. */
  let isAwaited = false
  let round = 0
  let changes = 0
  let lastAnswer = ''

  /** Servers that know no pages, or repeat the last one, answer with the same rows again: these end the list. */
  function isRepeated(rows: Row[]) {
    const before = lastAnswer
    lastAnswer = JSON.stringify(rows)
    return rows.length > 0 && lastAnswer === before
  }

  /** Asks for one page or several; from the first one on they replace the rows. */
  async function ask(first: number, last = first): Promise<void> {
    const asked = first ? round : ++round
    const known = changes
    state.value = 'loading'
    const requests: PageRequest[] =
      inOne && !first
        ? [{ current_page: 0, page_size: size * (last + 1) }]
        : Array.from({ length: last - first + 1 }, (_, i) => ({ current_page: first + i, page_size: size }))
    const wanted = requests.map((page) => load(page))
    const isStillMissing = () => asked === round && state.value === 'failed' && missing?.[0] === first
    const answers = await Promise.all(wanted).catch((error) =>
      handleFailure(error, () => isStillMissing() && ask(first, last)),
    )
    if (asked !== round) return // the list has started anew meanwhile
    if (changes !== known) return ask(first, last)
    const pages = answers?.filter((page) => page !== undefined)
    if (pages?.length !== wanted.length) {
      missing = [first, last]
      return void (state.value = 'failed')
    }
    if (!first) lastAnswer = ''
    const found = pages.map((page, i) => {
      const rows = page ?? []
      const { rows: given, more } = Array.isArray(rows) ? { rows, more: rows.length >= requests[i]!.page_size } : rows
      return isRepeated(given) ? { rows: [], more: false } : { rows: given, more }
    })
    rows.value = [...(first ? rows.value : []), ...found.flatMap((page) => page.rows)]
    count = last + 1
    missing = undefined
    if (first) isAwaited = false
    state.value = found.at(-1)!.more ? 'more' : 'noMore'
  }

  /** Asks for the next page, unless one is on its way or the list has ended. */
  const loadMore = async () => {
    isAwaited = rows.value.length > 0
    const [first, last] = missing ?? [count, count]
    if (state.value === 'more' || state.value === 'failed') await ask(first, last)
  }
  /** Nobody scrolls in a short list: where its pages may be short, the next one is asked for, too, without a wait for it. */
  async function askAgain(last = 0) {
    await ask(0, last)
    if (state.value === 'more' && (isAwaited || rows.value.length < size)) void ask(count)
  }
  /** Asks for the first page again; the rows stay until its answer replaces them. */
  function refresh() {
    isAwaited = false
    return askAgain()
  }
  /** Asks again for all the pages shown: rows that were deleted make others move up. */
  function reload() {
    isAwaited ||= state.value === 'noMore'
    return askAgain(Math.max(0, count - 1))
  }
  /** Begins another list, such as another tab's: the rows go at once. */
  function restart() {
    rows.value = []
    count = 0
    return refresh()
  }
  /** To be called when a row has changed, here and on the server: what is on its way may be older, and is asked for again. */
  const outdate = () => void changes++
  const isEmpty = computed(() => state.value === 'noMore' && !rows.value.length)

  return reactive({ rows, state, isEmpty, loadMore, refresh, reload, restart, outdate })
}
export type Pager<Row> = ReturnType<typeof usePager<Row>>

/** Reads a list anew whenever its page comes back to the screen, or after a payment: others may have gone on meanwhile. */
export const renewOnShow = (list: Pager<unknown>) => keepCurrent(() => void (list.state !== 'loading' && list.reload()))
