import type { GoodsApplication } from '../../src/features/farmGoods/application.ts'
import { follow, isFollowed, unfollow } from '../account/follows.ts'
import {
  day,
  find,
  now,
  onePage,
  picture,
  refuse,
  signedIn,
  sparse,
  type Domain,
  type User,
  type World,
} from '../domain.ts'
import { farmsOf, type Farm } from '../farm/farms.ts'
import { memberLevel } from '../membership/members.ts'
import { regionName } from '../places/regions.ts'
import { commonMethods, freightText, type ShippingMethod } from '../purchase/delivery.ts'
import { goodsKinds, photo, seedGoods } from './goodsSeed.ts'
import { writtenDetails } from './written.ts'

declare module '../domain.ts' {
  interface World {
    categories: Category[]
    goods: Goods[]
    skus: Sku[]
    serviceGroups: ServiceGroup[]
    /** Which farms have other farms' goods in their shops. */
    goodsAgencies: { farm_id: number; goods_id: number }[]
  }
}

interface Category {
  cate_id: number
  name: string
  image: string
  active: string
}

export interface Goods {
  goods_id: number
  farm_id: number
  goods_cate_id: number
  name: string
  header: string
  tags: string[]
  info: string
  /** 1 on sale, 0 taken down. */
  status: 0 | 1
  deleted_status: 0 | 1
  /** 1 express, 3 brought by the farm. */
  shipping_methods: ShippingMethod[]
  /** 1 invoice, 2 quality, 3 return within seven days. */
  rights: number[]
  /** Seconds from the order to the dispatch, and from there to the door. */
  max_shipping_time: number
  max_delivery_time: number
  /** Which of the two times buyers are told: 1 the dispatch, 2 the arrival. */
  expect_time_show: number[]
  /** Sold so far. */
  sale: number
  is_free_freight: boolean
  /** What else can be had with the goods; 0 for nothing. */
  goods_service_group_id: number
  /** What its farm wrote; goods that were there from the beginning have drawn pictures and usual words. */
  application?: GoodsApplication
}

interface ServiceGroup {
  goods_service_group_id: number
  goods_service: GoodsService[]
}

/** Something done to the goods before they leave, once for each line of an order. */
export interface GoodsService {
  service_id: number
  name: string
  /** Fen; 0 is free. */
  price: number
}

/** What is really bought: a size or packing, with its stock. Prices are fen; 0 means that there is no such price. */
export interface Sku {
  goods_sku_id: number
  goods_id: number
  name: string
  image: string
  real_price: number
  farm_member_real_price: number
  marketing_real_price: number
  stock: number
  status: 0 | 1
  deleted_status: 0 | 1
}

/** The goods that a request wants to buy; refuses what isn't on sale any more. */
export function findOnSale(world: World, id: unknown) {
  const goods = find(world.goods, 'goods_id', id)
  if (!goods.status || goods.deleted_status) throw refuse(400, '商品已下架')
  return goods
}

export const skusOf = (world: World, goods_id: number) =>
  world.skus.filter((sku) => sku.goods_id === goods_id && !sku.deleted_status)

/** With the prices that somebody sees: only its members see a farm's member prices. */
export const skuFor = (world: World, sku: Sku, { farm_id }: Pick<Goods, 'farm_id'>, me?: User) =>
  me && memberLevel(world, me.user_id, farm_id) ? sku : { ...sku, farm_member_real_price: 0 }
const skusFor = (world: World, goods: Goods, me?: User) =>
  skusOf(world, goods.goods_id).map((sku) => skuFor(world, sku, goods, me))

export const servicesOf = (
  { serviceGroups }: World,
  { goods_service_group_id: id }: Pick<Goods, 'goods_service_group_id'>,
) => serviceGroups.find((group) => group.goods_service_group_id === id)?.goods_service ?? []

/** When the farm brings such goods itself. */
export const deliveryTimes = (farm: Farm, { shipping_methods }: Goods) =>
  shipping_methods.includes(3) ? farm.delivery_times : []

const rightNames = ['', '提供发票', '品质保证', '七天无理由']

/** The lowest of some prices, where 0 means that there is none. */
function lowest(prices: number[]) {
  const set = prices.filter(Boolean)
  return set.length ? Math.min(...set) : 0
}

const categoryOf = ({ categories }: World, { goods_cate_id }: Pick<Goods, 'goods_cate_id'>) => ({
  name: categories.find(({ cate_id }) => cate_id === goods_cate_id)?.name ?? '',
})
const rightsText = ({ rights }: Pick<Goods, 'rights'>) => rights.map((right) => rightNames[right]).join(',')

/** The goods as a line of the cart carries them. */
export const goodsCard = (world: World, { info: _, application: __, ...goods }: Goods) => ({
  ...goods,
  goods_cate: categoryOf(world, goods),
  rights_text: rightsText(goods),
  goods_service_group: { goods_service: servicesOf(world, goods) },
})

/** What the seller tells about the goods; some are only made when they are ordered. */
function dataSheet({ max_shipping_time }: Goods) {
  const date = (title: string, time: number) => ({ title, value: String(time), form_type: 'date_time' })
  const days = (title: string, count: number) => ({ title, value: String(count), form_type: 'input' })
  if (max_shipping_time < day) return [date('采收日期', now() - day), days('保质期', 5)]
  return [
    { title: '采收季节', value: `${now() - 120 * day},${now() - 60 * day}`, form_type: 'between' },
    days('生产方式', 1),
    date('生产日期', now()),
    days('保质期', 180),
  ]
}

/** The goods as every list and page shows them. */
export function goodsRecord(world: World, { application, ...goods }: Goods, me?: User) {
  const goods_sku = skusFor(world, goods, me)
  const farm = find(world.farms, 'farm_id', goods.farm_id)
  const cheapest = [...goods_sku].sort((one, other) => one.real_price - other.real_price)[0]
  const delivery_type: ShippingMethod = goods.shipping_methods.includes(1) ? 1 : 3
  const photos = [1, 2, 3].map((n) => photo(goods.header, goods.goods_id * 10 + n))
  return {
    ...goods,
    info: goods.goods_id % 3 ? goods.info : '', // then the shorter text and the pictures show
    goods_cate: categoryOf(world, goods),
    goods_sku,
    real_price: cheapest?.real_price ?? 0,
    goods_sku_min_real_price: cheapest?.real_price ?? 0,
    goods_sku_min_goods_sku_id: cheapest?.goods_sku_id,
    farm_member_real_price: lowest(goods_sku.map((sku) => sku.farm_member_real_price)),
    marketing_real_price: lowest(goods_sku.map((sku) => sku.marketing_real_price)),
    is_goods_collect: isFollowed(world, me?.user_id, 5, goods.goods_id),
    farm: { farm_id: farm.farm_id, name: farm.name, header: farm.header, tips: farm.tips },
    rights_text: rightsText(goods),
    goods_detail: {
      images: [goods.header, ...photos],
      info_images: photos,
      info_string: `<p>${goodsKinds.find(({ cate_id }) => cate_id === goods.goods_cate_id)!.text}</p>`,
      info_data: dataSheet(goods),
      contrast: goods.goods_id % 7 ? '' : photos[1],
    },
    delivery_type,
    farm_delivery_config: { date_list: deliveryTimes(farm, goods) },
    goods_delivery_rules: { max_distance: farm.delivery_distance },
    shipping_desc: goods.is_free_freight ? '包邮' : freightText(farm.freight[delivery_type]),
    repository_type: goods.goods_cate_id === 1 ? 2 : 1,
    goods_repository: [{ address_text: regionName(farm.province_id) + regionName(farm.district_id) }],
    production_region: 1,
    production_address_text: [farm.province_id, farm.city_id, farm.district_id].map(regionName).join('-'),
    production_address_detail: farm.address,
    ...(application && writtenDetails(application)),
  }
}

/** What stands in a farm's shop: its own goods, and those that it sells for others. */
export const isInShop = ({ goodsAgencies }: World, farm_id: number, goods: Goods) =>
  goods.farm_id === farm_id || goodsAgencies.some((one) => one.farm_id === farm_id && one.goods_id === goods.goods_id)

const groupOf = (cate_id: number) => 62_100 + cate_id

/** How a farm groups its goods: by kind, where there are several. */
function groupsOf(world: World, farm_id: number) {
  const { goods, categories } = world
  const inShop = goods.filter((one) => isInShop(world, farm_id, one))
  const kinds = [...new Set(inShop.map((one) => one.goods_cate_id))]
  if (kinds.length < 2) return []
  return kinds.map((cate_id) => ({ group_id: groupOf(cate_id), name: find(categories, 'cate_id', cate_id).name }))
}

interface Search {
  goods_cate_id?: number
  not_goods_cate_id?: number
  farm_id?: number
  /** One of the farm's own groups. */
  goods_group_id?: number
  name?: string
  order_by?: 'sale' | 'real_price'
  order_type?: 'asc' | 'desc'
}

/** Goods on sale that fit, in the wanted order. */
function searchGoods(
  world: World,
  { goods_cate_id, not_goods_cate_id, farm_id, goods_group_id, name = '', order_by, order_type }: Search,
) {
  const fits = (wanted: unknown, value: number) => !wanted || Number(wanted) === value
  const found = world.goods.filter(
    (goods) =>
      goods.status === 1 &&
      !goods.deleted_status &&
      fits(goods_cate_id, goods.goods_cate_id) &&
      (!farm_id || isInShop(world, Number(farm_id), goods)) &&
      fits(goods_group_id, groupOf(goods.goods_cate_id)) &&
      Number(not_goods_cate_id) !== goods.goods_cate_id &&
      goods.name.includes(name),
  )
  const weight = (goods: Goods) =>
    order_by === 'sale' ? goods.sale : lowest(skusOf(world, goods.goods_id).map((sku) => sku.real_price))
  const sign = order_type === 'desc' ? -1 : 1
  return order_by ? found.sort((one, other) => sign * (weight(one) - weight(other))) : found
}

const goodsOf = (world: World, ids: unknown[]) => ids.map((id) => find(world.goods, 'goods_id', id))

export const goods: Domain = {
  seed: (world) => ({
    categories: goodsKinds.map(({ cate_id, name, sign }) => ({
      cate_id,
      name,
      image: picture(sign),
      active: picture(sign),
    })),
    ...seedGoods(world),
  }),

  services: {
    '/api/goodsCate': ({ world }) => world.categories,
    '/api/ma/goods/goodsList': ({ world, me, body }) =>
      onePage(searchGoods(world, body.search ?? {}), body).map((goods) => goodsRecord(world, goods, me)),
    '/api/goodsList': ({ world, body }) => {
      const farms = farmsOf(world, Number(body.user_id)).map(({ farm_id }) => farm_id)
      const own = searchGoods(world, {}).filter(({ farm_id }) => farms.includes(farm_id))
      const list = onePage(own, body).map(({ goods_id, header, name }) => {
        return { goods_id, header, goods_name: name, create_time: now() - (goods_id % 90) * day }
      })
      return { list }
    },
    '/api/ma/goods/goodsGroupTags/:farm': ({ world, params }) => ({ items: groupsOf(world, Number(params.farm)) }),
    '/api/ma/goods/goodsDetail': ({ world, me, body }) =>
      sparse(goodsRecord(world, findOnSale(world, body.goods_id), me), 'is_goods_collect'),
    '/api/ma/goods/goodsSkuList': ({ world, me, body }) =>
      skusFor(world, find(world.goods, 'goods_id', body.goods_id), me),
    '/api/ma/goods/goodsServices/:goods': ({ world, params }) => ({
      items: servicesOf(world, find(world.goods, 'goods_id', params.goods)),
    }),
    '/api/ma/goods/user/collectGoods': signedIn(({ world, me, body }) => {
      const { goods_id } = find(world.goods, 'goods_id', body.goods_id)
      const isKept = isFollowed(world, me.user_id, 5, goods_id)
      const change = isKept ? unfollow : follow
      change(world, me.user_id, 5, goods_id)
      return { msg: isKept ? '已取消收藏' : '收藏成功' }
    }),

    '/api/ma/goods/getShippingMethodTypes': ({ world, body }) =>
      goodsOf(world, body.goods_ids).map(({ goods_id, shipping_methods }) => ({
        goods_id,
        shipping_methods: shipping_methods.map((type) => ({ type })),
      })),

    '/api/ma/goods/getShippingMethodTypeGroup': ({ world, me, body }) => {
      const wanted = goodsOf(world, [...new Set((body.goods_ids as unknown[]).map(String))])
      return [...new Set(wanted.map(({ farm_id }) => farm_id))].map((farm_id) => {
        const group = wanted.filter((goods) => goods.farm_id === farm_id)
        const farm = find(world.farms, 'farm_id', farm_id)
        const goingBy = (type: ShippingMethod) =>
          group.filter(({ shipping_methods }) => shipping_methods.includes(type))
        return {
          farm_id,
          name: farm.name,
          intersection_shipping_types: commonMethods(farm, group),
          shipping_type_groups: ([3, 1] as const)
            .map((shipping_type) => ({
              shipping_type,
              goods_list: goingBy(shipping_type).map((goods) => ({ goods_info: goodsRecord(world, goods, me) })),
            }))
            .filter(({ goods_list }) => goods_list.length)
            .map((group) => ({ ...group, goods_count: group.goods_list.length })),
        }
      })
    },
  },
}
