import type { BookingStatus } from '@/features/bookings/bookings'
import { askList, type PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    /** The buyer's orders at a farm, from a span of time that travels as texts. */
    '/api/ma/goodsOrder/group/splitList': (
      sent: PageRequest & { search: { farm_id: number; create_time_between: string[] } },
    ) => OrderChoice[]
    /** The buyer's bookings at a farm, from a span of time that travels as numbers. */
    '/api/ma/user/cateringOrder': (
      sent: PageRequest & { farm_id: number; create_time_arr: number[] },
    ) => BookingChoice[]
  }
}
declare module '@/host/events' {
  interface Events {
    /** Chosen to be sent into the chat on screen. */
    sendMessage_order: OrderChoice
    sendMessage_preOrder: BookingChoice
  }
}

// Money is in fen, times are in seconds.

export interface OrderChoice {
  group_id: number
  group_code: string
  status: number
  goodsOrderItem: {
    goods_sku_image: string
    goods_name: string
    goods_sku_name: string
    qty: number
    unit_price: number
  }[]
}

interface Dishes {
  catering: { images: string[] }
}
export interface BookingChoice {
  order_id: number
  order_sn: string
  status: BookingStatus
  dinner_time: number
  member_name: string
  /** 1 man, anything else woman. */
  member_sex: number
  mobile?: string | number
  member_number: number
  table: { name: string }
  detail: Dishes[]
  additional: Dishes[]
  settlement: { total: number }
}

/** From now back to the same day three months ago; a day that the month doesn't have falls into the next one. */
export function lastThreeMonths() {
  const start = new Date()
  start.setMonth(start.getMonth() - 3)
  return [start.getTime(), Date.now()].map((time) => Math.floor(time / 1000))
}

export async function loadOrderChoices(farm_id: number, page: PageRequest) {
  const search = { farm_id, create_time_between: lastThreeMonths().map(String) }
  return askList('/api/ma/goodsOrder/group/splitList', { ...page, search })
}

/** Only the latest twenty are offered. */
export async function loadBookingChoices(farm_id: number, page: PageRequest) {
  const data = { ...page, farm_id, create_time_arr: lastThreeMonths() }
  const rows = await askList('/api/ma/user/cateringOrder', data)
  return rows && { rows, more: false }
}

export const dishPictures = ({ detail, additional }: BookingChoice) =>
  [...(detail ?? []), ...(additional ?? [])].flatMap(({ catering }) => catering?.images ?? []).filter(Boolean)

/** Also with something before or behind its eleven digits: "+86 138****1001". */
export const hiddenMobile = ({ mobile = '' }: Pick<BookingChoice, 'mobile'>) =>
  String(mobile).replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')
