/*
 * Runs the order page for goods of several farms that are paid for together. The farms come from
 * the store entry 'goodsPay', and each carries both its lines and the buyer's wishes. All of them
 * go into a single purchase, and takeOver spreads the quote back over farms and lines by their
 * ids. Most choices ask for a new price at once, beans a little later. If a sign-in page covers
 * this one, the farms go back into the store, so that the page can begin again with them.
 */
import { reactive } from 'vue'
import type { GoodsPayGroup, GoodsPayLine, GoodsService, ShippingMethodType } from '@/features/goods/goods'
import { timeText, type ChosenTime } from '@/features/goods/times'
import {
  confirm,
  getStore,
  leave,
  onHide,
  onShow,
  openPages,
  remember,
  removeStore,
  setStore,
  toast,
  toastThen,
  useOnTop,
} from '@/host'
import { shipTimeText } from '@/records/deliveryTexts'
import { isSameId } from '@/utils/ids'
import { sum } from '@/utils/money'
import { isSignInPage } from '@/utils/session'
import {
  checkBeans,
  estimateOf,
  unpricedGoods,
  type GoodsQuote,
  type Purchase,
  type QuoteFarm,
  type QuoteGoods,
} from '../quote'
import { useAddress } from './address'
import { useCheckout } from './checkout'
import { useCoupons } from './couponChoice'
import { beansOf, correctTime, farmExtra, newWishes, takeQuote, type FarmOrder } from './farmOrder'
import { recipientOf } from './recipients'

export interface OrderLine extends GoodsPayLine {
  /** What the server says of it. */
  quoted?: QuoteGoods
}

/** What is bought at one farm, and how the buyer wants it. */
export interface OrderPageFarm extends GoodsPayGroup, FarmOrder {
  /**
   * Narrowed so that lines can hold their quote. As the farm is a FarmOrder too, farmExtra,
   * takeQuote and correctTime take it as it is.
   */
  group: OrderLine[]
}

/** A line as the server tells it, or until then as the last page did. */
export const boughtGoods = (line: OrderLine) => line.quoted ?? unpricedGoods(line)

export const shippingEstimate = ({ schedule }: FarmOrder) => shipTimeText((schedule?.preparation ?? 0) * 1000)

/** There are services to choose from. */
export const hasServiceChoice = ({ quoted, goods }: OrderLine) =>
  Boolean((quoted?.goods_info ?? goods).goods_service_group_id)

/** When the goods come, as far as it is known. */
export function deliveryText(farm: FarmOrder) {
  // A chosen time also counts while the type is still null; only type 1 always shows the estimate.
  const booked = farm.deliveryType !== 1 && farm.time && timeText(farm.time)
  return (booked || shippingEstimate(farm)).replace(/[，,]/g, '')
}

/** Gives each line what the server says of it. The same goods may stand there twice, once with a service. */
export function quoteLines(lines: OrderLine[], { goods_list }: Pick<QuoteFarm, 'goods_list'>) {
  // A copy, because splice below would otherwise empty the quote itself, from which useCheckout
  // still reads the goods when it orders.
  const left = [...goods_list]
  for (const line of lines) {
    const place = left.findIndex(({ goods_sku_id }) => isSameId(goods_sku_id, line.goods_sku_id))
    // Taking the match out lets two lines of one variety get the first and the second entry, not
    // the first twice. A line without a match keeps what it had.
    if (place >= 0) [line.quoted] = left.splice(place, 1)
  }
}

/** The order page without its screen. */
export function useOrderPage() {
  const isOnTop = useOnTop()
  // The stored farm is spread last, so its own wishes win: 5 beans put back on the way to a
  // sign-in stay 5 and don't fall to the 0 of newWishes.
  const farms = reactive((getStore('goodsPay') || []).map((farm): OrderPageFarm => ({ ...newWishes, ...farm })))
  remember('farms', farms)
  // Built once, with the same line objects as in farms, so what quoteLines writes there is seen
  // here. A line added to a group later would be absent.
  const lines = farms.flatMap(({ group }) => group)

  const coupons = useCoupons({
    goods: () => lines.map(({ goods_sku_id: id, qty }) => ({ id, qty })),
    perFarm: true,
  })
  const home = useAddress({ goods_ids: () => lines.map(({ goods_id }) => goods_id), moved, onNone: askForAddress })
  const checkout = useCheckout({
    purchase,
    // A line without a cart id stays as null, so there is one entry for each line: [7, null].
    cartIds: () => lines.map(({ shopping_cart_id }) => shopping_cart_id ?? null),
    coupons,
    correct,
    onQuote: takeOver,
    onUnserved: () => (home.address = undefined),
    onOrdered: () => removeStore('goodsPay'), // the page may open again, after a reload, and must not order again
  })
  const { price } = checkout

  function purchase(): Purchase | undefined {
    if (!home.address) return
    return {
      goods_sku: lines.map(({ goods_sku_id, qty, serveObj }) => ({
        goods_sku_id,
        number: qty,
        goods_service_id: serveObj?.service_id ?? null,
      })),
      goods_order: {
        ...recipientOf(home.address),
        farm_extra: farms.map(farmExtra),
        beans: beansOf(farms),
        coupon: coupons.chosen,
      },
    }
  }

  function takeOver({ farm_list }: GoodsQuote) {
    for (const quoted of farm_list) {
      const farm = farms.find(({ farm_id }) => isSameId(farm_id, quoted.farm_info.farm_id))
      if (!farm) continue
      // The type is not cleared first, as the sheet does. A buyer's choice of 3 therefore outlasts
      // a quote that says 1, and only null is filled in.
      takeQuote(farm, quoted)
      quoteLines(farm.group, quoted)
    }
  }

  /** The goods go elsewhere, perhaps in another way. */
  function moved(isElsewhere: boolean) {
    if (isElsewhere) for (const farm of farms) farm.deliveryType = null
    return price.ask()
  }

  async function askForAddress(isEmpty: boolean) {
    if (!isEmpty) return toast('系统升级需更新地址，请重新编辑')
    const agreed = await confirm('提示', '你的收货地址为空,是否前往新建地址?')
    // The buyer may have gone to another page while the question stood open, and must not be moved
    // away from there.
    if (isOnTop()) await (agreed ? home.choose() : leave())
  }

  // A sign-in that has ended empties the store, and the next one begins this page anew.
  onHide(() => isSignInPage(openPages().at(-1)?.route) && lines.length && setStore('goodsPay', farms))
  onShow(() => {
    if (!lines.length) return
    void home.comeBack()
    checkout.comeBack()
  })

  function useBeans(farm: FarmOrder, beans: number) {
    farm.bean = beans
    price.askLater(1500)
  }

  function correct() {
    // map runs through all farms before find picks the first message, so each late time is
    // renewed, not just the first. Beans are corrected as well, and their message goes before this
    // one.
    const late = farms.map(correctTime).find(Boolean)
    return correctBeans() ?? late
  }

  function correctBeans() {
    const owned = checkout.payment.beansOwned
    let correction: string | undefined
    for (const farm of farms) {
      // Until a quote has come, the cost rests on the prices from the last page.
      const cost = sum(farm.group.map((line) => boughtGoods(line).goods_sku_real_price * line.qty))
      const { bean, reason } = checkBeans(farm.bean, cost, owned)
      farm.bean = bean
      correction ??= reason
    }
    // Each farm has been checked alone so far, but they draw on the same beans. With 100 owned, 80
    // and 50 both pass and together are too many; the loop below leaves 80 and 20. While the
    // number owned is unknown, the sum can't be checked.
    if (owned === undefined || sum(farms.map(({ bean }) => bean)) <= owned) return correction
    let left = owned
    for (const farm of farms) {
      farm.bean = Math.min(farm.bean, left)
      left -= farm.bean
    }
    return '超出拥有农豆'
  }

  function chooseDelivery(farm: FarmOrder, method: ShippingMethodType | null, time?: ChosenTime) {
    farm.deliveryType = method
    // Without a new time the old one stays, but farmExtra sends it only with type 3.
    if (time) farm.time = time
    return price.ask()
  }

  function chooseService(line: OrderLine, service: Partial<GoodsService>) {
    // An empty service means none: purchase then sends null as its id.
    line.serveObj = service
    return price.ask()
  }

  const writeRemark = (farm: FarmOrder, remark: string) => void (farm.remark = remark)

  function payNow() {
    if (!home.missing) return checkout.pay()
    if (home.isLooking) return toast(home.missing)
    toastThen(home.missing, home.choose, { icon: 'error' })
  }

  return reactive({
    farms,
    count: sum(lines.map(({ qty }) => qty)),
    estimate: estimateOf(lines.map((line) => ({ ...line, goods_service_id: line.serveObj?.service_id }))),
    home,
    checkout,
    useBeans,
    chooseDelivery,
    chooseService,
    writeRemark,
    payNow,
  })
}
export type OrderPage = ReturnType<typeof useOrderPage>
