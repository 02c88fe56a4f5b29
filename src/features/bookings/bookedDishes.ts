/** A dish of a booking. Money is in fen. */
export interface BookedDish {
  detail_id: number
  catering_id: number
  name: string
  images: string[]
  /** 1: a set meal. */
  cate_id: number
  /** The price is that of the day. */
  price_cate: 0 | 1
  /** One portion without what its options cost. */
  price: number
  /** What the line shows, options included. */
  total_price: number
  number: number
  /** Before and after the restaurant has changed the price. */
  total: number
  real_total: number
  /** There once an added dish has been paid. */
  additional_sn?: string
  other: {
    sku: { name: string }[]
    action: { name: string; price: number }[]
    material: { log_id: number; name: string; price: number; number: number }[]
    thali: BookedComboDish[]
  }
}

export interface BookedComboDish {
  name: string
  images: string[]
  sku?: { name: string }
  action: { name: string }[]
  material: { name: string }[]
  number: number
}
