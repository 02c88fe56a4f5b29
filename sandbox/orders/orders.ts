import { changeWallet } from '../account/wallet.ts'
import type { CouponUser } from '../coupons/coupons.ts'
import { calendar, day, find, newId, now, type Domain, type User, type World } from '../domain.ts'
import { addBills, type Bill } from '../purchase/bill.ts'
import type { Share } from '../purchase/quotes.ts'
import type { Recipient } from './recipients.ts'
import type { Parcel } from './shipments.ts'

declare module '../domain.ts' {
  interface World {
    orders: Order[]
  }
}

/** What one buyer ordered at one farm. */
export interface Order {
  order_id: number
  group_id: number
  /** What was ordered at several farms in one go has the same. */
  goods_order_id: number
  /** The number that people read. */
  group_code: string
  user_id: number
  farm_id: number
  /**
   * 0 to be paid, 1 to be sent, 2 on its way, 3 to be reviewed, 4 finished, 5 cancelled, 6 after-sales, 7 being
   * refunded, 8 refunded, 9 returned, 10 closed.
   */
  status: number
  /** 2 is rice that stays in the barn: the buyer gets a voucher for it. */
  goods_type: 1 | 2
  bill: Bill
  /** What was bought, and how it comes. */
  farm: Omit<Share['farm'], 'goods_list'> & { goods_list: OrderItem[] }
  coupon?: CouponUser
  remark: string
  cancel_reason: string
  recipient: Recipient
  /** Another one whenever the recipient changes, so that a farm notices. */
  address_id: number
  /** Where and when the buyer fetches the goods. */
  pickup?: { repository_id: number; expect_pickup_time: number; /** The lines that are ready. */ item_ids?: number[] }
  parcels: Parcel[]
  /** What the farm paid back because the goods were lighter than thought. */
  refunds: DifferenceRefund[]
  create_time: number
  /** Until when it can be paid. */
  expired_time: number
  /** The wallet has paid; otherwise the money came by phone, and goes back there. */
  isWallet: boolean
  /** The next ones are 0 until then. */
  pay_time: number
  send_time: number
  receipt_time: number
  cancel_time: number
  /** The buyer no longer wants to see it. */
  is_hidden: boolean
}

export type OrderItem = Share['farm']['goods_list'][number] & { item_id: number }

interface DifferenceRefund {
  refund_type: 1
  goods_order_item_id: number
  /** With the worth of the beans, a fen each. */
  refund_money: number
  refund_beans: number
  create_time: number
  content: { title: string; value: number | string }[]
}

/** The orders that somebody sees as a buyer. */
export const ordersOf = (world: World, me: User) =>
  world.orders.filter(({ user_id, is_hidden }) => user_id === me.user_id && !is_hidden)

export const findOrder = (world: World, me: User, group_id: unknown) =>
  find(ordersOf(world, me), 'group_id', group_id, '订单不存在或已删除')

/** An order, with what was ordered at other farms in one go as long as nobody has paid: it is paid, or given up, as one. */
export const paidAsOne = (world: World, order: Order) =>
  order.status === 0 ? world.orders.filter(({ goods_order_id }) => goods_order_id === order.goods_order_id) : [order]

/** What an order has cost, or what paying it takes. */
export const billOf = (world: World, order: Order) => addBills(paidAsOne(world, order).map(({ bill }) => bill))

/** Ends an order before it was sent; the buyer gets back what it took. */
export function cancelOrder(world: World, order: Order, end: Pick<Order, 'status' | 'cancel_reason'>) {
  const { bill, farm, coupon } = order
  for (const { goods_sku_id, qty } of farm.goods_list) find(world.skus, 'goods_sku_id', goods_sku_id).stock += qty
  if (coupon) coupon.status = 1
  const buyer = find(world.users, 'user_id', order.user_id)
  changeWallet(world, buyer, '订单退款', { money: order.isWallet ? bill.reality_price : 0, beans: bill.beans })
  Object.assign(order, end, { cancel_time: now() })
}

/** How long an order waits to be paid, in seconds. */
export const timeToPay = day

/** Makes the order of one farm, which holds its goods back until it is paid or cancelled. */
export function makeOrder(
  world: World,
  me: User,
  share: Share,
  terms: Pick<Order, 'recipient' | 'pickup'> & { goods_order_id?: number },
) {
  const { bill, farm, remark, coupon } = share
  const order_id = newId(world)
  const order: Order = {
    order_id,
    group_id: newId(world),
    goods_order_id: newId(world),
    group_code: `${calendar().year}${now()}${order_id}`,
    user_id: me.user_id,
    farm_id: farm.farm_info.farm_id,
    status: 0,
    goods_type: 1,
    bill,
    farm: { ...farm, goods_list: farm.goods_list.map((line) => ({ item_id: newId(world), ...line })) },
    coupon,
    remark,
    cancel_reason: '',
    ...terms,
    address_id: newId(world),
    parcels: [],
    refunds: [],
    create_time: now(),
    expired_time: now() + timeToPay,
    isWallet: false,
    pay_time: 0,
    send_time: 0,
    receipt_time: 0,
    cancel_time: 0,
    is_hidden: false,
  }
  for (const { goods_sku_id, qty } of farm.goods_list) find(world.skus, 'goods_sku_id', goods_sku_id).stock -= qty
  if (coupon) coupon.status = 2
  world.orders.push(order)
  return order
}

export function markPaid(world: World, orders: Order[], isWallet: boolean) {
  for (const order of orders) {
    Object.assign(order, { status: 1, isWallet, pay_time: now() })
    for (const { goods_id, qty } of order.farm.goods_list) find(world.goods, 'goods_id', goods_id).sale += qty
  }
}

export const isSent = ({ parcels, pickup }: Order, item_id: number) =>
  [...parcels, { item_ids: pickup?.item_ids ?? [] }].some(({ item_ids }) => item_ids.includes(item_id))

/** Sends some lines of an order, or gets them ready for the buyer. All lines sent is the order sent. */
export function sendItems(world: World, order: Order, parcel: Omit<Parcel, 'goods_order_logistics_id'>) {
  const { item_ids, num, sent_at } = parcel
  const same = order.parcels.find((other) => num && other.num === num)
  if (order.pickup) order.pickup.item_ids = [...(order.pickup.item_ids ?? []), ...item_ids]
  else if (same) same.item_ids.push(...item_ids)
  else order.parcels.push({ goods_order_logistics_id: newId(world), ...parcel })
  if (order.farm.goods_list.every(({ item_id }) => isSent(order, item_id)))
    Object.assign(order, { status: 2, send_time: sent_at })
}

export const orders: Domain = {
  seed: () => ({ orders: [] }),

  due: (world) =>
    world.orders
      .filter(({ status }) => status === 0)
      .map((order) => ({
        at: order.expired_time,
        happen: () => cancelOrder(world, order, { status: 5, cancel_reason: '超时未支付' }),
      })),
}
