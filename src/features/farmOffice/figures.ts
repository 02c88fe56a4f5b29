import type { PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    /** What came in today, in fen, by the name of its source. */
    '/api/realTime': () => { proportion?: Record<string, number> }
    /** Of this week (type 1) or month (type 2). */
    '/api/saleOrder': (sent: PageRequest & { type: Period }) => Sales
    '/api/farmCustomer': () => Customers
    '/api/goodSaleList': (sent: PageRequest) => { list?: SoldGoods[] }
  }
}

export type Period = 1 | 2

/** Fen of one day: the weekday, from Monday on, or the day of the month. */
export interface SalesPoint {
  n: number
  /** Nothing for a day without sales. */
  v?: number
}

interface Sales {
  order_sum?: number
  order_count?: number
  order_list?: SalesPoint[]
}

interface Customers {
  customer?: number
  /** This month. */
  new?: number
}

interface SoldGoods {
  header: string
  goods_name: string
  /** The average price. */
  avg?: number
  count?: number
}

const colours = ['#43A140', '#FEA738', '#23B899', '#007AFF']

/** Today's income by source, with its share; the ring shows equal parts while nothing has come in. */
export function incomeParts(proportion: Record<string, number> = {}) {
  const sources = Object.entries(proportion).map(([name, value]) => ({ name, value: Number(value) || 0 }))
  const total = sources.reduce((sum, { value }) => sum + value, 0)
  return sources.map(({ name, value }, i) => ({
    name,
    value,
    colour: colours[i % colours.length]!,
    share: total && value ? `${((value / total) * 100).toFixed(2)}%` : '0%',
    slice: total ? value : 1,
  }))
}

export const labelOf = (type: Period, { n }: SalesPoint) => (type === 1 ? '一二三四五六日'[n - 1]! : String(n))
