import { computed, reactive, watch } from 'vue'
import {
  loadServices,
  type GoodsRecord,
  type GoodsService,
  type ShippingMethodType,
  type SkuRecord,
} from '@/features/goods/goods'
import { estimatesOf, firstTime, inSeconds, type ChosenTime, type Schedule } from '@/features/goods/times'
import { onShow, open, toast, toastThen } from '@/host'
import { oneAtATime } from '@/utils/oneAtATime'
import { isSignedIn } from '@/utils/session'
import { isPhone } from '@/utils/validate'
import { saveLine } from '../cart/cart'
import { checkBeans, farmExtra, timingOf, type GoodsQuote, type Purchase } from '../quote'
import { useCheckout } from './checkout'
import { useCoupons } from './couponChoice'
import { useDestination } from './destination'

interface Line {
  goods_id: number
  goods_sku_id: number
  goods_sku: SkuRecord
  qty: number
  goods_service_id: number | null
  shopping_cart_id?: number
}

/** What is bought: some goods, or what a buyer has ticked in the cart, all of it from one farm. */
export interface PayGoodsInfo extends Partial<Omit<GoodsRecord, 'farm'>> {
  farm?: { farm_id: number; name: string; header: string }
  goods_cate_name?: string
  /** The varieties to choose from, and which one at first. */
  sizeList?: SkuRecord[]
  sizeIndex?: number
  /** The goods are only being prepared for a sheet that is still hidden. */
  goodsShowReturn?: boolean
  farmId?: number | string
  /** The lines of the cart. */
  skuArr?: (Line & { goods: { name: string } })[]
}

export interface PayGoodsProps {
  info?: PayGoodsInfo
  /** How many to start with. */
  skuTotal?: number
  show?: boolean
  isCarPay?: boolean
  methodList?: ShippingMethodType[]
}

const fetchable = { preparation: 1800, pickUp: true }

/** The checkout sheet without its screen. */
export function usePayGoods(props: Readonly<Required<PayGoodsProps>>, close: () => void) {
  const fresh = () => ({
    skuIndex: props.info.sizeIndex ?? 0,
    bigPictures: false,
    quantity: props.skuTotal,
    services: [] as GoodsService[],
    serviceIndex: -1,
    collected: !!props.info.is_goods_collect,
    remark: '',
    beans: 0,
    /** How the goods travel. */
    method: null as ShippingMethodType | null,
    /** When they come, or when the buyer fetches them. */
    time: undefined as ChosenTime | undefined,
    delivery: { windows: [], preparation: 0 } as Schedule,
  })
  const choice = reactive(fresh())

  const sku = computed(() => props.info.sizeList?.[choice.skuIndex])
  const inStock = computed(() => props.isCarPay || !!sku.value?.stock)
  const farm = computed(() => props.info.farm)
  const farm_id = () => farm.value?.farm_id ?? props.info.farm_id ?? 0
  const lines = computed((): Line[] => {
    const { goods_id = 0, skuArr = [] } = props.info
    if (props.isCarPay) return skuArr
    const [goods_sku, qty] = [sku.value, choice.quantity]
    const goods_service_id = choice.services[choice.serviceIndex]?.service_id ?? null
    return goods_sku ? [{ goods_id, goods_sku_id: goods_sku.goods_sku_id, goods_sku, qty, goods_service_id }] : []
  })
  const goods_ids = () => lines.value.map(({ goods_id }) => goods_id)

  /** What the goods cost before the server is asked. */
  const estimate = computed(() => lines.value.reduce((sum, { goods_sku, qty }) => sum + goods_sku.real_price * qty, 0))

  const place = useDestination({ farm_id, goods_ids, moved })
  const coupons = useCoupons({ goods: () => lines.value.map(({ goods_sku_id: id, qty }) => ({ id, qty })) })
  const checkout = useCheckout({
    purchase,
    cartIds: () => lines.value.flatMap(({ shopping_cart_id }) => shopping_cart_id ?? []),
    coupons,
    correct: correctBeans,
    onQuote: takeOver,
    onUnserved: () => (place.address = undefined),
    onOrdered: close,
    orderList: open,
    strictWallet: true,
    warnOnce: true,
  })
  /** The first price of a purchase is waited for. */
  const ask = () => checkout.ask({ loading: props.show && !checkout.quote })

  function purchase(): Purchase | undefined {
    const recipient = place.recipient()
    if (!recipient || !inStock.value || !lines.value.length) return
    const { method, time, beans, remark } = choice
    const { methodList } = props
    const { pickUp } = place
    return {
      goods_sku: lines.value.map(({ goods_sku_id, qty, goods_service_id }) => ({
        goods_sku_id,
        number: qty,
        goods_service_id: goods_service_id || null,
      })),
      goods_order: {
        ...recipient,
        farm_extra: [farmExtra(farm_id(), remark, { methodList, method, time: pickUp ? undefined : time })],
        beans: beans ? [{ farm_id: farm_id(), number: beans }] : [],
        coupon: coupons.chosen,
        expected_delivery_type: pickUp ? 2 : 1,
        expect_pickup_time: pickUp && time ? inSeconds(time.start) : null,
        pickup_repository_id: pickUp ? place.point!.repository_id : null,
      },
    }
  }

  /** Beans can only be checked against a price that holds. */
  function correctBeans() {
    if (!checkout.ready) return
    const { beans, reason } = checkBeans(choice.beans, checkout.wallet.beans, estimate.value)
    choice.beans = beans
    return reason
  }

  function takeOver({ farm_list: [farm] }: GoodsQuote) {
    choice.beans = farm!.details.beans
    choice.method = farm!.shipping_details.type ?? null
    choice.delivery = timingOf(farm!.goods_list)
    if (place.pickUp) return
    const isEstimate = !choice.delivery.windows.length
    if (isEstimate || (!choice.time && props.methodList.includes(3))) choice.time = firstTime(choice.delivery)
  }

  const schedule = computed<Schedule>(() =>
    place.pickUp ? { ...fetchable, windows: place.windows ?? [] } : choice.delivery,
  )

  const estimates = computed(() => estimatesOf(choice.delivery))
  const deliveryText = computed(() => {
    const { shipping, arrival } = estimates.value
    const booked = choice.method === 3 && choice.time?.text.slice(1)
    const known = [shipping, booked || arrival].filter(Boolean)
    return known.length ? ['现在下单', ...known].join('，') : ''
  })

  /** The goods go elsewhere, perhaps in another way. */
  function moved() {
    choice.method = null
    return ask()
  }

  async function switchFulfilMode(pickUp: boolean) {
    if (!(await place.choose(pickUp))) return
    choice.time = pickUp ? firstTime(schedule.value) : undefined
    await moved()
  }

  function confirmTime(method: ShippingMethodType | null, time?: ChosenTime) {
    if (time) choice.time = time
    if (!place.pickUp) choice.method = method
    return ask()
  }

  function selectSku(index: number) {
    choice.skuIndex = index
    if (sku.value?.stock) choice.quantity = Math.min(choice.quantity, sku.value.stock)
    coupons.clear()
    return ask()
  }

  /** Steps follow each other quickly; a typed quantity stands. */
  function changeQuantity(quantity: number) {
    const isStep = Math.abs(quantity - choice.quantity) === 1
    choice.quantity = quantity
    return isStep ? checkout.askLater(1000) : ask()
  }

  function toggleService(index: number) {
    choice.serviceIndex = choice.serviceIndex === index ? -1 : index
    return ask()
  }

  function begin() {
    Object.assign(choice, fresh())
    checkout.reset()
    void coupons.load()
    void place.start()
    if (!props.isCarPay) void offerServices(props.info.goods_id!)
  }
  async function offerServices(goods_id: number) {
    const services = await loadServices(goods_id, { quiet: true })
    if (services && goods_id === props.info.goods_id) choice.services = services
  }

  watch(
    () => JSON.stringify([props.info, props.skuTotal]),
    () => {
      const { goods_id, skuArr, goodsShowReturn } = props.info
      if ((goods_id || skuArr?.length) && !goodsShowReturn && isSignedIn()) begin()
    },
    { immediate: true },
  )
  watch(
    () => props.show,
    (shown) => {
      if (!shown) return
      void checkout.loadWallet()
      if (checkout.quote && !checkout.isFresh) void ask() // an order has used up the last price
    },
  )
  onShow(() => {
    if (!props.show) return
    void checkout.loadWallet() // the buyer may have topped it up
    void place.comeBack()
  })

  const needsAddress = computed(() => !place.pickUp && (!place.address || place.hasNone))
  /** What still keeps the buyer from paying. */
  const missing = computed(() => {
    if (needsAddress.value) return place.isLooking ? '正在查找收货地址…' : '请填写地址'
    if (!place.pickUp) return ''
    if (!place.point) return '附近没有自提点，请改用配送'
    if (!choice.time) return '请选择自提时间'
    return isPhone(place.phone) ? '' : '请输入正确的手机号'
  })

  function payNow() {
    if (place.pickUp && choice.time && choice.time.start < Date.now()) choice.time = undefined // the buyer took too long
    if (needsAddress.value && !place.isLooking) return toastThen(missing.value, place.openChooser, { icon: 'error' })
    if (missing.value) return toast(missing.value, { mask: true })
    return checkout.pay()
  }

  const addToCart = oneAtATime(async () => {
    if (!(await saveLine(lines.value[0]!))) return
    toast('添加成功')
    close()
    const { quantity, skuIndex } = fresh()
    Object.assign(choice, { quantity, skuIndex })
  })

  return reactive({
    choice,
    place,
    checkout,
    sku,
    /** Those of the cart, or the one that is being chosen. */
    lines,
    estimate,
    inStock,
    farm,
    schedule,
    estimates,
    deliveryText,
    missing,
    switchFulfilMode,
    confirmTime,
    selectSku,
    changeQuantity,
    toggleService,
    payNow,
    addToCart,
  })
}
export type PayGoodsSheet = ReturnType<typeof usePayGoods>
