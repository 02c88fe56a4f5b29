declare module '@/utils/api' {
  interface Answers {
    '/api/accountWoner': { overview: import('./ledger').LedgerOverview }
    '/api/setBudget': void
    '/api/budgetIndex': {
      type_list: LedgerBudgetRow[]
      budget_sum: number
      budget_consume: number
      budget_balance: number
    }
    '/api/budgetDetail': { list: LedgerBudgetRow[] }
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
