import { computed, reactive, ref, type Ref } from 'vue'
import { tellFailure } from './api'

export interface PageRequest {
  current_page: number
  page_size: number
}

/** One page of a list. `more` says whether others follow, where a short page is not the end. */
export type PageOfRows<Row> = Row[] | { rows: Row[]; more: boolean }

/**
 * A list that arrives page by page. `load` answers with one page of rows, or with nothing when the
 * server refused: the same page is then asked for again, by a tap on the list's end or the next scroll.
 */
export function usePager<Row>(size: number, load: (page: PageRequest) => Promise<PageOfRows<Row> | undefined>) {
  const rows = ref([]) as Ref<Row[]>
  const state = ref<'more' | 'loading' | 'failed' | 'noMore'>('more')
  let next = 0
  let round = 0

  async function ask(fresh: boolean) {
    const asked = fresh ? ++round : round
    const current_page = fresh ? (next = 0) : next
    state.value = 'loading'
    const page = await load({ current_page, page_size: size }).catch(tellFailure)
    if (asked !== round) return // the list has started anew meanwhile
    if (!page) return void (state.value = 'failed')
    const found = Array.isArray(page) ? { rows: page, more: page.length >= size } : page
    rows.value = current_page ? [...rows.value, ...found.rows] : found.rows
    next = current_page + 1
    state.value = found.more ? 'more' : 'noMore'
  }

  /** Asks for the next page, unless one is on its way or the list has ended. */
  const loadMore = async () => {
    if (state.value === 'more' || state.value === 'failed') await ask(false)
  }
  /** Asks for the first page again; the rows stay until its answer replaces them. */
  const refresh = () => ask(true)
  /** The same for another list, such as another tab's: the rows go at once. */
  function restart() {
    rows.value = []
    return ask(true)
  }
  const isEmpty = computed(() => state.value === 'noMore' && !rows.value.length)

  return reactive({ rows, state, isEmpty, loadMore, refresh, restart })
}
export type Pager<Row> = ReturnType<typeof usePager<Row>>
