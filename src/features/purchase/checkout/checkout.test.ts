/*
 * Runs useCheckout without a sheet, against the sandbox's server, and checks when it prices, when
 * it orders and when it holds back. Before each test a component that renders nothing is mounted,
 * just to call useCoupons and useCheckout in its setup. The purchase is a function over the
 * reactive wanted, so a test changes what is bought by writing to wanted. A price is asked for
 * first, pay then works from that quote, and the number of orders is compared with before. The
 * variables at module level are filled anew for each test.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { reactive } from 'vue'
import { openPages, setStore, transport } from '@/host'
import { openApp } from '@/testing'
import { mount } from '@/testing/mount'
import type { Purchase } from '../quote'
import { useCheckout, type Checkout } from './checkout'
import { useCoupons } from './couponChoice'

let sandbox: ReturnType<typeof openApp>
let checkout: Checkout
/**
 * Reactive, because price.state has to follow it: a changed number makes the price unusable
 * without any call.
 */
const wanted = reactive({
  number: 1,
  remark: '',
  address: {} as Pick<Purchase['goods_order'], 'address' | 'coordinate'>,
})
const route = () => openPages().at(-1)!.route
const orders = () => sandbox.world.orders.length
let before = 0

/** Something to buy, and somewhere to send it, without a screen. */
beforeEach(() => {
  sandbox = openApp('/pages/shopCar/shopCar', { as: 'buyer' })
  const { world } = sandbox
  // The purchase below uses shipping_method_type 1, so the farm must have freight under that key.
  const farm = world.farms.find(({ freight }) => freight[1])!
  const goods = world.goods.find(({ farm_id, status }) => farm_id === farm.farm_id && status === 1)!
  // More than 5 in stock leaves room for the 3 pieces that a test orders, so running out is never
  // the reason for a refusal here.
  const sku = world.skus.find(({ goods_id, stock }) => goods_id === goods.goods_id && stock > 5)!
  const [{ province_id, city_id, district_id, coordinate }] = world.addresses
  // Written into the same object, as the closures and the reactivity hang on it; this also undoes
  // what the last test changed.
  Object.assign(wanted, {
    number: 1,
    remark: '',
    address: { address: [province_id, city_id, district_id], coordinate },
  })
  // Taken after the sandbox is new, since its world may bring orders of its own.
  before = orders()
  mount({
    setup() {
      // Made first because useCheckout takes it as an option. Both read wanted.number through
      // functions, so coupons and purchase speak of the same quantity.
      const coupons = useCoupons({ goods: () => [{ id: sku.goods_sku_id, qty: wanted.number }] })
      checkout = useCheckout({
        purchase: () => ({
          goods_sku: [{ goods_sku_id: sku.goods_sku_id, number: wanted.number, goods_service_id: null }],
          goods_order: {
            ...wanted.address,
            address_detail: '桂花路 8 号',
            recipient_name: '林晓雨',
            recipient_mobile: '13800001001',
            farm_extra: [
              {
                farm_id: farm.farm_id,
                remark: wanted.remark,
                expect_start_time: null,
                expect_end_time: null,
                shipping_method_type: 1,
              },
            ],
            beans: [],
            coupon: [],
          },
        }),
        // Empty, as these goods do not come from the cart.
        cartIds: () => [],
        coupons,
        onQuote: () => {},
        onUnserved: () => {},
        onSheet: true,
      })
    },
    render: () => null,
  })
})

describe('what is ordered is what the screen shows', () => {
  it('asks for the new price first when something has changed, and waits where it is dearer', async () => {
    await checkout.price.ask()
    const { payable } = checkout.price.figures!
    expect(checkout.price.state).toBe('fresh')
    wanted.remark = '请放门口'
    // A remark does not touch the price, so the quote still holds; the number does, and the state
    // falls to none.
    expect(checkout.price.state).toBe('fresh')
    wanted.number = 3
    expect(checkout.price.state).toBe('none')

    // With no valid price, pay asks for one first. It comes out dearer than the last one shown, so
    // pay stops there and leaves the decision to the buyer.
    await checkout.pay()
    expect(checkout.price.figures!.payable).toBeGreaterThan(payable)
    await expect.element(page.getByText('价格已更新，请确认后再支付')).toBeVisible()
    expect(orders()).toBe(before)

    // Not awaited, since the payment dialog that the next line answers opens while pay is still
    // under way.
    checkout.pay()
    await page.getByRole('button', { name: '支付', exact: true }).click()
    await expect.poll(route).toBe('package3/pages/order/order')
    expect(sandbox.world.orders.at(-1)).toMatchObject({
      status: 1,
      bill: { reality_price: checkout.price.figures!.payable },
    })
  })

  it('takes no more from the wallet than was read before the question whether to pay the same again', async () => {
    await checkout.payment.loadWallet()
    await checkout.price.ask()
    const { payable } = checkout.price.figures!
    // A payment of the same amount a moment ago is what brings up the question whether to pay
    // again.
    setStore('payments', [{ amount: payable, things: [], at: Date.now() }])
    checkout.payment.selectChannel(3)
    await checkout.pay()
    // Kept as a promise, because it halts at that question while the test changes the price behind
    // it.
    const paying = checkout.payFromWallet()
    await expect.element(page.getByText(/要再付一次吗/)).toBeVisible()
    const [{ goods_sku_id }] = checkout.price.quote!.farm_list[0]!.goods_list
    const sku = sandbox.world.skus.find((sku) => sku.goods_sku_id === goods_sku_id)!
    // The other two prices are set to 0 so that neither can undercut the raised one.
    Object.assign(sku, { real_price: sku.real_price + 500, farm_member_real_price: 0, marketing_real_price: 0 })
    // The figures are now dearer than those the buyer agreed to, and fresh as well. A check of
    // freshness alone would let the higher sum through.
    await checkout.price.ask() // as when the page shows again
    await page.getByRole('button', { name: '再付一次' }).click()
    await paying
    await expect.element(page.getByText('价格已更新，请确认后再支付')).toBeVisible()
    expect([checkout.confirmingWallet, orders()]).toEqual([false, before])

    // With the new price in view, the same two steps make the order.
    await checkout.pay()
    await checkout.payFromWallet()
    expect(orders()).toBe(before + 1)
    expect(checkout.price.figures!.payable).toBeGreaterThan(payable)
  })

  it('drops answers to earlier questions', async () => {
    // Only the first request is slow, so the answer for one piece arrives after the answer for
    // two.
    sandbox.answer('/api/ma/goodsOrder/getTmpGoodsOrder', { delay: 80 }, { times: 1 })
    const slow = checkout.price.ask()
    wanted.number = 2
    await checkout.price.ask()
    const { payable } = checkout.price.figures!
    // The overtaken request resolves to false and does not throw, and the newer figures stay as
    // they are.
    expect(await slow).toBe(false)
    expect(checkout.price.figures!.payable).toBe(payable)
    expect(checkout.price.state).toBe('fresh')
  })

  it('has no price for what could not be priced, and says why only as long as that is so', async () => {
    await checkout.price.ask()
    wanted.number = 2
    sandbox.answer('/api/ma/goodsOrder/getTmpGoodsOrder', { lost: true }, { times: 1 })
    // A lost request rejects, unlike the refusal below, which resolves and leaves its message in
    // price.refusal.
    await checkout.price.ask().catch(() => {})
    expect([checkout.price.state, checkout.price.figures]).toEqual(['none', undefined])

    sandbox.answer('/api/ma/goodsOrder/getTmpGoodsOrder', { code: 400, message: '库存不足' }, { times: 1 })
    await checkout.price.ask()
    expect(checkout.price.refusal).toBe('库存不足')
    // The first quote was for one piece, so it holds again without another request, and the
    // refusal, which was about two, disappears.
    wanted.number = 1 // as a coupon is dropped that the server refuses
    expect([checkout.price.state, checkout.price.refusal]).toEqual(['fresh', ''])
  })

  it('tells what has changed since the quote, and then only asks for the price', async () => {
    await checkout.price.ask()
    const [{ goods_sku_id }] = checkout.price.quote!.farm_list[0]!.goods_list
    const sku = sandbox.world.skus.find((sku) => sku.goods_sku_id === goods_sku_id)!
    // Changed behind the quote's back: the checkout still counts its price as fresh, and the
    // difference comes to light only on paying.
    Object.assign(sku, { real_price: sku.real_price + 100, farm_member_real_price: 0, marketing_real_price: 0 })
    await checkout.pay()
    expect(checkout.changes).toMatchObject({
      type: 'goods',
      list: [{ price_diff: { difference: expect.any(Number) } }],
    })
    // Accepting brings a new price and clears the changes but orders nothing; the buyer has to pay
    // anew.
    await checkout.acceptChanges()
    expect([checkout.price.state, checkout.changes, orders()]).toEqual(['fresh', undefined, before])
  })
})

describe('one order, once', () => {
  it('asks nobody who buys more of what was just paid for whether to pay again', async () => {
    await checkout.price.ask()
    const [{ goods_id }] = checkout.price.quote!.farm_list[0]!.goods_list
    // Shares the goods with this purchase, but neither quote nor amount, and that alone must not
    // raise the question of paying twice.
    setStore('payments', [{ amount: 1, things: ['quote 1', `goods ${goods_id}`, 'goods 1'], at: Date.now() }])
    checkout.pay()
    await page.getByRole('button', { name: '支付', exact: true }).click()
    await expect.poll(route).toBe('package3/pages/order/order')
    expect(orders()).toBe(before + 1)
  })

  it('pays from the wallet after asking, however often the button is tapped', async () => {
    await checkout.payment.loadWallet()
    await checkout.price.ask()
    checkout.payment.selectChannel(3)
    // For this channel pay only opens the confirmation; payFromWallet makes the order.
    await checkout.pay()
    expect(checkout.confirmingWallet).toBe(true)
    // Both calls start before either has finished, as with a double tap, and still one order
    // results.
    await Promise.all([checkout.payFromWallet(), checkout.payFromWallet()])
    expect(orders()).toBe(before + 1)
    await expect.element(page.getByText('支付成功')).toBeVisible()
  })

  it('is made only once when its answer can’t be paid with', async () => {
    await checkout.price.ask()
    // Reports success but carries nothing to pay with. The quote then counts as used, so it can't
    // be ordered a second time.
    sandbox.answer('/api/ma/goodsOrder/createGoodsOrder', { code: 200 }, { times: 1 })
    await checkout.pay()
    await expect.element(page.getByText('订单已提交，请在订单列表里付款')).toBeVisible()
    await expect.poll(route).toBe('package3/pages/order/order')
    expect(checkout.price.state).toBe('used')
  })

  it('is made also where the name of its quote can’t be read', async () => {
    const { send } = transport
    transport.send = async (request) => {
      const { status, body } = await send(request)
      // Hands on status and body but not the headers, which is how the quote's name gets lost
      // here. The order must go through without it.
      return new Response(body, { status })
    }
    await checkout.price.ask()
    checkout.pay()
    await expect.element(page.getByRole('dialog', { name: '微信支付' })).toBeVisible()
    expect(orders()).toBe(before + 1)
  })

  it('stays as it is without a network, and can be ordered later', async () => {
    await checkout.price.ask()
    transport.isOnline = () => false
    // Gives back a function that lifts the failure again; it is called further down.
    const back = sandbox.answer('/api/*', { lost: true })
    await expect(checkout.pay()).rejects.toThrow('offline')
    // Being offline is noticed before anything is sent off, so the price stays usable and the
    // buyer stays on the page.
    expect([checkout.price.state, orders(), route()]).toEqual(['fresh', before, 'pages/shopCar/shopCar'])
    back()
    checkout.pay()
    await expect.element(page.getByRole('dialog', { name: '微信支付' })).toBeVisible()
    expect(orders()).toBe(before + 1)
  })

  it('leads to the order list when the answer got lost, since there may be an order', async () => {
    await checkout.price.ask()
    // Here the request does arrive and the order is made; only the reply is lost. The checkout
    // can't tell, so it marks the quote as used and leads to the list.
    sandbox.answer('/api/ma/goodsOrder/createGoodsOrder', { lost: 'answer' }, { times: 1 })
    checkout.pay()
    await page.getByRole('button', { name: '查看订单列表' }).click()
    await expect.poll(route).toBe('package3/pages/order/order')
    expect(orders()).toBe(before + 1)
    expect(checkout.price.state).toBe('used')
  })
})
