/*
 * Turns a confirmed quote into orders, one for each farm's share, and gets them paid. The service
 * finds the quote by its trace id, prices the purchase afresh and compares the two, so that nobody
 * pays another sum than the one they saw. Whatever may refuse comes first; then the wallet is
 * charged, the quote is used up, orders are made and the cart is cleared. Wallet orders are marked
 * paid at once, while the others wait for a callback from the payment. Orders live in
 * world.orders, which the seed starts empty.
 */
import { addBills, type Bill } from './bill.ts'
import { takeFromCart } from './cart.ts'
import { holdingRecord, type CouponUser } from './coupons.ts'
import { find, newId, now, refuse, signedIn, type Domain, type User, type World } from './domain.ts'
import { prepay } from './payments.ts'
import { priceShares, type Quote, type Share } from './quotes.ts'
import { regionName } from './regions.ts'
import { changeWallet } from './wallet.ts'

declare module './domain.ts' {
  // Merges with the World interface of domain.ts, so that other modules see the list with its
  // type; the seed below supplies its value.
  interface World {
    orders: Order[]
  }
}

/** What one buyer ordered at one farm. */
export interface Order {
  order_id: number
  /**
   * Drawn anew for each order, so the orders of one purchase don't share it. Buyers' requests look
   * an order up by this id.
   */
  group_id: number
  goods_order_id: number
  /** The number that people read. */
  group_code: string
  user_id: number
  farm_id: number
  /** 0 to be paid, 1 to be sent, 2 on its way, 3 to be reviewed, 4 finished, 5 cancelled. */
  status: number
  bill: Bill
  /** What was bought, and how it comes. */
  farm: Omit<Share['farm'], 'goods_list'> & { goods_list: OrderItem[] }
  remark: string
  /**
   * The buyer's own coupon record, whose status is set to 2 when the order is made.
   */
  coupon?: CouponUser
  recipient: Recipient
  /** Where and when the buyer fetches the goods. */
  pickup?: { repository_id: number; expect_pickup_time: number }
  create_time: number
  /** Until when it can be paid. */
  expired_time: number
  /**
   * Stays 0 until the order is paid.
   */
  pay_time: number
}

/**
 * A priced line plus an id of its own, given when the order is made, so that a single line of an
 * order can be pointed at.
 */
export type OrderItem = Share['farm']['goods_list'][number] & { item_id: number }

export interface Recipient {
  recipient_name: string
  recipient_mobile: string
  /** From the province down. */
  region_ids: number[]
  address_detail: string
}

/**
 * Other buyers' orders are filtered out before the search, so asking for one of them ends just
 * like asking for an unknown id.
 */
const ordersOf = (world: World, me: User) => world.orders.filter(({ user_id }) => user_id === me.user_id)

export const findOrder = (world: World, me: User, group_id: unknown) =>
  find(ordersOf(world, me), 'group_id', group_id, '订单不存在或已删除')

function readRecipient(order: any): Recipient {
  // A missing address becomes an empty list, which the length check below refuses; every() alone
  // would accept it.
  const region_ids = (order.address ?? []).map(Number)
  const { recipient_name, recipient_mobile, address_detail } = order
  if (!/^1[3-9]\d{9}$/.test(recipient_mobile)) throw refuse(400, '请输入正确的手机号')
  if (!address_detail || !region_ids.length || !region_ids.every(regionName)) throw refuse(400, '请填写收货地址')
  return { recipient_name: String(recipient_name), recipient_mobile, region_ids, address_detail }
}

function readPickup({ farms }: World, shares: Share[], order: any): Order['pickup'] {
  // Undefined stands for an order that isn't fetched by the buyer.
  if (Number(order.expected_delivery_type) !== 2) return
  const points = farms.find(({ farm_id }) => farm_id === shares[0].farm.farm_info.farm_id)!.pickup_points
  const { repository_id } = find(points, 'repository_id', order.pickup_repository_id, '请选择自提点')
  const expect_pickup_time = Number(order.expect_pickup_time)
  // Catches a missing time, 0 and text that isn't a number, since Number gives NaN or 0 for these.
  if (!expect_pickup_time) throw refuse(400, '请选择自提时间')
  return { repository_id, expect_pickup_time }
}

/** Refuses an order when its prices or coupons are no longer those of its quote. */
function checkQuote(world: World, { shares: quoted }: Quote, shares: Share[]) {
  // Shares and lines are paired with the quote by position, so both pricings must list farms and
  // goods in the same order.
  const goods_price = shares.map(({ farm }, i) => ({
    goods_info: farm.goods_list.flatMap(({ goods_sku_image, goods_name, unit_price }, line) => {
      // A line quoted at 1880 that now costs 2000 gives 120, and a cheaper one gives a negative
      // number; both are reported. A line without a counterpart in the quote counts as unchanged
      // here and is left to the comparison of totals.
      const difference = unit_price - (quoted[i]?.farm.goods_list[line]?.unit_price ?? unit_price)
      return difference ? { goods_sku_image, goods_name, price_diff: { now_price: unit_price, difference } } : []
    }),
  }))
  const changed = goods_price.filter(({ goods_info }) => goods_info.length)
  const err_content = { err_type: 'DiffTmpGoodsOrderException', err_data: { goods_price: changed } }
  if (changed.length) throw refuse(403, '商品价格已变动', { err_content })

  const lost = shares.flatMap(({ coupon, objection }) => (coupon && objection ? holdingRecord(world, coupon) : []))
  if (lost.length)
    throw refuse(403, '优惠券已失效', { err_content: { err_type: 'InvalidCouponException', err_data: lost } })
  // Catches what the two checks above can't name, such as other quantities or fewer beans, as long
  // as it moves the sum to be paid.
  if (total(shares) !== total(quoted)) throw refuse(400, '订单内容已变化，请重新确认金额')
}

const total = (shares: Share[]) => addBills(shares.map(({ bill }) => bill)).reality_price

/** Makes the order of one farm, which holds its goods back until it is paid or cancelled. */
function makeOrder(
  world: World,
  me: User,
  { bill, farm, remark, coupon }: Share,
  terms: Pick<Order, 'recipient' | 'pickup'>,
) {
  // Drawn ahead of the object because the readable code ends with it.
  const order_id = newId(world)
  const order: Order = {
    order_id,
    group_id: newId(world),
    goods_order_id: newId(world),
    group_code: `${new Date().getFullYear()}${now()}${order_id}`,
    user_id: me.user_id,
    farm_id: farm.farm_info.farm_id,
    status: 0,
    bill,
    farm: { ...farm, goods_list: farm.goods_list.map((line) => ({ item_id: newId(world), ...line })) },
    remark,
    coupon,
    ...terms,
    create_time: now(),
    expired_time: now() + 900,
    pay_time: 0,
  }
  // Stock falls as soon as the order exists, while the sales count waits for the payment: with 10
  // in stock, an order for 2 leaves 8 even if it is still unpaid.
  for (const { goods_sku_id, qty } of farm.goods_list) find(world.skus, 'goods_sku_id', goods_sku_id).stock -= qty
  if (coupon) coupon.status = 2
  world.orders.push(order)
  return order
}

/**
 * Adds to the sales count without looking at the status, so it must run once for an order. The
 * wallet path calls it directly, the phone path through onPaid.
 */
function markPaid(world: World, orders: Order[]) {
  for (const order of orders) {
    Object.assign(order, { status: 1, pay_time: now() })
    for (const { goods_id, qty } of order.farm.goods_list) find(world.goods, 'goods_id', goods_id).sale += qty
  }
}

/** Asks for the money by phone; the answer holds what the phone needs. */
function askPayment(world: World, orders: Order[]) {
  const title = orders.map(({ farm }) => farm.farm_info.name).join('、')
  const amount = addBills(orders.map(({ bill }) => bill)).reality_price
  // The callback keeps hold of all the orders, so one payment settles them together.
  return prepay(world, { amount, title, onPaid: () => markPaid(world, orders) }).app
}

export const orders: Domain = {
  seed: () => ({ orders: [] }),

  services: {
    '/api/ma/goodsOrder/createGoodsOrder': signedIn(({ world, me, body }) => {
      const quote = world.quotes.get(body.trace_id)
      // An unknown trace id gives undefined here, so it gets the same refusal as somebody else's
      // quote.
      if (quote?.user_id !== me.user_id) throw refuse(400, '请重新确认订单')
      if (quote.isOrdered) throw refuse(400, '订单已经提交，请在订单列表里查看')
      const shares = priceShares(world, me, body)
      checkQuote(world, quote, shares)
      // Read before anything changes, because a bad phone number, address or pickup point still
      // refuses the order.
      const terms = {
        recipient: readRecipient(body.goods_order),
        pickup: readPickup(world, shares, body.goods_order),
      }

      const { reality_price, beans } = addBills(shares.map(({ bill }) => bill))
      const isWallet = body.pay_info?.pay_type === 'Wallet'
      if (!isWallet && !reality_price) throw refuse(400, '订单金额为0，请使用余额支付')
      // Beans are taken now whichever way the money comes. For a price of 5000 with 100 beans, the
      // wallet path passes -5000 and -100, the phone path 0 and -100. It runs before the quote is
      // used up and orders are made, so a purse that is too small leaves both alone.
      changeWallet(world, me, '购买农产品', { money: isWallet ? -reality_price : 0, beans: -beans })

      // Set after the last step that may refuse, so that a buyer can try again with the same quote
      // once the trouble is mended.
      quote.isOrdered = true
      const made = shares.map((share) => makeOrder(world, me, share, terms))
      takeFromCart(world, me, body.shopping_cart ?? [])
      return isWallet ? markPaid(world, made) : askPayment(world, made)
    }),
  },
}
