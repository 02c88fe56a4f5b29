import type { Lacking } from '@/utils/api'

/** A dish of a booking. Money is in fen. */
export interface CateringOrderLine {
  detail_id: number
  catering_id: number
  name: string
  images: string[]
  /** 1: a set meal. */
  cate_id: number
  /** The price is that of the day. */
  price_cate: 0 | 1
  /** One portion without what its options cost. */
  price: number
  /** What the line shows, options included. */
  total_price: number
  number: number
  /** Before and after the restaurant has changed the price. */
  total: number
  real_total: number
  /** There once an added dish has been paid. */
  additional_sn?: string
  other: {
    sku: { name: string }[]
    action: { name: string; price: number }[]
    material: { log_id: number; name: string; price: number; number: number }[]
    thali: BookedComboDish[]
  }
}

export interface BookedComboDish {
  name: string
  images: string[]
  sku?: { name: string }
  action: { name: string }[]
  material: { name: string }[]
  number: number
}

type ComboDishRecord = Lacking<BookedComboDish, 'images' | 'action' | 'material'>
const readComboDishes = (list: ComboDishRecord[] = []): BookedComboDish[] =>
  list.map((dish) => ({ images: [], action: [], material: [], ...dish }))

/** What servers may leave out of a dish. */
const untold = { images: [] as string[], price: 0, total_price: 0 }
type Others = CateringOrderLine['other']
export type BookedDishRecord = Lacking<Omit<CateringOrderLine, 'other'>, keyof typeof untold> & {
  other?: Partial<Omit<Others, 'thali' | 'material'>> & {
    material?: Lacking<Others['material'][number], 'price'>[]
    thali?: ComboDishRecord[]
  }
}
export const readBookedDishes = (list: BookedDishRecord[] = []): CateringOrderLine[] =>
  list.map(({ other: { sku = [], action = [], material = [], thali } = {}, ...dish }) => ({
    ...untold,
    ...dish,
    catering_id: Number(dish.catering_id),
    cate_id: Number(dish.cate_id || 0),
    other: {
      sku,
      action,
      material: material.map((one) => ({ price: 0, ...one })),
      thali: readComboDishes(thali),
    },
  }))

/** How a dish was made that goes back: as a set meal, or with these options. */
export interface Making {
  thali: BookedComboDish[]
  options: string
}
export interface MakingRecord {
  cateringOrderDetail?: { thali?: ComboDishRecord[] }
  skuInfo?: { name: string }[]
  actionInfo?: { name: string }[]
}
export const readMaking = ({ cateringOrderDetail, skuInfo = [], actionInfo = [] }: MakingRecord = {}): Making => ({
  thali: readComboDishes(cateringOrderDetail?.thali),
  options: names([...skuInfo, ...actionInfo]),
})

const names = (things: { name: string }[]) => things.map(({ name }) => name).join('、')
const joined = (...parts: string[]) => parts.filter(Boolean).join('、')
const size = (sku?: { name: string }) => sku?.name || '常规'

/** How somebody wanted a dish; what was added to it is listed apart, or named too. Nothing for a set meal. */
export function dishOptionsText(
  { cate_id, other }: Pick<CateringOrderLine, 'cate_id' | 'other'>,
  withMaterials = false,
) {
  const { sku, action, material } = other
  if (cate_id === 1 || !(sku.length || action.length || material.length)) return ''
  return joined(size(sku[0]), names(action), withMaterials ? names(material) : '')
}

/** The dishes of a set meal in one line, such as "红烧肉(大份、微辣)x1,米饭x2". */
export const comboItemsText = (dishes: BookedComboDish[]) =>
  dishes
    .map(({ name, sku, action, material, number }) => {
      const isPlain = !sku?.name && !action.length && !material.length
      return `${name}${isPlain ? '' : `(${joined(size(sku), names(action), names(material))})`}x${number}`
    })
    .join()

/** The lines that are still on the table. */
export const remainingLines = <Line extends Pick<CateringOrderLine, 'number'>>(lines: Line[]) =>
  lines.filter(({ number }) => number > 0)
