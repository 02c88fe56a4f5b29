/*
 * Plays purchases from the quote to the review, and after-sales on seeded orders, through the same
 * services that the pages call. Changes are asked for with requests, while results are checked
 * both in the answers and in the world behind them. The tests about buying start from shopper,
 * which fills in a whole purchase; the later ones start from visit and pick a seeded order by its
 * status, goods or refunds. Where nothing may change, a text snapshot is compared before and
 * after.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { visit } from '../visit.ts'
import type { Order } from './orders.ts'

/** Somebody who buys what lies in the cart, all that is in stock, and has it sent home. */
function shopper() {
  const sandbox = visit()
  const { world, me, send, ask } = sandbox
  const inStock = ({ goods_sku_id }: { goods_sku_id: number }) =>
    world.skus.find((sku) => sku.goods_sku_id === goods_sku_id)!.stock > 0
  // Lines that are out of stock are left out of the purchase and so stay in the cart.
  const lines = world.cart.filter((line) => line.user_id === me.user_id && inStock(line))
  const home = world.addresses[0]
  const coupon = world.couponUsers.find(({ user_id }) => user_id === me.user_id)!

  // Quote and order build their request here, so they agree unless a test passes something else in
  // more. It is spread last and replaces whole fields: an empty beans list takes away the 100
  // beans.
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
  // Uses send because the trace id comes in a header of the answer. It is what ties a later order
  // to this quote.
  async function quote(more?: object) {
    const answer = await send('/api/ma/goodsOrder/getTmpGoodsOrder', purchase(more))
    return { trace_id: answer.headers.get('X-Trace-Id'), ...(await answer.json()) }
  }
  // Repeats the purchase next to the quote's trace id. What was passed as more to the quote must
  // be passed here too, or the two differ.
  const order = (trace_id: string, pay_type = 'Wallet', more?: object) => {
    const shopping_cart = lines.map(({ shopping_cart_id }) => shopping_cart_id)
    const body = { ...purchase(more), pay_info: { pay_type }, shopping_cart, trace_id }
    return ask('/api/ma/goodsOrder/createGoodsOrder', body)
  }
  /** All that an order may change. */
  const state = () =>
    JSON.stringify([me.wallet, world.cart, world.skus, world.orders, world.payments, world.couponUsers])
  // Lines and coupon are the world's own objects, so a test sees in them what an order has
  // changed.
  return { ...sandbox, lines, coupon, quote, order, state }
}

it('makes one order for each farm from a quote, once, and takes what the quote said', async () => {
  const { world, me, lines, coupon: held, quote, order, state } = shopper()
  const stock = () => lines.map((line) => world.skus.find((sku) => sku.goods_sku_id === line.goods_sku_id)!.stock)
  // The wallet is copied, so that the order can't change the numbers it is compared with.
  const before = { ...me.wallet, stock: stock() }
  const { data, trace_id } = await quote()
  const { original_total_price, marketing, coupon, beans, service_price, freight, reality_price } = data.price_details
  expect([coupon, beans]).toEqual([1500, 100])
  // Beans come off the price one for one with money, as the coupon does; service and freight are
  // added after.
  expect(reality_price).toBe(original_total_price - marketing - coupon - beans + service_price + freight)

  expect(await order(trace_id)).toMatchObject({ code: 200 })
  expect(me.wallet).toEqual({ balance: before.balance - reality_price, balance_nd: before.balance_nd - 100 })
  expect(stock()).toEqual(before.stock.map((count, i) => count - lines[i].qty))
  expect(world.cart).toHaveLength(1)
  expect(held.status).toBe(2)
  // New orders are added at the end, one for each of the three farms in the cart.
  const made = world.orders.slice(-3)
  expect(made.map(({ farm_id, status }) => [farm_id, status])).toEqual([
    [206, 1],
    [203, 1],
    [201, 1],
  ])
  // The bills are shares of one price, and rounding may neither lose nor add a fen.
  expect(made.reduce((sum, { bill }) => sum + bill.reality_price, 0)).toBe(reality_price)

  // The same trace id sent again is answered like a success but must not take money, stock or
  // coupons a second time.
  const after = state()
  expect(await order(trace_id)).toMatchObject({ code: 200 })
  expect(state()).toBe(after)
})

it('names what has changed since the quote, prices or coupons, and orders nothing', async () => {
  const { world, lines, coupon, quote, order, state } = shopper()
  const { trace_id } = await quote()
  const sku = world.skus.find(({ goods_sku_id }) => goods_sku_id === lines[0].goods_sku_id)!
  sku.real_price += 120
  // Taken after the price has gone up, since the snapshot holds the goods' prices as well.
  const before = state()
  const { code, err_content } = await order(trace_id)
  expect(code).toBe(403)
  expect(err_content.err_type).toBe('DiffTmpGoodsOrderException')
  expect(err_content.err_data.goods_price).toMatchObject([
    { goods_info: [{ price_diff: { now_price: sku.real_price, difference: 120 } }] },
  ])
  expect(state()).toBe(before)

  // With the old price back, only the coupon can be the reason for the next refusal. The trace id
  // is still the first one: a refused order doesn't use up its quote.
  sku.real_price -= 120
  const issued = world.coupons.find(({ coupon_id }) => coupon_id === coupon.coupon_id)!
  issued.is_withdrawn = true
  expect(await order(trace_id)).toMatchObject({
    code: 403,
    err_content: { err_data: [{ coupon: { discount: 1500, farm: { name: '崇禾生态农场' } } }] },
  })
  // The coupon still can't be used, so even a new quote with it is refused.
  expect(await quote()).toMatchObject({ code: 400 })
})

it('orders nothing else than was quoted, nothing from a refused quote and nothing that the wallet can’t pay', async () => {
  const { me, quote, order, state } = shopper()
  const away = { address: [540000, 540100, 540102] }
  const refused = await quote(away)
  // A refused quote has a trace id too, which lets the test try to order from it below.
  expect(refused).toMatchObject({ code: 403, trace_id: expect.any(String) })
  const { trace_id } = await quote()
  const before = state()
  expect(await order(refused.trace_id)).toMatchObject({ code: 400 })
  // The trace id is good here, but the beans are missing from what was quoted.
  expect(await order(trace_id, 'Wallet', { beans: [] })).toMatchObject({ code: 400 })
  expect(state()).toBe(before)
  me.wallet.balance = 100
  expect(await order(trace_id)).toMatchObject({ code: 400 })
  // Must be the balance that the wallet had when the snapshot was taken, or the last comparison
  // fails.
  me.wallet.balance = 128_650
  expect(state()).toBe(before)
})

it('waits for a payment by phone, which pays all its orders, and gives back there what is cancelled', async () => {
  const { world, me, ask, quote, order } = shopper()
  const { balance } = me.wallet
  const { trace_id, data } = await quote()
  const { data: payment } = await order(trace_id, 'WeChat')
  // These are the stored orders themselves, so the later checks read their current status without
  // looking them up again.
  const made = world.orders.slice(-3)
  expect(made.every(({ status }) => status === 0)).toBe(true)
  // One payment covers all three orders, for the whole price.
  expect(world.payments.at(-1)).toMatchObject({ amount: data.price_details.reality_price })
  // Stands in for the phone, reporting how the payment went.
  await ask('/payments', { prepayid: payment.prepayid, outcome: 'paid' })
  expect(made.every(({ status }) => status === 1)).toBe(true)
  for (const { group_id } of made) await ask('/api/ma/goodsOrder/group/refund', { group_id, cancel_reason: 31 })
  expect(made.every(({ status }) => status === 8)).toBe(true)
  // The wallet didn't pay, so cancelling must not put money into it.
  expect(me.wallet.balance).toBe(balance)
})

it('pays what was ordered at several farms as one, whichever of its orders is left and opened', async () => {
  const { world, me, ask, quote, order } = shopper()
  const { trace_id, data } = await quote()
  await order(trace_id, 'WeChat')
  const { balance } = me.wallet
  const { reality_price } = data.price_details
  const made = world.orders.slice(-3)
  // The middle order is taken on purpose: it comes last in farm_list only if the record moves it
  // there.
  const { group_id, goods_order_id, farm_id, bill } = made[1]
  const { data: rows } = await ask('/api/ma/goodsOrder/group/list')
  const unpaid = rows.filter((row: Order) => row.goods_order_id === goods_order_id)
  // While unpaid, each row shows the price of the whole purchase, not the order's own share.
  expect(unpaid).toMatchObject(made.map(() => ({ real_total_money: reality_price })))
  const details = async () => (await ask('/api/ma/goodsOrder/group/details', { group_id })).data
  const { farm_list, price_details } = await details()
  expect([farm_list.length, farm_list.at(-1).farm_info.farm_id]).toEqual([3, farm_id])
  expect(price_details).toMatchObject(data.price_details)

  const pay = (order_info: object) =>
    ask('/api/ma/goodsOrder/goodsOrderAgainPay', { goods_order_id, pay_info: { pay_type: 'Wallet' }, order_info })
  // The bill of one order is less than what is due for all three, so paying by it is refused.
  expect(await pay(bill)).toMatchObject({ code: 400, warning_code: 200 })
  expect(await pay({ reality_price })).toMatchObject({ code: 200 })
  expect(me.wallet.balance).toBe(balance - reality_price)
  expect(made.map(({ status }) => status)).toEqual([1, 1, 1])
  // Once paid, each order stands alone and its details show its own bill, where they showed the
  // sum before.
  expect((await details()).price_details).toMatchObject(bill)
})

it('gives back what a cancelled order took', async () => {
  const { world, me, ask, quote, order, state } = shopper()
  // Parsing the snapshot gives a copy that stays as it was. Below, 0 is the wallet, 2 the goods in
  // stock and 5 the coupons, by their places in state.
  const before = JSON.parse(state())
  const { trace_id } = await quote()
  await order(trace_id)
  for (const { group_id } of world.orders.slice(-3))
    expect(await ask('/api/ma/goodsOrder/group/refund', { group_id, cancel_reason: 31 })).toMatchObject({ code: 200 })
  expect(world.orders.slice(-3).map(({ status }) => status)).toEqual([8, 8, 8])
  expect(me.wallet).toEqual(before[0])
  expect(world.skus).toEqual(before[2])
  expect(world.couponUsers).toEqual(before[5])
})

it('closes an order that is not paid in time, and takes no money for it later', async () => {
  // The clock is replaced before the sandbox is made, so that its times and the later jump belong
  // together. It is given back even if the test fails.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { world, me, ask, quote, order } = shopper()
  const { balance } = me.wallet
  const { trace_id } = await quote()
  const { data: payment } = await order(trace_id, 'WeChat')
  const { goods_order_id, group_id, bill, farm, create_time } = world.orders.at(-1)!
  const [{ goods_sku_id, qty }] = farm.goods_list
  const sku = world.skus.find((one) => one.goods_sku_id === goods_sku_id)!
  // Read after ordering, so the pieces bought are already gone from it; closing the order must add
  // qty again.
  const { stock } = sku

  // Two hours more than the day that a buyer has to pay.
  vi.advanceTimersByTime(26 * 3_600_000)
  await ask('/api/planList') // whatever is asked next, by whomever
  expect(sku.stock).toBe(stock + qty)
  // The order counts as cancelled at its deadline, 86,400 seconds after it was made, not at the
  // request two hours later that closed it.
  expect(world.orders.at(-1)).toMatchObject({ status: 5, cancel_time: create_time + 86_400 })

  const again = { goods_order_id, pay_info: { pay_type: 'Wallet' }, order_info: bill }
  expect(await ask('/api/ma/goodsOrder/goodsOrderAgainPay', again)).toMatchObject({ code: 400, warning_code: 200 })
  expect((await ask('/api/ma/goodsOrder/group/details', { group_id })).data.goods_order_details.status).toBe(5)
  // The phone's payment was begun in time, but the order is closed by now, so it is refused as
  // well.
  expect(await ask('/payments', { prepayid: payment.prepayid, outcome: 'paid' })).toMatchObject({ code: 400 })
  expect(me.wallet.balance).toBe(balance)
})

it('follows an order from the payment to its review', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { world, ask } = visit()
  const { group_id, goods_order_id, bill, farm, recipient } = world.orders.find(({ status }) => status === 0)!
  const act = (action: string, body: object = {}) => ask(`/api/ma/goodsOrder/${action}`, { group_id, ...body })
  const status = async () => (await act('group/details')).data.goods_order_details.status
  const latest = async () => (await act('group/logistics')).data.logistics_list[0].status

  await act('goodsOrderAgainPay', { goods_order_id, pay_info: { pay_type: 'Wallet' }, order_info: bill })
  expect(await status()).toBe(1)
  const { province_id, city_id, district_id, address: address_detail, coordinate } = world.addresses[1]
  const moved = { address: [province_id, city_id, district_id], address_detail, coordinate }
  // The stored recipient gives name and phone number; moved comes second, so its address replaces
  // the old one.
  expect(await act('group/modifyAddress', { ...recipient, ...moved })).toMatchObject({ code: 200 })

  const [first, second] = farm.goods_list.map(({ item_id }) => item_id)
  const sf = { logistics_name: '顺丰速运', logistics_code: 'shunfeng' }
  const ship = (detail_id: number, logistics_sn: string, who: 'buyer' | 'farmer' = 'farmer') =>
    ask('/api/orderLogistics', { detail_id, ...sf, logistics_sn, log_type: 1 }, who)
  // Only the farm may send goods: the same request from the buyer is refused.
  expect(await ship(first, 'SF1', 'buyer')).toMatchObject({ code: 403 })
  await ship(first, 'SF1')
  // One of two lines has gone, so the order still counts as paid; it is on its way only with the
  // second.
  expect(await status()).toBe(1)
  await ship(second, 'SF2')
  expect(await status()).toBe(2)
  expect((await act('group/logisticsTags')).data).toHaveLength(2)
  expect(await latest()).toBe('已揽收')
  // Ten minutes take a parcel from being picked up to being delivered.
  vi.advanceTimersByTime(600_000)
  expect(await latest()).toBe('签收')

  await act('group/confirmReceipt')
  const { goods_id } = farm.goods_list[0]
  const tags = async () => (await ask('/api/ma/goods/commentTagInfo', { goods_id })).data
  // Counted before the review is written, since the seeded goods may have reviews already.
  const before = await tags()
  const comments = [{ item_id: first, content: '蛋黄真红', order_star: 5, images: ['/a.png'] }]
  await act('item/commentByGroup', { comments })
  // A review of the first line alone is enough to finish the whole order.
  expect(await status()).toBe(4)
  const [review] = (await ask('/api/ma/goods/commentList', { goods_id, type: 4 })).data
  expect(review).toMatchObject({ content: '蛋黄真红', user: { user_name: '林晓雨' } })
  expect((await tags()).count).toBe(before.count + 1)
  expect(await act('item/commentByGroup', { comments })).toMatchObject({ code: 400 })

  await act('group/delete')
  // A deleted order can no longer be opened, although it is only hidden.
  expect(await act('group/details')).toMatchObject({ code: 400 })
})

it('sends what is exchanged in the new size to the new town', async () => {
  vi.useFakeTimers()
  const { world, ask } = visit()
  // The last such line was sent 2.5 days ago and took one day, so it arrived 1.5 days ago and can
  // still be complained about, even if only two days are allowed.
  const line = world.orders
    .flatMap(({ farm }) => farm.goods_list)
    .filter((one) => one.goods_name === '崇禾稻鸭香米')
    .at(-1)!
  const larger = world.skus.filter(({ goods_id }) => goods_id === line.goods_id).at(-1)!
  // Without a second size the exchange would prove nothing.
  expect(larger.goods_sku_id).not.toBe(line.goods_sku_id)
  const sister = { name: '林晓云', mobile: '13900002222', detail: '文三路9号', address: [330000, 330100, 330106] }
  const detail = { detail_id: line.item_id }
  const told = async () => (await ask('/api/shopOrderDetail', detail, 'farmer')).data.detail

  const wish = {
    goods_order_item_id: line.item_id,
    serve_type: 1,
    apply_cause: 2,
    new_goods_sku_id: larger.goods_sku_id,
  }
  const { id } = (await ask('/api/ma/goodsOrder/afterSale/apply', { ...wish, recipient_address: sister })).data
  await ask('/api/examine', { ...detail, substitution_id: id, status: 1 }, 'farmer')
  const sender_address = { ...sister, name: '林晓雨', address: ['四川省', '成都市', '锦江区'] }
  await ask(`/api/ma/goodsOrder/afterSale/sendBackGoods/${id}`, { type: 2, sender_address })
  // Until the farm confirms that the goods are back, it still sees the old size; afterwards it
  // sees the new size and the new address.
  expect(await told()).toMatchObject({ unit: line.goods_sku_name })
  await ask('/api/orderLogisticsConfirm', detail, 'farmer')
  const address_info = { name: '林晓云', city_name: ['杭州市'], address: '文三路9号' }
  expect(await told()).toMatchObject({ unit: larger.name, address_info })

  const jd = { logistics_name: '京东快递', logistics_code: 'jd', logistics_sn: 'JD0012345' }
  // The replacement goes out with log_type 3, where the first dispatch in the test above has 1.
  const parcel = { ...detail, log_type: 3, ...jd }
  await ask('/api/orderLogistics', parcel, 'farmer')
  vi.advanceTimersByTime(600_000)
  const { logistics } = (await ask('/api/logisticsCheck', { ...detail, log_type: 3 })).data
  expect(logistics.at(-1).AcceptStation).toContain('西湖区')
  // Read from the buyer's side: dispatch is the parcel sent back to the farm, return is the one
  // that brings the replacement.
  const { dispatch_logistics, return_logistics } = (await ask(`/api/ma/goodsOrder/afterSale/detail/${id}`)).data
  expect(dispatch_logistics).toMatchObject({ sender_name: '林晓雨', sender_address_text: '四川省-成都市-锦江区' })
  expect(return_logistics).toMatchObject({ recipient_name: '林晓云', recipient_address_text: '浙江省-杭州市-西湖区' })
})

it('returns what is left of the price after the farm has made up for lighter goods', async () => {
  const { world, ask } = visit()
  // This order has a single line, so the line's share is the whole bill and the sums below need no
  // splitting.
  const { bill, farm, refunds } = world.orders.find((order) => order.refunds.length)!
  const { data } = await ask(`/api/ma/goodsOrder/afterSale/applyRefundMoney/${farm.goods_list[0].item_id}`)
  const { refund_total_price, refund_total_beans } = data
  const paid = bill.reality_price + bill.beans
  // The earlier refund of 320 includes its 20 beans: 300 come off the money and 20 off the beans,
  // 320 in all.
  expect(refund_total_price + refund_total_beans).toBe(paid - refunds[0].refund_money)
  expect(refund_total_beans).toBe(bill.beans - refunds[0].refund_beans)
})

it('keeps an order that is still argued about, and pays a line back only once', async () => {
  const { world, ask } = visit()
  const orderAt = (wanted: string) => {
    const { item_id, aftersale_id } = world.afterSales.find(({ step }) => step === wanted)!
    const order = world.orders.find(({ farm }) => farm.goods_list.some((line) => line.item_id === item_id))!
    return { group_id: order.group_id, item_id, aftersale_id, order }
  }
  const open = orderAt('received')
  // With its one line at the farm the order would read 7 and be refused for its status. A second
  // line without a request makes it read 4, so only the check for open requests can refuse.
  open.order.farm.goods_list.push({ ...open.order.farm.goods_list[0], item_id: 1 }) // the other line is as it was
  expect(await ask('/api/ma/goodsOrder/group/delete', open)).toMatchObject({
    code: 400,
    message: expect.stringContaining('售后中'),
  })

  const { group_id, item_id, aftersale_id, order } = orderAt('paidBack')
  // Received just now, in seconds, so the time for complaints is still running and the refund must
  // be the reason for the refusal.
  order.receipt_time = Date.now() / 1000
  // Hiding a request only takes it out of sight; the line must still count as paid back.
  await ask(`/api/ma/goodsOrder/afterSale/hidden/${aftersale_id}`)
  const { data } = await ask('/api/ma/goodsOrder/group/afterSaleList', { group_id })
  expect(data).toMatchObject([{ goods_order_item: { item_id }, is_after_sale: false, err_desc: '该商品已经退款' }])
})
