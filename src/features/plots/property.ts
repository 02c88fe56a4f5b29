import type { Lacking } from '@/utils/api'
import { perUnit, plainYuan } from '@/utils/money'
import { askList, type PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    '/api/property': (sent: PageRequest) => { list?: ServedPlot[] }
  }
}

/** A plot that the user holds, or what has come from it. Money is in fen. */
export interface PropertyPlot {
  detail_id: number
  /** How many the user holds in all. */
  count: number
  /** 1 where several people rent the plot together. */
  type: number
  /** 4 when the user lets it to others in shares. */
  status: number
  name: string
  /** Addresses joined by commas. */
  image: string
  product: string
  /** 1 once the harvest is in the barn. */
  harvest: 0 | 1
  assets?: Lacking<Stock, keyof typeof noStock> | []
  unit: string
  /** 1 when it was split into shares. */
  break: 0 | 1
  break_info: typeof unsplit
  create_time: string
  end_date: string
  month_lonth: number
  money: number
  estimate: number
  plant_unit: string
  actual: number
  /** 0 not given away, 1 on its way to somebody, 2 accepted. */
  passon: 0 | 1 | 2
}

/** What lies in the barn, with what it costs to have a unit of it packed and sent. */
export interface Stock {
  assets_id: number
  surplus: number
  packing: number
  transport: number
}

declare module '@/host/storage' {
  interface Stored {
    /** The plot whose produce is to be fetched. */
    propertylist: PropertyPlot
  }
}

const untold = {
  type: 0,
  status: 0,
  unit: '',
  plant_unit: '',
  create_time: '',
  end_date: '',
  month_lonth: 0,
  money: 0,
  estimate: 0,
  actual: 0,
}
const noStock = { surplus: 0, packing: 0, transport: 0 }
const unsplit = { count: 0, sup: 0, sale: 0, price: 0 }

export type ServedPlot = Lacking<PropertyPlot, keyof typeof untold | 'break_info'> & {
  break_info?: Partial<typeof unsplit>
}

export async function loadPlots(page: PageRequest) {
  const found = await askList('/api/property', page)
  return found?.map((plot): PropertyPlot => ({ ...untold, ...plot, break_info: { ...unsplit, ...plot.break_info } }))
}

/** What lies in the barn of a plot; nothing before its harvest is in. */
export const stockOf = ({ assets }: PropertyPlot): Stock | undefined =>
  !assets || Array.isArray(assets) ? undefined : { ...noStock, ...assets }

/** Whether there is something to have, or, of an investment, how many shares are left. */
export function plotState(plot: PropertyPlot) {
  const { harvest, status, break_info } = plot
  if (harvest) {
    const isEmpty = stockOf(plot)?.surplus === 0
    return { label: '地块状态', text: isEmpty ? '无库存' : '有库存', look: isEmpty ? '' : 'there' }
  }
  if (status !== 4) return { label: '地块状态', text: '待入库', look: 'awaited' }
  return { label: '剩余数量', text: `${plot.break ? break_info.sup : 1}份`, look: '' }
}

/** The contract, line by line. */
export function plotFacts(plot: PropertyPlot): [name: string, value: string | number][] {
  const { create_time, end_date, month_lonth, money, unit, break_info } = plot
  const contract: [string, string | number][] = [
    ['签约时间', create_time],
    ['租用期限', end_date],
    ['签约时长', `${month_lonth}个月`],
    ['签约金额', `${plainYuan(money)}元`],
  ]
  if (plot.status !== 4) {
    contract.push(
      ['预计产出', `${plot.estimate}${unit}${perUnit(plot.plant_unit)}`],
      ['实际产出', `${plot.actual}${perUnit(unit)}`],
    )
    return contract
  }
  const count = plot.break ? break_info.count : '自定义'
  if (count !== 1) contract.push(['上架份数', count])
  contract.push(['每份单价', `${plainYuan(plot.break ? break_info.price : money)}元`])
  return contract
}
