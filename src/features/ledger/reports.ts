import { fenIn, type LedgerOverview, type LedgerRecord, type Sum } from './ledger'

declare module '@/utils/api' {
  interface Services {
    '/api/accountMonthTrend': (sent: ReportRequest) => { overview?: LedgerOverview; account_list?: ServedTrend[] }
    '/api/accountMonthTop': (sent: ReportRequest) => { list_in?: ServedRow[]; list_out?: ServedRow[] }
    '/api/accountMonthMember': (sent: ReportRequest) => { list?: MemberTotal[] }
    '/api/accountMonthTopDetial': (sent: ReportRequest & { entry_id: string; entry_child_name: string }) => {
      child_name?: string[]
      data_list?: Partial<MonthGroup>[]
    }
  }
}

/** A month, or a period; the ids of books and categories, and the categories' names, are joined by ",". */
interface ReportRequest extends Period {
  account_id: string
  month: string
}

export interface TrendDay {
  /** Such as "2025-03-07". */
  day: string
  /** Spent that day. */
  account: number
  income: number
}
/** From one month, such as "2025-3", to a later one. */
export interface Period {
  start: string
  end: string
}
export interface RankingRow {
  name: string
  image: string
  type_sum: number
  entry_id: number[]
}
interface MemberTotal {
  member_id: number
  header: string
  user_name: string
  type_sum_in?: Sum
  type_sum_out?: Sum
}
export interface MonthGroup {
  /** The first day of the month. */
  start: string
  cate: 0 | 1
  sum: Sum
  list: LedgerRecord[]
}

/** A ranking row as it is handed to the page with its records. */
interface ReportedCategory {
  id: number[]
  name: string
  /** 1 income, 2 expense. */
  type: 1 | 2
  month: string
  /** The books, joined by ",". */
  bookId: string
  /** The first and the last month of a period; empty for one month. */
  start: string
  end: string
}

declare module '@/host/storage' {
  interface Stored {
    category: ReportedCategory
  }
}

interface ServedTrend {
  day: string
  account?: Sum
  income?: Sum
}
export const daysIn = (days: ServedTrend[] = []): TrendDay[] =>
  days.map(({ day, account, income }) => ({ day, account: fenIn(account), income: fenIn(income) }))
interface ServedRow extends Omit<RankingRow, 'type_sum' | 'entry_id'> {
  type_sum?: Sum
  /** One id may stand alone. */
  entry_id?: number[] | number
}
export const rankingOf = (rows: ServedRow[] = []): RankingRow[] =>
  rows.map(({ type_sum, entry_id = [], ...row }) => ({
    ...row,
    type_sum: fenIn(type_sum),
    entry_id: [entry_id].flat(),
  }))
export const groupsOf = (groups: Partial<MonthGroup>[] = []): MonthGroup[] =>
  groups.map(({ start = '', cate = 0, sum = 0, list = [] }) => ({ start, cate, sum, list }))

/** The lines of a trend, in yuan, or in thousands where a day has more than one of them. */
export function trendOf(days: TrendDay[]) {
  const isLarge = days.some(({ account, income }) => account > 100_000 || income > 100_000)
  const value = (fen: number) => Number((fen / (isLarge ? 100_000 : 100)).toFixed(2))
  return {
    unit: isLarge ? 'k' : '',
    categories: days.map(({ day }) => day.split('-').slice(1).join('/')),
    series: [
      { name: '支出', data: days.map(({ account }) => value(account)) },
      { name: '收入', data: days.map(({ income }) => value(income)) },
    ],
  }
}

/** Its part of a total, such as "75.00%". */
export const shareOf = (value: number, total: number) =>
  total && value ? `${((value / total) * 100).toFixed(2)}%` : '0%'
