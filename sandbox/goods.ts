/*
 * Holds the categories, goods and skus of the world and answers the goods services from them. A
 * request finds or filters stored goods, and goodsRecord then joins them with their skus, farm,
 * category and follow state, so the prices and texts derived there are worked out anew for each
 * answer. The list service filters and sorts first, cuts out one page, and builds records for that
 * page only.
 */
import { day, find, now, onePage, picture, type Domain, type User, type World } from './domain.ts'
import { isFollowed } from './follows.ts'
import { kinds, seedGoods } from './goodsSeed.ts'
import { regionName } from './regions.ts'

declare module './domain.ts' {
  interface World {
    categories: Category[]
    goods: Goods[]
    skus: Sku[]
  }
}

export interface Category {
  cate_id: number
  name: string
  image: string
  active: string
}

/**
 * goodsRecord spreads the whole object into its answer, so a field added here also reaches the
 * clients.
 */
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
  shipping_methods: number[]
  /** 1 invoice, 2 quality, 3 return within seven days. */
  rights: number[]
  /** Seconds from the order to the dispatch, and from there to the door. */
  max_shipping_time: number
  max_delivery_time: number
  /** Sold so far. */
  sale: number
  is_free_freight: boolean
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

/**
 * Skus with status 0 or without stock stay in. The ids are compared strictly, so an id from a
 * request has to be made a number first.
 */
export const skusOf = (world: World, goods_id: number) =>
  world.skus.filter((sku) => sku.goods_id === goods_id && !sku.deleted_status)

/**
 * The place in the list is the number of the right, with a blank at 0 to make them meet: rights 1
 * and 3 read '提供发票,七天无理由'.
 */
const rightNames = ['', '提供发票', '品质保证', '七天无理由']

/** The lowest of some prices, where 0 means that there is none. */
function lowest(prices: number[]) {
  // Zeros go first, or a missing price would win: 0, 1200 and 900 give 900. Math.min of nothing is
  // Infinity, hence the 0 when no price is left.
  const set = prices.filter(Boolean)
  return set.length ? Math.min(...set) : 0
}

/** The goods as every list and page shows them. */
export function goodsRecord(world: World, goods: Goods, me?: User) {
  const goods_sku = skusOf(world, goods.goods_id)
  const farm = find(world.farms, 'farm_id', goods.farm_id)
  // Sorts a copy, because goods_sku itself goes into the record in its stored order. Without skus
  // this is undefined, and the record then has price 0 and no sku id.
  const cheapest = [...goods_sku].sort((one, other) => one.real_price - other.real_price)[0]
  const scenes = [1, 2].map((n) => `/images/scene/goods-${goods.goods_id}-${n}.svg`)
  // Goods that offer both methods get delivery_type 1, as express is looked for first. A
  // max_shipping_time of 40000 still gives '5' as the value of 保质期, and anything above it '180'.
  return {
    ...goods,
    goods_cate: { name: world.categories.find(({ cate_id }) => cate_id === goods.goods_cate_id)?.name },
    goods_sku,
    real_price: cheapest?.real_price ?? 0,
    goods_sku_min_real_price: cheapest?.real_price ?? 0,
    goods_sku_min_goods_sku_id: cheapest?.goods_sku_id,
    farm_member_real_price: lowest(goods_sku.map((sku) => sku.farm_member_real_price)),
    marketing_real_price: lowest(goods_sku.map((sku) => sku.marketing_real_price)),
    is_goods_collect: isFollowed(world, me?.user_id, 5, goods.goods_id),
    farm: { farm_id: farm.farm_id, name: farm.name, header: farm.header, tips: farm.tips },
    rights_text: goods.rights.map((right) => rightNames[right]).join(','),
    goods_detail: {
      images: [goods.header, ...scenes],
      info_images: scenes,
      info_string: goods.info,
      info_data: [
        { title: '采收日期', value: String(now() - 2 * day), form_type: 'date_time' },
        { title: '保质期', value: goods.max_shipping_time > 40_000 ? '180' : '5', form_type: 'input' },
      ],
      contrast: '',
    },
    delivery_type: goods.shipping_methods.includes(1) ? 1 : 3,
    expect_time_show: [1, 2],
    farm_delivery_config: { date_list: farm.delivery_times },
    goods_delivery_rules: { max_distance: farm.delivery_distance },
    shipping_desc: goods.is_free_freight ? '包邮' : '满99元包邮，不满收运费8元',
    repository_type: 1,
    goods_repository: [{ address_text: regionName(farm.province_id) + regionName(farm.district_id) }],
    production_region: 1,
    production_address_text: [farm.province_id, farm.city_id, farm.district_id].map(regionName).join('-'),
    production_address_detail: farm.address,
  }
}

interface Search {
  goods_cate_id?: number
  not_goods_cate_id?: number
  farm_id?: number
  name?: string
  order_by?: 'sale' | 'real_price'
  order_type?: 'asc' | 'desc'
}

/** Goods on sale that fit, in the wanted order. */
function searchGoods(
  world: World,
  { goods_cate_id, not_goods_cate_id, farm_id, name = '', order_by, order_type }: Search,
) {
  // A wanted value that is missing, 0 or empty lets all goods through; otherwise "3" from a
  // request matches the number 3.
  const fits = (wanted: unknown, value: number) => !wanted || Number(wanted) === value
  // filter makes a new array, so the sort below leaves the order of world.goods alone. A missing
  // not_goods_cate_id becomes NaN, which equals no category and so excludes nothing.
  const found = world.goods.filter(
    (goods) =>
      goods.status === 1 &&
      !goods.deleted_status &&
      fits(goods_cate_id, goods.goods_cate_id) &&
      fits(farm_id, goods.farm_id) &&
      Number(not_goods_cate_id) !== goods.goods_cate_id &&
      goods.name.includes(name),
  )
  // Any order other than 'sale' goes by the lowest price that is set: skus at 1500 and 900 weigh
  // 900. Goods without a price weigh 0 and come first when ascending.
  const weight = (goods: Goods) =>
    order_by === 'sale' ? goods.sale : lowest(skusOf(world, goods.goods_id).map((sku) => sku.real_price))
  // For 'desc' the difference is turned round: sales of 5 and 8 give -1 * (5 - 8) = 3, which puts
  // the 8 first. Without order_by this has no effect and the stored order stays.
  const sign = order_type === 'desc' ? -1 : 1
  return order_by ? found.sort((one, other) => sign * (weight(one) - weight(other))) : found
}

/**
 * Keeps the order and the repeats of the ids, so a caller that counts goods has to remove
 * duplicates beforehand.
 */
const goodsOf = (world: World, ids: unknown[]) => ids.map((id) => find(world.goods, 'goods_id', id))

export const goods: Domain = {
  seed: (world) => ({
    categories: kinds.map(({ cate_id, name, sign }) => ({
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
    '/api/ma/goods/goodsDetail': ({ world, me, body }) =>
      goodsRecord(world, find(world.goods, 'goods_id', body.goods_id), me),
    '/api/ma/goods/goodsSkuList': ({ world, body }) => skusOf(world, Number(body.goods_id)),

    '/api/ma/goods/getShippingMethodTypes': ({ world, body }) =>
      goodsOf(world, body.goods_ids).map(({ goods_id, shipping_methods }) => ({
        goods_id,
        shipping_methods: shipping_methods.map((type) => ({ type })),
      })),

    '/api/ma/goods/getShippingMethodTypeGroup': ({ world, me, body }) => {
      // Made strings before the Set, so that 7 and "7" count as one; otherwise the same goods
      // would be listed twice and raise goods_count.
      const wanted = goodsOf(world, [...new Set((body.goods_ids as unknown[]).map(String))])
      return [...new Set(wanted.map(({ farm_id }) => farm_id))].map((farm_id) => {
        const group = wanted.filter((goods) => goods.farm_id === farm_id)
        const goingBy = (type: number) => group.filter(({ shipping_methods }) => shipping_methods.includes(type))
        // The intersection holds the methods that all of this farm's wanted goods share, while the
        // groups list goods under each method they have. With one goods going by 1 and 3 and
        // another by 1 only, the intersection is [1], group 3 has one goods and group 1 has both.
        // A method that none of them has gets no group.
        return {
          farm_id,
          name: find(world.farms, 'farm_id', farm_id).name,
          intersection_shipping_types: [3, 1].filter((type) => goingBy(type).length === group.length),
          shipping_type_groups: [3, 1]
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
