import type { Farm } from '../farm/farms.ts'
import type { Goods } from '../goods/goods.ts'
import { distance, type Point } from '../places/places.ts'

/** 1 by courier, 3 by the farm itself. */
export type ShippingMethod = 1 | 3

/** What a farm takes for a delivery: a fixed fee, or one that grows with the pieces or with the metres. */
export interface FreightRule {
  /** 1 fixed, 2 by rule. */
  charge_type: 1 | 2
  /** 1 by pieces, 2 by distance. */
  rule_type: 1 | 2
  start_num: number
  start_fee: number
  extra_num: number
  extra_fee: number
}

/** Somewhere to deliver to; without a place on the map the way there is not known. */
export interface Destination {
  province_id: number
  point?: Point
}

/** Provinces that couriers don't bring fresh goods to. */
const beyondCouriers = [540000, 650000, 710000, 810000, 820000]

const metresTo = (farm: Farm, { point }: Destination) => (point ? distance(farm.coordinate, point) : 0)

/** How all these goods of one farm can travel together, and to a destination if there is one. */
export const commonMethods = (farm: Farm, goods: Goods[], to?: Destination) =>
  ([3, 1] as const).filter((method) => {
    if (!goods.every(({ shipping_methods }) => shipping_methods.includes(method))) return false
    if (!to) return true
    return method === 1 ? !beyondCouriers.includes(to.province_id) : metresTo(farm, to) <= farm.delivery_distance
  })

/** What it costs to bring all this, in fen: by the farm's rule, and once for each of the goods that have a fee of their own. */
export function freight(farm: Farm, method: ShippingMethod, lines: { goods: Goods; qty: number }[], to?: Destination) {
  const fees = new Map(lines.map(({ goods }) => [goods.goods_id, goods.application?.freight ?? 0]))
  const pieces = lines.reduce((count, { goods, qty }) => count + (goods.application ? 0 : qty), 0)
  return [...fees.values()].reduce((sum, fee) => sum + fee, byRule(farm, method, pieces, to))
}

function byRule(farm: Farm, method: ShippingMethod, pieces: number, to?: Destination) {
  const { charge_type, rule_type, start_num, start_fee, extra_num, extra_fee } = farm.freight[method]
  if (!pieces) return 0
  if (charge_type === 1) return start_fee
  const beyond = (rule_type === 1 ? pieces : to ? metresTo(farm, to) : 0) - start_num
  return start_fee + Math.ceil(Math.max(0, beyond) / extra_num) * extra_fee
}

/** The rule as buyers read it. */
export function freightText({ charge_type, rule_type, start_num, start_fee, extra_num, extra_fee }: FreightRule) {
  if (charge_type === 1) return `固定运费${start_fee / 100}元`
  const [unit, size] = rule_type === 1 ? ['件', 1] : ['km', 1000]
  return `${start_num / size}${unit}内${start_fee / 100}元，每多${extra_num / size}${unit}加${extra_fee / 100}元`
}
