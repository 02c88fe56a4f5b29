import { ref } from 'vue'
import { remember } from '@/host'
import { ask } from '@/utils/api'
import { padTwo } from '@/utils/format'
import { thisMonth, type Month } from '@/utils/months'
import { listIn, usePager, type PageRequest } from '@/utils/pager'

/** What a farm has, and what came in and went out this month: money in fen, and farm beans. */
export interface FarmWallet {
  balance: number
  beans: number
  income: number
  income_beans: number
  expenditure: number
}

interface FarmWalletChange {
  wallet_change_id: number
  title: string
  /** 1 came in, 2 went out. */
  cate: 1 | 2
  /** Fen, without a sign. */
  change_numer?: number
  /** What was in the wallet afterwards. */
  after: number
  create_time: number
}

interface FarmWalletMonth {
  list?: FarmWalletChange[]
  income: number
  expenditure: number
}

declare module '@/utils/api' {
  interface Services {
    '/api/farmWallet': () => FarmWallet
    /** A month, such as "2025-03". */
    '/api/farmWalletList': (sent: PageRequest & { month: string }) => FarmWalletMonth
  }
}

/** The entries of one month, with its sums; another month begins anew. */
export function useWalletRecord() {
  const month = ref(thisMonth())
  remember('month', month)
  /** Nothing until they are known. */
  const sums = ref<Pick<FarmWalletMonth, 'income' | 'expenditure'>>()

  const changes = usePager(30, async (page) => {
    const asked = month.value
    const text = `${asked.year}-${padTwo(asked.month)}`
    const found = await ask('/api/farmWalletList', { ...page, month: text })
    if (found !== undefined && asked === month.value) sums.value = { income: 0, expenditure: 0, ...found }
    return listIn(found, 'list')?.map(({ cate, change_numer = 0, ...change }) => ({
      ...change,
      change_numer: cate === 1 ? change_numer : -change_numer,
    }))
  })

  function choose(next: Month) {
    month.value = next
    sums.value = undefined
    return changes.restart()
  }
  return { month, sums, changes, choose }
}
