import { chance, day, find, now, onePage, picture, type Domain, type User, type World } from './domain.ts'
import { isFollowed } from './follows.ts'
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

const categoryTable: [cate_id: number, name: string, sign: string, tags: string[], text: string][] = [
  [1, '粮油米面', '🌾', ['当季新米', '产地直发'], '收割后低温存放，下单了才加工，开袋就能闻到香味。'],
  [2, '新鲜蔬菜', '🥬', ['当天采摘', '少农药'], '早上从地里摘下来，带着露水装箱，请放冰箱冷藏，三天内吃完最好。'],
  [3, '时令水果', '🍎', ['树上熟', '坏果包赔'], '在树上长熟了才摘，个头有大有小，味道都一样甜。'],
  [4, '禽蛋肉类', '🥚', ['散养', '冷链'], '散养在林子里，吃玉米和青草长大，冷链送到家。'],
  [5, '水产河鲜', '🐟', ['活水养殖', '现捞现杀'], '下单当天捕捞，处理干净后真空加冰发出。'],
  [6, '山货干货', '🍄', ['手工挑选', '无硫'], '晒足太阳，不熏硫磺，泡发后香味足。'],
  [7, '茶饮蜂蜜', '🍯', ['头采', '农家自酿'], '一年只有一季，数量不多，卖完要等明年。'],
  [8, '酱菜腌腊', '🌶️', ['老手艺', '下饭'], '按老方子做，坛子里慢慢等够日子。'],
  [10, '农具种苗', '🌱', ['包教种', '阳台可种'], '附一张种植说明，不会种可以直接问我们。'],
]

// Farm and category in front; then goods by goods: sign, name, and each packing with its price in fen.
const goodsTable = `
201 1 🍚 崇禾稻鸭香米, 2.5kg袋装 2990, 5kg真空装 5680, 10kg编织袋 10800
201 1 🌾 胚芽糙米, 1kg罐装 1980, 2.5kg袋装 4580
201 1 🍚 再生稻新米, 5kg袋装 4980
201 1 🍜 手工米粉, 500g 1280, 1.5kg 3480
201 4 🦆 稻田老鸭, 半只约750g 4800, 整只约1.5kg 8900
201 4 🥚 稻田鸭蛋, 10枚 1880, 30枚 4980
201 2 🌽 甜糯玉米, 6根 1690, 12根 2980
202 2 🥬 当日青菜组合, 两人份 1980, 四人份 3680
202 2 🍅 沙瓤西红柿, 1kg 1280, 2.5kg 2880
202 2 🥒 带刺小黄瓜, 1kg 980, 2.5kg 2180
202 2 🍆 紫长茄子, 1kg 880
202 2 🥕 沙地胡萝卜, 1kg 680, 2.5kg 1480
202 2 🧄 红皮大蒜, 1kg 1380, 2.5kg 3180
202 2 🥦 松花菜, 1颗约800g 890
202 2 🫑 薄皮青椒, 500g 680, 1kg 1280
202 2 🥔 高山小土豆, 2.5kg 1680, 5kg 2980
202 2 🧅 紫皮洋葱, 2.5kg 1280
202 4 🥚 土鸡蛋, 10枚 1680, 30枚 4680, 60枚 8980
203 7 🍵 明前老川茶, 50g 6800, 100g 12800, 250g礼盒 29800
203 7 🍵 高山绿茶, 100g 4800, 250g 10800
203 7 🫖 野生红茶, 50g 5800, 100g 10800
203 7 🌼 胎菊花茶, 50g 2680, 100g 4880
203 6 🎍 手剥笋干, 250g 2980, 500g 5680
204 4 🐔 竹林老母鸡, 整只约1.2kg 12800
204 4 🐓 竹林仔公鸡, 整只约1kg 9800, 两只装 18800
204 4 🥚 初生蛋, 20枚 3980, 40枚 7580
204 4 🍗 卤鸡腿, 4只 3280
204 8 🥓 柴火腊肉, 500g 5280, 1kg 9980
204 8 🌭 麻辣香肠, 500g 4880, 1kg 9380
205 3 🍑 脆甜水蜜桃, 6个 2980, 12个 5480
205 3 🍐 翠冠梨, 2.5kg 2680, 5kg 4680
205 3 🍊 青皮蜜橘, 2.5kg 1980, 5kg 3580
205 3 🍇 夏黑葡萄, 1kg 2580, 2kg礼盒 4980
205 3 🍓 奶油草莓, 500g 2980, 1kg 5680
205 3 🥝 红心猕猴桃, 12个 2980, 24个 5580
205 3 🍋 安岳黄柠檬, 1kg 1280, 2.5kg 2780
205 3 🍒 车厘子, 500g 3980, 1kg 7580
206 5 🐟 鲜活草鱼, 一条约1.5kg 3980, 一条约2.5kg 6280
206 5 🐠 鲫鱼, 三条约1kg 2980
206 5 🦐 小河虾, 250g 3280, 500g 6180
206 5 🦀 稻田大闸蟹, 6只 12800, 10只 19800
206 5 🐟 酸菜鱼片, 两人份 3580, 四人份 6580
207 1 🍚 稻花香大米, 2.5kg真空装 5980, 5kg真空装 11800, 10kg礼盒 23800
207 1 🍚 黑土地长粒香, 5kg袋装 5980, 10kg袋装 10980
207 1 🌾 有机小米, 1kg 2680, 2.5kg 5980
207 1 🫘 东北大豆, 2.5kg 2980
207 1 🌽 玉米碴子, 1kg 980, 2.5kg 2180
207 1 🥟 石磨面粉, 2.5kg 2580, 5kg 4680
208 6 🍄 野生榛蘑, 250g 4980, 500g 9580
208 6 🍄 秋木耳, 250g 3980, 500g 7580
208 6 🍄 猴头菇, 250g 4580
208 6 🌰 开口榛子, 500g 4280, 1kg 7980
208 6 🥜 红松子, 500g 6980, 1kg 13200
208 6 🌰 野生核桃仁, 500g 5280
208 7 🫐 蓝莓果干, 250g 3680
209 2 🍅 普罗旺斯番茄, 1.5kg 2980, 2.5kg 4680
209 2 🥬 奶油生菜, 4颗 1580
209 2 🥒 水果黄瓜, 1kg 1680
209 2 🍠 蜜薯, 2.5kg 2280, 5kg 3980
209 3 🍎 红富士苹果, 2.5kg 2980, 5kg 5480
209 3 🍉 麒麟西瓜, 一个约4kg 3280, 两个装 5980
209 3 🍈 羊角蜜, 2.5kg 2680
209 4 🥛 鲜羊奶, 200ml×6瓶 4680
210 7 🍯 荆条蜜, 500g 4980, 1kg 9280
210 7 🍯 枣花蜜, 500g 4580, 1kg 8580
210 7 🍯 巢蜜, 250g 5880
210 7 🐝 蜂花粉, 250g 3980
211 8 🌶️ 红油豆瓣酱, 500g 1880, 1kg 3280
211 8 🥒 脆口泡黄瓜, 400g 1280, 三瓶装 3380
211 8 🥬 老坛酸菜, 500g 980, 2kg 3280
211 8 🧈 手工豆腐乳, 300g 1580, 两瓶装 2880
211 8 🍶 头道酱油, 500ml 2280, 1L 3980
211 8 🌶️ 糍粑辣椒, 300g 1480
212 10 🌱 阳台蔬菜种子包, 6种 1280, 12种 2280
212 10 🍓 草莓苗, 10棵 1980, 20棵 3580
212 10 🍅 番茄苗, 6棵 1280
212 10 🪴 有机营养土, 10L 1580, 30L 3980
212 10 🧤 防刺园艺手套, 一双 1280
212 10 🪣 浇水壶, 1.5L 1880, 5L 3280
212 10 🪓 手锻小锄头, 一把 3680`

/** Taken down, and sold out to the last packing. */
const takenDown = ['车厘子', '蓝莓果干']
const soldOut = ['稻田大闸蟹', '初生蛋', '明前老川茶']

function seedGoods({ farms }: World) {
  const luck = chance('goods')
  const skus: Sku[] = []
  const goods = goodsTable
    .trim()
    .split('\n')
    .map((line, i): Goods => {
      const [[farm, cate, sign, name], ...packings] = line.split(', ').map((part) => part.split(' '))
      const goods_id = 3001 + i
      const [, , , tags, text] = categoryTable.find(([id]) => id === Number(cate))!
      const isFresh = ['2', '4', '5'].includes(cate)
      const isPromoted = luck(4) === 0
      const { has_members } = find(farms, 'farm_id', farm)
      for (const [packing, price] of packings) {
        const real_price = Number(price)
        skus.push({
          goods_sku_id: 40_001 + skus.length,
          goods_id,
          name: packing,
          image: picture(sign),
          real_price,
          farm_member_real_price: has_members ? real_price - Math.floor(real_price / 125) * 10 : 0,
          marketing_real_price: isPromoted
            ? real_price - Math.floor(real_price / (has_members && luck(2) ? 200 : 80)) * 10
            : 0,
          stock: soldOut.includes(name) || luck(12) === 0 ? 0 : 3 + luck(180),
          status: 1,
          deleted_status: 0,
        })
      }
      return {
        goods_id,
        farm_id: Number(farm),
        goods_cate_id: Number(cate),
        name,
        header: picture(sign),
        tags,
        info: `<p><strong>${name}</strong></p><p>${text}</p><p><img src="/images/scene/goods-${goods_id}.svg" alt="产地"></p><p>收到有问题请在二十四小时内联系我们，一定给您处理好。</p>`,
        status: takenDown.includes(name) ? 0 : 1,
        deleted_status: 0,
        shipping_methods: cate === '5' ? [3] : isFresh && luck(3) ? [3, 1] : luck(3) ? [1] : [3, 1],
        rights: [[1, 2, 3], [2, 3], [2]][luck(3)],
        max_shipping_time: (isFresh ? 6 : 24) * 3600,
        max_delivery_time: (isFresh ? 4 : 48) * 3600,
        sale: luck(3000),
        is_free_freight: luck(3) === 0,
      }
    })
  return { goods, skus }
}

export const skusOf = (world: World, goods_id: number) =>
  world.skus.filter((sku) => sku.goods_id === goods_id && !sku.deleted_status)

const rightNames = ['', '提供发票', '品质保证', '七天无理由']
const lowest = (prices: number[]) => Math.min(...prices.filter(Boolean), Infinity)
const orNone = (price: number) => (price === Infinity ? 0 : price)

/** The goods as every list and page shows them. */
export function goodsRecord(world: World, goods: Goods, me?: User) {
  const goods_sku = skusOf(world, goods.goods_id)
  const farm = find(world.farms, 'farm_id', goods.farm_id)
  const cheapest = [...goods_sku].sort((one, other) => one.real_price - other.real_price)[0]
  const scenes = [1, 2].map((n) => `/images/scene/goods-${goods.goods_id}-${n}.svg`)
  return {
    ...goods,
    goods_cate: { name: world.categories.find(({ cate_id }) => cate_id === goods.goods_cate_id)?.name },
    goods_sku,
    real_price: cheapest?.real_price ?? 0,
    goods_sku_min_real_price: cheapest?.real_price ?? 0,
    goods_sku_min_goods_sku_id: cheapest?.goods_sku_id,
    farm_member_real_price: orNone(lowest(goods_sku.map((sku) => sku.farm_member_real_price))),
    marketing_real_price: orNone(lowest(goods_sku.map((sku) => sku.marketing_real_price))),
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
  const fits = (wanted: unknown, value: number) => !wanted || Number(wanted) === value
  const found = world.goods.filter(
    (goods) =>
      goods.status === 1 &&
      !goods.deleted_status &&
      fits(goods_cate_id, goods.goods_cate_id) &&
      fits(farm_id, goods.farm_id) &&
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
    categories: categoryTable.map(([cate_id, name, sign]) => ({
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
      const wanted = goodsOf(world, [...new Set((body.goods_ids as unknown[]).map(String))])
      return [...new Set(wanted.map(({ farm_id }) => farm_id))].map((farm_id) => {
        const group = wanted.filter((goods) => goods.farm_id === farm_id)
        const goingBy = (type: number) => group.filter(({ shipping_methods }) => shipping_methods.includes(type))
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
