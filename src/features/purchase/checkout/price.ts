import { computed, onUnmounted, reactive, ref, shallowRef } from 'vue'
import { tellAll, toast, withLoading } from '@/host'
import { apiRequest, type ApiResponse } from '@/utils/api'
import { lastOnly } from '@/utils/latest'
import { figuresOf, quoteIn, type GoodsQuote, type Purchase, type QuoteFigures } from '../quote'
import type { Coupons } from './couponChoice'

export interface PriceOptions {
  /** What the screen shows; nothing while there is nothing to ask a price for. */
  purchase: () => Purchase | undefined
  coupons: Coupons
  /** Corrects what can't be had as it stands, and says why. */
  correct?: () => string | undefined
  /** Takes over what the server has filled in. */
  onQuote: (quote: GoodsQuote) => void
  /** The address can't be served. */
  onUnserved: () => void
  /** It lies over a page that goes on. */
  onSheet?: boolean
}

/**
 * "fresh": an order can be made at this price. "used": an order was tried at it, and needs a new one. "asking": the new
 * one is on its way, and the last one shows meanwhile. "none": nothing is known of what this purchase costs.
 */
type PriceState = 'fresh' | 'used' | 'asking' | 'none'

interface Answer {
  quote: GoodsQuote
  figures: QuoteFigures
  /** What was asked about. */
  purchase: string | undefined
  /** Names the quote in an order, if the server has told it. */
  traceId?: string
  /** An order was tried at it; every quote serves one. */
  isUsed?: boolean
}

// These change no price, so they need no new quote.
const free = ['remark', 'recipient_mobile']
const keyOf = (purchase: Purchase | undefined) =>
  JSON.stringify(purchase, (name, value) => (free.includes(name) ? undefined : value))

/** Whether the server has left all that the buyer had chosen; what was open it may fill in. */
function isKept(asked: unknown, now: unknown): boolean {
  if (asked === null || typeof asked !== 'object') return asked === null || asked === now
  return Object.entries(asked).every(([name, value]) =>
    isKept(value, (now as Record<string, unknown> | undefined)?.[name]),
  )
}

/** What a purchase costs, as the server says. */
export function usePrice({ purchase, coupons, correct, onQuote, onUnserved, onSheet }: PriceOptions) {
  const last = shallowRef<Answer>()
  const asking = ref(false)
  const state = computed((): PriceState => {
    if (asking.value) return 'asking'
    if (!last.value || last.value.purchase !== keyOf(purchase())) return 'none'
    return last.value.isUsed ? 'used' : 'fresh'
  })
  const shown = computed(() => (state.value === 'none' ? undefined : last.value))

  const begin = lastOnly()
  let timer: ReturnType<typeof setTimeout>
  let lastFreight: number | undefined
  /** The last quote came with a warning, which a sheet says only once. */
  let warningShown = false
  /** What has changed by itself. It is told with the new price, all at once: one toast covers another. */
  let changes: string[] = []
  const note = (change?: string | void) => void (change && changes.push(change))
  /** What has changed by itself though the buyer had chosen it otherwise. */
  const lostChoice = ref('')
  /** Why there is no price. */
  const refusal = ref('')

  /** Ends the loading indicator of a price that is waited for. */
  let arrive = () => {}
  /** Whatever the server still answers comes too late. */
  function stop() {
    clearTimeout(timer)
    begin()
    arrive()
    asking.value = false
  }
  let ended = false
  onUnmounted(() => {
    ended = true
    stop()
  })

  /** Asks what the purchase costs now; true when the answer holds and has left the buyer's choices as they were. */
  async function ask({ loading = false } = {}) {
    stop()
    const wanted = purchase()
    if (ended || !wanted) return false
    const isLast = begin()
    asking.value = true
    refusal.value = lostChoice.value = ''
    if (loading) void withLoading(new Promise<void>((done) => (arrive = done)))
    try {
      return await askFor(wanted, isLast)
    } finally {
      if (isLast()) {
        asking.value = false
        arrive()
      }
    }
  }

  async function askFor(wanted: Purchase, isLast: () => boolean) {
    if (coupons.chosen.length && coupons.isOutdated()) note(await coupons.load())
    if (!isLast()) return false
    note(correct?.())

    const { data: reply, header } = await apiRequest('/api/ma/goodsOrder/getTmpGoodsOrder', purchase()!, {
      fullResponse: true,
      tell: 'never',
    })
    if (!isLast()) return false
    const quote = reply.code === 200 && quoteIn(reply.data ?? {})
    if (!quote) return refuse(reply)

    onQuote(quote)
    const traceId = header.get('X-Trace-Id') || undefined
    last.value = { quote, figures: figuresOf(quote), purchase: keyOf(purchase()), traceId }
    lostChoice.value = changes.join('；')
    noteChanges(reply)
    if (changes.length) toast(changes.join('；'))
    changes = []
    if (!coupons.usable.length || coupons.isOutdated()) void coupons.load()
    return isKept(wanted, purchase())
  }

  function refuse({ code, message }: ApiResponse) {
    refusal.value = message ?? ''
    toast(message || '价格没有算出来，请再试一次', { mask: true })
    if (code === 403) {
      last.value = undefined
      onUnserved()
    } else {
      tellAll('updataCar')
      note(coupons.uncheck())
    }
    return false
  }

  function noteChanges({ warning_code, warning_msg }: ApiResponse) {
    const { freight } = last.value!.figures
    if (lastFreight !== undefined && lastFreight !== freight)
      note('由于配送信息（地址或运费规则等）变化，您的运费已发生了变化')
    lastFreight = freight
    const warning = warning_code === 2402 && warning_msg
    if (warning && !(onSheet && warningShown)) note(warning)
    if (warning || !warning_code) warningShown = !!warning
  }

  /** Asks once nothing has changed for this many milliseconds. */
  function askLater(delay: number) {
    stop()
    asking.value = !!purchase()
    timer = setTimeout(ask, delay)
  }

  return reactive({
    state,
    /** There is something to buy, and somewhere to send it. */
    isPossible: computed(() => Boolean(purchase())),
    /** Nothing while there is no price to show. */
    quote: computed(() => shown.value?.quote),
    figures: computed(() => shown.value?.figures),
    traceId: computed(() => shown.value?.traceId),
    /** By beans, coupons and the farms' own promotions. */
    saved: computed(() => {
      const { beansOff = 0, couponOff = 0, storeDiscount = 0 } = shown.value?.figures ?? {}
      return beansOff + couponOff + storeDiscount
    }),
    refusal: computed(() => (state.value === 'fresh' ? '' : refusal.value)),
    lostChoice,
    ask,
    askLater,
    /** An order was tried at this price. */
    markUsed: () => void (last.value = last.value && { ...last.value, isUsed: true }),
  })
}
