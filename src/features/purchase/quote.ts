import type { CouponRecord } from '@/features/coupons/coupons'
import {
  shownPrice,
  type BoughtGoods,
  type GoodsPayLine,
  type ShippingMethodType,
  type SkuRecord,
  type TimeWindow,
} from '@/features/goods/goods'
import type { Schedule } from '@/features/goods/times'
import type { WeChatPayParams } from '@/host'
import { sumDiscounts, type FarmDiscounts } from '@/records/goods'
import type { PayInfo } from '@/records/payment'
import type { Lacking } from '@/utils/api'
import { sum } from '@/utils/money'

// What the server is asked for a price, and what it answers. Money is in fen, times are in seconds.

/**
 * What is bought, and how it is to come: sent alike for the price and for the order. Whatever changes here makes the
 * price vanish until it is asked for again; what changes no price is named in `free` (`checkout/price.ts`).
 */
export interface Purchase {
  goods_sku: { goods_sku_id: number; number: number; goods_service_id: number | null }[]
  goods_order: {
    /** Region ids, from the province down. */
    address: number[]
    address_detail: string
    recipient_name: string
    recipient_mobile: string
    coordinate: [lng: number, lat: number] | []
    farm_extra: FarmExtra[]
    beans: { farm_id: number; number: number }[]
    coupon: { coupon_user_id: number }[]
    /** 1 the goods are delivered, 2 the buyer fetches them. */
    expected_delivery_type?: 1 | 2
    expect_pickup_time?: number | null
    pickup_repository_id?: number | null
  }
}

/** What the buyer wants of a farm. */
export interface FarmExtra {
  farm_id: number
  remark: string | null
  expect_start_time: number | null
  expect_end_time: number | null
  shipping_method_type: ShippingMethodType | null
}

/** A line that the server has not priced yet. */
export const unpricedGoods = ({ goods_id, goods_sku_id, goods, goods_sku, qty }: UnpricedLine): BoughtGoods => ({
  goods_id,
  goods_sku_id,
  goods_name: goods.name,
  goods_sku_name: goods_sku.name,
  goods_sku_image: goods_sku.image,
  qty,
  unit_price: goods_sku.real_price,
  goods_sku_real_price: goods_sku.real_price,
})
type UnpricedLine = Pick<GoodsPayLine, 'goods_id' | 'goods_sku_id' | 'goods' | 'goods_sku' | 'qty'>

export interface QuoteGoods extends BoughtGoods {
  service_price: number
  member_discount?: number
  marketing?: number
  change_price?: number
  goods_info: {
    max_shipping_time?: number
    max_delivery_time?: number
    expect_time_show?: number[]
    config?: { date_list?: TimeWindow[] }
    goods_service_group_id?: number
    shipping?: { type?: ShippingMethodType }
  }
}

export interface QuoteFarm extends FarmDiscounts {
  farm_info: { farm_id: number; name: string; header: string }
  details: { beans: number; freight: number }
  goods_list: QuoteGoods[]
  shipping_details: {
    type?: ShippingMethodType
    total_fee: number
    /** 1 fixed, 2 by rule; nothing for goods that are fetched. */
    charge_type?: number
    /** 1 by pieces, 2 by metres. */
    rule_type?: number
    start_num?: number
    start_fee?: number
    extra_num?: number
    extra_fee?: number
    /** The varieties that the rule covers. */
    ids?: number[]
    /** The farm has set the fee of this order by hand. */
    is_change_freight?: boolean | number
  }
  for_fee_details?: string
  farm_member_discount_details?: { level: number }
}

type LineOf<Farm extends Pick<QuoteFarm, 'goods_list'>> = Farm['goods_list'][number]
/** A farm's part of a quote, or of an order, as servers tell it. */
export type ToldFarm<Farm extends QuoteFarm = QuoteFarm> = Lacking<
  Omit<Farm, 'goods_list'>,
  'farm_info' | 'details' | 'shipping_details'
> & {
  goods_list?: Lacking<LineOf<Farm>, 'goods_info' | 'service_price'>[]
}

/** A farm's part of a quote, or of an order, with what the server has left out. */
export const wholeFarm = <Farm extends QuoteFarm>(farm: ToldFarm<Farm>) =>
  ({
    ...farm,
    farm_info: { farm_id: 0, name: '', header: '', ...farm.farm_info },
    details: { beans: 0, freight: 0, ...farm.details },
    shipping_details: { total_fee: 0, ...farm.shipping_details },
    goods_list: (farm.goods_list ?? []).map((line) => ({ goods_info: {}, service_price: 0, ...line })),
  }) as unknown as Farm

/** What a price is made of, as long as none of it is told. */
export const noPrice = {
  original_total_price: 0,
  beans: 0,
  freight: 0,
  coupon: 0,
  reality_price: 0,
  service_price: 0,
  marketing: 0,
}

/** The quote in an answer, its farms in reverse order, as every list and sum reads them; nothing without a price. */
export function quoteIn({ price_details, farm_list = [] }: ToldQuote): GoodsQuote | undefined {
  if (!price_details || !farm_list.length) return
  return { price_details: { ...noPrice, ...price_details }, farm_list: farm_list.map(wholeFarm).reverse() }
}
type ToldQuote = Partial<Pick<GoodsQuote, 'price_details'>> & { farm_list?: ToldFarm[] }

export interface GoodsQuote {
  price_details: {
    original_total_price: number
    beans: number
    freight: number
    coupon: number
    reality_price: number
    service_price: number
    marketing: number
  }
  farm_list: QuoteFarm[]
}

declare module '@/utils/api' {
  interface Services {
    /** With its name in the header "X-Trace-Id". */
    '/api/ma/goodsOrder/getTmpGoodsOrder': (sent: Purchase) => ToldQuote
    /** How to pay the new order; nothing where the wallet has paid it. */
    '/api/ma/goodsOrder/createGoodsOrder': (
      sent: Purchase & { pay_info: PayInfo; shopping_cart: (number | null)[]; trace_id?: string },
    ) => WeChatPayParams | null
  }
}

/** Why the server refused an order that no longer fits its quote. */
export type Refusal =
  | { err_type: 'DiffTmpGoodsOrderException'; err_data: { goods_price: { goods_info: ChangedGoods[] }[] } }
  | { err_type: string; err_data: { coupon: LostCoupon }[] }

export interface ChangedGoods {
  goods_sku_image: string
  goods_name: string
  price_diff: { now_price: number; difference: number }
}
export type LostCoupon = Pick<CouponRecord, 'discount' | 'validity_start' | 'validity_end'> & { farm: { name: string } }

/** What the change notice lists. */
export type Changes = { type: 'goods'; list: ChangedGoods[] } | { type: 'coupon'; list: LostCoupon[] }

export function changesOf({ err_type, err_data }: Refusal): Changes {
  if (err_type === 'DiffTmpGoodsOrderException') {
    const { goods_price } = err_data as { goods_price: { goods_info: ChangedGoods[] }[] }
    return { type: 'goods', list: [...goods_price].reverse().flatMap(({ goods_info }) => goods_info) }
  }
  return { type: 'coupon', list: (err_data as { coupon: LostCoupon }[]).map(({ coupon }) => coupon) }
}

/** Fen. */
export interface QuoteFigures {
  goodsTotal: number
  beansOff: number
  freight: number
  couponOff: number
  payable: number
  serviceFee: number
  storeDiscount: number
}

export const figuresOf = ({ price_details, farm_list }: GoodsQuote): QuoteFigures => ({
  goodsTotal: price_details.original_total_price,
  beansOff: price_details.beans,
  freight: price_details.freight,
  couponOff: price_details.coupon,
  payable: price_details.reality_price,
  serviceFee: price_details.service_price,
  storeDiscount: sumDiscounts(farm_list, price_details.marketing),
})

interface WantedLine {
  goods_sku: SkuRecord
  qty: number
  goods_service_id?: number | null
}
/** What can be told of a price before the server is asked. */
export const estimateOf = (lines: WantedLine[]) => ({
  goodsTotal: sum(lines.map(({ goods_sku, qty }) => goods_sku.real_price * qty)),
  isReduced: lines.some(({ goods_sku }) => shownPrice(goods_sku).kind !== 'sale'),
  hasServices: lines.some(({ goods_service_id }) => goods_service_id),
})
export type Estimate = ReturnType<typeof estimateOf>

/** Something is done to the goods before they leave. */
export const hasServices = ({ farm_list }: { farm_list: Pick<QuoteFarm, 'goods_list'>[] }) =>
  farm_list.some(({ goods_list }) => goods_list.some(({ service_json }) => service_json?.length))

export type FreightFarm = Pick<QuoteFarm, 'farm_info' | 'goods_list' | 'shipping_details' | 'for_fee_details'>

const kilometres = (metres: number) => (metres >= 100_000 ? '99km+' : `${(metres / 1000).toFixed(1)}km`)

/** How a farm reckons its freight, such as "2件内" for 800 fen. */
export function freightLines(rule: QuoteFarm['shipping_details']): [rule: string, fee: number][] {
  const { charge_type, rule_type, total_fee, start_num, start_fee = 0, extra_num = 0, extra_fee } = rule
  if (rule.is_change_freight) return [['', total_fee]]
  if (charge_type === 1) return [['固定运费', total_fee]]
  if (charge_type !== 2 || !rule_type) return []
  const [start, extra] =
    rule_type === 1 ? [`${start_num}件内`, `超${extra_num}件 加`] : ['起步价', `超${kilometres(extra_num)} 加`]
  return extra_fee
    ? [
        [start, start_fee],
        [extra, extra_fee],
      ]
    : [[start, start_fee]]
}

/** How long these goods take: each time the longest of them, and the farm's delivery windows. */
export function timingOf(goods: QuoteGoods[]): Schedule {
  const infos = goods.map(({ goods_info }) => goods_info)
  const tellArrival = infos.filter(({ expect_time_show }) => expect_time_show?.includes(2))
  return {
    preparation: Math.max(0, ...infos.map(({ max_shipping_time }) => max_shipping_time ?? 0)),
    delivery: Math.max(0, ...tellArrival.map(({ max_delivery_time }) => max_delivery_time ?? 0)),
    windows:
      infos
        .map(({ config }) => config?.date_list ?? [])
        .filter(({ length }) => length)
        .at(-1) ?? [],
  }
}

/** Keeps typed beans within what the buyer owns and below what the goods cost; says why it changed them. */
export function checkBeans(typed: number, cost: number, owned = Infinity) {
  if (typed > owned) return { bean: owned, reason: '不能超过已有农豆' }
  if (typed > 0 && typed >= cost) return { bean: Math.max(0, cost - 1), reason: '农豆减免不能超过或等于总价' }
  return { bean: typed }
}
