/*
 * Runs the purchase of one farm's goods on a sheet, whether they are delivered or fetched by the
 * buyer. The destination, the wishes in the shared order and the chosen coupons go into purchase,
 * which useCheckout takes for the price and the order. A quote comes back through takeOver, which
 * writes the server's answers into that same order. A new place, way or time ends in ask, so that
 * the price follows the change. Before payment, correct adjusts beans and time and has the buyer
 * look again.
 */
import { computed, reactive, watch } from 'vue'
import type { ShippingMethodType, SkuRecord } from '@/features/goods/goods'
import { estimatesOf, firstTime, inSeconds, timeText, type ChosenTime } from '@/features/goods/times'
import { onShow, remember, toast, toastThen } from '@/host'
import { isPhone } from '@/utils/validate'
import { checkBeans, estimateOf, type GoodsQuote, type Purchase } from '../quote'
import { useCheckout } from './checkout'
import { useCoupons } from './couponChoice'
import { useDestination } from './destination'
import { beansOf, correctTime, farmExtra, newWishes, takeQuote, type FarmOrder } from './farmOrder'

export interface SheetLine {
  goods_id: number
  goods_sku_id: number
  goods_sku: SkuRecord
  qty: number
  goods_service_id: number | null
  shopping_cart_id?: number
}

interface Options {
  farm_id: number
  methodList: ShippingMethodType[]
  lines: () => SheetLine[]
  /** The goods can be had. */
  inStock?: () => boolean
  isShown: () => boolean
  close: () => void
}

/** Buys from one farm on a sheet over a page. Each purchase has a sheet of its own, which is kept while it is hidden. */
export function useCheckoutSheet({ farm_id, methodList, lines, inStock = () => true, isShown, close }: Options) {
  const order = reactive<FarmOrder>({ farm_id, methodList, ...newWishes })
  remember('order', order)
  const estimate = computed(() => estimateOf(lines()))

  const goods_ids = () => lines().map(({ goods_id }) => goods_id)
  const place = useDestination({ farm_id, goods_ids, moved, isShown })
  const coupons = useCoupons({ goods: () => lines().map(({ goods_sku_id: id, qty }) => ({ id, qty })) })
  const checkout = useCheckout({
    purchase,
    // Lines bought without the cart have no id and drop out: ids 7 and none give [7].
    cartIds: () => lines().flatMap(({ shopping_cart_id }) => shopping_cart_id ?? []),
    coupons,
    correct,
    onQuote: takeOver,
    onUnserved: place.drop,
    onOrdered: close,
    onSheet: true,
  })
  const { price } = checkout
  /** The first price is waited for. */
  const ask = () => price.ask({ loading: isShown() && !price.quote })

  function purchase(): Purchase | undefined {
    const recipient = place.recipient()
    if (!recipient || !inStock()) return
    // With pickUp set, recipient() gives nothing until a point is found, so point can't be missing
    // below. A delivery sends null for both the time and the point.
    const { pickUp, point } = place
    return {
      goods_sku: lines().map(({ goods_sku_id, qty, goods_service_id }) => ({
        goods_sku_id,
        number: qty,
        goods_service_id: goods_service_id || null,
      })),
      goods_order: {
        ...recipient,
        farm_extra: [{ ...farmExtra(order), remark: order.remark }],
        beans: beansOf([order]),
        coupon: coupons.chosen,
        expected_delivery_type: pickUp ? 2 : 1,
        expect_pickup_time: pickUp && order.time ? inSeconds(order.time.start) : null,
        pickup_repository_id: pickUp ? point!.repository_id : null,
      },
    }
  }

  function correct() {
    // Beans are written back before the time is checked, so both corrections happen in one call.
    // Only one is told, and the time comes first.
    const { bean, reason } = checkBeans(order.bean, estimate.value.goodsTotal, checkout.payment.beansOwned)
    order.bean = bean
    return correctTime(order) ?? reason
  }

  function takeOver({ farm_list: [farm] }: GoodsQuote) {
    // takeQuote fills the type only where it is null. If 3 were left standing and the quote said
    // 1, the order would stay at 3.
    order.deliveryType = null // the server says it each time
    takeQuote(order, farm!)
  }

  const estimates = computed(() => order.schedule && estimatesOf(order.schedule))
  const deliveryText = computed(() => {
    const { shipping, arrival } = estimates.value ?? {}
    const booked = order.deliveryType === 3 && order.time && timeText(order.time)
    const known = [shipping, booked || arrival].filter(Boolean)
    return known.length ? ['现在下单', ...known].join('，') : ''
  })

  /** The goods go elsewhere, perhaps in another way. */
  function moved(isElsewhere = true) {
    if (isElsewhere) order.deliveryType = null
    return ask()
  }

  async function switchFulfilMode(pickUp: boolean) {
    if (!(await place.choose(pickUp))) return
    // takeQuote never replaces a pick-up schedule, so going back to delivery has to drop it here.
    // The quote that moved asks for then builds one from its goods.
    order.schedule = pickUp ? { preparation: 1800, pickUp, windows: place.windows! } : undefined
    order.time = order.schedule && firstTime(order.schedule)
    await moved()
  }

  function chooseTime(method: ShippingMethodType | null, time?: ChosenTime) {
    if (time) order.time = time
    if (!place.pickUp) order.deliveryType = method
    return ask()
  }

  function comeBack() {
    // The watcher also fires when the sheet is hidden, and then nothing may be asked.
    if (!isShown()) return
    checkout.comeBack()
    void place.home.comeBack()
    // An order attempt leaves the price used up, and checkout.comeBack asks by itself only in
    // state 'none'.
    if (price.state === 'used') void ask()
  }
  onShow(comeBack)
  watch(isShown, comeBack)

  /** What still keeps the buyer from paying. */
  function findMissing() {
    if (!place.pickUp) return place.home.missing
    if (!place.point) return '附近没有自提点，请改用配送'
    if (!order.time) return '请选择自提时间'
    return isPhone(place.reservedPhone) ? '' : '请输入正确的手机号'
  }

  function payNow() {
    const missing = findMissing()
    if (!missing) return checkout.pay()
    // Opening the address list helps only a delivery whose address is not still being looked up;
    // otherwise the buyer is just told what is missing.
    if (place.pickUp || place.home.isLooking) return toast(missing, { mask: true })
    toastThen(missing, place.home.choose, { icon: 'error' })
  }

  return reactive({
    order,
    estimate,
    place,
    checkout,
    ask,
    estimates,
    deliveryText,
    switchFulfilMode,
    chooseTime,
    payNow,
  })
}
export type CheckoutSheet = ReturnType<typeof useCheckoutSheet>
