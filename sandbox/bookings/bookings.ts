import type { CateringOrderLine } from '../../src/features/bookings/bookedDishes.ts'
import type { CateringOrder, Settlement } from '../../src/features/bookings/bookings.ts'
import type { CateringRules } from '../../src/features/restaurant/restaurant.ts'
import { find, newId, now, type Domain, type User, type World } from '../domain.ts'
import { priceWanted, takeDishes, type Wanted } from '../restaurant/dishes.ts'

declare module '../domain.ts' {
  interface World {
    /** The oldest first. */
    bookings: Booking[]
  }
}

/** Who has paid, and how. */
export interface Payer {
  user_id: number
  isWallet: boolean
}

export interface Payment extends Payer {
  /** Fen, without what has gone back. */
  money: number
}

/** A dish as it was ordered; `number` is what is left of it. Sums are in fen. */
export type OrderedDish = CateringOrderLine & {
  /** What a second order of it needs. */
  wanted: Wanted
  /** What its portions cost that went back. */
  returned: number
  /** Missing until it is paid. */
  paidWith?: Payment
}

type Kept =
  | 'order_id'
  | 'order_sn'
  | 'user_id'
  | 'farm_id'
  | 'type'
  | 'status'
  | 'order_status'
  | 'afoot_status'
  | 'pay_type'
  | 'order_seting'
  | 'dinner_time'
  | 'create_time'
  | 'accept_time'
  | 'reach_time'
  | 'pay_time'
  | 'complete_time'
  | 'del_time'
  | 'member_name'
  | 'member_sex'
  | 'mobile'
  | 'member_number'
  | 'remark'
  | 'afoot_remarks'
  | 'breach_total'
  | 'refund'

export interface Booking extends Pick<CateringOrder, Kept> {
  table_id: number
  detail: OrderedDish[]
  additional: OrderedDish[]
  discounts: { type: number; remark: string; money: number }[]
  /** The oldest first. */
  payments: Payment[]
  /** Who shares it, the owner first; missing where nobody does. */
  group?: number[]
  /** The room in which its guests chose together. */
  room_id?: string
  /** All who were in that room. */
  visitors?: number[]
  /** What was asked for, to know the same request again. */
  asked?: string
  /** Its advance payment has not come yet. */
  isUnpaid: boolean
  /** The buyer has deleted it. */
  isHidden: boolean
  /** The restaurant goes on with it by itself. */
  isLive: boolean
}

/** Writes down a dish that somebody orders, at today's price. */
export function orderDish(world: World, wanted: Wanted): OrderedDish {
  const { dish, price, sku, action, material, groups } = priceWanted(world, wanted)
  const total = price * wanted.number
  return {
    detail_id: newId(world),
    catering_id: dish.catering_id,
    name: dish.name,
    images: dish.images,
    cate_id: dish.is_combo ? 1 : 0,
    price_cate: dish.price_cate,
    price: price - [...action, ...material].reduce((sum, one) => sum + one.price, 0),
    total_price: price,
    number: wanted.number,
    total,
    real_total: total,
    other: {
      sku: sku ? [{ name: sku.name }] : [],
      action,
      material: material.map(({ material_id: log_id, ...one }) => ({ ...one, log_id, number: wanted.number })),
      thali: groups.flatMap(({ list }) =>
        list.flatMap(({ name, images, other, count }) =>
          count ? { name, images, sku: other.sku[0], action: [], material: [], number: count } : [],
        ),
      ),
    },
    wanted,
    returned: 0,
  }
}

/** What is left of a dish, as it would be ordered again. */
export const leftOf = ({ wanted, number }: OrderedDish): Wanted => ({ ...wanted, number })

const sum = (dishes: OrderedDish[], field: 'total' | 'real_total' | 'returned' = 'total') =>
  dishes.reduce((money, dish) => money + dish[field], 0)

/** In fen, without what has gone back. */
export const paidFor = ({ payments }: Booking) => payments.reduce((all, { money }) => all + money, 0)

export function settlementOf(booking: Booking): Settlement {
  const { detail, additional, discounts, status, refund } = booking
  const paid = paidFor(booking)
  const total = sum(detail)
  const add_total = sum(additional)
  const changed = [...detail, ...additional].filter((dish) => dish.real_total !== dish.total)
  const update_total = sum(changed, 'real_total') - sum(changed)
  const returned = sum([...detail, ...additional], 'returned')
  const cost = total + add_total + update_total - returned
  const discount = Math.min(
    cost,
    discounts.reduce((money, one) => money + one.money, 0),
  )
  const amount = cost - discount
  const isOver = status === 2 || (status === 4 && refund > 0)
  return {
    total,
    add_total,
    withdrawSum: returned,
    update_total,
    update_detail: {
      list: changed.map((dish) => ({
        ...dish,
        total: dish.total - dish.returned,
        real_total: dish.real_total - dish.returned,
      })),
    },
    discount,
    discount_list: discounts,
    amount,
    paid,
    debt: isOver ? 0 : amount - paid,
  }
}

/** After the meal a bill is paid once nothing is owed any more, also when a dish has gone back. */
export function settleBill(booking: Booking) {
  if (booking.status !== 5 || booking.order_status !== 1 || settlementOf(booking).debt > 0) return
  Object.assign(booking, { order_status: 2, pay_time: now() })
}

/** All dishes of a booking, those added during the meal too. */
export const linesOf = ({ detail, additional }: Booking) => [...detail, ...additional]

export const isInGroup = ({ user_id, group = [] }: Booking, viewer?: User) =>
  Boolean(viewer && [user_id, ...group].includes(viewer.user_id))

export const findBooking = (world: World, order_id: unknown) =>
  find(world.bookings, 'order_id', order_id, '预订不存在或已删除')

/** A booking that its buyer wants to change. */
export function ownBooking(world: World, me: User, order_id: unknown) {
  const own = world.bookings.filter(({ user_id }) => user_id === me.user_id)
  return find(own, 'order_id', order_id, '只有预订人可以操作')
}

/** Whoever has not left after this long has only not paid: the table is free again. */
export const longestVisit = 5 * 3600

type Given = Partial<Booking> & Pick<Booking, 'user_id' | 'farm_id' | 'table_id' | 'dinner_time' | 'detail'>

export function addBooking(world: World, rules: CateringRules, given: Given) {
  const order_id = newId(world)
  const booking: Booking = {
    order_id,
    order_sn: `YD${now()}${order_id}`,
    type: 0,
    status: 0,
    order_status: 0,
    afoot_status: 0,
    pay_type: 0,
    order_seting: { ...rules },
    create_time: now(),
    accept_time: 0,
    reach_time: 0,
    pay_time: 0,
    complete_time: 0,
    del_time: 0,
    member_name: '',
    member_sex: 1,
    mobile: '',
    member_number: 1,
    remark: '',
    afoot_remarks: '',
    breach_total: 0,
    refund: 0,
    additional: [],
    discounts: [],
    payments: [],
    isUnpaid: false,
    isHidden: false,
    isLive: true,
    ...given,
  }
  world.bookings.push(booking)
  takeDishes(
    world,
    booking.detail.map(({ wanted }) => wanted),
  )
  return booking
}

export const bookings: Domain = {
  seed: () => ({ bookings: [] }),
}
