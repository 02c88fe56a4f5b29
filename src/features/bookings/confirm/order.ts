import { chosenItems, type ComboItem } from '@/features/restaurant/dishes'
import type { CateringCartLine } from '@/features/restaurant/lines'
import type { WeChatPayParams } from '@/host'
import type { PayInfo } from '@/records/payment'
import type { Deed } from '@/utils/sendOnce'

declare module '@/utils/api' {
  interface Services {
    /** `payment` where the dishes are to be paid by phone now; `errCode` 1 in a refusal: the table can't be had. */
    '/api/cateringOrderAdd': (sent: NewBooking) => {
      order_id: number
      payment?: WeChatPayParams
      errCode?: number
      catering_id?: number[]
    }
    /** An empty list where there is nothing to pay. */
    '/api/orderDetailAdd': (sent: { order_id: number; catering_data: string; remarks: string; pay_info: PayInfo }) => {
      additionalPay?: WeChatPayParams | never[]
    }
  }
}

/** A table, ahead or for whoever sits there, with its dishes. */
export interface NewBooking {
  farm_id: number
  /** Fen. */
  total: number
  member_name: string
  /** 1: 先生, and whoever orders at the table. */
  member_sex: 1 | 2
  mobile: string
  /** Seconds. */
  dinner_time: number
  member_number: number
  table_id: number
  remark: string
  /** What `cateringData` gives. */
  catering_data: string
  pay_info: PayInfo
  /** 1: ordered at the table. */
  type: 0 | 1
  /** Who eats together, where they have chosen in a room. */
  shopping_users?: number[]
}

export const myBookings: Deed = { name: '预订', records: '我的预订', address: '/package1/pages/myBooking/myBooking' }
/** What anybody at a table has done to its booking; a friend finds that only there. */
export const bookingDeed = (name: string, id?: string): Deed => ({
  name,
  records: '预订详情',
  address: '/package1/pages/reservationDetail/reservationDetail',
  query: { id },
})

function thaliItem({ count, child_id, detail_id, name, price, tag_name, tag_sort, ...item }: ComboItem) {
  const { optional, required, sku_id, action_id, material_id, sort, fixed, images } = item
  const known = { child_id, detail_id, name, price, tag_name, tag_sort, optional, required, sku_id, action_id }
  return { ...known, material_id, sort, fixed, number: count, images }
}

/** The dishes as an order carries them. Those that are added to a meal tell what a set meal costs without extras. */
export const cateringData = (lines: CateringCartLine[], isAdded = false) =>
  JSON.stringify(
    lines.map(({ catering_id, sku_id, thali, comboKey, count, total, action, material, catering }) => ({
      catering_id,
      sku_id: comboKey ? 0 : sku_id,
      thali: comboKey ? chosenItems(thali).map(thaliItem) : {},
      number: count,
      total: count * total,
      price: comboKey ? (isAdded ? catering.oldPrice : undefined) : total,
      action_id: action.map(({ action_id }) => action_id).join(),
      material_id: material.map(({ material_id }) => material_id).join(),
      tag: catering.tag,
      remark: '无',
    })),
  )
