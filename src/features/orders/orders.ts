import type { Coordinate } from '@/features/addresses/addresses'
import type { WeChatPayParams } from '@/host'
import type { PayInfo } from '@/records/payment'
import { ask, type Lacking } from '@/utils/api'
import { listIn, type PageRequest } from '@/utils/pager'

// Money is in fen, times are in seconds.

/** What a buyer ordered at one farm, as the list shows it. */
export interface OrderGroup {
  order_id: number
  group_id: number
  /** The order's number, as people read it. */
  group_code: string
  /** What is paid: the order behind the group. */
  goods_order_id: number
  farm_id: number
  name: string
  /** The farm's picture; may be empty. */
  header: string
  status: number
  goodsOrderItem: OrderItem[]
  real_total_money: number
  /** 1 the goods are delivered, 2 the buyer fetches them. */
  expected_delivery_type: 1 | 2
  receiving_info: OrderAddress
  pickup_info?: PickupInfo
  /** The latest parcel; an empty list when there is none. */
  logistics: ParcelSummary | []
  /** 2 is rice that stays in the barn: the buyer has a voucher for it. */
  goods_type: 1 | 2
}

export interface OrderItem {
  item_id: number
  goods_id: number
  goods_sku_image: string
  goods_name: string
  goods_sku_name: string
  qty: number
}

export interface OrderAddress {
  /** The regions, joined by "-". */
  address: string
  detail: string
}

export interface PickupInfo {
  address: string
  coordinate_point: { lat: number | string; lng: number | string }
}

interface ParcelSummary {
  value: string
  /** Such as "运输中"; "签收" when it has arrived. */
  status: string
  delivery_type: number
  /** 1 it has arrived. */
  state: number
}

/** What each status is called: on a row of the list, and over the order's details. */
export const BuyerOrderStatus: Record<number, { row: string; title: string } | undefined> = {
  0: { row: '待支付', title: '等待买家付款' },
  1: { row: '待发货', title: '等待卖家发货' },
  2: { row: '待收货', title: '卖家已发货' },
  3: { row: '待评价', title: '订单待评价' },
  4: { row: '已完成', title: '订单已完成' },
  5: { row: '已取消', title: '订单已取消' },
  6: { row: '售后中', title: '订单售后中' },
  7: { row: '退款中', title: '订单退款中' },
  8: { row: '已退款', title: '订单已退款' },
  9: { row: '已退货', title: '订单已退货' },
  10: { row: '已关闭', title: '订单已关闭' },
  99: { row: '已送达', title: '' },
}

/** Of an order that the farm has brought to the door, until the buyer confirms it. Only the list knows it. */
export const arrivedStatus = 99

/** The parcel that an order's row tells about. */
export const parcelOf = ({ logistics }: OrderGroup) => (Array.isArray(logistics) ? undefined : logistics)

function rowStatus(order: OrderGroup) {
  const parcel = parcelOf(order)
  return order.status === 2 && parcel?.delivery_type === 3 && parcel.state === 1 ? arrivedStatus : order.status
}

const untold = {
  name: '',
  header: '',
  status: 0,
  goodsOrderItem: [] as OrderItem[],
  real_total_money: 0,
  receiving_info: { address: '', detail: '' },
  logistics: [] as [],
}

declare module '@/utils/api' {
  interface Services {
    '/api/ma/goodsOrder/group/list': (
      sent: PageRequest & { search: { status?: number } },
    ) => Lacking<OrderGroup, keyof typeof untold>[]
    /** How many orders have each status. */
    '/api/ma/goodsOrder/group/statusCount': () => number[]
    '/api/ma/goodsOrder/cancelReasonList': () => { id: number; remark: string }[]
    /** Of an unpaid order; the reason has its `id` from that list. */
    '/api/ma/goodsOrder/goodsOrderCancel': (sent: { goods_order_id: number; cancel_reason?: number }) => void
    /** Nothing once the wallet has paid. */
    '/api/ma/goodsOrder/goodsOrderAgainPay': (sent: {
      goods_order_id: number
      pay_info: PayInfo
      order_info: { reality_price: number }
    }) => WeChatPayParams | null
    '/api/ma/goodsOrder/group/refund': (sent: { group_id: number; cancel_reason?: number }) => void
    '/api/ma/goodsOrder/group/modifyAddress': (sent: {
      group_id: number
      address: number[]
      address_detail: string
      recipient_name: string
      recipient_mobile: string
      coordinate: Coordinate
    }) => void
    '/api/ma/goodsOrder/group/confirmReceipt': (sent: { group_id: number }) => void
    '/api/ma/goodsOrder/group/delete': (sent: { group_id: number }) => void
    '/api/ma/goodsOrder/group/addOrderGroupCart/:group': (sent: { group: number }) => { goods_sku_ids?: number[] }
  }
}

/** One page of the buyer's orders; of those with one status if there is one. */
export async function loadOrders(page: PageRequest, status?: number) {
  const search = status === undefined ? {} : { status }
  const found = await ask('/api/ma/goodsOrder/group/list', { ...page, search })
  return listIn(found)?.map((told): OrderGroup => {
    const order = { ...untold, ...told, receiving_info: { ...untold.receiving_info, ...told.receiving_info } }
    const goodsOrderItem = order.goodsOrderItem.map((item) => ({ ...item, qty: item.qty ?? 1 }))
    return { ...order, goodsOrderItem, status: rowStatus(order) }
  })
}

/** The row of the order list that a page was opened from, as its address says it; −1 for none. */
type Row = string | number

declare module '@/host/events' {
  interface Events {
    /** A page has changed the order that it shows; the list takes it over. */
    statusUpdata:
      | { updata: true }
      | ({ index: Row; group_id: number } & ({ status: number } | { remove: true } | { address: OrderAddress }))
    /** The order under `goodsDetail` has been reviewed. */
    setStatus: undefined
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** The order to be reviewed. */
    goodsDetail: { group_id: number; goodsOrderItem: OrderItem[] }
  }
}

/** An order as the actions know it, whether it stands in the list or fills a page. */
export interface ActedOrder {
  group_id: number
  goods_order_id: number
  group_code: string
  status: number
  /** What was paid, or has to be. */
  amount: number
  goods_ids: number[]
  pickup?: PickupInfo
}
