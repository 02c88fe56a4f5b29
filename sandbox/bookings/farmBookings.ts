/*
 * Serves the restaurant's side of bookings: the list of its guests, and the two steps that seat
 * them and end their meal. The requests start from the bookings of the caller's own farm without
 * the unpaid ones, so an order id of another farm is not among those searched. The list is sorted
 * and cut to one page first, and only the bookings on that page are turned into records.
 */
import type { TableBooking } from '../../src/features/farmRestaurant/bookings.ts'
import { find, lacking, now, onePage, signedIn, type Domain, type User, type World } from '../domain.ts'
import { ownFarm } from '../farm/farms.ts'
import { endMeal, seatGuests } from './bookingActions.ts'
import { linesOf, type Booking, type OrderedDish } from './bookings.ts'

/** The farm's list has words of its own: 2 is at the table, 3 has eaten, paid or not. */
const farmStatus: Partial<Record<Booking['status'], number>> = { 0: 0, 1: 1, 7: 2 }
/**
 * Statuses without an entry, such as 5, become 3. It has to be ?? because 0 is a real answer here:
 * with || a booking of status 0 would show as 3.
 */
const statusOf = ({ status }: Booking) => farmStatus[status] ?? 3
const isOff = ({ status }: Booking) => status === 2 || status === 4
/** Guests who are some hours late have not come, or have left without a word. */
const patience = 4 * 3600
/**
 * The later of the two times counts: guests due at 12:00 who came at 13:30 stay ahead until 17:30.
 */
const isAhead = (booking: Booking) =>
  statusOf(booking) < 3 && Math.max(booking.dinner_time, booking.reach_time) > now() - patience

const dishOf = (world: World, { name, images, number, catering_id, other }: OrderedDish) => {
  const wishes = [...other.sku, ...other.action, ...other.material].map((one) => one.name)
  // A part shows its number only above one, so two of a part end in ×2 and a single one is just
  // its name.
  const parts = other.thali.map((one) => (one.number > 1 ? `${one.name}×${one.number}` : one.name))
  return {
    name: wishes.length ? `${name}（${wishes.join('、')}）` : name,
    images: images.join(),
    number,
    material: parts.join('、') || (world.dishes.find((dish) => dish.catering_id === catering_id)?.material ?? ''),
  }
}

/**
 * Lines whose number has dropped to 0 are left out, so detail can be empty although the booking
 * once had dishes.
 */
export function farmRecord(world: World, booking: Booking): TableBooking {
  const { order_id, member_name, member_sex, mobile, member_number, dinner_time, remark } = booking
  const { name: table_name, min, max } = find(world.tables, 'table_id', booking.table_id)
  return {
    order_id,
    table_name,
    min,
    max,
    member_name,
    member_sex,
    mobile,
    member_number,
    dinner_time,
    remark: remark || 0,
    status: statusOf(booking),
    detail: linesOf(booking)
      .filter(({ number }) => number > 0)
      .map((dish) => dishOf(world, dish)),
  }
}

const bookingsOf = (world: World, me: User) => {
  const farm_id = ownFarm(world, me)
  return world.bookings.filter((booking) => booking.farm_id === farm_id && !booking.isUnpaid)
}

/** The bookings as the restaurant sees them, without those that are off; the next guests come first. */
export const farmBookings: Domain = {
  services: {
    '/api/farmCateringOrderList': signedIn(({ world, me, body }) => {
      const mine = bookingsOf(world, me)
        .filter((booking) => !isOff(booking))
        .sort((one, other) => one.dinner_time - other.dinner_time)
      // Both parts are copies, so reverse leaves mine as it was. At 18:00, dinners at 10:00,
      // 12:00, 19:00 and 20:00 that nobody has come to yet are listed as 19:00, 20:00, 12:00,
      // 10:00.
      const sorted = [...mine.filter(isAhead), ...mine.filter((booking) => !isAhead(booking)).reverse()]
      const records = onePage(sorted, body).map((booking) => farmRecord(world, booking))
      return { list: records.map((record) => (record.detail.length ? record : lacking(record, 'detail'))) }
    }),
    '/api/cateringOrderConfirm': signedIn(({ world, me, body }) =>
      seatGuests(find(bookingsOf(world, me), 'order_id', body.order_id)),
    ),
    '/api/farmCateringOrderComplete': signedIn(({ world, me, body }) =>
      endMeal(find(bookingsOf(world, me), 'order_id', body.order_id)),
    ),
  },
}
