import { withLoading } from '@/host'
import { ask, type AskOptions, type Lacking } from '@/utils/api'
import { tellFailure } from '@/utils/failures'
import { sum, yuan } from '@/utils/money'

declare module '@/utils/api' {
  interface Services {
    '/api/getCateringOther': (sent: { catering_id: number; cate_id: number }) => DishOptionsRecord
  }
}

export interface Sku {
  log_id: number
  name: string
  price: number
  surplus: number
  is_deleted?: 0 | 1
  status?: 0 | 1
}
export interface Action {
  action_id: number
  name: string
  price: number
}
export interface Material {
  material_id: number
  name: string
  price: number
  /** Portions, on a line of an order. */
  number?: number
}

/** Exactly one entry of the group is chosen. */
interface ActionGroup {
  group: { name: string }
  list: Action[]
  dataIndex?: number
}
export interface MaterialGroup {
  /** `min` 1: at least one must be chosen; `many` 0: no more than one. */
  group: { name: string; min: 0 | 1; many: 0 | 1 }
  list: Material[]
  /** The chosen entries, in their order. */
  dataIndex?: number[]
}

interface OnSale {
  name: string
  is_deleted: 0 | 1
  status: 0 | 1
}
/** A dish of a set meal. */
export interface ComboItem {
  detail_id: number
  child_id: number
  name: string
  images: string[]
  price: number
  /** Portions that come with the meal. */
  number: number
  surplus: number
  is_deleted: 0 | 1
  status: 0 | 1
  fixed: ComboKind
  other: { sku: OnSale[]; action: OnSale[]; material: OnSale[] }
  tag_name: string
  tag_sort: number
  optional: number
  required: number
  sku_id: number
  action_id: string
  material_id: string
  sort: number
  /** Portions that somebody has chosen. */
  count?: number
}
/** 1 comes with the meal, 2 is taken or not, 3 can be taken several times. */
export type ComboKind = 1 | 2 | 3
export interface ComboGroup {
  tag_name: string
  fixed: ComboKind
  /** Portions to choose. */
  required: number
  /** Portions that come with the meal. */
  carting_count: number
  list: ComboItem[]
}

export interface DishOptions {
  sku: Sku[]
  action: ActionGroup[]
  material: MaterialGroup[]
  detail: ComboGroup[]
}

export interface CateringDish {
  catering_id: number
  /** 1: a set meal. */
  cate_id: number
  /** 1: with options to choose. */
  is_check: 0 | 1
  type_id: number
  name: string
  tag?: string
  material?: string
  images: string[]
  /** Fen. */
  price: number
  /** The price is that of the day. */
  price_cate: 0 | 1
  unit: string
  unit_id: number
  surplus: number
  month_sale: number
  /** 1: must be booked this many minutes ahead. */
  reserve: 0 | 1
  reserve_time: number
  farm_id: number
  number: number
  /** Known once somebody wants to choose. */
  other?: DishOptions
}

/** What a restaurant need not have told of a dish. */
const untold = { images: [] as string[], price: 0, unit: '', surplus: 0, month_sale: 0 }
export type Untold<Dish> = Lacking<Dish, keyof typeof untold>
/** Some servers write ids as texts. */
export const readDish = <Dish extends Pick<CateringDish, 'catering_id' | 'cate_id' | 'type_id'>>(dish: Dish) => ({
  ...untold,
  ...dish,
  catering_id: Number(dish.catering_id),
  cate_id: Number(dish.cate_id || 0),
  type_id: Number(dish.type_id),
})

type ComboItemRecord = Untold<Omit<ComboItem, 'other'>> & { other?: Partial<ComboItem['other']> }
export type ComboGroupRecord = Omit<ComboGroup, 'list'> & { list?: ComboItemRecord[] }
function readComboItem(item: ComboItemRecord): ComboItem {
  const { sku = [], action = [], material = [] } = item.other ?? {}
  return { ...untold, ...item, other: { sku, action, material } }
}
export const readComboGroup = ({ list = [], ...group }: ComboGroupRecord): ComboGroup => ({
  ...group,
  list: list.map(readComboItem),
})

interface DishOptionsRecord {
  sku?: Sku[]
  action?: Partial<ActionGroup>[]
  material?: Partial<MaterialGroup>[]
  detail?: ComboGroupRecord[]
}
const readOptions = ({ sku = [], action = [], material = [], detail = [] }: DishOptionsRecord): DishOptions => ({
  sku,
  action: action.map((group) => ({ group: { name: '' }, list: [], ...group })),
  material: material.map((group) => ({ group: { name: '', min: 0, many: 0 }, list: [], ...group })),
  detail: detail.map(readComboGroup),
})

/** A dish as somebody wants it: what is chosen stands in its options. */
export interface DishChoice extends CateringDish {
  other: DishOptions
  /** The chosen size. */
  specsIndex: number
}

export const isCombo = ({ cate_id }: Pick<CateringDish, 'cate_id'>) => cate_id === 1
export const hasOptions = (dish: Pick<CateringDish, 'cate_id' | 'is_check'>) =>
  !isCombo(dish) && Number(dish.is_check) === 1

/** Such as "12.50", or "时价". */
export const dishPrice = ({ price, price_cate, other }: CateringDish) =>
  price_cate ? '时价' : yuan(other?.sku.length ? Math.min(...other.sku.map((sku) => sku.price)) : price)

export const monthSale = ({ month_sale }: Pick<CateringDish, 'month_sale'>) => (month_sale > 999 ? '999+' : month_sale)

/** What can be chosen of a dish; nothing when the service refused. */
export async function loadDishOther({ catering_id, cate_id }: CateringDish, options: AskOptions) {
  const found = await ask('/api/getCateringOther', { catering_id, cate_id }, options)
  return found === undefined ? undefined : readOptions(found ?? {})
}
/** What can be chosen of a dish, for somebody who waits for it; nothing when it did not arrive, and the user knows. */
export async function fetchDishOther(dish: CateringDish) {
  const options = await withLoading(loadDishOther(dish, { tell: 'always' }).catch(tellFailure))
  return options || undefined
}

export function isAvailable({ surplus, is_deleted, status, other }: ComboItem) {
  const parts = [...other.sku, ...other.action, ...other.material]
  return surplus > 0 && is_deleted !== 1 && status === 1 && parts.every((one) => !one.is_deleted && one.status === 1)
}

/** A dish with what is chosen at first. */
export function beginChoice(dish: CateringDish): DishChoice {
  const { sku, action, material, detail } = dish.other ?? readOptions({})
  return {
    ...dish,
    specsIndex: Math.max(
      0,
      sku.findIndex(({ surplus }) => surplus > 0),
    ),
    other: {
      sku,
      action: action.map((group) => ({ ...group, dataIndex: 0 })),
      material: material.map((group) => ({ ...group, dataIndex: group.group.min ? [0] : [] })),
      detail: detail.map((group) => ({
        ...group,
        list: group.list.map((item) => ({ ...item, count: group.fixed === 1 && isAvailable(item) ? item.number : 0 })),
      })),
    },
  }
}

export const chosenSku = ({ other, specsIndex }: DishChoice): Sku | undefined => other.sku[specsIndex]
export const chosenActions = ({ other }: DishChoice) =>
  other.action.flatMap(({ list, dataIndex }) => list[dataIndex ?? 0] ?? [])
export const chosenMaterials = ({ other }: DishChoice) =>
  other.material.flatMap(({ list, dataIndex = [] }) => dataIndex.flatMap((index) => list[index] ?? []))
export const chosenItems = (groups: ComboGroup[]) => groups.flatMap(({ list }) => list.filter(({ count }) => count))

/** What the chosen dishes of a set meal add to its price. */
const comboExtras = (groups: ComboGroup[]) =>
  sum(
    groups.flatMap(({ fixed, list }) =>
      list.map(({ price, count = 0 }) => (fixed === 1 ? 0 : fixed === 2 ? (count ? price : 0) : price * count)),
    ),
  )

/** One portion with all that is chosen. */
export function unitPrice(choice: DishChoice) {
  if (isCombo(choice)) return choice.price + comboExtras(choice.other.detail)
  const extras = [...chosenActions(choice), ...chosenMaterials(choice)]
  return (chosenSku(choice)?.price ?? choice.price) + sum(extras.map(({ price }) => price))
}

/** What a set meal consists of, such as "固定分组：3份+素菜选1份"; empty until it has been looked at. */
export const comboSummary = ({ other }: Pick<CateringDish, 'other'>) =>
  (other?.detail ?? [])
    .map(({ fixed, carting_count, tag_name, required }) =>
      fixed === 1 ? `固定分组：${carting_count}份` : `${tag_name}选${required}份`,
    )
    .join('+')
