import type { CouponUserRecord } from '@/features/coupons/coupons'
import { noPrice, wholeFarm, type QuoteFarm, type QuoteGoods, type ToldFarm } from '@/features/purchase/quote'
import { ask, type Lacking } from '@/utils/api'
import type { ActedOrder, PickupInfo } from './orders'

// Money is in fen, times are in seconds.

/** Everything about an order. */
export interface OrderGroupDetail {
  goods_order_info: { status: number }
  goods_order_details: {
    goods_order_id: number
    group_id: number
    group_code: string
    status: number
    /** Until when it can be paid. */
    expired_time: number
    create_time: number
    /** The next ones are 0 or missing until then. */
    pay_time?: number
    send_time?: number
    receipt_time?: number
    cancel_time?: number
    /** 3 the farm brings the goods itself. */
    delivery_type?: number
    address: OrderRecipient
  }
  /** The farm whose goods these are; seldom several. */
  farm_list: OrderFarmEntry[]
  price_details: {
    original_total_price: number
    freight: number
    service_price: number
    marketing: number
    coupon: number
    beans: number
    reality_price: number
    all_coupon_user: CouponUserRecord[]
  }
  pickup_details?: { expect_pickup_time: number; pickup_info?: PickupInfo }
  remarks?: { user?: string; cancel_reason?: string }
}

export interface OrderRecipient {
  recipient_name: string
  recipient_mobile: string
  /** The regions, joined by "-". */
  address_text: string
  address_detail: string
}

export interface OrderFarmEntry extends QuoteFarm {
  group_id: number
  /** 2 the buyer fetches the goods. */
  expected_delivery_type: number
  /** When the buyer wants the goods to come; 0 when not told. */
  details: QuoteFarm['details'] & { expect_start_time?: number; expect_end_time?: number }
  goods_list: OrderGoodsLine[]
  aftersale_list?: LineAfterSale[]
  aftersale_refund_list?: Lacking<DifferenceRefund, 'refund_money' | 'refund_beans'>[]
}

export interface OrderGoodsLine extends QuoteGoods {
  item_id: number
}

/** What came of a complaint about a line. */
interface LineAfterSale {
  goods_order_item_id: number
  aftersale_id: number
  refund_money: number
  /** 1 exchanged, 2 returned. */
  serve_type: 1 | 2
}

/** What the farm has paid back because the goods were lighter than thought. */
interface DifferenceRefund {
  /** 1 for such a refund. */
  refund_type: number
  goods_order_item_id: number
  /** With the worth of the beans, a fen each. */
  refund_money: number
  refund_beans: number
  create_time: number
  content?: { title: string; value: number | string }[]
}

const nobody = { recipient_name: '', recipient_mobile: '', address_text: '', address_detail: '' }

type ToldDetail = Partial<Omit<OrderGroupDetail, 'goods_order_info' | 'goods_order_details' | 'farm_list'>> & {
  goods_order_info?: { status?: number }
  goods_order_details?: Lacking<OrderGroupDetail['goods_order_details'], 'status' | 'address'>
  farm_list?: ToldFarm<OrderFarmEntry>[]
}
declare module '@/utils/api' {
  interface Services {
    '/api/ma/goodsOrder/group/details': (sent: { group_id: string }) => ToldDetail
  }
}

/** The order that a scanned link is about: what stands after its first "=". */
export function groupInLink(link = '') {
  try {
    return decodeURIComponent(link).split('=')[1]
  } catch {
    return link.split('=')[1]
  }
}

export async function loadDetail(group_id: string): Promise<OrderGroupDetail | undefined> {
  const told = await ask('/api/ma/goodsOrder/group/details', { group_id })
  if (!told?.farm_list?.length || !told.goods_order_details) return
  const { goods_order_details: about, farm_list, price_details } = told
  return {
    ...told,
    goods_order_info: { status: 0, ...(told.goods_order_info ?? about) },
    goods_order_details: { status: 0, ...about, address: { ...nobody, ...about.address } },
    price_details: { ...noPrice, all_coupon_user: [], ...price_details },
    farm_list: farm_list.map(wholeFarm<OrderFarmEntry>).reverse(),
  }
}

export function orderOfDetail({ goods_order_details, farm_list, price_details, pickup_details }: OrderGroupDetail) {
  const { goods_order_id, group_id, group_code, status } = goods_order_details
  const order: ActedOrder = {
    group_id,
    goods_order_id,
    group_code,
    status,
    amount: price_details.reality_price,
    goods_ids: farm_list[0]!.goods_list.map(({ goods_id }) => goods_id),
    pickup: pickup_details?.pickup_info,
  }
  return order
}
