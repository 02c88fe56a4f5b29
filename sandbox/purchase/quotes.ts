/*
 * Works out what a purchase costs now and keeps the result as a quote under a new trace id. Wanted
 * rows become checked lines, the lines are grouped by farm, and each farm's share gets its way of
 * delivery, coupon, freight and bill, in that order, since each later step needs the earlier ones.
 * The pricing itself stores nothing, so the checkout can run it again and compare it with the
 * stored shares. A quote is stored only when no share has an objection to its coupon.
 */
import type { WeChatPayParams } from '../../src/host/device.ts'
import { chosenCoupon, tryCoupon, type CouponUser } from '../coupons/coupons.ts'
import { find, refuse, reply, signedIn, type BodyOf, type Domain, type User, type World } from '../domain.ts'
import type { Farm } from '../farm/farms.ts'
import { deliveryTimes, servicesOf, type Goods, type GoodsService, type Sku } from '../goods/goods.ts'
import { memberLevel } from '../membership/members.ts'
import { regionName } from '../places/regions.ts'
import { addBills, billFarm, billLine, type Bill } from './bill.ts'
import { commonMethods, freight, type Destination, type ShippingMethod } from './delivery.ts'

declare module '../domain.ts' {
  interface World {
    /** By trace id. */
    quotes: Map<string, Quote>
  }
}

/**
 * Held in `world.quotes`. The shares stay as they were priced, because the checkout measures
 * today's prices against them; changing them later would hide a difference.
 */
export interface Quote {
  user_id: number
  shares: Share[]
  /** What its order was answered; every quote serves one. */
  ordered?: { answer: WeChatPayParams | null }
}

/** What is bought at one farm. */
export interface Share {
  /**
   * Carried beside the `farm` record so that shares can be added up without reading what is shown.
   */
  bill: Bill
  remark: string
  coupon?: CouponUser
  /** Why the coupon can't be used. */
  objection?: string
  /** As the quote and the order show it. */
  farm: ReturnType<typeof shareRecord>
  /** What the buyer should know. */
  warning?: string
}

interface Line {
  goods: Goods
  sku: Sku
  qty: number
  service?: GoodsService
}

/** What is wanted; refuses what can't be had. */
function readLines(world: World, wanted: any[] = []): Line[] {
  if (!wanted.length) throw refuse(400, '没有要购买的商品')
  return wanted.map(({ goods_sku_id, number, goods_service_id }) => {
    const sku = find(world.skus, 'goods_sku_id', goods_sku_id)
    const goods = find(world.goods, 'goods_id', sku.goods_id)
    const qty = Number(number)
    // Text is accepted if it reads as a whole number: '2' gives 2, while '1.5', 0 and a missing
    // number are refused.
    if (!Number.isInteger(qty) || qty < 1) throw refuse(400, '数量错误')
    if (!goods.status || !sku.status || goods.deleted_status || sku.deleted_status)
      throw refuse(400, `“${goods.name}”已下架`)
    if (sku.stock < qty) throw refuse(400, `“${goods.name}”库存不足`)
    // The service is searched among those of these goods only, so an id that belongs to other
    // goods is not found.
    const service = goods_service_id ? find(servicesOf(world, goods), 'service_id', goods_service_id) : undefined
    return { goods, sku, qty, service }
  })
}

/** Where the goods go. A buyer who has no address yet asks with made-up regions, from which no way can be told. */
export function readDestination({
  address: [province_id] = [],
  coordinate: [lng, lat] = [],
}: any): Destination | undefined {
  // Without a destination only the goods decide how they can travel. A known province without
  // coordinates has no point, and the distance then counts as 0 metres, which is within the farm's
  // own range.
  if (!regionName(Number(province_id))) return
  return { province_id: Number(province_id), point: lng && lat ? { lng, lat } : undefined }
}

/**
 * Asks twice in order to tell two refusals apart: first without the address, when the goods have
 * no method in common at all, then with it, when the address rules out what was left.
 */
function chooseMethod(farm: Farm, goods: Goods[], wanted: ShippingMethod | 0, to?: Destination) {
  if (!commonMethods(farm, goods).length) throw refuse(400, `“${farm.name}”的这些商品要分开结算`)
  const methods = commonMethods(farm, goods, to)
  if (!methods.length) throw refuse(403, `这个地址超出“${farm.name}”的配送范围`)
  // No wish takes the first method left. `commonMethods` lists 3 before 1, so the farm's own
  // delivery comes before the courier.
  if (!wanted) return methods[0]
  if (!methods.includes(wanted)) throw refuse(400, `“${farm.name}”送不到这里，请换一种配送方式`)
  return wanted
}

/**
 * One line as the quote and the order show it. The figures of `billLine` are spread into it, so
 * the same record is later read for the coupon and the bill.
 */
const lineRecord = ({ farm, level, method }: Terms, { goods, sku, qty, service }: Line) => ({
  goods_id: goods.goods_id,
  goods_sku_id: sku.goods_sku_id,
  goods_name: goods.name,
  goods_sku_name: sku.name,
  goods_sku_image: sku.image,
  ...billLine(sku, qty, !!level, service?.price),
  service_json: service ? [{ name: service.name, price: service.price }] : [],
  goods_info: {
    max_shipping_time: goods.max_shipping_time,
    max_delivery_time: goods.max_delivery_time,
    expect_time_show: goods.expect_time_show,
    config: { date_list: deliveryTimes(farm, goods) },
    goods_service_group_id: goods.goods_service_group_id,
    shipping: method && { type: method },
  },
})

interface Terms {
  farm: Farm
  /** The buyer's, as a member of the farm. */
  level?: number
  /** None when the buyer fetches the goods. */
  method?: ShippingMethod
}

/**
 * Puts together what is shown of one farm. When the buyer fetches the goods there is no method:
 * the delivery type becomes 2, the farm's freight rule is left out and `charged` is empty. Goods
 * with a fee of their own set `charge_type` to 1, which must stay after the farm's rule or the
 * rule would overwrite it.
 */
function shareRecord(terms: Terms, lines: ReturnType<typeof lineRecord>[], bill: Bill, charged: Line[], extra: any) {
  const { farm, level, method } = terms
  const { farm_id, name, header } = farm
  const hasFee = charged.some(({ goods }) => goods.application)
  return {
    farm_info: { farm_id, name, header },
    expected_delivery_type: (method ? 1 : 2) as 1 | 2,
    details: {
      beans: bill.beans,
      freight: bill.freight,
      expect_start_time: Number(extra.expect_start_time) || 0,
      expect_end_time: Number(extra.expect_end_time) || 0,
    },
    goods_list: lines,
    shipping_details: {
      type: method,
      total_fee: bill.freight,
      ...(method && farm.freight[method]),
      ...(hasFee && { charge_type: 1 as const }),
      ids: charged.map(({ sku }) => sku.goods_sku_id),
    },
    for_fee_details: method === 3 && bill.freight && !hasFee ? '按农场到收货地址的距离计算' : '',
    farm_member_discount_details: level ? { level } : undefined,
  }
}

/**
 * The farm's own row from a list in the request. Ids are compared as numbers because they may come
 * as text; a farm without a row gets an empty object, so its fields read as undefined.
 */
const ofFarm = (rows: any[] = [], id: number) => rows.find(({ farm_id }) => Number(farm_id) === id) ?? {}

function priceShare(world: World, me: User, farm: Farm, bought: Line[], goods_order: any): Share {
  const { farm_id, is_self_pickup, name } = farm
  const isPickup = Number(goods_order.expected_delivery_type) === 2
  if (isPickup && !is_self_pickup) throw refuse(400, `“${name}”没有自提点`)
  const goods = bought.map((line) => line.goods)
  const to = readDestination(goods_order)
  const extra = ofFarm(goods_order.farm_extra, farm_id)
  // NaN when the buyer has not chosen, which counts as no wish just like 0.
  const wanted = Number(extra.shipping_method_type) as ShippingMethod | 0
  const method = isPickup ? undefined : chooseMethod(farm, goods, wanted, to)
  const terms: Terms = { farm, level: memberLevel(world, me.user_id, farm_id), method }
  const lines = bought.map((line) => lineRecord(terms, line))

  const coupon = chosenCoupon(world, me, farm_id, goods_order.coupon)
  // Reads the finished lines, so it has to come after them and before the bill, which needs the
  // amount taken off. A coupon that can't be used stays on the share together with the reason.
  const { off, reason } = coupon ? tryCoupon(world, coupon, lines) : { off: 0, reason: '' }
  // Goods with free freight are left out here, so neither their pieces nor a fee of their own
  // reach `freight`.
  const charged = method ? bought.filter((line) => !line.goods.is_free_freight) : []
  // Beans are cut to a whole number that is not negative: 12.7 gives 12, while -3 or something
  // unreadable gives 0.
  const bill = billFarm(lines, {
    freight: method && freight(farm, method, charged, to),
    coupon: off,
    beans: Math.max(0, Math.floor(Number(ofFarm(goods_order.beans, farm_id).number) || 0)),
  })
  // The goods could go with the farm itself, yet the courier was taken without the buyer asking
  // for it. As 3 comes first, only the address can have ruled it out.
  const isFar = method === 1 && !wanted && commonMethods(farm, goods).includes(3)
  return {
    bill,
    remark: String(extra.remark ?? '').slice(0, 100),
    coupon,
    objection: reason,
    farm: shareRecord(terms, lines, bill, charged, extra),
    warning: isFar ? `收货地址超出“${name}”的自送范围，将由快递配送` : undefined,
  }
}

/** What a purchase costs today, farm by farm. */
export function priceShares(
  world: World,
  me: User,
  { goods_sku, goods_order = {} }: BodyOf<'/api/ma/goodsOrder/getTmpGoodsOrder'>,
) {
  // All lines are read before any farm is priced, so one line that can't be had refuses the whole
  // purchase.
  const lines = readLines(world, goods_sku)
  // A set keeps the order of first appearance: lines of farms 7, 9 and 7 give two shares, that of
  // 7 with two lines and then that of 9.
  const farm_ids = [...new Set(lines.map(({ goods }) => goods.farm_id))]
  return farm_ids.map((farm_id) => {
    const bought = lines.filter(({ goods }) => goods.farm_id === farm_id)
    return priceShare(world, me, find(world.farms, 'farm_id', farm_id), bought, goods_order)
  })
}

export const quotes: Domain = {
  seed: () => ({ quotes: new Map() }),

  services: {
    '/api/ma/goodsOrder/getTmpGoodsOrder': signedIn(({ world, me, body, headers }) => {
      const trace_id = crypto.randomUUID()
      headers.set('X-Trace-Id', trace_id) // refused quotes carry one too, but nothing can be ordered with it
      const shares = priceShares(world, me, body)
      const objection = shares.find((share) => share.objection)?.objection
      // Thrown before the quote is stored, so the trace id in the header leads to nothing.
      if (objection) throw refuse(400, `优惠券不能使用：${objection}`)
      world.quotes.set(trace_id, { user_id: me.user_id, shares })
      const quote = {
        price_details: addBills(shares.map(({ bill }) => bill)),
        farm_list: shares.map(({ farm }) => farm),
      }
      // Only the first warning is told, even if several farms have one.
      const warning_msg = shares.find(({ warning }) => warning)?.warning
      return reply(quote, warning_msg ? { warning_code: 2402, warning_msg } : undefined)
    }),
  },
}
