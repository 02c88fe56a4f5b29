import { apiRequest } from '@/utils/api'

declare module '@/utils/api' {
  interface Services {
    '/api/ma/goods/getShippingMethodTypes': (sent: { goods_ids: number[] }) => ShippingWays[]
  }
}
/** How some goods can travel: 1 by courier, 3 the farm brings them itself. */
interface ShippingWays {
  shipping_methods?: { type: 1 | 3 }[]
}

interface Prices {
  farm_member_real_price?: number
  marketing_real_price?: number
}

/** Whether the member price is the price to show, rather than the promotional or the ordinary one. */
export const showMemberPriceFun = ({ farm_member_real_price: member, marketing_real_price: marketing }: Prices) =>
  !!member && (!marketing || member <= marketing)

/** What a price quote says of one farm's discounts, in fen. */
export interface FarmDiscounts {
  /** Present when the buyer is a member of this farm. */
  farm_member_discount_details?: unknown
  goods_list: { member_discount?: number; marketing?: number }[]
}

/** The discount of a whole quote: of the member's and the promotion's, each line gets the larger one. */
export function sumDiscounts(farms: FarmDiscounts[], total = 0) {
  let sum = 0
  for (const { farm_member_discount_details: isMember, goods_list } of farms) {
    for (const { member_discount = 0, marketing = 0 } of goods_list) {
      sum += Math.max(marketing, isMember ? member_discount : 0)
    }
  }
  return Math.max(total, sum)
}

/** Asks how these goods can travel together; code 400 when no method fits all of them. */
export async function getCommonShippingMethods(goods_ids: number[]) {
  const reply = await apiRequest('/api/ma/goods/getShippingMethodTypes', { goods_ids })
  if (reply.code !== 200) return { ...reply, data: [] }
  const [first = [], ...others] = (reply.data ?? []).map(({ shipping_methods = [] }) =>
    shipping_methods.map(({ type }) => type),
  )
  const common = first.filter((type) => others.every((types) => types.includes(type)))
  return { ...reply, code: common.length ? 200 : 400, data: common.sort((one, other) => other - one) }
}
