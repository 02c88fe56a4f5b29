import { confirm } from '@/host'
import { change, type Lacking } from '@/utils/api'
import { askList, type PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    '/api/farmCateringOrderList': (sent: PageRequest) => { list?: ListedBooking[] }
    '/api/cateringOrderConfirm': (sent: { order_id: number }) => void
    '/api/farmCateringOrderComplete': (sent: { order_id: number }) => void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** The booking whose page is opened. */
    orderDetail: TableBooking
  }
}

/** A booking as the restaurant sees it. */
export interface TableBooking {
  order_id: number
  table_name: string
  min: number
  max: number
  member_name: string
  /** 1 男, 2 女. */
  member_sex: number
  mobile: string
  member_number: number
  /** Seconds. */
  dinner_time: number
  /** 0 or empty for none. */
  remark: string | 0
  /** 1 the guests are expected, 2 they are at the table, 3 they have eaten. */
  status: number
  detail: BookedDish[]
}

interface BookedDish {
  name: string
  /** Joined by commas. */
  images?: string
  number: number
  /** What it is made of, or what a set meal consists of. */
  material?: string
}

/** As the list has it: some guests order when they are there, and some dishes have no picture. */
type ListedBooking = Lacking<TableBooking, 'detail'>

export async function loadBookings(page: PageRequest) {
  const found = await askList('/api/farmCateringOrderList', page)
  return found?.map((booking): TableBooking => ({ detail: [], ...booking }))
}

/**
 * The list as it was found after guests were seen in or out: all cards stay under the finger, also those whom the service
 * has sorted to the end since, and new ones come below the last that was tapped.
 */
export function keepPlaces(shown: TableBooking[], found: TableBooking[], seen: number[]) {
  const placeIn = (rows: TableBooking[], id?: number) => rows.findIndex(({ order_id }) => order_id === id)
  const rows = shown.flatMap((row) => found[placeIn(found, row.order_id)] ?? (seen.includes(row.order_id) ? row : []))
  let place = placeIn(rows, seen.at(-1)) + 1
  for (const booking of found) {
    const known = placeIn(rows, booking.order_id)
    if (known < 0) rows.splice(place++, 0, booking)
    else place = Math.max(place, known + 1)
  }
  return rows
}

const steps = [
  { from: 1, name: '确认到店', question: '顾客是否已到店?', address: '/api/cateringOrderConfirm' },
  { from: 2, name: '用餐完成', question: '顾客是否已经用餐?', address: '/api/farmCateringOrderComplete' },
] as const

/** What the restaurant does next with a booking; nothing before it is accepted, and after the meal. */
export const nextStep = ({ status }: TableBooking) => steps.find(({ from }) => from === status)

/** Moves a booking on, if the user agrees, and gives its new status; `reload` shows what its guests may have done meanwhile. */
export async function takeStep(booking: TableBooking, reload: () => unknown) {
  const { question, address, from } = nextStep(booking)!
  if (!(await confirm('提示', question))) return
  if (await change(address, { order_id: booking.order_id }, reload)) return from + 1
}
