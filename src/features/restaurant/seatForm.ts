import type { CateringCartLine } from './lines'
import { dinnerTime, type OpenDate } from './schedule'

/** Who comes when, where they sit, and how to reach them. Rooms, invitations and the pages tell each other these fields. */
export interface SeatForm {
  member_name: string
  member_mobile: string
  /** 0: 先生, 1: 女士. */
  genderCurrent: number
  goCount: number
  disRemark: string
  dates: OpenDate[]
  datesCurrent: number
  /** Times of day. */
  dateArr: string[]
  dateIndex: number
  regionIndex: number
  /** 0 while none is chosen. */
  tableId: number
}

/** What travels besides: the place of the table in its region, for readers that know no ids. */
interface Extras {
  leiIndex: number
  /** The guest has confirmed it. */
  isDis: boolean
}
type Kept = SeatForm & Extras & { farmId?: number | string }

/** The form for the seat as the confirmation and the farm's page read it. */
export interface BookingForm extends Pick<
  SeatForm,
  'member_name' | 'goCount' | 'dates' | 'datesCurrent' | 'dateArr' | 'dateIndex' | 'regionIndex'
> {
  mobile: string
  current: number
  memo: string
  leiIndex: number
  table_id: number
  /** When the restaurant's day begins and ends, from the farm's page. */
  open_start?: string
  open_end?: string
}
interface Restaurant {
  farmId: number | string
  farmName: string
}

declare module '@/host/storage' {
  interface Stored {
    /** For the confirmation: where, and unless dishes are added to a meal, the seat. */
    dataAll: Restaurant & Partial<BookingForm>
    /** The dishes to be added to a meal. */
    setArr: CateringCartLine[]
    /** The form as a page was left, for the farm's page. */
    keepDish: Kept
    /** The form for the way back from the confirmation to the menu. */
    keepDishTo: Kept
    /** The table can't be had: another must be chosen. The list is always empty. */
    isUpdataRegion: []
    /** The user's own booking has this table until its payment comes, or it is cancelled. */
    ownTable: { table_id: number; dinner_time: number }
    /** An order was refused: what is chosen to be added starts anew. The list is always empty. */
    bookingSetArr: []
    /** What had been added to a meal before more dishes were sent, until those are answered. */
    addedBefore: number[]
    /** Who has booked last, and whether that is a gentleman (0) or a lady. */
    order_linkman: string
    order_gender: number
  }
}

export const handOverKeys = [
  'dataAll',
  'setArr',
  'keepDish',
  'keepDishTo',
  'isUpdataRegion',
  'ownTable',
  'bookingSetArr',
] as const

const textOf = (limit: number) => (value: unknown) => (typeof value === 'string' ? value.slice(0, limit) : undefined)
const countOf =
  (least = 0) =>
  (value: unknown) => {
    const count = Number(value ?? NaN)
    return Number.isInteger(count) && count >= least ? count : undefined
  }
const listOf =
  <Row>(isRow: (row: Row) => boolean) =>
  (value: unknown) =>
    Array.isArray(value) && value.length && value.every((row) => row && isRow(row)) ? (value as Row[]) : undefined

const readers: {
  [Field in keyof (SeatForm & Pick<Extras, 'leiIndex'>)]: [read: (value: unknown) => unknown, ...names: string[]]
} = {
  member_name: [textOf(10), 'member_name'],
  member_mobile: [textOf(20), 'member_mobile', 'mobile'],
  genderCurrent: [countOf(), 'genderCurrent', 'current'],
  goCount: [countOf(1), 'goCount'],
  disRemark: [textOf(100), 'disRemark', 'memo'],
  dates: [listOf<OpenDate>(({ date, text }) => /^\d\d-\d\d$/.test(date) && typeof text === 'string'), 'dates'],
  datesCurrent: [countOf(), 'datesCurrent'],
  dateArr: [listOf<string>((time) => /^\d\d:\d\d$/.test(time)), 'dateArr'],
  dateIndex: [countOf(), 'dateIndex'],
  regionIndex: [countOf(), 'regionIndex'],
  tableId: [countOf(), 'tableId', 'table_id'],
  leiIndex: [countOf(-1), 'leiIndex'],
}

/** Reads a form from wherever it comes, under both sets of names; what is missing or makes no sense is left out. */
export function readSeatForm(record: unknown) {
  const given = (record ?? {}) as Record<string, unknown>
  const fields = Object.entries(readers).map(([field, [read, ...names]]) => {
    const value = names.map((name) => given[name]).find((one) => one !== undefined && one !== null)
    return [field, read(value)]
  })
  const form = Object.fromEntries(fields.filter(([, value]) => value !== undefined)) as Partial<SeatForm> & {
    leiIndex?: number
  }
  const { dates, datesCurrent = 0, dateArr, dateIndex = 0, genderCurrent = 0 } = form
  if (dates && !dates[datesCurrent]) form.datesCurrent = 0
  if (dateArr && !dateArr[dateIndex]) form.dateIndex = 0
  if (genderCurrent > 1) form.genderCurrent = 0
  return form
}

/** Reads the form for the seat from a text; empty where that holds none. */
export function parseSeatForm(text = '') {
  try {
    return readSeatForm(JSON.parse(text || '{}'))
  } catch (error) {
    console.warn('解析 options.dataAll 参数失败', error)
    return {}
  }
}

/** Whether a form names a table, by its id or by its place. */
export const hasTable = ({ tableId, leiIndex = -1 }: { tableId?: number; leiIndex?: number }) =>
  Boolean(tableId) || leiIndex >= 0

type When = Pick<SeatForm, 'dates' | 'datesCurrent' | 'dateArr' | 'dateIndex'>

/** The moment of the meal, in seconds; now as long as no time is chosen. */
export const mealTime = ({ dates, datesCurrent, dateArr, dateIndex }: When) =>
  dinnerTime(dates[datesCurrent], dateArr[dateIndex])

/** Whether a form names a time that is still to come. */
export function isToCome({ dates, datesCurrent = 0, dateArr, dateIndex = 0 }: Partial<When>) {
  return (
    Boolean(dates && dateArr) &&
    mealTime({ dates: dates!, datesCurrent, dateArr: dateArr!, dateIndex }) > Date.now() / 1000
  )
}
