import { find, now, refuse, signedIn, type Domain, type World } from '../domain.ts'
import { dishRecord, readOrdered, takeDishes } from '../restaurant/dishes.ts'
import { restaurantOf } from '../restaurant/restaurants.ts'
import { addBooking, findBooking, isInGroup, linesOf, orderDish, type OrderedDish } from './bookings.ts'
import { askMoney, checkWallet, takeMoney } from './money.ts'
import { bookingsAt, isTaken } from './seats.ts'

/** The dishes of a request at today's prices; refuses a sum that is another. */
function readDishes(world: World, catering_data: unknown) {
  return readOrdered(world, catering_data).map(({ wanted, total }) => {
    const dish = orderDish(world, wanted)
    if (dish.total !== total)
      throw refuse(403, `${dish.name}的价格已变动，请重新选择`, { data: { catering_id: [dish.catering_id] } })
    return dish
  })
}
const sum = (dishes: OrderedDish[]) => dishes.reduce((money, { total }) => money + total, 0)

/** Placing a booking, and adding dishes to a meal. */
export const placing: Domain = {
  services: {
    '/api/cateringOrderAdd': signedIn(({ world, me, body }) => {
      const restaurant = restaurantOf(world, body.farm_id)
      const type = Number(body.type) === 1 ? 1 : 0
      const rules = type ? restaurant.seting_scan : restaurant.seting_reservation
      if (!restaurant.trade || !rules.status) throw refuse(400, '餐厅暂不接受预订')
      const dinner_time = Number(body.dinner_time)
      if (!(dinner_time > now() - 3600)) throw refuse(400, '就餐时间已过，请重新选择')
      const tables = world.tables.filter(({ farm_id, isGone }) => farm_id === restaurant.farm_id && !isGone)
      const table_id = Number(body.table_id)
      const taken = (message: string) => refuse(400, message, { data: { errCode: 1 } })
      if (!tables.some((table) => table.table_id === table_id)) throw taken('餐桌已停用，请重新选择')

      const asked = JSON.stringify([table_id, dinner_time, body.catering_data])
      const there = bookingsAt(world, table_id, dinner_time, me)
      // A request whose answer got lost may come once more.
      const known = there.find((booking) => booking.user_id === me.user_id && booking.asked === asked)
      if (known) return { order_id: known.order_id }
      if (isTaken(world, table_id, there)) throw taken('餐桌已被预订，请重新选择')

      const detail = readDishes(world, body.catering_data)
      const amount = sum(detail)
      if (amount !== Number(body.total)) throw refuse(400, '订单金额有误，请重新确认')
      const isPaidAhead = rules.pay === 1 && amount > 0
      if (isPaidAhead) checkWallet(me, body, amount)
      const friends = (body.shopping_users ?? []).map(Number).filter((id: number) => id !== me.user_id)
      const booking = addBooking(world, rules, {
        user_id: me.user_id,
        farm_id: restaurant.farm_id,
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
        ...(friends.length && { group: [me.user_id, ...friends] }),
      })
      const payment =
        isPaidAhead &&
        askMoney(world, me, body, {
          amount,
          title: restaurant.name,
          isOwed: () => booking.isUnpaid,
          onPaid(paidBy) {
            booking.isUnpaid = false
            takeMoney(world, booking, booking.detail, amount, paidBy)
          },
        })
      return { order_id: booking.order_id, ...(payment && { payment }) }
    }),

    /** The dishes of a booking as the menu has them now. */
    '/api/cateringBookOrder': signedIn(({ world, me, body }) => {
      const booking = findBooking(world, body.order_id)
      if (!isInGroup(booking, me)) throw refuse(400, '只有同桌好友可以加菜')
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
        booking.additional.push(...dishes.map((dish) => Object.assign(dish, additional_sn && { additional_sn })))
        booking.afoot_remarks = String(body.remarks ?? '') || booking.afoot_remarks
        takeDishes(
          world,
          dishes.map(({ wanted }) => wanted),
        )
      }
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
      return { additionalPay: additionalPay ?? [] }
    }),
  },
}
