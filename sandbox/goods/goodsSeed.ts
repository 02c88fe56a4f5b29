/*
 * Builds the goods that the sandbox starts with, along with their sizes and the services that can
 * be had with them. Each row of a text table names a farm, a category and the packings, and
 * goodsKinds adds what all goods of that category share. seedGoods goes through the rows in order
 * and looks each farm up in the world, so farms must be there first. Ids come from positions and
 * all draws share one luck, so the order of rows and of draws matters. The kinds and photo also
 * serve goods that farms publish later.
 */
import { chance, find, picture, type World } from '../domain.ts'
import type { ShippingMethod } from '../purchase/delivery.ts'
import type { Goods, Sku } from './goods.ts'

interface Kind {
  /**
   * Ties a kind to the second column of goodsTable, and gives the number of its service group.
   */
  cate_id: number
  name: string
  sign: string
  tags: string[]
  /** What sellers write about such goods. */
  text: string
  /** How buyers keep them. */
  keep: string
  /**
   * Goods of one kind share this very array, and seeded ones share tags too, so changing it in
   * place for one would change it for the others.
   */
  shipping_methods: ShippingMethod[]
  /** Hours until they leave, and on their way. */
  hours: [shipping: number, delivery: number]
  /** What can be had with them, and its price in fen. */
  services?: [name: string, price: number][]
}

// prettier-ignore
export const goodsKinds: Kind[] = [
  { cate_id: 1, name: '粮油米面', sign: '🌾', tags: ['当季新米', '产地直发'], text: '收割后低温存放，下单了才加工，开袋就能闻到香味。', keep: '阴凉干燥处密封存放，夏天放冰箱冷藏不生虫', shipping_methods: [3, 1], hours: [24, 48], services: [['真空小包装', 300], ['现磨成粉', 0]] },
  { cate_id: 2, name: '新鲜蔬菜', sign: '🥬', tags: ['当天采摘', '少农药'], text: '早上从地里摘下来，带着露水装箱。', keep: '不要洗，用厨房纸包好放冰箱冷藏，三天内吃完', shipping_methods: [3, 1], hours: [6, 2] },
  { cate_id: 3, name: '时令水果', sign: '🍎', tags: ['树上熟', '坏果包赔'], text: '在树上长熟了才摘，个头有大有小，味道都一样甜。', keep: '先吃软的，其余的放冰箱冷藏，吃前半小时拿出来', shipping_methods: [3, 1], hours: [12, 24] },
  { cate_id: 4, name: '禽蛋肉类', sign: '🥚', tags: ['散养', '冷链'], text: '散养在林子里，吃玉米和青草长大，冷链送到家。', keep: '冷藏三天，冷冻一个月，解冻后不要再冻', shipping_methods: [3, 1], hours: [12, 24], services: [['剁块分装', 0], ['加冰袋保温箱', 500]] },
  { cate_id: 5, name: '水产河鲜', sign: '🐟', tags: ['活水养殖', '现捞现杀'], text: '下单当天捕捞，处理干净后加冰送到。', keep: '收到后马上冷藏，当天吃最鲜', shipping_methods: [3], hours: [6, 2], services: [['宰杀处理', 0], ['去骨切片', 500], ['加氧活鲜运输', 800]] },
  { cate_id: 6, name: '山货干货', sign: '🍄', tags: ['手工挑选', '无硫'], text: '晒足太阳，不熏硫磺，泡发后香味足。', keep: '装进密封罐，避光防潮，开袋后尽快吃完', shipping_methods: [1], hours: [24, 72] },
  { cate_id: 7, name: '茶饮蜂蜜', sign: '🍯', tags: ['头采', '农家自酿'], text: '一年只有一季，数量不多，卖完要等明年。', keep: '拧紧盖子，避光常温存放，不用放冰箱', shipping_methods: [1], hours: [24, 48], services: [['礼盒包装', 1200], ['手写贺卡', 0]] },
  { cate_id: 8, name: '酱菜腌腊', sign: '🌶️', tags: ['老手艺', '下饭'], text: '按老方子做，坛子里慢慢等够日子。', keep: '开封后放冰箱冷藏，用干净的筷子夹', shipping_methods: [1], hours: [24, 48] },
  { cate_id: 10, name: '农具种苗', sign: '🌱', tags: ['包教种', '阳台可种'], text: '附一张种植说明，不会种可以直接问我们。', keep: '放在阴凉通风的地方，种苗收到后当天栽下', shipping_methods: [1], hours: [24, 48] },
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
206 8 🐟 香辣小鱼干, 250g 2280, 500g 4280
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
/**
 * Both lists are compared with the whole name in goodsTable, so a renamed row silently goes back
 * to being an ordinary one.
 */
const soldOut = ['稻田大闸蟹', '初生蛋', '明前老川茶']

/** A photo of a thing where it grows; another one for each number. */
export const photo = (thing: string, place: number) =>
  thing.replace(/images\/(.+)\.svg/, `images/photo/$1/${place}.svg`)

/** What sellers write below their pictures. */
const story = (goods_id: number, name: string, sign: string, { text, keep }: Kind, packings: string[]) => `
<h2 style="text-align:center;color:#2f7d3b">${name}</h2>
<p style="text-align:center">${text}</p>
<p><img src="${photo(picture(sign), goods_id)}" alt="${name}"></p>
<table>
<tr><td style="white-space:nowrap">规格</td><td>${packings.join('、')}</td></tr>
<tr><td style="white-space:nowrap">保存</td><td>${keep}</td></tr>
</table>
<p>我们就住在地头，<strong>您下单了我们才动手</strong>，不囤货。</p>
<p><img src="/images/scene/goods-${goods_id}.svg" alt="我们的地"></p>
<p>收到有问题，请在二十四小时内拍照联系我们，一定给您处理好。</p>`

/**
 * Goods and serviceGroups both take their number from here, which keeps them pointing at each
 * other: category 1 gives 501.
 */
const serviceGroup = (cate_id: number) => 500 + cate_id

/** The goods on offer, with some of them sold out, taken down, cheaper for members or on promotion. */
export function seedGoods({ farms }: World) {
  // One source for all draws below; adding, dropping or moving a draw shifts what the later goods
  // get.
  const luck = chance('goods')
  const skus: Sku[] = []
  // Takes a percentage off, with the cut rounded down to whole 10 fen: 8 percent of 2990 is 239.2,
  // so 230 comes off and 2760 remains. Prices that end in 0 keep doing so.
  const less = (price: number, percent: number) => price - Math.floor((price * percent) / 1000) * 10

  const goods = goodsTable
    .trim()
    .split('\n')
    .map((line, i): Goods => {
      // A comma with a space parts the packings, and a space parts the words within. A name or
      // packing must therefore hold no space itself, or the word after it would be read as the
      // price.
      const [[farm, cate, sign, name], ...packings] = line.split(', ').map((part) => part.split(' '))
      // There is no kind 9, so a row with that category would fail at the destructuring below.
      const kind = goodsKinds.find(({ cate_id }) => cate_id === Number(cate))!
      const { tags, shipping_methods, hours, services } = kind
      const { farm_id, has_members } = find(farms, 'farm_id', farm)
      // Follows the row, so 崇禾稻鸭香米 is 3001 and 有机小米 is 3046. A row put in between moves all ids
      // after it, and with them the picture paths made from the id.
      const goods_id = 3001 + i
      // One goods in four gets 5 or 12 percent off, the same for all its packings. The second draw
      // happens just when the first one hits.
      const promotion = luck(4) === 0 ? [5, 12][luck(2)] : 0

      for (const [packing, price] of packings) {
        const real_price = Number(price)
        // Sku ids run on through all goods, as the array grows with each push. A price of 0 stands
        // for no member or promotion price. Stock is 0 for the names in soldOut and for one
        // packing in twelve of the others, drawn packing by packing; otherwise it lies between 3
        // and 182. A name in soldOut skips both stock draws.
        skus.push({
          goods_sku_id: 40_001 + skus.length,
          goods_id,
          name: packing,
          image: picture(sign),
          real_price,
          farm_member_real_price: has_members ? less(real_price, 8) : 0,
          marketing_real_price: promotion && less(real_price, promotion),
          stock: soldOut.includes(name) || luck(12) === 0 ? 0 : 3 + luck(180),
          status: 1,
          deleted_status: 0,
        })
      }
      // Hours become seconds here, so 24 hours are 86400. The category is still text from the
      // table, hence the comparison with '5'. Goods in takenDown get status 0 but keep their skus,
      // and goods whose kind has no services point to group 0 rather than to an empty group.
      return {
        goods_id,
        farm_id,
        goods_cate_id: Number(cate),
        name,
        header: picture(sign),
        tags,
        info: story(
          goods_id,
          name,
          sign,
          kind,
          packings.map(([packing]) => packing),
        ),
        status: takenDown.includes(name) ? 0 : 1,
        deleted_status: 0,
        shipping_methods,
        rights: [[1, 2, 3], [2, 3], [2]][luck(3)],
        max_shipping_time: hours[0] * 3600,
        max_delivery_time: hours[1] * 3600,
        expect_time_show: cate === '5' ? [1] : [1, 2],
        sale: luck(3000),
        is_free_freight: luck(3) === 0,
        goods_service_group_id: services ? serviceGroup(Number(cate)) : 0,
      }
    })

  // Every kind gets a group, with an empty list if it has no services. Service ids are the group
  // times ten plus the place, so group 501 holds 5010 and 5011; more than ten services would run
  // into the ids of the next group.
  const serviceGroups = goodsKinds.map(({ cate_id, services = [] }) => ({
    goods_service_group_id: serviceGroup(cate_id),
    goods_service: services.map(([name, price], i) => ({ service_id: serviceGroup(cate_id) * 10 + i, name, price })),
  }))
  return { goods, skus, serviceGroups }
}
