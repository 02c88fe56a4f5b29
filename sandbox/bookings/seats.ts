import { now, refuse, type Domain, type User, type World } from '../domain.ts'
import { roomOf, tableRoom } from '../restaurant/rooms.ts'
import { isInGroup, longestVisit, type Booking } from './bookings.ts'

/** How long guests stay at a table. */
const meal = 2 * 3600

const isNear = (one: number, other: number) => Math.abs(one - other) < meal

function holds({ status, dinner_time, reach_time, isUnpaid, user_id }: Booking, time: number, me?: User) {
  if (isUnpaid && user_id === me?.user_id) return false
  if (status === 0 || status === 1) return isNear(dinner_time, time)
  const areThere = (status === 7 || status === 5) && now() - reach_time < longestVisit
  return areThere && (isNear(now(), time) || isNear(dinner_time, time)) // who has come early keeps the time, too
}

/** The bookings that have a table, or one of several of a kind, at a time. While friends still choose, their room has it. */
const bookingsAt = (world: World, table_id: unknown, time: number, me?: User) =>
  world.bookings.filter(
    (booking) =>
      booking.table_id === Number(table_id) &&
      holds(booking, time, me) &&
      !(booking.type && booking.isUnpaid && roomOf(world, booking.room_id)),
  )

const isNoneLeft = ({ tables }: World, table_id: unknown, taken: number) =>
  taken >= (tables.find((table) => table.table_id === Number(table_id))?.number ?? 1)

/**
 * Whether others leave none of these tables at a time. Who has scanned a table belongs to those who choose there; of a
 * visitor nobody knows it.
 */
export function isTaken(world: World, table_id: unknown, time: number, me?: User) {
  const table = world.tables.find((one) => one.table_id === Number(table_id))
  const isStranger = me && world.scannedTables.get(me.user_id) !== table?.table_id
  const room = isStranger && isNear(now(), time) && table && roomOf(world, tableRoom(table.farm_id, table.table_id))
  return isNoneLeft(world, table_id, bookingsAt(world, table_id, time, me).length + (room ? 1 : 0))
}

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
            .filter(({ region_id, isGone }) => region_id === id && !isGone)
            .map(({ isGone: _, ...table }) => {
              const { table_id } = table
              const isBooked = isNoneLeft(world, table_id, bookingsAt(world, table_id, time).length) // by anybody
              return { ...table, is_use: isBooked || isTaken(world, table_id, time, me) }
            }),
        }))
    },

    '/api/cateringTableScan': ({ world, me, body }) => {
      if (me) world.scannedTables.set(me.user_id, Number(body.table_id))
      const there = bookingsAt(world, body.table_id, now(), me)
      const own = there.find((booking) => isInGroup(booking, me) || (me && booking.visitors?.includes(me.user_id)))
      if (own && !isInGroup(own, me)) own.group = [...(own.group ?? []), me!.user_id] // was away while the others ordered
      if (own) return { order: { order_id: own.order_id } }
      if (isNoneLeft(world, body.table_id, there.length) && there.some(({ status }) => status <= 1))
        throw refuse(409, '该餐桌已被预订')
      return {}
    },
  },
}
