import { find, now, refuse, signedIn, type Domain, type Due, type World } from '../domain.ts'
import { rewardMember } from '../membership/members.ts'
import { layDish } from '../restaurant/dishCart.ts'
import { takeDishes } from '../restaurant/dishes.ts'
import { plansFor, shortOf } from '../restaurant/plans.ts'
import type { OrderRoom } from '../restaurant/rooms.ts'
import {
  findBooking,
  isInGroup,
  leftOf,
  linesOf,
  longestVisit,
  ownBooking,
  paidFor,
  settleBill,
  settlementOf,
  type Booking,
} from './bookings.ts'
import { closeReturns } from './dishReturns.ts'
import { giveBack, giveBackExcess } from './money.ts'

const act = (booking: Booking, change: Partial<Booking>) => void Object.assign(booking, change, { isLive: true })

/** Ends a booking before its meal, and gives the money back but for what a late cancellation costs. */
function endEarly(world: World, booking: Booking, status: 2 | 4, percent = 0) {
  const { order_id, detail } = booking
  const { paid, amount } = settlementOf(booking)
  const share = amount * percent
  const breach_total = share < 100 ? 0 : Math.min(paid, Math.round(share / 100))
  act(booking, { status, del_time: now(), breach_total, refund: !paid ? 0 : breach_total ? 2 : 1, isUnpaid: false })
  closeReturns(world, order_id)
  takeDishes(world, detail.map(leftOf), true)
  giveBack(world, booking, paid - breach_total, '餐厅退款')
}

/** The booking for which friends have chosen and one of them is paying. */
export const paymentOf = ({ bookings }: World, { room_id }: OrderRoom) =>
  bookings.find((booking) => booking.isUnpaid && booking.room_id === room_id)

export function cancelUnpaid(world: World, room: OrderRoom) {
  const unpaid = paymentOf(world, room)
  if (unpaid) endEarly(world, unpaid, 4)
}

const hour = 3600

/** The guests have come. The farm, which has seen them, may note it later; a guest who is hours late has not come. */
export function seatGuests(booking: Booking, isGuest = false) {
  const { status, dinner_time } = booking
  if (status === 7) return
  if (status !== 1) throw refuse(400, [2, 4].includes(status) ? '预订已取消' : '商家确认后才能到店')
  if (now() < dinner_time - 2 * hour) throw refuse(400, '离用餐时间还早，到店后再确认')
  const isOver = now() > dinner_time + 4 * hour
  if (isGuest && isOver) throw refuse(400, '用餐时间已经过了，请联系商家')
  // What is noted a day later takes no table from the guests of that day.
  act(booking, { status: 7, afoot_status: 1, reach_time: isOver ? dinner_time : now() })
}

/** The meal is over; what is still owed has to be paid. */
export function endMeal(booking: Booking) {
  if (booking.status === 5 || booking.status === 3) return
  if (booking.status !== 7) throw refuse(400, '当前状态无法结账')
  act(booking, { status: 5, order_status: 1 })
  settleBill(booking)
}

const isLate = ({ status, order_seting: { pay, cancel }, dinner_time }: Booking) =>
  status > 0 && pay === 1 && cancel > 0 && now() > dinner_time - cancel

/** A table and its dishes wait this long for an advance payment. */
const timeToPay = 15 * 60
const seconds = { accept: 8, serve: 60, close: 20 }

/** What comes next by itself: an unpaid booking ends, and a long visit; the restaurant accepts, serves, and closes a paid bill. */
function nextStep(world: World, booking: Booking): Due | undefined {
  const { status, order_status, afoot_status, create_time, pay_time, reach_time, isLive, isUnpaid } = booking
  if (isUnpaid) return { at: create_time + timeToPay, happen: () => endEarly(world, booking, 4) }
  if (isLive && status === 7 && afoot_status === 1)
    return { at: reach_time + seconds.serve, happen: () => void (booking.afoot_status = 3) }
  if (status === 7) return { at: reach_time + longestVisit, happen: () => endMeal(booking) }
  if (!isLive) return
  if (status === 0)
    return {
      at: Math.max(create_time, pay_time) + seconds.accept,
      happen() {
        Object.assign(booking, { status: 1, accept_time: now() })
        if (booking.type) seatGuests(booking) // its guests have ordered at their table
      },
    }
  if (status === 5 && order_status === 2)
    return {
      at: pay_time + seconds.close,
      happen() {
        giveBackExcess(world, booking)
        Object.assign(booking, { status: 3, complete_time: now() })
        rewardMember(world, booking.user_id, booking.farm_id, 'restaurant', paidFor(booking))
      },
    }
}

/** What buyers do with their bookings, and by hand the restaurant. */
export const bookingActions: Domain = {
  due: (world) => world.bookings.flatMap((booking) => nextStep(world, booking) ?? []),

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

    '/api/farmCateringPresent': signedIn(({ world, me, body }) =>
      seatGuests(ownBooking(world, me, body.order_id), true),
    ),

    '/api/ma/catering/orderPlanFilter': signedIn(({ world, body }) => {
      const booking = findBooking(world, body.order_id)
      // What the restaurant has taken back counts as ordered.
      const portions = (id: number) =>
        linesOf(booking).reduce((sum, { wanted }) => sum + (wanted.catering_id === id ? wanted.number : 0), 0)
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
      for (const dish of linesOf(findBooking(world, body.order_id))) if (dish.number) layDish(world, me, leftOf(dish))
    }),

    /** By hand, the restaurant's part: `{ order_id, refuse: true }`, `{ order_id, discount: 500, remark: '…' }` or `{ order_id, detail_id, price: 2000 }`. */
    '/sandbox/bookingChange': ({ world, body }) => {
      const booking = findBooking(world, body.order_id)
      if (body.refuse) return endEarly(world, booking, 2)
      if (body.discount) booking.discounts.push({ type: 1, remark: body.remark ?? '', money: Number(body.discount) })
      const dish = body.price !== undefined && find(linesOf(booking), 'detail_id', body.detail_id)
      if (dish) dish.real_total = Number(body.price) + dish.returned
      settleBill(booking)
    },
  },
}
