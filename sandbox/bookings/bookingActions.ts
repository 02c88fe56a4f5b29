import { changeWallet } from '../account/wallet.ts'
import { find, now, refuse, signedIn, type Domain, type World } from '../domain.ts'
import { payFarm } from '../farm/earnings.ts'
import { layDish } from '../restaurant/dishCart.ts'
import { takeDishes } from '../restaurant/dishes.ts'
import { plansFor, shortOf } from '../restaurant/plans.ts'
import { findBooking, isInGroup, ownBooking, settlementOf, type Booking } from './bookings.ts'

const act = (booking: Booking, change: Partial<Booking>) => void Object.assign(booking, change, { isLive: true })

/** Ends a booking before its meal, and gives the money back but for what a late cancellation costs. */
function endEarly(world: World, booking: Booking, status: 2 | 4, percent = 0) {
  const { paid, farm_id, pay_type, detail } = booking
  const breach_total = Math.floor((paid * percent) / 100)
  const back = paid - breach_total
  act(booking, { status, del_time: now(), breach_total, refund: !paid ? 0 : breach_total ? 2 : 1, isUnpaid: false })
  takeDishes(
    world,
    detail.map(({ wanted }) => wanted),
    true,
  )
  if (!back) return
  payFarm(world, farm_id, 'restaurant', -back, '餐厅退款')
  if (pay_type) changeWallet(world, find(world.users, 'user_id', booking.user_id), '餐厅退款', { money: back })
}

/** The guests have come. */
export function seat(booking: Booking) {
  if (booking.status === 7) return
  if (booking.status !== 1) throw refuse(400, booking.status === 4 ? '预订已取消' : '商家确认后才能到店')
  act(booking, { status: 7, afoot_status: 1, reach_time: now() })
}

/** The meal is over; what is still owed has to be paid. */
export function endMeal(booking: Booking) {
  if (booking.status === 5 || booking.status === 3) return
  if (booking.status !== 7) throw refuse(400, '当前状态无法结账')
  const isPaid = settlementOf(booking).debt <= 0
  act(booking, { status: 5, order_status: isPaid ? 2 : 1, ...(isPaid && { pay_time: now() }) })
}

const isLate = ({ status, order_seting: { pay, cancel }, dinner_time }: Booking) =>
  status > 0 && pay === 1 && cancel > 0 && now() > dinner_time - cancel

/** What buyers do with their bookings, and by hand the restaurant. */
export const bookingActions: Domain = {
  services: {
    '/api/cateringOrderStatus': signedIn(({ world, me, body }) => ({
      status: ownBooking(world, me, body.order_id).status,
    })),

    '/api/cateringOrderDel': signedIn(({ world, me, body }) => {
      const booking = ownBooking(world, me, body.order_id)
      if (booking.status === 4) return
      if (booking.status > 1) throw refuse(400, '当前状态无法取消')
      endEarly(world, booking, 4, isLate(booking) ? booking.order_seting.breach : 0)
    }),

    '/api/deleteOrder': signedIn(({ world, me, body }) => {
      const booking = ownBooking(world, me, body.order_id)
      if (![2, 3, 4].includes(booking.status)) throw refuse(400, '当前状态无法删除')
      booking.isHidden = true
    }),

    '/api/farmCateringPresent': signedIn(({ world, me, body }) => seat(ownBooking(world, me, body.order_id))),

    '/api/ma/catering/orderPlanFilter': signedIn(({ world, body }) => {
      const booking = findBooking(world, body.order_id)
      const dishes = [...booking.detail, ...booking.additional]
      const portions = (id: number) =>
        dishes.reduce((sum, { catering_id, number }) => sum + (catering_id === id ? number : 0), 0)
      const plans = plansFor(world, booking.table_id, booking.type === 1, 'orderCheck')
      if (plans.some((plan) => shortOf(plan, booking.member_number, portions).length))
        throw refuse(409, '当前订单未点必选菜品')
    }),

    '/api/cateringOrderWait': signedIn(({ world, me, body }) => {
      const booking = findBooking(world, body.order_id)
      if (!isInGroup(booking, me)) throw refuse(400, '只有同桌好友可以结账')
      endMeal(booking)
    }),

    '/api/ma/catering/customer/addShopCartByOrder': signedIn(({ world, me, body }) => {
      const { detail, additional } = findBooking(world, body.order_id)
      for (const { wanted } of [...detail, ...additional]) layDish(world, me, { ...wanted })
    }),

    /** By hand, the restaurant's part: `{ order_id, refuse: true }`, `{ order_id, discount: 500, remark: '…' }` or `{ order_id, detail_id, price: 2000 }`. */
    '/sandbox/bookingChange': ({ world, body }) => {
      const booking = findBooking(world, body.order_id)
      if (body.refuse) return endEarly(world, booking, 2)
      if (body.discount) booking.discounts.push({ type: 1, remark: body.remark ?? '', money: Number(body.discount) })
      if (body.price !== undefined)
        find([...booking.detail, ...booking.additional], 'detail_id', body.detail_id).real_total = Number(body.price)
    },
  },
}
