import { reactive } from 'vue'
import { ask, tellFailure } from '@/utils/api'
import { lastOnly } from '@/utils/latest'
import type { LedgerDay } from './ledger'

const pageSize = 6

interface Search {
  account_id: number
  /** All months without one. A month comes as a whole. */
  month?: string
  key_word: string
}

/** Days of two answers as one list: a day may be spread over both, and others may have written meanwhile. */
function joined(days: LedgerDay[], more: LedgerDay[]) {
  const all = days.map((day) => ({ ...day, detail: { ...day.detail, list: [...day.detail.list] } }))
  const known = new Set(days.flatMap(({ detail }) => detail.list.map(({ list_id }) => list_id)))
  for (const { name, detail } of more) {
    const list = detail.list.filter(({ list_id }) => !known.has(list_id))
    const day = all.find((one) => one.name === name)
    if (day) day.detail.list.push(...list)
    else if (list.length) all.push({ name, detail: { ...detail, list } })
  }
  return all
}

/** The records of a book by days, which come some at a time. */
export function useRecords() {
  const records = reactive({ days: [] as LedgerDay[], state: 'more' as 'more' | 'loading' | 'failed' | 'noMore' })
  const begin = lastOnly()
  let search: Search
  let pages = 0

  async function load(first: number, count: number) {
    const isLast = begin()
    records.state = 'loading'
    const page = { current_page: first, page_size: pageSize * count }
    const found = await ask(
      '/api/accountIndexDetial',
      { ...search, month: search.month ?? '', ...page },
      { quiet: true },
    )
      .then((answer) => answer?.account_list)
      .catch(tellFailure)
    if (!isLast()) return
    if (!found) return void (records.state = 'failed')
    records.days = joined(first ? records.days : [], found)
    pages = first + count
    const number = found.reduce((sum, { detail }) => sum + detail.list.length, 0)
    records.state = search.month || number < page.page_size ? 'noMore' : 'more'
  }

  return {
    records,
    /** Begins anew; the old rows go at once. */
    start(next: Search) {
      search = next
      pages = 0
      records.days = []
      return load(0, 1)
    },
    loadMore: async () => {
      if (records.state === 'more' || records.state === 'failed') await load(pages, 1)
    },
    /** Takes a deleted record out, and asks again for all that is shown: others have moved up. */
    drop(list_id: number) {
      for (const { detail } of records.days) detail.list = detail.list.filter((one) => one.list_id !== list_id)
      records.days = records.days.filter(({ detail }) => detail.list.length)
      return load(0, Math.max(1, pages))
    },
  }
}
