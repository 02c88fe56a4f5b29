import { ask, type Lacking } from '@/utils/api'
import { listIn } from '@/utils/pager'
import { recordIn } from '@/utils/record'

declare module '@/utils/api' {
  interface Answers {
    '/api/accountWoner': { overview: import('./ledger').LedgerOverview }
    '/api/setBudget': void
    '/api/budgetIndex': Partial<typeof noSums> & { type_list?: ServedRow[] }
    '/api/budgetDetail': { list?: ServedRow[] }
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
export const budgetTypes = { second: 0, total: 1, first: 2 } as const

/** Nothing was planned, and nothing spent. */
const noMoney = { budget: 0, consume: 0, balance: 0 }
const noSums = { budget_sum: 0, budget_consume: 0, budget_balance: 0 }
type ServedRow = Lacking<LedgerBudgetRow, keyof typeof noMoney>
const readRow = (row: ServedRow): LedgerBudgetRow => ({ ...noMoney, ...row })

/** What a book, and each of its first levels, may cost in a month. */
export async function loadBudgets(account_id: unknown, month: string, options?: { quiet: boolean }) {
  const found = recordIn(await ask('/api/budgetIndex', { account_id, month }, options))
  return found && { ...noSums, ...found, type_list: (found.type_list ?? []).map(readRow) }
}

/** The second levels below one of the first. */
export const loadSecondBudgets = async (account_id: unknown, entry_id: unknown, month: string) =>
  listIn(await ask('/api/budgetDetail', { account_id, entry_id, month }, { quiet: true }), 'list')?.map(readRow)
