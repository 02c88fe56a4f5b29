import { open, setStore } from '@/host'
import { showMemberPriceFun } from '@/records/goods'
import { ask, type AskOptions } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import { askList, type PageRequest } from '@/utils/pager'
import { recordIn } from '@/utils/record'

// Money is in fen, times are in seconds. A price of 0 means that there is none of this kind.

/** One variety of some goods, with its own price and stock. */
export interface SkuRecord {
  goods_sku_id: number
  name: string
  image: string
  real_price: number
  stock: number
  status: number
  deleted_status: number
  farm_member_real_price?: number
  marketing_real_price?: number
}

/** An entry of the goods' data sheet. */
export interface GoodsInfoItem {
  title: string
  value: string
  /** "between": two times joined by ","; "date_time": one; "input": a number of days. */
  form_type: string
}

export interface GoodsRecord {
  goods_id: number
  name: string
  header: string
  /** HTML of the seller. */
  info: string
  tags: string[]
  goods_cate?: { name: string }
  goods_cate_id: number
  goods_sku: SkuRecord[]
  goods_detail: {
    images: string[]
    info_images: string[]
    info_data: GoodsInfoItem[]
    /** HTML of the seller. */
    info_string: string
    contrast: string
  }
  is_goods_collect?: boolean
  farm_id: number
  farm: { farm_id: number; name: string; header: string; tips: string }
  /** 1 invoice, 2 quality, 3 return within seven days. */
  rights: number[]
  rights_text: string
  farm_member_real_price?: number
  marketing_real_price?: number
  goods_sku_min_real_price: number
  max_shipping_time: number
  max_delivery_time: number
  /** Holds 2 when the goods tell when they arrive. */
  expect_time_show: number[]
  farm_delivery_config?: { date_list: TimeWindow[] }
  delivery_type: ShippingMethodType
  /** Metres within which the farm delivers itself. */
  goods_delivery_rules?: { max_distance: number }
  shipping_desc: string
  /** 1: everything leaves from one warehouse. */
  repository_type: number
  goods_repository: { address_text: string }[]
  production_address_text: string
  production_address_detail: string
  /** 1: the origin is told with its region. */
  production_region: number
  /** Set when there are services to choose from. */
  goods_service_group_id?: number
  status: number
}

/** Part of every day, such as ["08:00", "20:00"]; one that ends before it starts runs past midnight. */
export type TimeWindow = [start: string, end: string]

/** 1 by courier, 3 by the farm itself. */
export type ShippingMethodType = 1 | 3
export const shippingLabel = (method: ShippingMethodType | null | undefined) => (method === 1 ? '快递配送' : '商家自送')

/** Something that can be bought with the goods, such as gutting a fish. */
export interface GoodsService {
  service_id: number
  name: string
  price: number
}

export const isSoldOut = (skus: SkuRecord[]) => skus.every(({ stock }) => !stock)

/** Where a choice of variety starts: at the wanted one, or else the first, that is in stock. */
export function firstChoice(skus: SkuRecord[], wanted?: number | string) {
  const inStock = skus.filter(({ stock }) => stock)
  const start = inStock.find(({ goods_sku_id }) => isSameId(goods_sku_id, wanted)) ?? inStock[0]
  return start ? skus.indexOf(start) : 0
}

interface Priced {
  farm_member_real_price?: number
  marketing_real_price?: number
  real_price?: number
  goods_sku_min_real_price?: number
}
/** What a card tells of some goods. */
export interface ListedGoods extends Priced {
  goods_id: number
  name: string
  header: string
  goods_cate_id: number
  delivery_type?: ShippingMethodType
  /** The best coupon for them; see `addBestCoupons`. */
  maxCoupon?: { title: string }
}
/** Some goods as the lists of the shops have them. */
export interface GoodsOnSale extends GoodsRecord, Pick<ListedGoods, 'maxCoupon'> {
  /** How many were sold. */
  sale: number
  is_free_freight: boolean | number
  /** The cheapest variety. */
  goods_sku_min_goods_sku_id: number
}

/** The price to show for a variety, or for goods as a whole, and what kind of price it is. */
export function shownPrice(goods: Priced) {
  const sale = goods.goods_sku_min_real_price ?? goods.real_price ?? 0
  if (showMemberPriceFun(goods)) return { kind: 'member' as const, price: goods.farm_member_real_price!, sale }
  if (goods.marketing_real_price) return { kind: 'marketing' as const, price: goods.marketing_real_price, sale }
  return { kind: 'sale' as const, price: sale, sale }
}

/** Some goods as a line of an order shows them. */
export interface BoughtGoods {
  goods_id: number
  goods_sku_id: number
  goods_name: string
  goods_sku_name: string
  goods_sku_image: string
  qty: number
  /** What one piece costs, and what it would cost without the farm's discounts. */
  unit_price: number
  goods_sku_real_price: number
  service_json?: Pick<GoodsService, 'name' | 'price'>[]
}

/** One line of what is bought at a farm, as it is handed to the order page. */
export interface GoodsPayLine {
  goods_id: number
  goods_sku_id: number
  goods_sku: SkuRecord
  goods: { name: string; [more: string]: unknown }
  qty: number
  /** Both hold the amount of the whole line. */
  unit_price: number
  goods_sku_real_price: number
  serveObj: Partial<GoodsService> | null
  shopping_cart_id?: number
}
/** What is bought at one farm. */
export interface GoodsPayGroup {
  farm_id: number
  fram_header: string
  fram_name: string
  /** The ways in which all the lines can travel, 3 before 1. */
  methodList: ShippingMethodType[]
  group: GoodsPayLine[]
}

type Amounts = 'unit_price' | 'goods_sku_real_price'
export function payLine<Line extends Omit<GoodsPayLine, Amounts>>(line: Line) {
  const amount = line.goods_sku.real_price * line.qty
  return { ...line, unit_price: amount, goods_sku_real_price: amount }
}

declare module '@/host/storage' {
  interface Stored {
    /** What the order page is to order. */
    goodsPay: GoodsPayGroup[]
  }
}

export function openOrderPage(groups: GoodsPayGroup[]) {
  setStore('goodsPay', groups)
  open('/package1/pages/pay/pay')
}

declare module '@/utils/api' {
  interface Services {
    '/api/goodsCate': () => { cate_id: number; name: string; image: string; active: string }[]
    '/api/ma/goods/goodsList': (sent: PageRequest & { search: GoodsSearch }) => GoodsOnSale[]
    '/api/ma/goods/goodsDetail': (sent: { goods_id: string | number }) => GoodsRecord
    '/api/ma/goods/goodsSkuList': (sent: { goods_id: string | number }) => SkuRecord[]
    '/api/ma/goods/goodsServices/:goods': (sent: { goods: number }) => { items: GoodsService[] }
    '/api/ma/goods/selfPickupInfo/:farm': (sent: { farm: number }) => SelfPickup
    /** Puts some goods among the collected ones, or takes them away. */
    '/api/ma/goods/user/collectGoods': (sent: { goods_id: number }) => { msg: string }
  }
}

/** The categories that all goods are sorted into. */
export const loadCategories = () => askList('/api/goodsCate')
interface GoodsSearch {
  goods_cate_id?: number
  not_goods_cate_id?: number
  name?: string
  global_sort?: boolean
  farm_id?: number
  /** One of the farm's own groups. */
  goods_group_id?: number
  order_by?: 'sale' | 'real_price'
  order_type?: 'asc' | 'desc'
}
/** One page of the goods on sale; nothing when the server refused. */
export const listGoods = (page: PageRequest, search: GoodsSearch) =>
  askList('/api/ma/goods/goodsList', { ...page, search })
/** Goods that are not on sale any more are refused; the page says it. */
export const loadGoods = (goods_id: number | string) =>
  ask('/api/ma/goods/goodsDetail', { goods_id }, { tell: 'never' })
export const loadSkus = (goods_id: number | string, options?: AskOptions) =>
  askList('/api/ma/goods/goodsSkuList', { goods_id }, options)
export const loadServices = (goods: number, options?: AskOptions) =>
  askList('/api/ma/goods/goodsServices/:goods', { goods }, options)

interface SelfPickup {
  is_self_pickup: boolean
  info?: { date_list: TimeWindow[] } | null
}
/** Whether buyers can fetch their goods at a farm, and when. */
export const loadSelfPickup = async (farm: number, options?: AskOptions) =>
  recordIn(await ask('/api/ma/goods/selfPickupInfo/:farm', { farm }, options))
