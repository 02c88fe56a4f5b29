/*
 * Turns stored bookings into the records that buyers' pages receive. `bookingRecord` joins a
 * booking with its farm, restaurant, table, bill, returns and review, and `sentRecord` then shapes
 * that for either a list or a detail page. Nothing here changes the world.
 */
import type { BookingStatus } from '../../src/features/bookings/bookings.ts'
import { find, lacking, onePage, refuse, signedIn, sparse, type Domain, type User, type World } from '../domain.ts'
import { farmProfile } from '../farm/farms.ts'
import { restaurantOf, restaurantRecord } from '../restaurant/restaurants.ts'
import { findBooking, isInGroup, settlementOf, type Booking, type OrderedDish } from './bookings.ts'
import { returnedDishes } from './dishReturns.ts'

/** The booking as its pages show it; strangers don't see whole phone numbers. */
export function bookingRecord(world: World, booking: Booking, viewer?: User) {
  // The underscored names exist to keep those fields out of `known`, which is sent as it is. A new
  // internal field on `Booking` must be added here, or it will reach the pages.
  const {
    detail,
    additional,
    discounts: _d,
    payments: _p,
    group: _g,
    isUnpaid: _u,
    isHidden: _h,
    isLive: _l,
    asked: _a,
    room_id: _r,
    visitors: _v,
    table_id,
    ...known
  } = booking
  const farm = farmProfile(world, find(world.farms, 'farm_id', booking.farm_id), viewer?.user_id)
  const settlement = settlementOf(booking)
  const table = find(world.tables, 'table_id', table_id)
  // For a viewer outside the group, 13812345678 becomes 138****5678.
  return {
    ...known,
    mobile: isInGroup(booking, viewer) ? booking.mobile : booking.mobile.replace(/^(\d{3})\d{4}/, '$1****'),
    pay_status: settlement.paid ? (1 as const) : (0 as const),
    farm_name: farm.name,
    farm_header: farm.header,
    tips: farm.tips,
    is_fans: farm.is_fans,
    farmCatering: restaurantRecord(world, restaurantOf(world, booking.farm_id)),
    table_name: table.name,
    min: table.min,
    max: table.max,
    image: table.image,
    total: settlement.total,
    settlement,
    detail,
    additional,
    withdraw: returnedDishes(world, booking),
    comment: world.mealReviews.find(({ order_id }) => order_id === booking.order_id),
  }
}

/**
 * A booking as servers send it: some dishes have no picture, and those of the meal stand elsewhere in lists. A booking
 * ahead has that place, too, with nothing in it.
 */
function sentRecord(isListed: boolean, ...asked: Parameters<typeof bookingRecord>) {
  const { additional, settlement, ...record } = sparse(bookingRecord(...asked), 'status')
  const send = (dish: OrderedDish) => (dish.images.length ? dish : lacking(dish, 'images'))
  const detail = record.detail.map(send)
  const list = additional.map(send)
  if (isListed) return { ...record, detail, settlement, additional: list }
  // Spreading `false` adds nothing, so for other types the top-level field is missing rather than
  // empty.
  const empty = record.type === 0 && { additional: [] }
  return { ...record, ...empty, detail, settlement: { ...settlement, additional_detail: { list } } }
}

/**
 * Counts are sent in this order; statuses 2 and 4 get none, though their bookings still appear in
 * the unfiltered list.
 */
const shownStatuses: BookingStatus[] = [0, 1, 7, 5, 3]

/** Bookings as their buyers see them. */
export const bookingRecords: Domain = {
  services: {
    '/api/cateringOrderListV2': signedIn(({ world, me, body }) => {
      // `filter` has made a copy, so `reverse` puts the latest first without turning the world's
      // list around.
      const mine = world.bookings.filter(({ user_id, isHidden }) => user_id === me.user_id && !isHidden).reverse()
      const isWanted = ({ status }: Booking) => body.status === undefined || status === Number(body.status)
      // Counts are taken from `mine`, before the status filter, so they stay the same whichever
      // status is chosen.
      return {
        list: onePage(mine.filter(isWanted), body).map((booking) => sentRecord(true, world, booking, me)),
        status_count: shownStatuses.map((status) =>
          sparse({ status, count: mine.filter((booking) => booking.status === status).length }, 'status', 'count'),
        ),
      }
    }),
    '/api/cateringOrderDetail': ({ world, me, body }) => {
      const booking = findBooking(world, body.order_id)
      // Hiding works for the booker alone: friends in the group can still open the booking. This
      // service also answers without a signed-in user, hence `me?.`.
      if (booking.isHidden && booking.user_id === me?.user_id) throw refuse(400, '预订已删除')
      return { order: [sentRecord(false, world, booking, me)] }
    },
  },
}
