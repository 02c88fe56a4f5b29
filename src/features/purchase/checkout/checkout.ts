import { reactive, ref } from 'vue'
import type { CouponUserRecord } from '@/features/coupons/coupons'
import { hideToast, open, replace, tellAll, toast, useOnTop, type WeChatPayParams, withLoading } from '@/host'
import { usePay, usePaymentChoice, type PayChannel } from '@/records/payment'
import { apiRequest, type ApiResponse } from '@/utils/api'
import { oneAtATime } from '@/utils/oneAtATime'
import { sendOnce, type Deed } from '@/utils/sendOnce'
import { changesOf, type Changes, type GoodsQuote, type Refusal } from '../quote'
import { usePrice, type PriceOptions } from './price'

interface Options extends PriceOptions {
  /** The lines in the cart that the order settles. */
  cartIds: () => (number | null)[]
  /** The order has been made; it may still have to be paid. */
  onOrdered?: () => void
}

const orders: Deed = { name: '订单', records: '订单列表', address: '/package3/pages/order/order' }

/**
 * The price of a purchase, the order and its payment. What is ordered is what the screen shows: an order needs a price
 * for exactly this purchase.
 */
export function useCheckout(options: Options) {
  const { coupons } = options
  const isOnTop = useOnTop()
  const { mayPay, wechatPay } = usePay()
  const price = usePrice({ ...options, onQuote })
  const payment = usePaymentChoice({ amount: () => price.figures?.payable, canPayBy })
  const changes = ref<Changes>()
  const confirmingWallet = ref(false)

  /** A page lets the buyer choose also a wallet that holds too little, and says so at the payment. */
  function canPayBy(channel: PayChannel): boolean {
    if (channel === 1) return price.figures?.payable !== 0
    return !options.onSheet || payment.isCovered
  }

  function onQuote(quote: GoodsQuote) {
    options.onQuote(quote)
    const { reality_price } = quote.price_details
    if (!reality_price) payment.channel = 3
    else if (options.onSheet && !payment.covers(reality_price)) payment.channel = 1
  }

  /** Makes sure that the price which the buyer has read is the price of this purchase; if not, the buyer looks again. */
  async function confirmPrice(read = price.figures?.payable ?? -1) {
    const correction = options.correct?.()
    const { channel } = payment
    const isKnown = !correction && price.state === 'fresh'
    const isKept = isKnown || ((await price.ask({ loading: true })) && payment.channel === channel)
    if (price.state !== 'fresh') return false
    if (!correction && isKept && price.figures!.payable <= read) return true
    const change = correction ?? (price.lostChoice || (isKept ? '价格已更新' : '订单有变化'))
    toast(`${change}，请确认后再支付`)
    return false
  }

  const pay = oneAtATime(async () => {
    if (!(await confirmPrice())) return
    if (payment.channel === 1) return order()
    if (!payment.isCovered) return toast('余额不足', { icon: 'error', mask: true, duration: 2000 })
    hideToast() // it would cover the sum
    confirmingWallet.value = true
  })
  const payFromWallet = oneAtATime(async () => {
    if (await confirmPrice()) await order()
    confirmingWallet.value = false
  })

  async function order() {
    const goods = price.quote!.farm_list.flatMap(({ goods_list }) => goods_list)
    const bought = goods.map(({ goods_id }) => `goods ${goods_id}`)
    // The quote tells more of the same goods from what is left unpaid of an order.
    const { payable } = price.figures!
    if (!(await mayPay(payable, `quote ${price.traceId}`, ...bought))) return
    if (!(await confirmPrice(payable))) return // it may have changed under the question
    const deed = { ...orders, replacesPage: !options.onSheet, isPart: options.onSheet }
    const reply = await sendOnce(deed, createOrderAndPay, ({ code }) => code === 200)
    price.markUsed()
    confirmingWallet.value = false
    if (!reply) {
      options.onOrdered?.()
      tellAll('updataCar')
    } else if (reply.code !== 200) explain(reply)
  }

  async function createOrderAndPay() {
    const body = {
      ...options.purchase()!,
      pay_info: payment.payInfo(),
      shopping_cart: options.cartIds(),
      trace_id: price.traceId,
    }
    const reply = await withLoading(apiRequest('/api/ma/goodsOrder/createGoodsOrder', body, { tell: 'never' }))
    if (reply.code !== 200) return reply
    confirmingWallet.value = false
    options.onOrdered?.()
    tellAll('pay', { a: 1 })
    await payFor(reply.data)
    tellAll('updataCar')
    if (isOnTop()) void (options.onSheet ? open : replace)(orders.address)
    return reply
  }

  async function payFor(params: WeChatPayParams | null) {
    const result = payment.channel === 3 ? 1 : params?.prepayid && (await wechatPay(params))
    if (!result) return toast('订单已提交，请在订单列表里付款', { mask: true, duration: 3000 })
    const [text, icon] = result === 1 ? (['支付成功', 'success'] as const) : (['支付取消', 'error'] as const)
    toast(text, { icon, mask: true, duration: 3000 })
  }

  /** Why there is no order. */
  function explain({ code, message, err_content }: ApiResponse) {
    if (code === 403 && err_content) return void (changes.value = changesOf(err_content as Refusal))
    toast(message || '没有下单成功，请再试一次', { mask: true })
    void payment.loadWallet()
    price.askLater(1500) // once the reason has been read; a new price may bring notices of its own
  }

  /** After the buyer has read what changed: the new price, and nothing more. */
  function acceptChanges() {
    if (changes.value?.type === 'coupon') coupons.clear()
    changes.value = undefined
    return price.ask()
  }

  function toggleCoupon(coupon: CouponUserRecord) {
    coupons.toggle(coupon)
    return price.ask({ loading: true })
  }

  async function renewCoupons() {
    const lost = await coupons.load()
    if (!lost) return
    toast(lost)
    await price.ask()
  }

  /**
   * The page shows again: the buyer may have topped up the wallet or taken a coupon meanwhile, and an hour may have
   * passed, or a night.
   */
  function comeBack() {
    void payment.loadWallet()
    if (!price.quote) return void (price.state === 'none' && price.ask())
    void renewCoupons()
    const correction = options.correct?.()
    if (correction) toast(correction)
    if (price.state === 'none') void price.ask()
  }

  return reactive({
    price,
    coupons,
    comeBack,
    toggleCoupon,
    payment,
    /** What has changed since the quote, while the buyer is being told. */
    changes,
    confirmingWallet,
    pay,
    payFromWallet,
    acceptChanges,
  })
}
export type Checkout = ReturnType<typeof useCheckout>
