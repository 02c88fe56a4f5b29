import { shallowReactive } from 'vue'
import { ask, useRereading } from '@/utils/api'
import { lastOnly } from '@/utils/latest'
import { listIn } from '@/utils/pager'
import { readDay, type LedgerDay } from './ledger'

const pageSize = 6

interface Search {
  account_id: number
  /** All months without one. A month comes as a whole. */
  month?: string
  key_word: string
}

/** Days of two answers as one list: a day may be spread over both, and others may have written meanwhile. */
function joined(days: LedgerDay[], more: LedgerDay[]) {
  const all = [...days]
  const known = new Set(days.flatMap(({ detail }) => detail.list.map(({ list_id }) => list_id)))
  for (const { name, detail } of more) {
    const list = detail.list.filter(({ list_id }) => !known.has(list_id))
    const place = all.findIndex((one) => one.name === name)
    if (place >= 0) all[place] = { name, detail: { ...detail, list: [...all[place]!.detail.list, ...list] } }
    else if (list.length) all.push({ name, detail: { ...detail, list } })
  }
  return all
}

/** The records of a book by days, which come some at a time. */
export function useRecords() {
  const records = shallowReactive({
    days: [] as LedgerDay[],
    state: 'more' as 'more' | 'loading' | 'failed' | 'noMore',
  })
  const begin = lastOnly()
  const handleFailure = useRereading()
  let search: Search
  let pages = 0
  /** What the list's end asks for: the next page, or once more what didn't come. */
  let next: [first: number, count: number] = [0, 1]

  async function load(first: number, count: number) {
    const isLast = begin()
    next = [first, count]
    records.state = 'loading'
    const page = { current_page: first, page_size: pageSize * count }
    const found = await ask(
      '/api/accountIndexDetial',
      { ...search, month: search.month ?? '', ...page },
      { quiet: true },
    )
      .then((answer) => listIn(answer, 'account_list')?.map(readDay))
      .catch((error) => handleFailure(error, () => isLast() && load(first, count)))
    if (!isLast()) return
    if (!found) return void (records.state = 'failed')
    records.days = joined(first ? records.days : [], found)
    pages = first + count
    next = [pages, 1]
    const number = found.reduce((sum, { detail }) => sum + detail.list.length, 0)
    records.state = search.month || number < page.page_size ? 'noMore' : 'more'
  }

  /** Asks again for all that is shown. */
  const reload = () => load(0, Math.max(1, pages))

  return {
    records,
    reload,
    /** Begins anew; the old rows go at once. */
    start(next: Search) {
      search = next
      pages = 0
      records.days = []
      return load(0, 1)
    },
    loadMore: async () => {
      if (records.state === 'more' || records.state === 'failed') await load(...next)
    },
    /** Takes a deleted record out; others have moved up. */
    drop(list_id: number) {
      records.days = records.days
        .map(({ name, detail }) => ({
          name,
          detail: { ...detail, list: detail.list.filter((one) => one.list_id !== list_id) },
        }))
        .filter(({ detail }) => detail.list.length)
      return reload()
    },
  }
}
