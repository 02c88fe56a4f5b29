import { computed, reactive, ref } from 'vue'
import type { CouponUserRecord } from '@/features/coupons/coupons'
import {
  hideToast,
  open,
  remember,
  replace,
  tellAll,
  toast,
  topPage,
  usePage,
  type WeChatPayParams,
  withLoading,
} from '@/host'
import { loadMember } from '@/records/member'
import { buildPayInfo, usePay, type PayChannel } from '@/records/payment'
import { apiRequest, type ApiResponse } from '@/utils/api'
import { yuan } from '@/utils/money'
import { oneAtATime } from '@/utils/oneAtATime'
import { useOwnFigures } from '@/utils/ownFigures'
import { sendOnce, type Deed } from '@/utils/sendOnce'
import { changesOf, type Changes, type GoodsQuote, type Refusal } from '../quote'
import { usePrice, type PriceOptions } from './price'

interface Options extends PriceOptions {
  /** The lines in the cart that the order settles. */
  cartIds: () => (number | null)[]
  /** The order has been made; it may still have to be paid. */
  onOrdered?: () => void
  /** The order list takes the place of the page. */
  isOver?: boolean
  /** The wallet can only be chosen while it covers the total. */
  strictWallet?: boolean
}

const orders: Deed = { name: '订单', records: '订单列表', address: '/package3/pages/order/order' }

/**
 * The price of a purchase, the order and its payment. What is ordered is what the screen shows: an order needs a price
 * for exactly this purchase.
 */
export function useCheckout(options: Options) {
  const { coupons } = options
  const page = usePage()
  const { wechatPay } = usePay()
  const price = usePrice({ ...options, onQuote })
  const channel = ref<PayChannel>(1)
  remember('channel', channel)
  /** Until the balance is known, the wallet may well hold enough. */
  const wallet = ref<{ balance?: number; beans?: number }>({})
  const take = useOwnFigures()
  const changes = ref<Changes>()
  const confirmingWallet = ref(false)

  const covers = (amount = 0) => wallet.value.balance === undefined || wallet.value.balance >= amount
  const isCovered = computed(() => covers(price.figures?.payable))

  function onQuote(quote: GoodsQuote) {
    options.onQuote(quote)
    const { reality_price } = quote.price_details
    if (!reality_price) channel.value = 3
    else if (options.strictWallet && !covers(reality_price)) channel.value = 1
  }

  /** Makes sure that the price on the screen is the price of this purchase; if not, the buyer looks again. */
  async function confirmPrice() {
    const correction = options.correct?.()
    if (!correction && price.state === 'fresh') return true
    const shown = price.figures?.payable ?? -1
    const payBy = channel.value
    const isKept = (await price.ask({ loading: true })) && channel.value === payBy
    if (price.state !== 'fresh') return false
    if (!correction && isKept && price.figures!.payable <= shown) return true
    const change = correction ?? (price.lost || (isKept ? '价格已更新' : '订单有变化'))
    toast(`${change}，请确认后再支付`)
    return false
  }

  const pay = oneAtATime(async () => {
    if (!(await confirmPrice())) return
    if (channel.value === 1) return order()
    if (!isCovered.value) return toast('余额不足', { icon: 'error', mask: true, duration: 2000 })
    hideToast() // it would cover the sum
    confirmingWallet.value = true
  })
  const payFromWallet = oneAtATime(async () => {
    if (await confirmPrice()) await order()
    confirmingWallet.value = false
  })

  async function order() {
    const deed = { ...orders, isOver: options.isOver, isPart: !options.isOver } // a sheet lies over a page that goes on
    const reply = await sendOnce(deed, createAndPay, ({ code }) => code === 200)
    price.use()
    confirmingWallet.value = false
    if (!reply) {
      options.onOrdered?.()
      tellAll('updataCar')
    } else if (reply.code !== 200) explain(reply)
  }

  async function createAndPay() {
    const body = {
      ...options.purchase(),
      pay_info: buildPayInfo(channel.value === 1 ? 'WeChat' : 'Wallet'),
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
    if (topPage.value === page) void (options.isOver ? replace : open)(orders.address)
    return reply
  }

  async function payFor(params: WeChatPayParams | null) {
    const result = channel.value === 3 ? 1 : params?.prepayid && (await wechatPay(params))
    if (!result) return toast('订单已提交，请在订单列表里付款', { mask: true, duration: 3000 })
    const [text, icon] = result === 1 ? (['支付成功', 'success'] as const) : (['支付取消', 'error'] as const)
    toast(text, { icon, mask: true, duration: 3000 })
  }

  /** Why there is no order. */
  function explain({ code, message, err_content }: ApiResponse) {
    if (code === 403 && err_content) return void (changes.value = changesOf(err_content as Refusal))
    toast(message || '没有下单成功，请再试一次', { mask: true })
    void loadWallet()
    price.askLater(1500) // once the reason has been read; a new price may bring notices of its own
  }

  /** After the buyer has read what changed: the new price, and nothing more. */
  function acceptChanges() {
    if (changes.value?.type === 'coupon') coupons.clear()
    changes.value = undefined
    return price.ask()
  }

  const balanceText = computed(() => {
    const balance = wallet.value.balance === undefined ? '--' : yuan(wallet.value.balance)
    return `${isCovered.value ? '当前余额：' : '余额不足，剩余：'}${balance}`
  })
  const canPayBy = (wanted: PayChannel) =>
    wanted === 1 ? price.figures?.payable !== 0 : !options.strictWallet || isCovered.value
  function selectChannel(wanted: PayChannel) {
    if (canPayBy(wanted)) channel.value = wanted
  }

  function toggleCoupon(coupon: CouponUserRecord) {
    coupons.toggle(coupon)
    return price.ask({ loading: true })
  }

  const loadWallet = () =>
    take(wallet, async () => {
      const found = (await loadMember())?.wallet
      return found && { balance: found.balance, beans: found.balance_nd }
    })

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
    void loadWallet()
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
    channel,
    wallet,
    /** There is enough money in the wallet. */
    isCovered,
    balanceText,
    canPayBy,
    /** What has changed since the quote, while the buyer is being told. */
    changes,
    confirmingWallet,
    pay,
    payFromWallet,
    acceptChanges,
    selectChannel,
    loadWallet,
  })
}
export type Checkout = ReturnType<typeof useCheckout>
