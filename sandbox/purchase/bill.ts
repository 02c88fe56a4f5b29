// What a purchase costs, in fen.

export interface Prices {
  real_price: number
  /** 0 where there is no such price. */
  farm_member_real_price: number
  marketing_real_price: number
}

/** One line of a purchase. */
export interface LineBill {
  qty: number
  /** One piece, before and after the farm's discounts. */
  goods_sku_real_price: number
  unit_price: number
  /** What a member and what everybody saves on the whole line; only the larger one counts. */
  member_discount: number
  marketing: number
  /** What the farm took off the line later on. */
  change_price: number
  service_price: number
}

export function billLine(prices: Prices, qty: number, isMember: boolean, service_price = 0): LineBill {
  const { real_price, farm_member_real_price, marketing_real_price } = prices
  const saving = (price: number) => (price ? Math.max(0, real_price - price) : 0)
  const [member, marketing] = [isMember ? saving(farm_member_real_price) : 0, saving(marketing_real_price)]
  return {
    qty,
    goods_sku_real_price: real_price,
    unit_price: real_price - Math.max(member, marketing),
    member_discount: member * qty,
    marketing: marketing * qty,
    change_price: 0,
    service_price,
  }
}

const sum = <Row>(rows: Row[], amount: (row: Row) => number) => rows.reduce((total, row) => total + amount(row), 0)
const discount = ({ member_discount, marketing }: LineBill) => Math.max(member_discount, marketing)

/** What goods cost after the farm's own discounts. */
export const goodsCost = (lines: LineBill[]) =>
  sum(lines, (line) => line.goods_sku_real_price * line.qty - discount(line) - line.change_price)

/** A purchase at one farm, or several of them added up. */
export interface Bill {
  original_total_price: number
  marketing: number
  coupon: number
  beans: number
  service_price: number
  freight: number
  reality_price: number
}

/** A coupon, and then beans, pay for goods at most; services and freight are paid with money. */
export function billFarm(lines: LineBill[], { freight = 0, coupon = 0, beans = 0 }): Bill {
  const cost = goodsCost(lines)
  const couponOff = Math.min(coupon, cost)
  const beansOff = Math.min(beans, cost - couponOff)
  const service_price = sum(lines, (line) => line.service_price)
  return {
    original_total_price: sum(lines, (line) => line.goods_sku_real_price * line.qty),
    marketing: sum(lines, discount),
    coupon: couponOff,
    beans: beansOff,
    service_price,
    freight,
    reality_price: cost - couponOff - beansOff + service_price + freight,
  }
}

export const addBills = (bills: Bill[]): Bill => ({
  original_total_price: sum(bills, (bill) => bill.original_total_price),
  marketing: sum(bills, (bill) => bill.marketing),
  coupon: sum(bills, (bill) => bill.coupon),
  beans: sum(bills, (bill) => bill.beans),
  service_price: sum(bills, (bill) => bill.service_price),
  freight: sum(bills, (bill) => bill.freight),
  reality_price: sum(bills, (bill) => bill.reality_price),
})
