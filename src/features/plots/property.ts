declare module '@/utils/api' {
  interface Answers {
    '/api/property': { list: PropertyPlot[] }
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
  assets: Stock | []
  unit: string
  /** 1 when it was split into shares. */
  break: 0 | 1
  break_info?: { count: number; sup: number; sale: number; price: number }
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
