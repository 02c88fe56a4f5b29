import { computed, onUnmounted, reactive, ref } from 'vue'
import type { CouponUserRecord } from '@/features/coupons/coupons'
import { alert, emit, hideLoading, hideToast, open, replace, showLoading, toast, type WeChatPayParams } from '@/host'
import { apiRequest, HandledError, type ApiResponse } from '@/utils/api'
import { loadMember } from '@/utils/member'
import { yuan } from '@/utils/money'
import { oneAtATime } from '@/utils/oneAtATime'
import { buildPayInfo, wechatPay } from '@/utils/payment'
import { changesOf, figuresOf, noFigures, type Changes, type GoodsQuote, type Purchase, type Refusal } from '../quote'
import type { Coupons } from './couponChoice'

/** 1 WeChat Pay, 3 the wallet. */
export type PayChannel = 1 | 3

interface Options {
  /** What the screen shows; nothing while there is nothing to ask a price for. */
  purchase: () => Purchase | undefined
  /** The lines in the cart that the order settles. */
  cartIds: () => (number | null)[]
  coupons: Coupons
  /** Corrects what was typed wrongly before it is sent, and says so. */
  correct?: () => string | undefined
  /** Takes over what the server has filled in. */
  onQuote: (quote: GoodsQuote) => void
  /** The address can't be served. */
  onUnserved: () => void
  /** The order has been made; it may still have to be paid. */
  onOrdered?: () => void
  /** The order list covers the page, or takes its place. */
  orderList: typeof open | typeof replace
  /** The wallet can only be chosen while it covers the total. */
  strictWallet?: boolean
  /** A warning shows once for quotes in a row, not each time. */
  warnOnce?: boolean
}

// These change no price, so they need no new quote.
const free = ['remark', 'recipient_mobile']
const keyOf = (purchase: Purchase | undefined) =>
  JSON.stringify(purchase, (name, value) => (free.includes(name) ? undefined : value))

/** Whether the server has left all that the buyer had chosen; what was open it may fill in. */
function isKept(asked: unknown, now: unknown): boolean {
  if (asked === null || typeof asked !== 'object') return asked === null || asked === now
  return Object.entries(asked).every(
    ([name, value]) =>
      name.startsWith('expect_') || isKept(value, (now as Record<string, unknown> | undefined)?.[name]),
  )
}

/**
 * The price quote, the order and its payment. What is ordered is what the screen shows: an order needs a quote for
 * exactly this purchase, and every quote serves one order at most.
 */
export function useCheckout(options: Options) {
  const { coupons } = options
  const quote = ref<GoodsQuote>()
  const hasPrice = ref(false)
  const quotedFor = ref('')
  const traceId = ref('')
  const asking = ref(false)
  const isPriced = computed(() => hasPrice.value && quotedFor.value === keyOf(options.purchase()))
  const ready = computed(() => isPriced.value || (hasPrice.value && asking.value && !!options.purchase()))
  const isFresh = computed(() => isPriced.value && !!traceId.value)
  const lastFigures = ref(noFigures)
  const figures = computed(() => (ready.value ? lastFigures.value : noFigures))
  const channel = ref<PayChannel>(1)
  /** Until the balance is known, the wallet may well hold enough. */
  const wallet = reactive({ balance: undefined as number | undefined, beans: 0 })
  const changes = ref<Changes>()
  const confirmingWallet = ref(false)

  let round = 0
  let timer: ReturnType<typeof setTimeout>
  let lastFreight: number | undefined
  let warned = false
  /** Why the last question was not quite the buyer's. */
  let correction: string | undefined

  /** Asks what the purchase costs now; true when the answer holds and has left the buyer's choices as they were. */
  async function ask({ loading = false } = {}) {
    stopAsking()
    const asked = round
    const wanted = options.purchase()
    if (!wanted) return false
    asking.value = true
    if (loading) showLoading()
    try {
      return await askFor(wanted, () => asked === round)
    } finally {
      if (asked === round) {
        asking.value = false
        hideLoading()
      }
    }
  }

  async function askFor(wanted: Purchase, isLast: () => boolean) {
    if (coupons.chosen.length && coupons.isOutdated()) await coupons.load()
    if (!isLast()) return false
    correction = options.correct?.()
    if (correction) toast(correction)

    const purchase = options.purchase()!
    const path = '/api/ma/goodsOrder/getTmpGoodsOrder'
    const { data: reply, header } = await apiRequest<GoodsQuote>(path, purchase, { fullResponse: true })
    if (!isLast()) return false
    if (keyOf(options.purchase()) !== keyOf(purchase)) {
      await ask() // something has changed meanwhile
      return false
    }
    if (reply.code !== 200) return refuse(reply.code)

    traceId.value = header.get('X-Trace-Id') ?? ''
    hasPrice.value = true
    quote.value = { ...reply.data, farm_list: [...reply.data.farm_list].reverse() }
    lastFigures.value = figuresOf(quote.value)
    if (!figures.value.payable) channel.value = 3
    else if (options.strictWallet && !isCovered.value) channel.value = 1
    options.onQuote(quote.value)
    quotedFor.value = keyOf(options.purchase())
    tellChanges(reply)
    if (!coupons.usable.length || coupons.isOutdated()) coupons.load()
    return isKept(wanted, options.purchase())
  }

  function refuse(code: number) {
    if (code === 403) {
      hasPrice.value = false
      hideToast()
      options.onUnserved()
    } else {
      emit('updataCar')
      coupons.uncheck()
    }
    return false
  }

  function tellChanges({ warning_code, warning_msg }: ApiResponse) {
    const { freight } = figures.value
    if (lastFreight !== undefined && lastFreight !== freight) {
      toast('由于配送信息（地址或运费规则等）变化，您的运费已发生了变化', { duration: 3000 })
    }
    lastFreight = freight
    const warning = warning_code === 2402 && warning_msg
    if (warning && !(options.warnOnce && warned)) toast(warning)
    if (warning || !warning_code) warned = !!warning
  }

  /** Asks for a price once nothing has changed for so many milliseconds. */
  function askLater(delay: number) {
    stopAsking()
    asking.value = true
    timer = setTimeout(ask, delay)
  }

  /** Whatever the server still answers comes too late. */
  function stopAsking() {
    clearTimeout(timer)
    round++
    traceId.value = ''
    if (asking.value) hideLoading()
    asking.value = false
  }
  onUnmounted(stopAsking)

  /** Why there is no price right now. */
  const delay = computed(() => {
    if (asking.value) return '正在计算价格…'
    return ready.value ? '' : '价格没有算出来，点支付再试'
  })
  const saved = computed(() => figures.value.beansOff + figures.value.couponOff + figures.value.storeDiscount)

  /** Makes sure that the price on the screen is the price of this purchase; if not, the buyer looks again. */
  async function confirmPrice() {
    if (isFresh.value) return true
    const shown = ready.value ? figures.value.payable : -1
    const payBy = channel.value
    const isSame = await ask({ loading: true })
    if (isSame && figures.value.payable <= shown && channel.value === payBy) return true
    if (isFresh.value) toast(`${correction ?? '价格已更新'}，请确认后再支付`)
    return false
  }

  const pay = oneAtATime(async () => {
    if (!(await confirmPrice())) return
    if (channel.value === 1) return order()
    if (!isCovered.value) toast('余额不足', { icon: 'error', mask: true, duration: 2000 })
    else confirmingWallet.value = true
  })
  const payFromWallet = oneAtATime(async () => {
    if (await confirmPrice()) await order()
    confirmingWallet.value = false
  })

  async function order() {
    const body = {
      ...options.purchase(),
      pay_info: buildPayInfo(channel.value === 1 ? 'WeChat' : 'Wallet'),
      shopping_cart: options.cartIds(),
      trace_id: traceId.value,
    }
    traceId.value = '' // whatever comes of it, no second order is made from this quote
    showLoading()
    const reply = await apiRequest<WeChatPayParams>('/api/ma/goodsOrder/createGoodsOrder', body).catch((error) => {
      if (error instanceof HandledError) throw error
    })
    hideLoading()
    confirmingWallet.value = false
    if (typeof reply?.code !== 'number') return lookForOrder()
    if (reply.code === 200) {
      options.onOrdered?.()
      emit('pay', { a: 1 })
      return finishPayment(channel.value === 3 ? 1 : await wechatPay(reply.data))
    }
    if (reply.code === 403 && reply.err_content) changes.value = changesOf(reply.err_content as Refusal)
    else {
      if (![400, 403].includes(reply.code)) setTimeout(() => toast(reply.message || '没有下单成功，请再试一次'), 51)
      void loadWallet()
      askLater(1500) // once the reason has been read; a new price may bring notices of its own
    }
  }

  /** No answer came, so there may be an order. */
  async function lookForOrder() {
    options.onOrdered?.()
    await alert('提示', '网络中断，订单可能已经提交。请先在订单列表里查看，以免重复下单。', '查看订单')
    emit('updataCar')
    options.orderList('/package3/pages/order/order')
  }

  function finishPayment(result: 1 | 2) {
    const [text, icon] = result === 1 ? (['支付成功', 'success'] as const) : (['支付取消', 'error'] as const)
    toast(text, { icon, mask: true, duration: 3000 })
    emit('updataCar')
    options.orderList('/package3/pages/order/order')
  }

  /** After the buyer has read what changed: the new price, and nothing more. */
  function acceptChanges() {
    if (changes.value?.type === 'coupon') coupons.clear()
    changes.value = undefined
    return ask()
  }

  const isCovered = computed(() => wallet.balance === undefined || wallet.balance >= figures.value.payable)
  const balanceText = computed(() => {
    const balance = wallet.balance === undefined ? '--' : yuan(wallet.balance)
    return `${isCovered.value ? '当前余额：' : '余额不足，剩余：'}${balance}`
  })
  const canPayBy = (wanted: PayChannel) =>
    wanted === 1 ? !ready.value || figures.value.payable > 0 : !options.strictWallet || isCovered.value
  function selectChannel(wanted: PayChannel) {
    if (canPayBy(wanted)) channel.value = wanted
  }

  function toggleCoupon(coupon: CouponUserRecord) {
    coupons.toggle(coupon)
    return ask({ loading: true })
  }

  async function loadWallet() {
    const found = (await loadMember())?.wallet
    if (found) Object.assign(wallet, { balance: found.balance, beans: found.balance_nd })
  }

  /** Forgets the purchase: another one begins. */
  function reset() {
    stopAsking()
    hasPrice.value = false
    quote.value = undefined
    lastFreight = undefined
    changes.value = undefined
    confirmingWallet.value = false
    coupons.clear()
  }

  return reactive({
    /** The last good answer; its farms stand in reverse order, as every list and sum reads them. */
    quote,
    figures,
    /** There is a price for this purchase, or there was one and the new one is on its way. */
    ready,
    /** A new price is on its way. */
    asking,
    delay,
    /** By beans, coupons and the farms' own promotions. */
    saved,
    /** An order can be made at this price. */
    isFresh,
    coupons,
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
    ask,
    askLater,
    pay,
    payFromWallet,
    acceptChanges,
    selectChannel,
    loadWallet,
    reset,
  })
}
export type Checkout = ReturnType<typeof useCheckout>
