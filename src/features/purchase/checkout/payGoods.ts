/*
 * Keeps the variety, quantity and service picked for some goods and turns them into one line for
 * the checkout sheet. The pick lives in `choice`; `sku`, `inStock` and `lines` follow from it and
 * from `skus`, and the sheet reads them through getters, so `choice` must be written before a
 * price is asked for. The stock is loaded again on 'updataCar', after a choice was brought back,
 * and when `saveLine` calls back with false.
 */
import { computed, reactive, shallowRef } from 'vue'
import {
  loadServices,
  loadSkus,
  type GoodsRecord,
  type GoodsService,
  type ShippingMethodType,
  type SkuRecord,
} from '@/features/goods/goods'
import { onEvent, remember, toast } from '@/host'
import { oneAtATime } from '@/utils/oneAtATime'
import { saveLine } from '../cart/cart'
import { askWhenShown } from './askWhenShown'
import { useCheckoutSheet, type SheetLine } from './checkoutSheet'

/** Some goods with their varieties, and which one to start with. */
export interface PayGoodsInfo extends Partial<Omit<GoodsRecord, 'farm'>> {
  goods_id: number
  farm_id: number
  farm?: { farm_id: number; name: string; header: string }
  goods_cate_name?: string
  sizeList: SkuRecord[]
  sizeIndex?: number
  farmId?: number | string
}

export interface PayGoodsProps {
  info: PayGoodsInfo
  methodList: ShippingMethodType[]
  /** How many to start with. */
  skuTotal?: number
  show: boolean
}

/** The sheet that buys some goods, without its screen. */
export function usePayGoods(props: Readonly<PayGoodsProps>, close: () => void) {
  // Read once, at setup: a later change of these three isn't followed. `show` is read through
  // `props` each time instead.
  const { info, methodList, skuTotal = 1 } = props
  const start = { goods_sku_id: info.sizeList[info.sizeIndex ?? 0]?.goods_sku_id, quantity: skuTotal }
  const choice = reactive({
    ...start,
    bigPictures: false,
    services: [] as GoodsService[],
    serviceIndex: -1,
    collected: !!info.is_goods_collect,
  })
  const isBack = remember('choice', choice)

  const skus = shallowRef(info.sizeList)
  // -1 when the chosen id isn't in the list, which leaves `sku` undefined, `lines` empty and
  // `inStock` false.
  const skuIndex = computed(() => skus.value.findIndex(({ goods_sku_id }) => goods_sku_id === choice.goods_sku_id))
  const sku = computed(() => skus.value[skuIndex.value])
  const inStock = computed(() => !!sku.value?.stock)
  const lines = computed((): SheetLine[] => {
    if (!sku.value) return []
    const { goods_sku_id } = sku.value
    const goods_service_id = choice.services[choice.serviceIndex]?.service_id ?? null
    const { goods_id } = info
    return [{ goods_id, goods_sku_id, goods_sku: sku.value, qty: choice.quantity, goods_service_id }]
  })
  const sheet = useCheckoutSheet({
    farm_id: info.farm_id,
    methodList,
    lines: () => lines.value,
    inStock: () => inStock.value,
    isShown: () => props.show,
    close,
  })
  const { price } = sheet.checkout

  function selectSku(index: number) {
    choice.goods_sku_id = skus.value[index]?.goods_sku_id
    // With 5 wanted and 3 in stock, 3 remain. A stock of 0 leaves the quantity alone.
    if (sku.value?.stock) choice.quantity = Math.min(choice.quantity, sku.value.stock)
    return sheet.ask()
  }

  /** Steps follow each other quickly; a typed quantity stands. */
  function changeQuantity(quantity: number) {
    // Compared before the assignment, or the difference would be 0. Going from 2 to 3 waits a
    // second for further steps; from 2 to 6 asks at once.
    const isStep = Math.abs(quantity - choice.quantity) === 1
    choice.quantity = quantity
    return isStep ? price.askLater(1000) : sheet.ask()
  }

  function toggleService(index: number) {
    choice.serviceIndex = choice.serviceIndex === index ? -1 : index
    return sheet.ask()
  }

  askWhenShown(
    () => props.show,
    async () => {
      const services = (await loadServices(info.goods_id)) ?? []
      const chosen = choice.services[choice.serviceIndex]
      // Found again by id, since the place in the new list may differ; a service that is gone, or
      // none chosen, gives -1.
      const serviceIndex = services.findIndex(({ service_id }) => service_id === chosen?.service_id)
      Object.assign(choice, { services, serviceIndex })
    },
  )

  /** Others buy too: what could not be had may be gone. */
  async function renewStock() {
    if (!props.show) return
    skus.value = (await loadSkus(info.goods_id)) ?? skus.value
    // Read after `skus` is replaced, so `sku` already has the new stock.
    const { stock = 0 } = sku.value ?? {}
    if (stock && stock < choice.quantity) await changeQuantity(stock)
  }
  onEvent('updataCar', renewStock)
  if (isBack) void renewStock()

  function finish() {
    close()
    Object.assign(choice, start)
  }
  const addToCart = oneAtATime(async () => {
    if (!(await saveLine(lines.value[0]!, (mayBeDone) => (mayBeDone ? finish() : renewStock())))) return
    toast('添加成功')
    finish()
  })

  return reactive({ choice, skus, skuIndex, sku, inStock, sheet, selectSku, changeQuantity, toggleService, addToCart })
}
export type PayGoods = ReturnType<typeof usePayGoods>
