/*
 * Plays through shared ordering with several phones on one sandbox world. Each test starts from a
 * fresh visit; guests scan, join and connect through sitDown, fill the cart through addRice, and
 * then order and pay. Time is never waited for: the tests move stored times back and send another
 * request, which lets what is due happen. In the expectations, 1001 is the buyer and 1003 the
 * newcomer.
 */
import { beforeEach, expect, it } from 'vitest'
import type { Hero } from '../account/people'
import { findBooking } from '../bookings/bookings'
import { now } from '../domain'
import { visit } from '../visit'
import { signIn } from '../world'
import { bookingRoom, tableRoom } from './rooms'

const table_id = 6102
const room_id = tableRoom(201, table_id)

let phones: ReturnType<typeof visit>
beforeEach(() => {
  phones = visit()
  const { world } = phones
  // Open all day, so that the outcome doesn't depend on the hour at which the tests run.
  for (const { trade_time } of world.restaurants) trade_time.period = [{ start: '00:00', end: '23:59' }]
  world.bookings = world.bookings.filter((booking) => booking.table_id !== table_id) // others come at six
})
/**
 * Read anew at each call, since rooms come and go; the tests that use it have only one.
 */
const room = () => phones.world.orderRooms[0]
/**
 * The body is spread after room_id, so a test can name another room, as the one about bookings
 * ahead does.
 */
const inRoom = (address: string, body: object, who: Hero) =>
  phones.ask(`/orderfood/api/order/room/${address}`, { room_id, ...body }, who)
const scan = (who: Hero) => phones.ask('/api/cateringTableScan', { table_id }, who)
/**
 * The answer depends on who asks: a table held by one's own room isn't in use for oneself.
 */
async function isTaken(who: Hero) {
  const { data } = await phones.ask('/api/ma/cateringTable/list', { search: { farm_id: 201 } }, who)
  return data.flatMap(({ table }: any) => table).find((table: any) => table.table_id === table_id).is_use
}

/** Somebody scans the table's code and stays on the line; the answer hangs up. */
async function sitDown(who: Hero) {
  // The order matters: scanning shows that the table can be had, joining makes a member, and only
  // a member gets a connection.
  expect(await scan(who)).toMatchObject({ code: 200, data: {} })
  expect(await inRoom('join', {}, who)).toMatchObject({ code: 200 })
  const url = new URL(`${location.origin}/orderfood/api/order/ws?room_id=${room_id}`)
  url.searchParams.set('token', signIn(phones.world, who).token)
  const heard: string[] = []
  // Only the type of each message is kept, which is enough to check what was told and in which
  // order.
  const peer = { send: (text: string) => void heard.push(JSON.parse(text).type), close() {} }
  const { close } = phones.connect(url, peer)!
  return { heard, leave: close! }
}

const riceOf = (number: number) => {
  const { catering_id, price } = phones.world.dishes.find(({ name }) => name === '柴火米饭')!
  // The empty sku is needed, as the cart refuses data without one. Here total is the price of one
  // portion, which order() multiplies by the number.
  return { catering_id, number, total: price, sku: {} }
}
const addRice = (who: Hero, number = 1) => inRoom('cart', { id: '', data: riceOf(number) }, who)
function order(who: Hero, number: number, pay_type = 'WeChat') {
  const rice = riceOf(number)
  const total = number * rice.total
  const dishes = { catering_data: JSON.stringify([{ ...rice, total }]), total, pay_info: { pay_type } }
  return phones.ask('/api/cateringOrderAdd', { farm_id: 201, table_id, dinner_time: now(), type: 1, ...dishes }, who)
}
const pay = ({ data }: any) => phones.ask('/payments', { prepayid: data.payment.prepayid, outcome: 'paid' })

it('orders all that stands in the cart, by its owner alone, and nothing that comes while it is paid', async () => {
  await sitDown('buyer')
  const friend = await sitDown('newcomer')
  await addRice('newcomer', 2)
  // The id is unknown, but an equal line is there, so its data is replaced and the cart holds 2
  // portions, not 4. The orders below depend on that number.
  await inRoom('cart', { id: 'c0', data: riceOf(2) }, 'buyer') // a friend has taken that line out and ordered it anew
  expect(await order('newcomer', 2)).toMatchObject({ code: 400, message: '请等待好友提交订单~' })
  // One portion against the two in the cart: the owner, too, can only order what the room holds
  // now.
  expect(await order('buyer', 1)).toMatchObject({ code: 400, message: '好友更新了菜品，请确认后再提交' })
  const unpaid = await order('buyer', 2)
  expect(await addRice('newcomer')).toMatchObject({ code: 409, message: '好友正在付款，请稍后再点' })

  await sitDown('farmer') // comes late, and isn't turned away
  await pay(unpaid)
  expect(phones.world.orderRooms).toEqual([])
  expect(friend.heard.slice(-2)).toEqual(['room_closed_notice', 'room_closed'])
  const { order_id } = unpaid.data
  for (const who of ['buyer', 'newcomer', 'farmer'] as const)
    expect(await scan(who)).toMatchObject({ data: { order: { order_id } } })
  // The order is made nine seconds older instead of waiting for it to be accepted.
  Object.assign(findBooking(phones.world, order_id), { create_time: now() - 9, pay_time: now() - 9 })
  const { data } = await phones.ask('/api/cateringOrderDetail', { order_id })
  expect(data.order[0]).toMatchObject({ status: 7, afoot_status: 1 }) // accepted, and they sit there already
  expect(data.order[0]).not.toHaveProperty('visitors')
  // The room is gone since the payment, and closing it again still succeeds.
  expect(await inRoom('close', {}, 'buyer')).toMatchObject({ code: 200 })
  // Whoever missed the order doesn't begin another one beside it.
  expect(await inRoom('join', {}, 'newcomer')).toMatchObject({ code: 400 })
})

it('opens the room of a booking ahead only for the one who makes it, and tells no stranger who that is', async () => {
  const own = { room_id: bookingRoom(201, 1001) }
  async function read(who: Hero) {
    // This service is a GET that knows its caller by the header, so a whole Request is built here.
    const headers = { Authorization: `Bearer ${signIn(phones.world, who).token}` }
    const url = `${location.origin}/orderfood/api/order/room/${own.room_id}`
    return (await phones.fetch(new Request(url, { headers }))).json()
  }
  // The order of these calls is the point. The newcomer can't open the buyer's room and reads
  // nothing while outside it, but may join once the buyer has opened it, without becoming its
  // owner.
  expect(await inRoom('join', own, 'newcomer')).toMatchObject({ code: 400 })
  expect(await inRoom('join', own, 'buyer')).toMatchObject({ data: { is_owner: true } })
  expect(await read('buyer')).toMatchObject({ data: { room: { info: { owner_id: 1001 } } } })
  expect(await read('newcomer')).toMatchObject({ data: null })
  expect(await inRoom('join', own, 'newcomer')).toMatchObject({ data: { is_owner: false } })
})

it('lets the owner go back to the dishes, and takes no money for what was left', async () => {
  await sitDown('buyer')
  await addRice('buyer')
  const unpaid = await order('buyer', 1)
  // Adding as the owner cancels the unpaid order and raises the line to 2 portions. The old
  // payment is therefore refused, and the new order must be for 2.
  await addRice('buyer')
  expect(await pay(unpaid)).toMatchObject({ code: 400 })
  expect(await pay(await order('buyer', 2))).toMatchObject({ code: 200 })
  // The first booking is the cancelled one, with status 4, and the second the paid one.
  expect(phones.world.bookings.filter((booking) => booking.room_id)).toMatchObject([{ status: 4 }, { status: 0 }])
})

it('keeps strangers from a table at which others choose, also while they pay', async () => {
  await sitDown('buyer')
  await addRice('buyer')
  expect([await isTaken('newcomer'), await isTaken('buyer')]).toEqual([true, false])
  await order('buyer', 1)
  expect([await isTaken('newcomer'), await isTaken('buyer')]).toEqual([true, false])
  // A stranger is refused by the order itself as well, not only by the list of tables.
  expect(await order('newcomer', 1)).toMatchObject({ code: 400, data: { errCode: 1 } })
})

it('gives the table to those who are there once its first guest has left, and forgets a room without anybody', async () => {
  const first = await sitDown('buyer')
  const next = await sitDown('newcomer')
  await addRice('buyer')
  await order('buyer', 1)
  first.leave()
  // Moves everybody's last-seen time back instead of the clock. Those still connected aren't
  // affected, because an open socket counts before any time.
  const pass = (minutes: number) => room().seen.forEach((time, id) => room().seen.set(id, time - minutes * 60))
  // Two minutes are less than the patience of three, so the buyer still owns the room. The third
  // minute hands it to the newcomer and takes the buyer out.
  pass(2)
  await scan('newcomer')
  expect(room().owner_id).toBe(1001)
  pass(1)
  await scan('newcomer')
  expect(room()).toMatchObject({ owner_id: 1003, members: [{ user_id: 1003 }] })
  expect(next.heard.at(-1)).toBe('save_room_info')

  expect(phones.world.bookings.filter((booking) => booking.room_id)).toMatchObject([{ status: 4 }]) // nobody pays for it any more
  // The new owner can change the cart at once, as the buyer's unpaid order no longer blocks it.
  expect(await addRice('newcomer')).toMatchObject({ code: 200 })

  next.leave()
  // Leaving has just set the newcomer's time to now, and the latest time counts. The room is thus
  // still there after 29 minutes and gone after 30.
  pass(29)
  expect(await inRoom('has', {}, 'farmer')).toMatchObject({ data: { has_Room: true } })
  pass(1)
  expect(await inRoom('has', {}, 'farmer')).toMatchObject({ data: { has_Room: false } })
})
