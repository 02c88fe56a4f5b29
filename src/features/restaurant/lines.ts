import {
  beginChoice,
  chosenActions,
  chosenItems,
  chosenMaterials,
  chosenSku,
  isCombo,
  readComboGroup,
  readDish,
  unitPrice,
  type Action,
  type CateringDish,
  type ComboGroup,
  type ComboGroupRecord,
  type DishChoice,
  type Material,
  type Sku,
  type Untold,
} from './dishes'

/** The dish as it travels with a line. In a room `price` is that of one portion, and `oldPrice` the set meal's own. */
export type DishSnapshot = Omit<CateringDish, 'material' | 'other'> & { oldPrice?: number }

/** A dish with what is chosen of it, as carts keep it. */
export interface DishLine {
  catering_id: number
  sku_id: number
  sku?: Pick<Sku, 'log_id' | 'name' | 'surplus'>
  action: Action[]
  material: Material[]
  /** The groups of a set meal with the chosen portions. */
  thali: ComboGroup[]
  /** The price of one portion, in fen. */
  total: number
  catering: DishSnapshot
  /** Equal for equal choices of a dish with options; empty for others. */
  specsKey: string
  /** Equal for equal choices in a set meal. It doesn't tell how many portions of a dish that holds. */
  comboKey: string
}

export type LineId = number | string
export interface CateringCartLine extends DishLine {
  /** What the cart calls it; missing until the cart has taken it. */
  id?: LineId
  /** Its place in the user's own cart, also after it was copied into a room's. */
  shopping_cart_id?: number
  /** How many the user wants. */
  count: number
  /** How many the cart holds. */
  number: number
}

/** A line that a cart holds. */
export interface HeldLine extends CateringCartLine {
  id: LineId
}

type Keyed = Pick<DishLine, 'catering_id' | 'sku' | 'action' | 'material' | 'thali'> & { catering?: DishSnapshot }

const joined = (ids: number[]) => ids.join('') || '0'

function cartItemSpecsKey({ catering_id, sku, action, material, catering }: Keyed) {
  if (!Number(catering?.is_check) && !sku && !action.length && !material.length) return ''
  const actions = joined(action.map(({ action_id }) => action_id))
  const materials = joined(material.map(({ material_id }) => material_id))
  return `${catering_id}${sku?.log_id ?? 0}${actions}${materials}`
}

function cartItemComboKey({ catering_id, thali }: Keyed) {
  const ids = chosenItems(thali).map(({ detail_id }) => detail_id)
  return ids.length ? `${catering_id}${ids.join('')}` : ''
}

const withKeys = <Line extends Keyed>(line: Line) => ({
  ...line,
  specsKey: cartItemSpecsKey(line),
  comboKey: cartItemComboKey(line),
})

function toCateringSnapshot(dish: CateringDish): DishSnapshot {
  const { cate_id, catering_id, type_id, surplus, name, images, month_sale, price, reserve_time, reserve } = dish
  const { farm_id, number, price_cate, unit, unit_id, is_check, tag } = dish
  const known = { cate_id, catering_id, type_id, surplus, name, images, month_sale, price, reserve_time, reserve }
  return { ...known, farm_id, number, price_cate, unit, unit_id, is_check, tag }
}

export function toDishLine(choice: DishChoice): DishLine {
  const sku = chosenSku(choice)
  const total = unitPrice(choice)
  const catering = { ...toCateringSnapshot(choice), price: total, ...(isCombo(choice) && { oldPrice: choice.price }) }
  return withKeys({
    catering_id: choice.catering_id,
    sku_id: sku?.log_id ?? 0,
    sku,
    action: chosenActions(choice),
    material: chosenMaterials(choice),
    thali: choice.other.detail,
    total,
    catering,
  })
}
export const plainLine = (dish: CateringDish) => toDishLine(beginChoice({ ...dish, other: undefined }))

const portions = ({ thali }: DishLine) =>
  chosenItems(thali)
    .map(({ detail_id, count }) => `${detail_id}x${count}`)
    .sort()
    .join()

/** Whether two lines are portions of the same thing, so that a cart keeps them as one. */
export function isSameDish(one: DishLine, other: DishLine) {
  if (one.catering_id !== other.catering_id || isCombo(one.catering) !== isCombo(other.catering)) return false
  return isCombo(one.catering) ? portions(one) === portions(other) : one.specsKey === other.specsKey
}

const listOf = <Row>(rows: Row[] | '' | null | undefined) => (Array.isArray(rows) ? rows : [])

function readThali(thali: unknown): ComboGroup[] {
  try {
    return listOf<ComboGroupRecord>(typeof thali === 'string' ? JSON.parse(thali || '[]') : thali).map(readComboGroup)
  } catch (error) {
    console.warn('解析套餐JSON失败:', error)
    return []
  }
}

/** A line as the services and other people's phones send it. */
export interface LineRecord {
  catering_id: number
  number: number
  total: number
  sku_id?: number
  sku?: DishLine['sku'] | [] | '' | null
  action?: Action[] | '' | null
  material?: Material[] | '' | null
  thali_json?: string
  catering: Untold<DishSnapshot>
  shopping_cart_id?: number
}

export function readLine(id: LineId, record: LineRecord): HeldLine {
  const sku = record.sku && 'log_id' in record.sku ? record.sku : undefined
  const number = Number(record.number) || 0
  return withKeys({
    id,
    shopping_cart_id: record.shopping_cart_id,
    count: number,
    number,
    catering_id: Number(record.catering_id),
    sku_id: sku?.log_id ?? 0,
    sku,
    action: listOf(record.action),
    material: listOf(record.material),
    thali: readThali(record.thali_json),
    total: Number(record.total) || 0,
    catering: readDish(record.catering),
  })
}

/** What every cart is told of a line. */
export interface LineFields {
  catering_id: number
  /** 0 where the dish has one size. */
  sku_id: number
  action_id: number[]
  material_id: number[]
  /** The price of one portion, in fen. */
  total: number
  /** The groups of a set meal with the chosen portions, as JSON; empty for others. */
  thali_json: string
}
export const lineFields = ({ catering_id, sku_id, action, material, thali, total }: DishLine): LineFields => ({
  catering_id,
  action_id: action.map(({ action_id }) => action_id),
  material_id: material.map(({ material_id }) => material_id),
  sku_id,
  total,
  thali_json: thali.length ? JSON.stringify(thali) : '',
})

/** What is chosen, such as "大份、微辣". */
export function optionsText({ specsKey, sku, action, material }: DishLine, { withMaterials = true } = {}) {
  const extras = [...action, ...(withMaterials ? material : [])].map(({ name }) => name)
  return specsKey && (sku || action.length || material.length) ? [sku?.name ?? '常规', ...extras].join('、') : ''
}
