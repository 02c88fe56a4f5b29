/*
 * Sets monthly budgets for a book and its categories beside what was really spent. A budget row
 * exists only for a sum other than 0, and spending is added up from the ledger records on each
 * request. Budgets form three tiers, the whole book, first-level and second-level categories, and
 * setBudget raises the upper ones when the lower ones outgrow them.
 */
import { calendar, refuse, signedIn, type Domain, type World } from '../domain.ts'
import { bookOf, type Book } from './books.ts'
import { categoriesOf, categoryOf, firstLevel, type Category } from './categories.ts'
import { sumOfType, monthNumber, monthOf } from './records.ts'

declare module '../domain.ts' {
  interface World {
    ledgerBudgets: Budget[]
  }
}

export interface Budget {
  account_id: number
  /** Such as "2025-3". */
  month: string
  /** 0 for the whole book. */
  entry_id: number
  money: number
}

/**
 * A missing row reads as 0, so "no budget" and "a budget of 0" are the same thing. Months are
 * compared through monthNumber, not as text.
 */
const budgetOf = (world: World, account_id: number, month: string, entry_id = 0) =>
  world.ledgerBudgets.find(
    (one) =>
      one.account_id === account_id && monthNumber(one.month) === monthNumber(month) && one.entry_id === entry_id,
  )?.money ?? 0

function setBudget(world: World, account_id: number, month: string, entry_id: number, money: number) {
  // The old row goes before the new one is added, which keeps at most one per book, month and
  // category. A sum of 0 just removes it.
  world.ledgerBudgets = world.ledgerBudgets.filter(
    (one) =>
      one.account_id !== account_id || monthNumber(one.month) !== monthNumber(month) || one.entry_id !== entry_id,
  )
  if (money) world.ledgerBudgets.push({ account_id, month, entry_id, money })
}

function overview(world: World, account_id: number, month: string) {
  const records = world.ledgerRecords.filter(
    (one) => one.account_id === account_id && monthNumber(monthOf(one)) === monthNumber(month),
  )
  const [income, expenditure, budget] = [
    sumOfType(records, 1),
    sumOfType(records, 0),
    budgetOf(world, account_id, month),
  ]
  // The share of the budget that is left, in whole percent: 250 spent of 1000 gives 75.
  // Overspending gives 0, and so does a missing budget, which would otherwise be a division by
  // zero.
  const yoy = budget ? Math.max(0, Math.round(((budget - expenditure) / budget) * 100)) : 0
  return { income, expenditure, budget, yoy }
}
const thisMonth = () => `${calendar().year}-${calendar().month}`

/** The categories of one level with what they may and do cost in a month. */
function budgetRows(world: World, { account_id }: Book, month: string, categories: Category[]) {
  const spent = world.ledgerRecords.filter(
    (one) => one.account_id === account_id && !one.type && monthNumber(monthOf(one)) === monthNumber(month),
  )
  return categories.map(({ entry_id, name, image, level }) => {
    // A first-level row gathers what was booked on itself and on its children, while a
    // second-level row counts only its own records. Here level belongs to the row, not to the
    // record's category.
    const of = spent.filter((one) => {
      const category = categoryOf(world, one.entry_id)
      return (level === 1 ? firstLevel(world, category) : category).entry_id === entry_id
    })
    const [budget, consume] = [budgetOf(world, account_id, month, entry_id), sumOfType(of, 0)]
    // The balance turns negative when more was spent than planned. Spreading a budget of 0 adds no
    // field, so the key is absent then.
    return { entry_id, name, image, level, consume, balance: budget - consume, ...(budget && { budget }) }
  })
}

/** What a month may cost, beside what it does. */
export const ledgerBudgets: Domain = {
  services: {
    '/api/accountIndex': signedIn(({ world, me, body }) => {
      // Balance here means income less expenditure for the current month; the next service takes a
      // month and measures against the budget instead.
      const sums = overview(world, bookOf(world, me, body.account_id).account_id, thisMonth())
      return { overview: { ...sums, balance: sums.income - sums.expenditure } }
    }),
    '/api/accountWoner': signedIn(({ world, me, body }) => {
      const sums = overview(world, bookOf(world, me, body.account_id).account_id, body.month)
      return { overview: { ...sums, balance: sums.budget - sums.expenditure } }
    }),

    '/api/budgetIndex': signedIn(({ world, me, body }) => {
      const book = bookOf(world, me, body.account_id)
      // Hidden categories are listed too, because categoriesOf does not look at book.hidden.
      const first = categoriesOf(world, book, 0).filter(({ level }) => level === 1)
      const { budget, expenditure } = overview(world, book.account_id, body.month)
      return {
        type_list: budgetRows(world, book, body.month, first),
        budget_sum: String(budget),
        budget_consume: String(expenditure),
        budget_balance: budget - expenditure,
      }
    }),
    '/api/budgetDetail': signedIn(({ world, me, body }) => {
      const book = bookOf(world, me, body.account_id)
      const second = categoriesOf(world, book, 0).filter(({ parent_id }) => parent_id === Number(body.entry_id))
      return { list: budgetRows(world, book, body.month, second) }
    }),
    '/api/setBudget': signedIn(({ world, me, body }) => {
      const book = bookOf(world, me, body.account_id)
      const { account_id } = book
      const money = Number(body.budget)
      if (!Number.isInteger(money) || money < 0) throw refuse(400, '请输入正确的预算金额')
      // Reads the world afresh on each call, so the totals below already see what set has just
      // written.
      const budget = (entry_id: number) => budgetOf(world, account_id, body.month, entry_id)
      const set = (entry_id: number, money: number) => setBudget(world, account_id, body.month, entry_id, money)
      const expenses = categoriesOf(world, book, 0)
      // total(0) is the sum over first-level categories, which relies on their parent_id being 0.
      const total = (parent_id: number) =>
        expenses.filter((one) => one.parent_id === parent_id).reduce((sum, { entry_id }) => sum + budget(entry_id), 0)
      if (Number(body.type) === 1) {
        if (money < total(0)) throw refuse(400, '总预算不能小于一级预算总和')
        return set(0, money)
      }
      const { entry_id, level, parent_id } = categoryOf(world, body.entry_id)
      set(entry_id, money)
      // Parents are raised but not lowered: with 60 and 30 under a parent of 100, changing 30 to
      // 70 lifts the parent to 130. This must come before the next line, which compares the raised
      // parents with the whole book.
      if (level === 2 && total(parent_id) > budget(parent_id)) set(parent_id, total(parent_id))
      if (total(0) > budget(0)) set(0, total(0))
    }),
  },
}
