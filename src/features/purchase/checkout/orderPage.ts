import { computed, reactive, ref } from 'vue'
import { isUsable, loadAddresses, openAddressChooser, type AddressRecord } from '@/features/addresses/addresses'
import type { GoodsPayGroup, GoodsPayLine, GoodsService, ShippingMethodType } from '@/features/goods/goods'
import { firstTime, type ChosenTime, type Schedule } from '@/features/goods/times'
import {
  confirm,
  getStore,
  leave,
  onShow,
  removeStore,
  replace,
  takeStore,
  toast,
  toastThen,
  topPage,
  usePage,
} from '@/host'
import { shipTimeText } from '@/utils/deliveryTexts'
import { sum } from '@/utils/money'
import {
  checkBeans,
  farmExtra,
  timingOf,
  unpricedGoods,
  type GoodsQuote,
  type Purchase,
  type QuoteFarm,
  type QuoteGoods,
} from '../quote'
import { useCheckout } from './checkout'
import { useCoupons } from './couponChoice'
import { recipientOf } from './recipients'

export interface OrderLine extends GoodsPayLine {
  /** What the server says of it. */
  quoted?: QuoteGoods
}

/** What is bought at one farm, and how the buyer wants it. */
export interface FarmOrder extends GoodsPayGroup {
  group: OrderLine[]
  /** Farm beans to spend here. */
  bean: number
  remark: string
  deliveryType: ShippingMethodType | null
  /** When the farm should bring the goods, if it does. */
  time?: ChosenTime
  /** Known from the first price on. */
  schedule?: Schedule
}

const readHandOver = () =>
  (getStore('goodsPay') || []).map((farm): FarmOrder => ({ ...farm, bean: 0, remark: '', deliveryType: null }))

/** A line as the server tells it, or until then as the last page did. */
export const boughtGoods = (line: OrderLine) => line.quoted ?? unpricedGoods(line)

export const shippingEstimate = ({ schedule }: FarmOrder) => shipTimeText((schedule?.preparation ?? 0) * 1000)

/** When the goods come, as far as it is known. */
export function deliveryText(farm: FarmOrder) {
  const booked = farm.deliveryType !== 1 && farm.schedule && farm.time?.text
  return (booked || shippingEstimate(farm)).replace(/[，,]/g, '')
}

/** Takes over what the server has filled in. */
export function takeQuote(farm: FarmOrder, { details, goods_list, shipping_details }: QuoteFarm) {
  farm.bean = details.beans
  farm.deliveryType ??= shipping_details.type ?? null
  farm.schedule = timingOf(goods_list)
  if (farm.methodList.includes(3)) farm.time ??= firstTime(farm.schedule)
  const left = [...goods_list] // the same goods may stand there twice, once with a service
  for (const line of farm.group) {
    const place = left.findIndex(({ goods_sku_id }) => goods_sku_id === line.goods_sku_id)
    if (place >= 0) [line.quoted] = left.splice(place, 1)
  }
}

/** The order page without its screen. */
export function useOrderPage() {
  const page = usePage()
  const farms = reactive(readHandOver())
  const lines = farms.flatMap(({ group }) => group)
  const goods_ids = lines.map(({ goods_id }) => goods_id)

  const coupons = useCoupons({
    goods: () => lines.map(({ goods_sku_id: id, qty }) => ({ id, qty })),
    perFarm: true,
  })
  const checkout = useCheckout({
    purchase,
    cartIds: () => lines.map(({ shopping_cart_id }) => shopping_cart_id ?? null),
    coupons,
    correct: correctBeans,
    onQuote: takeOver,
    onUnserved: () => (address.value = undefined),
    onOrdered: () => removeStore('goodsPay'), // the page may open again, after a reload, and must not order again
    orderList: replace,
  })

  function purchase(): Purchase | undefined {
    if (!address.value) return
    return {
      goods_sku: lines.map(({ goods_sku_id, qty, serveObj }) => ({
        goods_sku_id,
        number: qty,
        goods_service_id: serveObj?.service_id ?? null,
      })),
      goods_order: {
        ...recipientOf(address.value),
        farm_extra: farms.map(({ farm_id, remark, methodList, deliveryType: method, time }) =>
          farmExtra(farm_id, remark || null, { methodList, method, time }),
        ),
        beans: farms.filter(({ bean }) => bean).map(({ farm_id, bean }) => ({ farm_id, number: bean })),
        coupon: coupons.chosen,
      },
    }
  }

  function takeOver({ farm_list }: GoodsQuote) {
    for (const quoted of farm_list) {
      const farm = farms.find(({ farm_id }) => farm_id === quoted.farm_info.farm_id)
      if (farm) takeQuote(farm, quoted)
    }
  }

  const address = ref<AddressRecord>()
  /** Some address has served; from then on only the buyer chooses another. */
  let hasServed = false
  const looking = ref(false)
  let round = 0

  function deliverTo(chosen: AddressRecord) {
    round++ // a look-up that is under way comes too late
    looking.value = false
    hasServed = true
    address.value = chosen
    for (const farm of farms) farm.deliveryType = null // another way may suit it
    return checkout.ask()
  }

  async function resolveAddress() {
    const asked = ++round
    const isLast = () => asked === round && topPage.value === page
    looking.value = true
    const addresses = await loadAddresses(goods_ids).finally(() => asked === round && (looking.value = false))
    if (!addresses || !isLast()) return
    const usable = addresses.find(isUsable)
    if (usable) return deliverTo(usable)
    if (addresses.length) return toast('系统升级需更新地址，请重新编辑')
    const agreed = await confirm('提示', '你的收货地址为空,是否前往新建地址?')
    if (isLast()) await (agreed ? chooseAddress() : leave())
  }

  const chooseAddress = () => openAddressChooser(1, goods_ids)

  onShow(() => {
    if (!lines.length) return
    const chosen = takeStore('address')
    if (chosen) void deliverTo(chosen)
    else if (!hasServed) void resolveAddress()
    void checkout.loadWallet()
  })

  function useBeans(farm: FarmOrder, beans: number) {
    farm.bean = beans
    checkout.askLater(1500)
  }

  /** Beans can only be checked against a price that holds. */
  function correctBeans() {
    if (!checkout.ready) return
    const { beans: owned } = checkout.wallet
    let correction: string | undefined
    for (const farm of farms) {
      const cost = sum(farm.group.map((line) => boughtGoods(line).goods_sku_real_price * line.qty))
      const { beans, reason } = checkBeans(farm.bean, owned, cost)
      farm.bean = beans
      correction ??= reason
    }
    if (sum(farms.map(({ bean }) => bean)) <= owned) return correction
    for (const farm of farms) farm.bean = 1
    return '超出拥有农豆'
  }

  function chooseDelivery(farm: FarmOrder, method: ShippingMethodType | null, time?: ChosenTime) {
    farm.deliveryType = method
    if (time) farm.time = time
    return checkout.ask()
  }

  function chooseService(line: OrderLine, service: Partial<GoodsService>) {
    line.serveObj = service
    return checkout.ask()
  }

  const write = (farm: FarmOrder, remark: string) => void (farm.remark = remark)

  const missing = computed(() => {
    if (looking.value) return '正在查找收货地址…'
    return address.value?.address ? '' : '请填写地址'
  })
  function payNow() {
    if (!missing.value) return checkout.pay()
    if (looking.value) return toast(missing.value)
    toastThen(missing.value, chooseAddress, { icon: 'error' })
  }

  return reactive({
    farms,
    count: sum(lines.map(({ qty }) => qty)),
    /** What the goods cost as far as the page that opened this one knows. */
    estimate: sum(lines.map(({ unit_price }) => unit_price)),
    address,
    looking,
    chooseAddress,
    checkout,
    useBeans,
    chooseDelivery,
    chooseService,
    write,
    missing,
    payNow,
  })
}
export type OrderPage = ReturnType<typeof useOrderPage>
