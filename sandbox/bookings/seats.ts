import { now, refuse, type Domain, type User, type World } from '../domain.ts'
import { allBookings, isInGroup, type Booking } from './bookings.ts'

/** How long guests stay at a table. */
const meal = 2 * 3600
/** How long a table waits for an advance payment. */
const patience = 15 * 60

const isNear = (one: number, other: number) => Math.abs(one - other) < meal

function holds({ status, dinner_time, isUnpaid, create_time, user_id }: Booking, time: number, me?: User) {
  if (isUnpaid && (user_id === me?.user_id || now() - create_time > patience)) return false
  if (status === 0 || status === 1) return isNear(dinner_time, time)
  return (status === 7 || status === 5) && isNear(now(), time) // they sit there
}

/** The booking that has a table at a time. */
export const bookingAt = (world: World, table_id: unknown, time: number, me?: User) =>
  allBookings(world).find((booking) => booking.table_id === Number(table_id) && holds(booking, time, me))

/** A restaurant's tables at the time of a meal. */
export const seats: Domain = {
  services: {
    '/api/ma/cateringTable/list': ({ world, me, body: { search = {} } }) => {
      const time = Number(search.dinner_time) || now()
      return world.tableRegions
        .filter(({ farm_id }) => farm_id === Number(search.farm_id))
        .map(({ id, name }) => ({
          id,
          name,
          table: world.tables
            .filter(({ region_id }) => region_id === id)
            .map((table) => ({ ...table, is_use: Boolean(bookingAt(world, table.table_id, time, me)) })),
        }))
    },

    '/api/cateringTableScan': ({ world, me, body }) => {
      const booking = bookingAt(world, body.table_id, now(), me)
      if (booking && isInGroup(booking, me)) return { order: { order_id: booking.order_id } }
      if (booking && booking.status <= 1) throw refuse(409, '该餐桌已被预订')
      return {}
    },
  },
}
