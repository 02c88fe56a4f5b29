/*
 * Holds the menus of the restaurants and decides what a dish costs and whether it can be had. A
 * request is first brought into one plain form of ids and numbers, then checked against the dish
 * as it is now. The same check prices carts and requests, so both follow the same rules. Checking
 * changes nothing; stock and sales move only when an order takes its dishes or gives them back.
 * The menu services read the same dishes and leave out those with status 0.
 */
import type { ComboItem, ComboKind, DishOptions } from '../../src/features/restaurant/dishes.ts'
import { find, lacking, onePage, refuse, type BodyOf, type Domain, type World } from '../domain.ts'
import { seedDishes } from './dishSeed.ts'

declare module '../domain.ts' {
  interface World {
    dishGroups: DishGroup[]
    dishes: Dish[]
  }
}

/** They are shown by falling `sort`. */
export interface DishGroup {
  type_id: number
  farm_id: number
  name: string
  sort: number
}

interface Option {
  id: number
  name: string
  /**
   * In fen, like the other prices here, and added to the price of the dish.
   */
  price: number
}

export interface Dish {
  catering_id: number
  farm_id: number
  type_id: number
  is_combo: boolean
  name: string
  tag: string
  material: string
  images: string[]
  price: number
  price_cate: 0 | 1
  unit: string
  /** What is left of the `number` of a day. */
  surplus: number
  number: number
  month_sale: number
  reserve: 0 | 1
  /** Minutes. */
  reserve_time: number
  /** 0: off the menu. */
  status: 0 | 1
  /**
   * Each size has a price and a stock of its own; `priceWanted` checks that stock beside the
   * dish's.
   */
  sku: { log_id: number; name: string; price: number; surplus: number }[]
  action: { name: string; list: Option[] }[]
  /**
   * `min` 1 means that something must be chosen, `many` 0 that no more than one may be.
   */
  material_groups: { name: string; min: 0 | 1; many: 0 | 1; list: Option[] }[]
  /** The groups of a set meal. One that is only described has itself as its dish. */
  detail: {
    tag_name: string
    fixed: ComboKind
    /**
     * 0 where the portions are fixed; `comboGroups` then uses the sum of their numbers.
     */
    required: number
    items: { detail_id: number; child_id: number; price: number; number: number }[]
  }[]
}

/** What somebody wants of a dish: ids, and for a set meal the portions of each of its dishes. */
export interface Wanted {
  catering_id: number
  sku_id: number
  action_id: number[]
  material_id: number[]
  /**
   * By `detail_id`, not by dish.
   */
  portions: Record<number, number>
  number: number
}

const hasOptions = ({ sku, action, material_groups }: Dish) => sku.length + action.length + material_groups.length > 0

/** The dish as menus show it; a few have no picture. */
export function dishRecord(dish: Dish) {
  const {
    is_combo,
    sku: _sku,
    action: _action,
    material_groups: _groups,
    detail: _detail,
    status: _status,
    ...known
  } = dish
  // Tells menus whether there is something to choose before ordering. A set meal gets 0 here and
  // is marked by `cate_id` instead.
  const is_check = !is_combo && hasOptions(dish) ? (1 as const) : (0 as const)
  const record = { ...known, cate_id: is_combo ? 1 : 0, is_check, unit_id: 1 }
  return record.images.length ? record : lacking(record, 'images')
}

const actionRecord = ({ id: action_id, name, price }: Option) => ({ action_id, name, price })
const materialRecord = ({ id: material_id, name, price }: Option) => ({ material_id, name, price })
/**
 * Sizes keep no state of their own, so they are shown as available; a sold-out one is known by its
 * `surplus`.
 */
const onSale = <Row>(row: Row) => ({ ...row, is_deleted: 0 as const, status: 1 as const })

/**
 * One dish of a set meal as the menu shows it. `count` is left out when no portions were handed
 * in, and is 0 when there are portions but none of this dish, so a menu and a choice can be told
 * apart. What is left is the smaller of the meal's stock and the dish's own.
 */
function comboItem(
  world: World,
  meal: Dish,
  group: Dish['detail'][number],
  sort: number,
  count: number | undefined,
): ComboItem {
  const { child_id, ...item } = group.items[sort]
  const child = find(world.dishes, 'catering_id', child_id)
  // A dish with sizes goes into a set meal in its first size.
  const [sku] = child.sku
  return {
    ...item,
    child_id,
    name: child === meal ? meal.material : child.name,
    images: child.images,
    surplus: Math.min(meal.surplus, child.surplus),
    is_deleted: 0,
    status: child.status,
    fixed: group.fixed,
    other: { sku: sku ? [onSale({ name: sku.name })] : [], action: [], material: [] },
    tag_name: group.tag_name,
    tag_sort: sort,
    optional: group.fixed === 1 ? 0 : 1,
    required: group.required,
    sku_id: sku?.log_id ?? 0,
    action_id: '',
    material_id: '',
    sort,
    ...(count !== undefined && { count }),
  }
}

/** The groups of a set meal, with the portions that somebody has chosen. */
export const comboGroups = (world: World, meal: Dish, portions?: Wanted['portions']) =>
  meal.detail.map((group) => ({
    tag_name: group.tag_name,
    fixed: group.fixed,
    required: group.required || group.items.reduce((sum, { number }) => sum + number, 0),
    carting_count: group.items.reduce((sum, { number }) => sum + number, 0),
    list: group.items.map(({ detail_id }, sort) =>
      comboItem(world, meal, group, sort, portions && (portions[detail_id] ?? 0)),
    ),
  }))

const optionsRecord = (world: World, dish: Dish): DishOptions => ({
  sku: dish.sku.map(onSale),
  action: dish.action.map(({ name, list }) => ({ group: { name }, list: list.map(actionRecord) })),
  material: dish.material_groups.map(({ list, ...group }) => ({ group, list: list.map(materialRecord) })),
  detail: comboGroups(world, dish),
})

/**
 * Ids from a list or from text with commas, without zeros and what isn't a number. They are sorted
 * because `isSameWanted` compares them as text: '7,3' and [3, 7] both give [3, 7].
 */
const ids = (list: unknown): number[] =>
  (Array.isArray(list) ? list : String(list ?? '').split(','))
    .map(Number)
    .filter(Boolean)
    .sort((one, other) => one - other)

function readJson(text: unknown) {
  try {
    // What is not text is passed on as it came, so callers have to check the shape themselves.
    return typeof text === 'string' ? JSON.parse(text || '[]') : text
  } catch {
    throw refuse(400, '菜品信息有误')
  }
}

/** The chosen portions of a set meal, from its groups or from the chosen dishes alone. */
function readPortions(thali: unknown): Wanted['portions'] {
  const read = readJson(thali)
  // Takes both shapes: [{ list: [{ detail_id: 7, count: 2 }] }] and [{ detail_id: 7, number: 2 }]
  // each lead to { 7: 2 }. Empty entries vanish, and anything but a list counts as nothing chosen.
  const items: any[] = Array.isArray(read) ? read.flatMap((one) => one?.list ?? one ?? []) : []
  // `count` goes first because in the groups of a menu `number` is the set number of portions, not
  // the chosen one.
  const chosen = items.map(({ detail_id, count, number }) => [detail_id, Number(count ?? number)] as const)
  // Dishes with no portions are dropped, so leaving one out equals choosing 0. Whole-number keys
  // come out in rising order whatever order they arrived in, which `isSameWanted` needs.
  return Object.fromEntries(chosen.filter(([, count]) => count > 0))
}

/** The dishes of an order, which come as a text. */
export function readOrdered(world: World, catering_data: unknown) {
  const lines = readJson(catering_data)
  if (!Array.isArray(lines)) throw refuse(400, '菜品信息有误')
  // `total` is only what the request claims; it is not compared with the price here.
  return lines.map((line) => ({ wanted: readWanted(world, line), total: Number(line.total) }))
}

type Asked = Partial<BodyOf<'/api/ma/cateringShoppingCart/create'>> & { thali?: unknown }
/** What a request wants of a dish; refuses what can't be had. */
export function readWanted(world: World, body: Asked): Wanted {
  const number = Number(body.number)
  if (!Number.isInteger(number) || number < 1) throw refuse(400, '数量错误')
  // The order of the fields matters: `isSameWanted` compares the JSON text, so every `Wanted`
  // should be built in this order.
  const wanted = {
    catering_id: Number(body.catering_id),
    sku_id: Number(body.sku_id) || 0,
    action_id: ids(body.action_id),
    material_id: ids(body.material_id),
    portions: readPortions(body.thali_json ?? body.thali),
    number,
  }
  // Called only for its refusals; the price is dropped and worked out again when needed.
  priceWanted(world, wanted)
  return wanted
}

/**
 * The number is set to 0 on both sides, so only the dish and the choices count. It relies on the
 * sorted ids and fixed field order that `readWanted` gives.
 */
export const isSameWanted = (one: Wanted, other: Wanted) =>
  JSON.stringify({ ...one, number: 0 }) === JSON.stringify({ ...other, number: 0 })

const total = (rows: { price: number }[]) => rows.reduce((sum, { price }) => sum + price, 0)

/** What one portion costs, and what it consists of. Refuses what is gone, sold out or not fully chosen. */
export function priceWanted(world: World, wanted: Wanted) {
  const dish = world.dishes.find(({ catering_id }) => catering_id === wanted.catering_id)
  // Makes the refusal but doesn't throw it, so each use needs its own `throw`. It also works
  // without a dish, as the name then falls back to a general word.
  const gone = (why: string) =>
    refuse(403, `${dish?.name ?? '菜品'}${why}`, { data: { catering_id: [wanted.catering_id] } })
  if (!dish?.status) throw gone('已下架')
  if (dish.surplus < wanted.number) throw gone('库存不足')
  if (dish.is_combo) {
    const groups = comboGroups(world, dish, wanted.portions)
    // In a fixed group the sum is not enough. With 1, 1 and 3 portions `required` is 5, which 2, 0
    // and 3 would also reach, so each count is compared with its own number too.
    for (const { fixed, list, required } of groups) {
      const count = list.reduce((sum, item) => sum + (item.count ?? 0), 0)
      if (count !== required || (fixed === 1 && list.some((item) => item.count !== item.number)))
        throw gone('还有菜品待选择')
      // Only chosen dishes matter here; one that is sold out but not chosen doesn't stop the meal.
      if (list.some((item) => item.count && !item.surplus)) throw gone('里有菜品已售罄')
    }
    // The extra price counts once for each portion. A meal at 12800 fen with one dish at 400, one
    // drink at 800 and two drinks at 0 costs 14000.
    const extras = groups.flatMap(({ list }) => list.map(({ price, count = 0 }) => ({ price: price * count })))
    return { dish, price: dish.price + total(extras), action: [], material: [], groups }
  }
  // For a dish without sizes a `sku_id` is ignored, and the price comes from the dish.
  const sku = dish.sku.length ? dish.sku.find(({ log_id }) => log_id === wanted.sku_id) : undefined
  if (dish.sku.length && !sku) throw gone('的规格已下架')
  if (sku && sku.surplus < wanted.number) throw gone('库存不足')
  // Ids that don't belong to the list are passed over, so the ids of all groups can be handed in
  // together and each group picks out its own.
  const pick = (list: Option[], chosen: number[]) => list.filter(({ id }) => chosen.includes(id))
  const action = dish.action.flatMap(({ list }) => {
    const chosen = pick(list, wanted.action_id)
    // Exactly one option for each group: none and two are both refused.
    if (chosen.length !== 1) throw gone('还有选项待选择')
    return chosen
  })
  const material = dish.material_groups.flatMap(({ name, min, many, list }) => {
    const chosen = pick(list, wanted.material_id)
    if ((min && !chosen.length) || (!many && chosen.length > 1)) throw gone(`请选择${name}`)
    return chosen
  })
  // The price of a size replaces that of the dish and is not added to it: a size at 6800 with
  // extras at 200 and 300 costs 7300, whatever the dish's own price is.
  const price = (sku ?? dish).price + total([...action, ...material])
  // Has the same fields as the answer for a set meal, with empty `groups`, so callers can tell the
  // two apart by its length.
  return { dish, price, sku, action: action.map(actionRecord), material: material.map(materialRecord), groups: [] }
}

/** Takes what is ordered out of the stock, or puts it back. */
export function takeDishes(world: World, ordered: Wanted[], back = false) {
  for (const { catering_id, sku_id, number } of ordered) {
    const dish = find(world.dishes, 'catering_id', catering_id)
    // Sales move against the stock: taking 2 turns a surplus of 5 into 3 and raises `month_sale`
    // by 2, and putting them back reverses both.
    const change = back ? number : -number
    dish.surplus = Math.max(0, dish.surplus + change)
    dish.month_sale -= change
    // Finds nothing for a dish without sizes, whose `sku_id` matches no row, and then only the
    // dish's own stock moves.
    const sku = dish.sku.find(({ log_id }) => log_id === sku_id)
    if (sku) sku.surplus += change
  }
}

/** What the menu shows of a restaurant, all of it or what fits a word. */
const menuOf = (world: World, { farm_id, key = '' }: { farm_id?: unknown; key?: string }) =>
  world.dishes.filter(
    (dish) => dish.status && dish.farm_id === Number(farm_id) && dish.name.includes(String(key).trim()),
  )

/** The groups of a restaurant in the order of its menu. */
export const groupsOf = (world: World, farm_id: unknown) =>
  world.dishGroups.filter((group) => group.farm_id === Number(farm_id)).sort((one, other) => other.sort - one.sort)

export const dishes: Domain = {
  seed: seedDishes,

  services: {
    '/api/cateringType': ({ world, me, body }) => {
      // Without a restaurant there is no menu to show; the refusal depends on whether somebody is
      // signed in.
      if (!body.farm_id) throw me ? refuse(403, '您还没有农场') : refuse(401, '请先登录')
      const menu = menuOf(world, body)
      // Groups in which nothing fits stay in the list with a count of 0. `groupsOf` sorts a
      // filtered copy, so the stored groups keep their order.
      return groupsOf(world, body.farm_id).map((group) => ({
        ...group,
        catering_count_normal: menu.filter(({ type_id }) => type_id === group.type_id).length,
      }))
    },
    '/api/cateringBook': ({ world, body }) => {
      const found = menuOf(world, body).filter(({ type_id }) => type_id === Number(body.type_id))
      // The page is cut first, so only its dishes are turned into records.
      return { list: onePage(found, body).map(dishRecord) }
    },
    '/api/getCateringOther': ({ world, body }) =>
      optionsRecord(world, find(world.dishes, 'catering_id', body.catering_id, '菜品已下架')),
  },
}
