/*
 * Turns a text table into the built-in categories, and strings of emoji into sets of icons to
 * choose from. Each table row yields a first-level category followed by its second-level ones,
 * which take over its kind and type_id. Ids are counted up while the module loads, so they depend
 * on the order of the rows.
 */
import { picture } from '../domain.ts'
import type { Category } from './categories.ts'

// Kind, first level with its sign, second levels.
const table = `
0|种植🌱|种子🌾 肥料💩 农药🧪 地膜🧻 秧苗🌿
0|养殖🐔|饲料🌽 兽药💊 种苗🐣
0|人工👨🏻‍🌾|短工🧑🏻‍🌾 长工👷🏻 餐食🍱
0|农机🚜|柴油⛽ 维修🔧 租机🚛
0|日常🏠|食材购买🛒 水电💡 交通🚌 通讯📱
0|其他📦|人情🧧 杂支🧾
1|卖粮🌾|稻谷🍚 玉米🌽 豆子🫘
1|卖菜🥬|蔬菜🥕 水果🍑 禽蛋🥚
1|农旅🧺|餐厅🍲 采摘🍓 住宿🛏️
1|补贴🏛️|种粮补贴🧑🏻‍🌾 农机补贴🚜
1|其他收入💰|利息🏦 红包🧧`

const split = (word: string): [name: string, sign: string] => {
  const name = /^\p{Script=Han}+/u.exec(word)![0]
  return [name, word.slice(name.length)]
}

/**
 * The first row gets 80001 and its five children 80002 to 80006, so 养殖 is 80007. A row put in
 * between shifts the ids after it.
 */
let id = 80_000
export const builtIn: Category[] = table
  .trim()
  .split('\n')
  .flatMap((line) => {
    const [kind, first, seconds] = line.split('|')
    const shared = { cate: Number(kind) as 0 | 1, account_id: 0 }
    const [name, sign] = split(first)
    const parent = {
      ...shared,
      entry_id: ++id,
      name,
      image: picture(sign),
      level: 1 as const,
      parent_id: 0,
      type_id: id,
    }
    return [
      parent,
      ...seconds.split(' ').map((word) => {
        const [name, sign] = split(word)
        const { entry_id: parent_id, type_id } = parent
        return { ...shared, entry_id: ++id, name, image: picture(sign), level: 2 as const, parent_id, type_id }
      }),
    ]
  })

const signs = {
  田里: '🌾🌱🌿🌽🥕🥬🍅🍆🥔🧄🧅🍠🫘🌶️🥒',
  果园: '🍎🍐🍑🍊🍓🍇🍉🍒🥝🍋',
  圈里: '🐔🐣🦆🐖🐄🐑🐟🐝🥚🍯',
  工具: '🚜🔧⛽🧰🪣🧤👢📦🧪💊',
  生活: '🏠🛒💡🚌📱🍱🧧🎁📚👕',
}
/**
 * Segmenting by grapheme keeps a sign of several code points, such as 🌶️, in one piece.
 */
export const categoryIcons = Object.entries(signs).map(([name, list]) => ({
  name,
  list: Array.from(new Intl.Segmenter().segment(list), ({ segment }) => ({ image: picture(segment) })),
}))
