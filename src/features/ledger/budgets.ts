import { ask, type AskOptions } from '@/utils/api'
import { askList } from '@/utils/pager'
import { recordIn } from '@/utils/record'
import { fenIn, type LedgerOverview, type Sum } from './ledger'

declare module '@/utils/api' {
  interface Services {
    '/api/accountWoner': (sent: { month: string; account_id: number }) => { overview: LedgerOverview }
    '/api/setBudget': (sent: {
      account_id: number
      /** Fen. */
      budget: string | number
      month: string
      type: LedgerBudgetType
      /** Of its category; a book's total has none. */
      entry_id?: number
    }) => void
    '/api/budgetIndex': (sent: { account_id?: string; month: string }) => {
      type_list?: ServedRow[]
      budget_sum?: Sum
      budget_consume?: Sum
      budget_balance?: Sum
    }
    '/api/budgetDetail': (sent: { account_id?: string; entry_id?: string; month: string }) => { list?: ServedRow[] }
  }
}

/** What a category may cost in a month, and what it has cost; 0 is no budget. */
export interface LedgerBudgetRow {
  entry_id: number
  name: string
  image: string
  level: 1 | 2
  budget: number
  consume: number
  balance: number
}

/** Whose budget is set. */
export const LedgerBudgetType = { second: 0, total: 1, first: 2 } as const
export type LedgerBudgetType = (typeof LedgerBudgetType)[keyof typeof LedgerBudgetType]

interface ServedRow extends Omit<LedgerBudgetRow, 'budget' | 'consume' | 'balance'> {
  budget?: Sum
  consume?: Sum
  balance?: Sum
}
const readRow = ({ budget, consume, balance, ...row }: ServedRow): LedgerBudgetRow => ({
  ...row,
  budget: fenIn(budget),
  consume: fenIn(consume),
  balance: fenIn(balance),
})

/** What a book, and each of its first levels, may cost in a month. */
export async function loadBudgets(account_id: string | undefined, month: string, options?: AskOptions) {
  const found = recordIn(await ask('/api/budgetIndex', { account_id, month }, options))
  return (
    found && {
      type_list: (found.type_list ?? []).map(readRow),
      budget_sum: fenIn(found.budget_sum),
      budget_consume: fenIn(found.budget_consume),
      budget_balance: fenIn(found.budget_balance),
    }
  )
}

/** The second levels below one of the first. */
export const loadSecondBudgets = async (account_id: string | undefined, entry_id: string | undefined, month: string) =>
  (await askList('/api/budgetDetail', { account_id, entry_id, month }))?.map(readRow)
