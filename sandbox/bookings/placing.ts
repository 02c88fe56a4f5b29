/*
 * Turns a request into a booking, or adds dishes to a meal that is under way. Both price the
 * dishes anew, compare the sums and then either write at once or leave that to onPaid, which
 * askMoney calls when the money is there. A booking to be paid ahead is stored first and marked
 * unpaid, while added dishes are not stored until they are paid.
 */
import { find, now, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { dishRecord, readOrdered, takeDishes } from '../restaurant/dishes.ts'
import { restaurantOf } from '../restaurant/restaurants.ts'
import { bookingRoom, endRoom, roomOf, tableRoom, type OrderRoom } from '../restaurant/rooms.ts'
import { cancelUnpaid } from './bookingActions.ts'
import { addBooking, findBooking, isInGroup, linesOf, orderDish, type OrderedDish } from './bookings.ts'
import { askMoney, checkWallet, takeMoney } from './money.ts'
import { isTaken } from './seats.ts'

/** The dishes of a request at today's prices; refuses a sum that is another. */
function readDishes(world: World, catering_data: unknown) {
  return readOrdered(world, catering_data).map(({ wanted, total }) => {
    const dish = orderDish(world, wanted)
    // The first dish with another price stops the whole request, and its id goes along so that the
    // caller knows which one to choose again.
    if (dish.total !== total)
      throw refuse(403, `${dish.name}的价格已变动，请重新选择`, { data: { catering_id: [dish.catering_id] } })
    return dish
  })
}
const sum = (dishes: OrderedDish[]) => dishes.reduce((money, { total }) => money + total, 0)

/** Friends order through the one who owns their room, and all that stands in it. */
function checkRoom({ owner_id, carts }: OrderRoom, me: User, dishes: OrderedDish[]) {
  if (owner_id !== me.user_id) throw refuse(400, '请等待好友提交订单~')
  const portions = (rows: { number: unknown }[]) => rows.reduce((all, { number }) => all + Number(number), 0)
  // The numbers may be text, hence Number: '2' and 1 make 3, where plain adding from 0 would make
  // '021'.
  if (portions(dishes) !== portions(carts.map(({ data }) => data))) throw refuse(400, '好友更新了菜品，请确认后再提交')
}

/** Placing a booking, and adding dishes to a meal. */
export const placing: Domain = {
  services: {
    '/api/cateringOrderAdd': signedIn(({ world, me, body }) => {
      const restaurant = restaurantOf(world, body.farm_id)
      const type = Number(body.type) === 1 ? 1 : 0
      // Type 1 follows the rules for scanned tables, everything else those for reservations; the
      // same rules decide below whether to pay ahead.
      const rules = type ? restaurant.seting_scan : restaurant.seting_reservation
      if (!restaurant.trade || !rules.status) throw refuse(400, '餐厅暂不接受预订')
      const dinner_time = Number(body.dinner_time)
      // A meal may have begun less than an hour ago: at 18:00, 17:30 passes and 17:00 doesn't. The
      // negation also refuses a time that is no number.
      if (!(dinner_time > now() - 3600)) throw refuse(400, '就餐时间已过，请重新选择')
      const tables = world.tables.filter(({ farm_id, isGone }) => farm_id === restaurant.farm_id && !isGone)
      const table_id = Number(body.table_id)
      const taken = (message: string) => refuse(400, message, { data: { errCode: 1 } })
      if (!tables.some((table) => table.table_id === table_id)) throw taken('餐桌已停用，请重新选择')

      // Table, time and dishes tell whether a request is the same as an earlier one. Name, phone
      // and remark don't count, so a repeat that differs only there gets the first booking back
      // unchanged.
      const asked = JSON.stringify([table_id, dinner_time, body.catering_data])
      // A request whose answer got lost may come once more.
      const known = world.bookings.find(
        (one) => one.user_id === me.user_id && one.asked === asked && one.status < 2 && !one.isUnpaid,
      )
      // Must come before isTaken, which would count the guest's own first booking and could refuse
      // the repeat.
      if (known) return { order_id: known.order_id }
      if (isTaken(world, table_id, dinner_time, me)) throw taken('餐桌已被预订，请重新选择')

      const detail = readDishes(world, body.catering_data)
      const amount = sum(detail)
      if (amount !== Number(body.total)) throw refuse(400, '订单金额有误，请重新确认')
      const { farm_id } = restaurant
      // A scanned table has one room for all who sit there; a reservation has a room of the
      // guest's own, looked for only if the request names friends.
      const own = body.shopping_users && bookingRoom(farm_id, me.user_id)
      const room = roomOf(world, type ? tableRoom(farm_id, table_id) : own)
      if (room) checkRoom(room, me, detail)
      const isPaidAhead = rules.pay === 1 && amount > 0
      if (isPaidAhead) checkWallet(me, body, amount)
      // Stands after the checks above, so a request they refuse cancels nothing.
      if (room) cancelUnpaid(world, room)
      const booking = addBooking(world, rules, {
        user_id: me.user_id,
        farm_id,
        type,
        table_id,
        dinner_time,
        detail,
        member_name: String(body.member_name ?? '').slice(0, 10),
        member_sex: Number(body.member_sex) || 1,
        mobile: String(body.mobile ?? ''),
        member_number: Number(body.member_number) || 1,
        remark: String(body.remark ?? ''),
        isUnpaid: isPaidAhead,
        asked,
        room_id: room?.room_id,
        visitors: room && [...room.seen.keys()],
      })
      /** Friends may still have joined while it was paid. */
      function ordered() {
        const all = room ? room.members.map(({ user_id }) => user_id) : (body.shopping_users ?? []).map(Number)
        // The one who books comes first, and the Set drops repeats: 1001 with [1001, 1002] gives
        // [1001, 1002]. With nobody in the list there is no group, and friends can't join later.
        if (all.length) booking.group = [...new Set<number>([me.user_id, ...all])]
        if (room) endRoom(world, room, { stauts: 1, text: '好友已经提交了订单~' })
      }
      // When payment comes first, onPaid calls this instead, so the room isn't ended for an order
      // that may never be paid.
      if (!isPaidAhead) ordered()
      const payment =
        isPaidAhead &&
        askMoney(world, me, body, {
          amount,
          title: restaurant.name,
          isOwed: () => booking.isUnpaid,
          onPaid(paidBy) {
            booking.isUnpaid = false
            ordered()
            takeMoney(world, booking, booking.detail, amount, paidBy)
          },
        })
      // Without payment ahead this is false, and from the wallet it is undefined; spreading either
      // adds no field.
      return { order_id: booking.order_id, ...(payment && { payment }) }
    }),

    /** The dishes of a booking as the menu has them now. */
    '/api/cateringBookOrder': signedIn(({ world, me, body }) => {
      const booking = findBooking(world, body.order_id)
      if (!isInGroup(booking, me)) throw refuse(400, '只有同桌好友可以加菜')
      // A dish ordered twice counts once, and one whose status is off now is left out.
      const ordered = new Set(linesOf(booking).map(({ catering_id }) => catering_id))
      return {
        list: world.dishes.filter(({ catering_id, status }) => status && ordered.has(catering_id)).map(dishRecord),
      }
    }),

    '/api/orderDetailAdd': signedIn(({ world, me, body }) => {
      const booking = findBooking(world, body.order_id)
      if (!isInGroup(booking, me)) throw refuse(400, '只有同桌好友可以加菜')
      if (booking.status !== 7) throw refuse(400, '当前状态无法加菜')
      const dishes = readDishes(world, body.catering_data)
      const amount = sum(dishes)
      const add = (additional_sn?: string) => {
        // Object.assign hands back the same dish objects, not copies. takeMoney later marks those
        // very objects with their payment, so the mark shows in the booking, too.
        booking.additional.push(...dishes.map((dish) => Object.assign(dish, additional_sn && { additional_sn })))
        booking.afoot_remarks = String(body.remarks ?? '') || booking.afoot_remarks
        takeDishes(
          world,
          dishes.map(({ wanted }) => wanted),
        )
      }
      // Without payment ahead, or with nothing to pay, the dishes go in at once and get no
      // additional_sn.
      if (booking.order_seting.pay !== 1 || !amount) {
        add()
        return { additionalPay: [] }
      }
      const additionalPay = askMoney(world, me, body, {
        amount,
        title: find(world.restaurants, 'farm_id', booking.farm_id).name,
        isOwed: () => booking.status === 7,
        onPaid(paidBy) {
          add(`JC${now()}`)
          takeMoney(world, booking, dishes, amount, paidBy)
        },
      })
      // The wallet has paid by now and askMoney answers nothing, so the caller gets the same empty
      // list as when no payment was due.
      return { additionalPay: additionalPay ?? [] }
    }),
  },
}
