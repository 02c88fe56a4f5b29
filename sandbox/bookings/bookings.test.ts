/*
 * Tries out bookings from request to refund: a test gets its world from `visit()`, sends requests
 * with `ask` as the buyer or as another user, then compares answers, wallets and the world itself.
 * Nobody waits for time to pass: a test moves a time stamp in the world back, and the next request
 * carries out what has become due by then, so the order of these lines matters. `bookingOf` and
 * `orderOf` build what is sent, while `atTable` prepares a paid booking for the tests in which
 * dishes are added, sent back or changed in price.
 */
import { expect, it } from 'vitest'
import { hero } from '../account/people'
import { now, type World } from '../domain'
import { visit } from '../visit'
import { findBooking, settlementOf } from './bookings'
import { isTaken } from './seats'

/**
 * In seconds, and a function, so that the day is counted from the moment a booking is built.
 */
const tomorrow = () => now() + 86_400

/**
 * `more` is spread last and so replaces what stands before it, such as `pay_info` or `table_id`.
 * The dishes travel as a JSON string, and their totals add up to the booking's, 0 where there are
 * none.
 */
function bookingOf(catering_data: object[], more: object = {}) {
  const total = catering_data.reduce((sum: number, line: any) => sum + line.total, 0)
  const contact = { member_name: '林晓雨', member_sex: 2, mobile: '13800001001', member_number: 2 }
  const pay_info = { pay_type: 'Wallet' }
  const order = { farm_id: 201, table_id: 6101, dinner_time: tomorrow(), pay_info, type: 0, total, ...contact, ...more }
  return { ...order, catering_data: JSON.stringify(catering_data) }
}

it('sells a dish at its own price, from the wallet, and gives the money back after a cancellation in time', async () => {
  const { world, me, ask } = visit()
  const rice = world.dishes.find(({ name }) => name === '柴火米饭')!
  const line = { catering_id: rice.catering_id, number: 2, total: 2 * rice.price }
  // A number copied before anything is bought; `me.wallet` is read anew later.
  const { balance } = me.wallet

  const wrong = await ask('/api/cateringOrderAdd', bookingOf([{ ...line, total: 1 }]))
  expect(wrong).toMatchObject({ code: 403, data: { catering_id: [rice.catering_id] } })

  // Kept in a constant because the very same body, dinner time included, is sent again below.
  const order = bookingOf([line])
  const { data } = await ask('/api/cateringOrderAdd', order)
  expect(me.wallet.balance).toBe(balance - 2 * rice.price)
  expect((await ask('/api/cateringOrderAdd', order)).data).toEqual({ order_id: data.order_id }) // its answer had got lost
  // From another user the same body is no repetition but a second booking, and is refused.
  expect(await ask('/api/cateringOrderAdd', order, 'farmer')).toMatchObject({ code: 400, data: { errCode: 1 } })

  await ask('/api/cateringOrderDel', { order_id: data.order_id })
  // The second cancellation must pay nothing: the balance ends where it began, not above it.
  await ask('/api/cateringOrderDel', { order_id: data.order_id })
  expect(me.wallet.balance).toBe(balance)
})

it('keeps a table for an unpaid booking, but not from its own buyer, and takes nothing for it once it is cancelled', async () => {
  const { world, me, ask } = visit()
  const rice = world.dishes.find(({ name }) => name === '柴火米饭')!
  const dishes = [{ catering_id: rice.catering_id, number: 1, total: rice.price }]
  // With WeChat the booking is unpaid at first. Its answer carries a `prepayid`, and the payment
  // comes with a separate call of `/payments`.
  const byPhone = { pay_info: { pay_type: 'WeChat' } }
  const { data: first } = await ask('/api/cateringOrderAdd', bookingOf(dishes, byPhone))
  expect(await ask('/api/cateringOrderAdd', bookingOf(dishes, byPhone), 'farmer')).toMatchObject({ code: 400 })
  await ask('/api/cateringOrderDel', { order_id: first.order_id })
  const { balance } = me.wallet
  const late = await ask('/payments', { prepayid: first.payment.prepayid, outcome: 'paid' })
  expect(late).toMatchObject({ code: 400, message: '订单有变化，没有扣款，请返回查看' })
  expect(me.wallet.balance).toBe(balance)

  // The cancelled booking no longer holds the table, so the same one can be booked again.
  const { data: second } = await ask('/api/cateringOrderAdd', bookingOf(dishes, byPhone))
  await ask('/payments', { prepayid: second.payment.prepayid, outcome: 'paid' })
  const { data } = await ask('/api/cateringOrderDetail', second)
  expect(data.order[0].settlement).toMatchObject({ paid: rice.price, debt: 0 })
})

it('has a booking of the buyer in every state, and hides phone numbers from strangers', async () => {
  const { ask } = visit()
  const { data } = await ask('/api/cateringOrderListV2', { page_size: 50 })
  // Joins three states into one word: status 5, order_status 2 and afoot_status 0 give '520'. A
  // missing status counts as 0.
  const states = data.list.map(
    ({ status, order_status, afoot_status }: any) => `${status ?? 0}${order_status}${afoot_status}`,
  )
  expect(new Set(states)).toEqual(new Set(['000', '100', '200', '300', '400', '510', '520', '701', '702', '703']))
  const { order_id } = data.list[0]
  expect((await ask('/api/cateringOrderDetail', { order_id }, 'farmer')).data.order[0].mobile).toBe('138****1001')
})

it('gives out tables of a kind until all are booked, and keeps them while guests are expected', async () => {
  const { ask } = visit()
  const kind = { name: '大厅方桌', min: 2, max: 4, number: 2 }
  await ask('/api/cateringTableAdd', kind, 'farmer')
  const { data } = await ask('/api/cateringTable', { page_size: 20 }, 'farmer')
  // Relies on a new kind being listed last.
  const { table_id } = data.at(-1)
  // Without dishes the total is 0, as only the table matters here. If `who` is left out, the buyer
  // asks.
  const book = (who?: 'farmer' | 'newcomer') => ask('/api/cateringOrderAdd', bookingOf([], { table_id }), who)
  expect(await book()).toMatchObject({ code: 200 })
  expect(await book('farmer')).toMatchObject({ code: 200 })
  // The kind has two tables and both are booked, so the third request finds none.
  expect(await book('newcomer')).toMatchObject({ code: 400, message: '餐桌已被预订，请重新选择' })
  expect(await ask('/api/cateringTableDel', { table_id }, 'farmer')).toMatchObject({ code: 400 })
})

const orderOf = ({ dishes }: World, wanted: Record<string, number>) =>
  Object.entries(wanted).map(([name, number]) => {
    // Looks only at farm 201, where `bookingOf` books. A name that is not on its menu fails here
    // at once.
    const { catering_id, price } = dishes.find((dish) => dish.farm_id === 201 && dish.name === name)!
    return { catering_id, number, total: number * price }
  })

/** A table for which the buyer has paid ahead; by request, its guests have come. */
async function atTable(wanted: Record<string, number>, hasCome = true) {
  const visited = visit()
  const { world, ask } = visited
  const friends = { shopping_users: [hero(world, 'newcomer').user_id] }
  const { data } = await ask('/api/cateringOrderAdd', bookingOf(orderOf(world, wanted), friends))
  const booking = findBooking(world, data.order_id)
  // Sets the state directly instead of going through an arrival: 7 for guests at the table, 1 for
  // guests still expected. Dishes can be sent back in both.
  Object.assign(booking, { status: hasCome ? 7 : 1, reach_time: now() })

  const add = async (who: 'buyer' | 'newcomer', pay_type: 'WeChat' | 'Wallet', dishes: Record<string, number>) => {
    const catering_data = JSON.stringify(orderOf(world, dishes))
    const added = await ask('/api/orderDetailAdd', { ...data, catering_data, pay_info: { pay_type } }, who)
    // Only WeChat needs this second step; an addition from the wallet is paid with the request
    // itself.
    if (pay_type === 'WeChat') await ask('/payments', { prepayid: added.data.additionalPay.prepayid, outcome: 'paid' })
  }
  async function sendBack(name: string, number = 1, isDone = true) {
    const { detail_id, price } = [...booking.detail, ...booking.additional].find((dish) => dish.name === name)!
    // `log_id` 0 means the dish itself. The request's total has to equal price times number, or it
    // is refused.
    const info = [{ log_id: 0, number }]
    const request = { ...data, cause_id: 300, total: number * price, withdraw_json: [{ detail_id, info }] }
    expect(await ask('/api/ma/withdraw/apply', request)).toMatchObject({ code: 200 })
    // A return is completed 40 seconds after it was asked for, so 60 make both agreement and
    // completion due at the next request.
    if (isDone) world.dishReturns.at(-1)!.create_time -= 60
  }
  // `order` holds the `order_id` and serves as the body of later requests; `booking` is the object
  // in the world, so tests can read and change it.
  return { ...visited, order: data, booking, add, sendBack }
}

it('gives the money for a returned dish back to who paid it, the way it came', async () => {
  const { world, me, ask, order, booking, add, sendBack } = await atTable({ 番茄炒蛋: 1, 柴火米饭: 2 })
  const friend = hero(world, 'newcomer')
  // Just enough for the dish that the friend adds, which is why the balance is 0 afterwards.
  friend.wallet.balance = 1000
  await add('newcomer', 'Wallet', { 葱油饼: 1 })
  await add('buyer', 'WeChat', { 米酒: 1 })
  // Taken after both additions, so the WeChat dish must leave no trace in the wallet when it goes
  // back.
  const { balance } = me.wallet
  expect(friend.wallet.balance).toBe(0)
  // Three returns are all that one booking allows. Each request completes the return before it,
  // and the one for the details completes the last.
  await sendBack('葱油饼')
  await sendBack('柴火米饭')
  await sendBack('米酒')
  const [{ settlement }] = (await ask('/api/cateringOrderDetail', order)).data.order
  const eggs = booking.detail[0].total
  const rice = booking.detail[1].price
  expect(settlement).toMatchObject({ amount: eggs + rice, paid: eggs + rice, debt: 0 })
  expect([me.wallet.balance - balance, friend.wallet.balance]).toEqual([rice, 1000])
})

it('gives nobody more back than they have paid: a discount that is left over goes to the friend', async () => {
  const { world, me, ask, order, booking, add, sendBack } = await atTable({ 柴火米饭: 2 })
  const friend = hero(world, 'newcomer')
  friend.wallet.balance = 1000
  await add('newcomer', 'Wallet', { 葱油饼: 1 })
  const { balance } = me.wallet
  // The buyer has paid 600 for two portions and the friend 1000. With 400 off, 400 is too much and
  // goes to the buyer when the booking ends.
  await ask('/sandbox/bookingChange', { ...order, discount: 400 })
  // Stays open on purpose, so that the booking ends before the dish has gone back.
  await sendBack('柴火米饭', 2, false)
  await ask('/api/cateringOrderWait', order)
  booking.pay_time -= 30
  await ask('/api/cateringOrderDetail', order)
  expect([booking.status, me.wallet.balance - balance]).toEqual([3, 400])
  // Now the 600 for the rice are due. The buyer has only 200 left in the booking, so the other 400
  // go to the friend, whose dish then costs 600 after the discount.
  world.dishReturns.at(-1)!.create_time -= 60
  await ask('/api/cateringOrderDetail', order)
  expect([me.wallet.balance - balance, friend.wallet.balance]).toEqual([600, 400])
})

it('refunds a cancelled booking once while a dish is on its way back, and its stock too', async () => {
  const { world, me, ask, order, booking, sendBack } = await atTable({ 番茄炒蛋: 1, 柴火米饭: 2 }, false)
  const rice = () => world.dishes.find(({ name }) => name === '柴火米饭')!.surplus
  const { balance } = me.wallet
  const { paid } = settlementOf(booking)
  // Counted after the booking has taken its two portions, hence `surplus + 2` at the end.
  const surplus = rice()
  await sendBack('柴火米饭', 2, false)
  await ask('/api/cateringOrderDel', order)
  // Would make the return due if it were still open. The cancellation has closed it, so neither
  // money nor portions come back twice.
  world.dishReturns.at(-1)!.create_time -= 60
  await ask('/api/cateringOrderDetail', order)
  expect(me.wallet.balance).toBe(balance + paid)
  expect(rice()).toBe(surplus + 2)
  expect(world.dishReturns.at(-1)).toMatchObject({ status: 4 })
})

it('takes the change of a price along with the portions that go back, and pays back what is too much in the end', async () => {
  const { me, ask, order, booking, sendBack } = await atTable({ 番茄炒蛋: 1, 柴火米饭: 4 })
  const [eggs, rice] = booking.detail
  // `price` is the new sum for the whole line, not for one portion.
  await ask('/sandbox/bookingChange', { ...order, detail_id: eggs.detail_id, price: eggs.total + 3200 })
  await ask('/sandbox/bookingChange', { ...order, detail_id: rice.detail_id, price: rice.total - 400 })
  // 3200 more for the eggs and 400 less for the rice.
  expect(settlementOf(booking).debt).toBe(2800)
  await sendBack('番茄炒蛋')
  await sendBack('柴火米饭', 3)
  const [{ settlement }] = (await ask('/api/cateringOrderDetail', order)).data.order
  // The eggs take their 3200 along. Three of four portions of rice take 300 of the 400, so 100
  // less remains on the last one.
  expect(settlement).toMatchObject({ update_total: -100, debt: -100, amount: rice.price - 100 })
  expect(settlement.update_detail.list).toMatchObject([{ total: rice.price, real_total: rice.price - 100 }])
  // what was taken back counts as ordered, so the guests can leave
  expect(await ask('/api/ma/catering/orderPlanFilter', order)).toMatchObject({ code: 200 })

  const { balance } = me.wallet
  await ask('/api/cateringOrderWait', order)
  // Makes the end of the booking due, at which the 100 paid too much come back.
  booking.pay_time -= 60
  await ask('/api/cateringOrderDetail', order)
  expect(booking.status).toBe(3)
  expect(me.wallet.balance).toBe(balance + 100)
})

it('ends a meal once the dish has gone back that was still to be paid', async () => {
  const { world, ask, order, booking, sendBack } = await atTable({ 番茄炒蛋: 1, 柴火米饭: 1 })
  const [eggs] = booking.detail
  await ask('/sandbox/bookingChange', { ...order, detail_id: eggs.detail_id, price: eggs.total + 3200 })
  await sendBack('番茄炒蛋', 1, false)
  await ask('/api/cateringOrderWait', order)
  // The guests have left but still owe 3200 for the eggs, so the bill stays open.
  expect(booking.status).toBe(5)
  // Past the 40 seconds: the eggs leave the bill together with their extra price, nothing is owed,
  // and the bill counts as paid without any payment.
  world.dishReturns.at(-1)!.create_time -= 45
  await ask('/api/cateringOrderDetail', order)
  expect(booking).toMatchObject({ status: 5, order_status: 2 })
})

it('ends a booking that nobody pays, and takes no money for it afterwards', async () => {
  const { world, ask } = visit()
  const rice = () => world.dishes.find(({ name }) => name === '柴火米饭')!.surplus
  const surplus = rice()
  const byPhone = { pay_info: { pay_type: 'WeChat' } }
  const { data } = await ask('/api/cateringOrderAdd', bookingOf(orderOf(world, { 柴火米饭: 2 }), byPhone))
  // The time to pay is over after these 15 minutes. The payment is itself the next request, so the
  // booking has to end before the money is looked at.
  findBooking(world, data.order_id).create_time -= 15 * 60
  expect(await ask('/payments', { prepayid: data.payment.prepayid, outcome: 'paid' })).toMatchObject({ code: 400 })
  expect(findBooking(world, data.order_id)).toMatchObject({ status: 4, payments: [] })
  expect(rice()).toBe(surplus)
})

it('shows a restaurant who comes next, before those who never came, and nobody who has cancelled', async () => {
  const { world, ask } = visit()
  const expected = world.bookings
    .filter(({ farm_id, status }) => farm_id === 201 && status === 1)
    .sort((one, other) => one.dinner_time - other.dinner_time)
  // The three earliest dinners. `filter` copies the list but not the bookings, so the changes
  // below reach the world.
  const [missing, cancelled, next] = expected
  missing.dinner_time = now() - 5 * 3600
  cancelled.status = 4
  const { data } = await ask('/api/farmCateringOrderList', { page_size: 50 }, 'farmer')
  const ids = data.list.filter(({ status }: any) => status === 1).map(({ order_id }: any) => order_id)
  expect(ids).toHaveLength(expected.length - 1)
  // The missed dinner has the earliest time of all and still comes last.
  expect([ids[0], ids.at(-1)]).toEqual([next.order_id, missing.order_id])
})

it('gives a table to others some hours after a party has left without paying the rest', async () => {
  const { world, ask, booking } = await atTable({ 柴火米饭: 1 })
  // With no other booking left, only this one can hold the table.
  world.bookings = [booking]
  booking.status = 5
  const isTaken = async () => {
    const { data } = await ask('/api/ma/cateringTable/list', { search: { farm_id: 201 } }, 'newcomer')
    return data.flatMap(({ table }: any) => table).find(({ table_id }: any) => table_id === booking.table_id).is_use
  }
  expect(await isTaken()).toBe(true)
  // Longer than the five hours of `longestVisit`.
  booking.reach_time -= 6 * 3600
  expect(await isTaken()).toBe(false)
})

it('lets guests say that they have come only around their dinner, keeps their table then, and ends a visit by itself', async () => {
  const { world, me, ask } = visit()
  const booking = world.bookings.find(({ user_id, status }) => user_id === me.user_id && status === 1)!
  const come = () => ask('/api/farmCateringPresent', { order_id: booking.order_id })
  booking.dinner_time = now() + 3 * 3600
  expect(await come()).toMatchObject({ code: 400, message: '离用餐时间还早，到店后再确认' })
  booking.dinner_time = now() - 5 * 3600
  expect(await come()).toMatchObject({ code: 400 })
  // One minute inside the two hours before dinner, so that the seconds a test takes do not matter.
  booking.dinner_time = now() + 2 * 3600 - 60
  expect(await come()).toMatchObject({ code: 200 })
  // Guests who have just come may stay for five hours, so the table is still theirs in three.
  expect(isTaken(world, booking.table_id, now() + 3 * 3600)).toBe(true)

  booking.reach_time -= 5 * 3600
  await ask('/api/cateringOrderStatus', { order_id: booking.order_id })
  expect(booking.status).toBe(5)

  const noted = world.bookings.find(({ farm_id, status }) => farm_id === 201 && status === 1)!
  // Far too late for the guests to confirm, yet the restaurant still can, and doing so does not
  // take the table now.
  noted.dinner_time = now() - 20 * 3600
  world.bookings = [noted]
  expect(await ask('/api/cateringOrderConfirm', { order_id: noted.order_id }, 'farmer')).toMatchObject({ code: 200 })
  expect(isTaken(world, noted.table_id, now())).toBe(false)
})
