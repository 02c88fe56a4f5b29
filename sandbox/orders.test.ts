/*
 * Plays a buyer against the sandbox world and checks how a quote turns into orders. A shopper
 * builds one purchase body and uses it twice: the quote call returns a trace id, and the order
 * call sends the same body back with that id. The tests then look straight into the world's
 * wallet, stock, cart, coupons and payments. To prove that a refused order changed nothing, they
 * compare a JSON text of that state from before and after.
 */
import { expect, it } from 'vitest'
import { visit } from './visit.ts'

/** Somebody who buys what lies in the cart, all that is in stock, and has it sent home. */
function shopper() {
  const sandbox = visit()
  const { world, me, send, ask } = sandbox
  // The buyer's cart may hold sold-out goods, which are left out here so that the quote isn't
  // refused on their account.
  const inStock = ({ goods_sku_id }: { goods_sku_id: number }) =>
    world.skus.find((sku) => sku.goods_sku_id === goods_sku_id)!.stock > 0
  const lines = world.cart.filter((line) => line.user_id === me.user_id && inStock(line))
  const home = world.addresses[0]
  const coupon = world.couponUsers.find(({ user_id }) => user_id === me.user_id)!

  // Fields in more come last and replace the defaults, so a test can change the address or drop
  // the beans and keep the rest.
  const purchase = (more: object = {}) => ({
    goods_sku: lines.map(({ goods_sku_id, qty, goods_service_id }) => ({
      goods_sku_id,
      number: qty,
      goods_service_id,
    })),
    goods_order: {
      address: [home.province_id, home.city_id, home.district_id, home.street_id],
      address_detail: home.address,
      recipient_name: home.name,
      recipient_mobile: home.mobile,
      coordinate: home.coordinate,
      farm_extra: [],
      beans: [{ farm_id: 201, number: 100 }],
      coupon: [{ coupon_user_id: coupon.coupon_user_id }],
      ...more,
    },
  })
  async function quote(more?: object) {
    const answer = await send('/api/ma/goodsOrder/getTmpGoodsOrder', purchase(more))
    // The trace id comes from a response header, not the body, which is why this call uses send
    // and reads the raw answer.
    return { trace_id: answer.headers.get('X-Trace-Id'), ...(await answer.json()) }
  }
  const order = (trace_id: string, pay_type = 'Wallet', more?: object) => {
    const shopping_cart = lines.map(({ shopping_cart_id }) => shopping_cart_id)
    const body = { ...purchase(more), pay_info: { pay_type }, shopping_cart, trace_id }
    return ask('/api/ma/goodsOrder/createGoodsOrder', body)
  }
  /** All that an order may change. */
  const state = () =>
    JSON.stringify([me.wallet, world.cart, world.skus, world.orders, world.payments, world.couponUsers])
  return { ...sandbox, lines, coupon, quote, order, state }
}

it('makes one order for each farm from a quote, once, and takes what the quote said', async () => {
  const { world, me, lines, coupon: held, quote, order, state } = shopper()
  const stock = () => lines.map((line) => world.skus.find((sku) => sku.goods_sku_id === line.goods_sku_id)!.stock)
  // The wallet is spread into a new object, because the order changes me.wallet in place and a
  // plain reference would move along with it.
  const before = { ...me.wallet, stock: stock() }
  const { data, trace_id } = await quote()
  const { original_total_price, marketing, coupon, beans, service_price, freight, reality_price } = data.price_details
  // The 100 beans asked for in the purchase take 100 off the price, so one bean counts as one unit
  // of money.
  expect([coupon, beans]).toEqual([1500, 100])
  expect(reality_price).toBe(original_total_price - marketing - coupon - beans + service_price + freight)

  expect(await order(trace_id)).toMatchObject({ code: 200 })
  expect(me.wallet).toEqual({ balance: before.balance - reality_price, balance_nd: before.balance_nd - 100 })
  expect(stock()).toEqual(before.stock.map((count, i) => count - lines[i].qty))
  expect(world.cart).toHaveLength(1)
  expect(held.status).toBe(2)
  // New orders are pushed to the end of the list, one for each farm, so the last three are those
  // of this purchase.
  const made = world.orders.slice(-3)
  expect(made.map(({ farm_id, status }) => [farm_id, status])).toEqual([
    [206, 1],
    [203, 1],
    [201, 1],
  ])
  expect(made.reduce((sum, { bill }) => sum + bill.reality_price, 0)).toBe(reality_price)

  // The quote is used up by now: a second order with the same trace id must fail without taking
  // money or stock again.
  const after = state()
  expect(await order(trace_id)).toMatchObject({ code: 400 })
  expect(state()).toBe(after)
})

it('names what has changed since the quote, prices or coupons, and orders nothing', async () => {
  const { world, lines, coupon, quote, order, state } = shopper()
  const { trace_id } = await quote()
  const sku = world.skus.find(({ goods_sku_id }) => goods_sku_id === lines[0].goods_sku_id)!
  sku.real_price += 120
  // Taken after the price was raised, so that the comparison below shows what the order did and
  // not what the test did.
  const before = state()
  const { code, err_content } = await order(trace_id)
  expect(code).toBe(403)
  expect(err_content.err_type).toBe('DiffTmpGoodsOrderException')
  expect(err_content.err_data.goods_price).toMatchObject([
    { goods_info: [{ price_diff: { now_price: sku.real_price, difference: 120 } }] },
  ])
  expect(state()).toBe(before)

  // Prices are compared before coupons, so the old price has to return for the coupon check to be
  // reached. The same trace id still serves, since a refused order doesn't use up its quote.
  sku.real_price -= 120
  const issued = world.coupons.find(({ coupon_id }) => coupon_id === coupon.coupon_id)!
  issued.is_withdrawn = true
  expect(await order(trace_id)).toMatchObject({
    code: 403,
    err_content: { err_data: [{ coupon: { discount: 1500, farm: { name: '崇禾生态农场' } } }] },
  })
  expect(await quote()).toMatchObject({ code: 400 })
})

it('orders nothing else than was quoted, nothing from a refused quote and nothing that the wallet can’t pay', async () => {
  const { me, quote, order, state } = shopper()
  const away = { address: [540000, 540100, 540102] }
  const refused = await quote(away)
  // Even a refused quote answers with a trace id, which lets the test try to order with it.
  expect(refused).toMatchObject({ code: 403, trace_id: expect.any(String) })
  const { trace_id } = await quote()
  const before = state()
  expect(await order(refused.trace_id)).toMatchObject({ code: 400 })
  // Without its 100 beans the purchase costs 100 more than quoted. No unit price differs, so it is
  // the comparison of totals that refuses it.
  expect(await order(trace_id, 'Wallet', { beans: [] })).toMatchObject({ code: 400 })
  expect(state()).toBe(before)
  me.wallet.balance = 100
  expect(await order(trace_id)).toMatchObject({ code: 400 })
  // Puts the starting balance back; with any other number the state couldn't equal the earlier
  // text.
  me.wallet.balance = 128_650
  expect(state()).toBe(before)
})

it('waits for a payment by phone, which pays all its orders', async () => {
  const { world, me, ask, quote, order } = shopper()
  const { balance } = me.wallet
  const { trace_id, data } = await quote()
  const { data: payment } = await order(trace_id, 'WeChat')
  // The slice holds the order objects themselves, so the status that the payment sets later shows
  // up here without another lookup.
  const made = world.orders.slice(-3)
  expect(made.every(({ status }) => status === 0)).toBe(true)
  expect(world.payments.at(-1)).toMatchObject({ amount: data.price_details.reality_price })
  await ask('/payments', { prepayid: payment.prepayid, outcome: 'paid' })
  expect(made.every(({ status }) => status === 1)).toBe(true)
  // The phone pays the money, so the balance stays as it was; beans would have left the wallet
  // when the order was made.
  expect(me.wallet.balance).toBe(balance)
})
