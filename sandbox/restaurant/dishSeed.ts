/*
 * Builds the groups and dishes that the restaurants start with, from short texts that are easy to
 * edit. Each menu text is cut into groups and rows, each row becomes a dish with defaults for what
 * it doesn't mention, and the set meals come last because they look up their dishes by name. One
 * counter gives out all ids, so adding or moving a row shifts the ids that follow. Prices are
 * written in yuan and stored in fen.
 */
import { chance, picture } from '../domain.ts'
import type { Dish, DishGroup } from './dishes.ts'

/**
 * A group of dishes: name, sign, price in yuan, then what is special about it.
 * `小份28/大份48/全家福88×` are sizes (× is sold out), `+辣度` and `+加料` are options to choose, `时价`, `提前90`, `售罄`, `下架`.
 */
const menus: Record<number, string> = {
  201: `
# 田园套餐
# 招牌热菜
稻田鸭烧魔芋|🦆|68|小份48/大份88|+辣度|田里养足一百天
柴火土鸡|🍗|128|半只68/整只128/全家桶168×|+辣度 +加料|现点现杀，柴火慢炖
豆瓣鲫鱼|🐟|48||自家晒的豆瓣
清蒸江团|🐠|168|时价|按当天鱼价
回锅肉|🥓|38|+辣度|粮食猪后腿肉
红烧肉|🍖|46||小火焖三个钟头
蒜苗腊肉|🥩|42||去年腊月熏的
宫保鸡丁|🥜|36|+辣度|
麻婆豆腐|🌶️|22|+辣度|石磨豆腐
鱼香茄子|🍆|24||
干煸四季豆|🫛|24||
番茄炒蛋|🍅|20||早上捡的土鸡蛋
青椒肉丝|🫑|32||
酸菜粉丝|🥬|22||
红烧牛腩|🐂|66||
烤羊排|🐑|158|提前90|果木炭火现烤
全羊宴|🍢|1280|提前1440|够十个人吃
油焖笋|🎍|36|售罄|雨后才有
莲藕夹|🪷|28||
蒸南瓜|🎃|18||
香菇菜心|🍄|24||
炒时蔬|🥦|18||看地里有什么
白灼虾|🦐|58||
辣子螃蟹|🦀|98|+辣度|
酱爆蛋|🍳|20|下架|
土豆烧排骨|🥔|52||
水煮牛肉|🥘|58|+辣度|
# 爽口凉菜
拍黄瓜|🥒|12||
凉拌木耳|🍄|16||
口水鸡|🐓|38|+辣度|
糖拌番茄|🍅|10||
花生米|🥜|12||
泡菜拼盘|🥕|8||
# 柴火炖汤
老鸭汤|🦆|78|小份48/大份78||加了酸萝卜
菌菇汤|🍄|46||
玉米排骨汤|🌽|56||
冬瓜丸子汤|🍈|28||
# 主食点心
柴火米饭|🍚|3||今年的新米
煎饺|🥟|18|六个18/十二个32||
葱油饼|🫓|10||
红糖糍粑|🍡|16||
阳春面|🍜|12|+加料|
玉米馍|🌽|8||
# 茶水饮料
老川茶|🍵|20||一壶，可以续水
鲜榨橙汁|🍊|18||
米酒|🍶|26||自家酿的，度数不高
酸梅汤|🧃|12||
豆浆|🥛|6||
# 时令野菜`,
  202: `
# 阿婆的菜
番茄圆子汤|🍅|28||
手撕包菜|🥬|16||早上摘的
青椒炒蛋|🫑|18||
腊肠蒸饭|🍛|26|小份18/大份26||
炒南瓜藤|🌿|16||
# 主食
白米饭|🍚|2||
酸汤面|🍜|14|+加料|
# 喝的
绿豆汤|🫘|8||`,
  203: `
# 茶香菜
茶香鸡|🍗|58||
茶叶蛋||3||
# 茶
明前老川茶|🍵|38||`,
  206: `
# 江鱼
水煮江鱼|🐟|88|+辣度|
烤鱼|🐠|78|+辣度|`,
}

/** Groups of a set meal: title, kind, portions to choose, then its dishes with portions or extra yuan. */
const combos: [
  name: string,
  sign: string,
  price: number,
  more: Partial<Dish>,
  groups: [string, 1 | 2 | 3, number, string][],
][] = [
  [
    '一家三口套餐',
    '👨‍👩‍👧',
    128,
    { tag: '两荤一素一汤' },
    [
      ['主菜', 1, 0, '回锅肉1 番茄炒蛋1 柴火米饭3'],
      ['任选一道素菜', 2, 1, '炒时蔬0 干煸四季豆4 鱼香茄子4'],
      ['饮料任选三杯', 3, 3, '豆浆0 酸梅汤3 鲜榨橙汁8'],
    ],
  ],
  [
    '朋友小聚套餐',
    '🥂',
    298,
    { tag: '四到六个人', surplus: 0 },
    [
      ['固定菜品', 1, 0, '红烧肉1 豆瓣鲫鱼1 麻婆豆腐1'],
      ['凉菜任选两道', 2, 2, '拍黄瓜0 凉拌木耳0 口水鸡18 花生米0'],
    ],
  ],
  [
    '自选下饭菜',
    '🍱',
    36,
    { tag: '一个人也吃得好' },
    [['小碗菜任选三份', 3, 3, '麻婆豆腐0 番茄炒蛋0 青椒肉丝5 红烧肉8 蒸南瓜0']],
  ],
]

/**
 * Rounds because products of decimals are not exact: 19.9 * 100 gives 1989.9999999999998, which
 * has to become 1990.
 */
const fen = (yuan: string | number) => Math.round(Number(yuan) * 100)

export function seedDishes() {
  const luck = chance('dishes')
  const groups: DishGroup[] = []
  const dishes: Dish[] = []
  // Shared by groups, dishes, sizes, options and the parts of set meals, so no two of them have
  // the same id.
  let id = 40_000
  // Takes new ids at each call, so the same option on two dishes has two different ids.
  const option = (name: string, price = 0) => ({ id: ++id, name, price: fen(price) })

  // `more` is spread last and wins over the defaults, which is how a sold-out row gets a surplus
  // of 0. The dish takes its id here, after its sizes and options have theirs: the first dish has
  // 40003 and 40004 for its sizes, 40005 to 40007 for its options and 40008 for itself.
  function dish(group: DishGroup, name: string, sign: string, price: number, more: Partial<Dish> = {}): Dish {
    return {
      catering_id: ++id,
      farm_id: group.farm_id,
      type_id: group.type_id,
      is_combo: false,
      name,
      tag: '',
      material: `${name}，用当天的食材现做`,
      images: sign ? [picture(sign)] : [],
      price: fen(price),
      price_cate: 0,
      unit: '份',
      surplus: 80 + luck(80),
      number: 200,
      month_sale: luck(400) * (1 + luck(4)),
      reserve: 0,
      reserve_time: 0,
      status: 1,
      sku: [],
      action: [],
      material_groups: [],
      detail: [],
      ...more,
    }
  }

  function readLine(group: DishGroup, line: string) {
    const [name, sign, price, ...notes] = line.split('|')
    // The last of several notes is the tag, even if it is empty, and the others say what is
    // special. A row with a single note has no tag, so a tag must be preceded by a note, if only
    // an empty one.
    const tag = notes.length > 1 ? notes.pop()! : ''
    const special = notes.join(' ')
    const more: Partial<Dish> = { tag }
    if (special.includes('/'))
      more.sku = special
        .split(' ')
        .find((part) => part.includes('/'))!
        .split('/')
        .map((size) => {
          // A size is a name without digits, a price and perhaps the sign for sold out: 全家桶168×
          // gives 全家桶, 16800 fen and a surplus of 0. Anything else doesn't match and stops the
          // seeding with an error.
          const [, label, yuan, none] = /^(\D+)(\d+)(×?)$/.exec(size)!
          return { log_id: ++id, name: label, price: fen(yuan), surplus: none ? 0 : 5 + luck(20) }
        })
    if (special.includes('+辣度'))
      more.action = [{ name: '辣度', list: [option('微辣'), option('不辣'), option('特辣')] }]
    // By the checks in `priceWanted`, the first group needs exactly one choice, and the second
    // takes none, one or several.
    if (special.includes('+加料'))
      more.material_groups = [
        { name: '必选配菜', min: 1, many: 0, list: [option('豆芽'), option('青菜'), option('海带', 2)] },
        { name: '加料', min: 0, many: 1, list: [option('煎蛋', 3), option('豆腐干', 2), option('午餐肉', 5)] },
      ]
    if (special.includes('时价')) more.price_cate = 1
    if (special.includes('售罄')) more.surplus = 0
    if (special.includes('下架')) more.status = 0
    // 提前90 gives a `reserve_time` of 90.
    const ahead = /提前(\d+)/.exec(special)
    if (ahead) Object.assign(more, { reserve: 1, reserve_time: Number(ahead[1]) })
    return dish(group, name, sign, Number(price), more)
  }

  for (const [farm_id, menu] of Object.entries(menus))
    for (const part of menu.trim().split('# ').slice(1)) {
      // A group may have no rows at all, like the first one; it is still added and simply brings
      // no dishes.
      const [name, ...lines] = part.trim().split('\n')
      // The sort falls as groups are added, 100, 99, 98, so showing them by falling `sort` keeps
      // the order of the text.
      const group = { type_id: ++id, farm_id: Number(farm_id), name, sort: 100 - groups.length }
      groups.push(group)
      dishes.push(...lines.map((line) => readLine(group, line)))
    }

  for (const [name, sign, price, more, parts] of combos) {
    const detail = parts.map(([tag_name, fixed, required, items]) => ({
      tag_name,
      fixed,
      required,
      items: items.split(' ').map((item) => {
        // The number at the end means portions in a group of kind 1 and extra yuan in the others:
        // 柴火米饭3 is three portions at no extra price, 干煸四季豆4 is one portion for 400 fen more.
        const [, child, number] = /^(\D+)(\d+)$/.exec(item)!
        // Takes the first dish of that name among all restaurants. A name that no menu has would
        // stop the seeding here.
        const { catering_id: child_id } = dishes.find((one) => one.name === child)!
        return {
          detail_id: ++id,
          child_id,
          price: fixed === 1 ? 0 : fen(number),
          number: fixed === 1 ? Number(number) : 1,
        }
      }),
    }))
    // The first group of the first menu takes the set meals. Number-like keys are walked in rising
    // order, so that is the first group of 201, and a group put before it would get them instead.
    dishes.push(dish(groups[0], name, sign, price, { ...more, is_combo: true, detail }))
  }
  return { dishGroups: groups, dishes }
}
