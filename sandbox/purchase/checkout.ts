/*
 * Turns a purchase request into orders, takes what is owed from the wallet or asks the phone for
 * it, and lets an unpaid order be paid later. The request is priced afresh with the same function
 * that made its quote, and the two results are compared before anything changes. Only then do
 * wallet, orders and cart follow, in that order. The stored quote is the shared state: it
 * remembers the answer its order got, so asking again makes no second order.
 */
import { prepay } from '../account/payments.ts'
import { changeWallet } from '../account/wallet.ts'
import { holdingRecord } from '../coupons/coupons.ts'
import { find, newId, refuse, signedIn, type Domain, type World } from '../domain.ts'
import { billOf, makeOrder, markPaid, ordersOf, paidAsOne, type Order } from '../orders/orders.ts'
import { readRecipient } from '../orders/recipients.ts'
import { addBills, type Bill } from './bill.ts'
import { takeFromCart } from './cart.ts'
import { priceShares, type Quote, type Share } from './quotes.ts'

function readPickup({ farms }: World, shares: Share[], order: any): Order['pickup'] {
  if (Number(order.expected_delivery_type) !== 2) return
  const { pickup_points } = find(farms, 'farm_id', shares[0].farm.farm_info.farm_id)
  // The point is searched only among those of the first share's farm, so a point of another farm
  // is not found.
  const { repository_id } = find(pickup_points, 'repository_id', order.pickup_repository_id, '请选择自提点')
  const expect_pickup_time = Number(order.expect_pickup_time)
  // A missing time becomes NaN and is refused here just as 0 is.
  if (!expect_pickup_time) throw refuse(400, '请选择自提时间')
  return { repository_id, expect_pickup_time }
}

/**
 * Shares and orders both carry a `bill`, so one sum serves the quote, the new prices and the
 * payment.
 */
const total = (shares: { bill: Bill }[]) => addBills(shares.map(({ bill }) => bill))

/** Refuses an order when its prices or coupons are no longer those of its quote. */
function checkQuote(world: World, { shares: quoted }: Quote, shares: Share[]) {
  const lines = quoted.flatMap(({ farm }) => farm.goods_list)
  const prices = new Map(lines.map(({ goods_sku_id, unit_price }) => [goods_sku_id, unit_price]))
  const goods_price = shares.map(({ farm }) => ({
    goods_info: farm.goods_list.flatMap(({ goods_sku_id, goods_sku_image, goods_name, unit_price }) => {
      // A price that fell counts as changed too: 500 quoted and 450 now gives -50. Goods the quote
      // doesn't know give 0 here and are left to the comparison of totals below.
      const difference = unit_price - (prices.get(goods_sku_id) ?? unit_price)
      return difference ? { goods_sku_image, goods_name, price_diff: { now_price: unit_price, difference } } : []
    }),
  }))
  const changed = goods_price.filter(({ goods_info }) => goods_info.length)
  const lost = shares.flatMap(({ coupon, objection }) => (coupon && objection ? holdingRecord(world, coupon) : []))
  const refuseFor = (message: string, err_type: string, err_data: unknown) =>
    refuse(403, message, { err_content: { err_type, err_data } })
  if (changed.length) throw refuseFor('商品价格已变动', 'DiffTmpGoodsOrderException', { goods_price: changed })
  if (lost.length) throw refuseFor('优惠券已失效', 'InvalidCouponException', lost)
  // Catches what the first two checks don't name, such as another quantity or a higher freight.
  if (total(shares).reality_price !== total(quoted).reality_price) throw refuse(400, '订单内容已变化，请重新确认金额')
}

/** Asks for the money by phone; the answer holds what the phone needs. */
function askPayment(world: World, orders: Order[]) {
  const title = orders.map(({ farm }) => farm.farm_info.name).join('、')
  const amount = total(orders).reality_price
  // A function and not a value, so that it tells the status at the moment it is called, not the
  // one at the time of asking.
  const isOwed = () => orders.every(({ status }) => status === 0)
  return prepay(world, { amount, title, isOwed, onPaid: () => markPaid(world, orders, false) }).app
}

/** From a quote to a paid order. */
export const checkout: Domain = {
  services: {
    '/api/ma/goodsOrder/createGoodsOrder': signedIn(({ world, me, body }) => {
      const quote = world.quotes.get(body.trace_id)
      // An unknown trace id and somebody else's quote get the same refusal; a request without any
      // trace id goes on without a quote.
      if (body.trace_id !== undefined && quote?.user_id !== me.user_id) throw refuse(400, '请重新确认订单')
      if (quote?.ordered) return quote.ordered.answer // browsers ask again by themselves when a connection breaks
      const shares = priceShares(world, me, body)
      if (quote) checkQuote(world, quote, shares)
      const terms = {
        goods_order_id: newId(world),
        recipient: readRecipient(body.goods_order),
        pickup: readPickup(world, shares, body.goods_order),
      }

      const { reality_price, beans } = total(shares)
      const isWallet = body.pay_info?.pay_type === 'Wallet'
      if (!isWallet && !reality_price) throw refuse(400, '订单金额为0，请使用余额支付')
      // Beans are taken with either way of paying, money only from the wallet. If this throws, no
      // order has been made and the cart is untouched.
      changeWallet(world, me, '购买农产品', { money: isWallet ? -reality_price : 0, beans: -beans })

      const made = shares.map((share) => makeOrder(world, me, share, terms))
      takeFromCart(world, me, body.shopping_cart ?? [])
      if (isWallet) markPaid(world, made, isWallet)
      const answer = isWallet ? null : askPayment(world, made)
      // The answer is wrapped in an object because a wallet order answers null, and `ordered` must
      // still count as set. Nothing is awaited since `ordered` was looked at, so a repeated
      // request can't come in between.
      if (quote) quote.ordered = { answer }
      return answer
    }),

    '/api/ma/goodsOrder/goodsOrderAgainPay': signedIn(({ world, me, body }) => {
      const order = find(ordersOf(world, me), 'goods_order_id', body.goods_order_id)
      const { reality_price } = billOf(world, order)
      const refuseAndReload = (message: string) => refuse(400, message, { warning_code: 200 })
      if (order.status !== 0) throw refuseAndReload('订单已支付或已关闭')
      // A missing amount becomes NaN, which equals nothing, so it is refused as well.
      if (Number(body.order_info?.reality_price) !== reality_price) throw refuseAndReload('订单金额已变化')
      const orders = paidAsOne(world, order)
      if (body.pay_info?.pay_type !== 'Wallet') return askPayment(world, orders)
      // Only money this time: the beans were taken when the order was created.
      changeWallet(world, me, '购买农产品', { money: -reality_price })
      markPaid(world, orders, true)
    }),
  },
}
