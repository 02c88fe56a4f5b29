import type { CouponRecord } from '@/features/coupons/coupons'
import { shownPrice, type GoodsInfoItem, type GoodsRecord } from '@/features/goods/goods'
import { deliveryTimeText, shipTimeText } from '@/records/deliveryTexts'
import { formatTime } from '@/utils/format'

/** Such as "商家自送 30km内配送 | 运费：包邮". */
export function deliveryText({ delivery_type, goods_delivery_rules, shipping_desc }: GoodsRecord) {
  const freight = shipping_desc ? `运费：${shipping_desc}` : ''
  if (delivery_type === 1) return `快递配送 ${freight}`
  if (delivery_type !== 3) return ''
  const radius = goods_delivery_rules?.max_distance
  return `商家自送 ${radius ? `${radius / 1000}km内配送 | ` : ''}${freight}`
}

/** Such as "现在下单，预计今天18:00前发货，预计明天10:00前送达"; empty when the goods tell no times. */
export function estimateText(goods: GoodsRecord) {
  const shipping = Math.max(0, goods.max_shipping_time || 0) * 1000
  const delivery = goods.expect_time_show?.includes(2) ? (goods.max_delivery_time || 0) * 1000 : 0
  const windows = goods.farm_delivery_config?.date_list ?? []
  const ship = shipTimeText(shipping)
  const arrival =
    delivery > 0 ? deliveryTimeText(windows[0]?.[0] ?? '', windows.at(-1)?.[1] ?? '', shipping, delivery) : ''
  return ship || arrival ? `现在下单${ship && `，${ship}`}${arrival}` : ''
}

/** The seller's data on the goods that say something. What is made to order gets the date on which it would be made today. */
export function infoItems({ goods_detail }: GoodsRecord) {
  const items = goods_detail?.info_data ?? []
  const days = items.find(({ title }) => title === '生产方式')?.value
  const made = days && Number(days) >= 0 ? String(Math.floor(Date.now() / 1000) + Number(days) * 86_400) : undefined
  return items
    .map((item) => (made && item.title === '生产日期' ? { ...item, value: made } : item))
    .filter(({ value }) => value && Number(value) !== 0)
}

/** What an entry of the data sheet says, for a narrow row or in full. */
export function infoText({ value, form_type }: GoodsInfoItem, look: 'short' | 'full') {
  const [month, day] = look === 'short' ? ['Y.M', 'Y.M.D'] : ['Y年M月', 'Y年M月D日']
  const times = String(value).split(',')
  if (form_type === 'between') return times.map((time) => formatTime(time, month!)).join('至')
  if (form_type === 'date_time') return formatTime(times[0], day!)
  return form_type === 'input' ? `${value}天` : ''
}

/** Where the goods come from, in full. */
export const originText = (goods: GoodsRecord) =>
  [goods.production_region === 1 && goods.production_address_text, goods.production_address_detail]
    .filter(Boolean)
    .join('-')

const priceLabels = { member: '会员价', marketing: '折扣价', sale: '售价' }

/** What the goods cost with the best coupon that their price reaches; nothing when there is none. */
export function priceWithCoupon(goods: GoodsRecord, coupons: CouponRecord[]) {
  const { price, kind, sale } = shownPrice(goods)
  const reaches = (amount: number, { limit_type, limit }: CouponRecord) =>
    limit_type === 1 || (limit_type === 2 && amount >= limit)
  const [bestCoupon] = coupons
    .filter((one) => one.discount > 0 && reaches(sale, one))
    .sort((one, other) => other.discount - one.discount)
  if (!bestCoupon || !reaches(price, bestCoupon)) return
  return {
    price,
    priceLabel: priceLabels[kind],
    bestCoupon,
    priceAfterCoupon: Math.max(1, price - bestCoupon.discount),
  }
}

/** What a seller can promise, by the code in `rights`. */
export const guarantees: Record<number, { name: string; texts: string[] }> = {
  1: {
    name: '提供发票',
    texts: [
      '在禾川汇购物，禾川汇为每一位顾客提供正规发票，确保您的购买记录清晰明了，无论是个人消费还是公司报销，您都可以安心无忧。',
    ],
  },
  2: {
    name: '品质保证',
    texts: [
      '确认收货7天内，发现商品品质/描述不符等并提供有效凭证的，禾川汇购物平台承诺24小时内响应，审核通过后提供退货退款服务。',
      '禾川汇严格筛选商品供应商，所有商品均经过严格的质量检验。禾川汇承诺为您提供品质有保障的产品，让您买得放心，用得安心。',
    ],
  },
  3: { name: '七天无理由', texts: ['支持7天无理由退货'] },
}
