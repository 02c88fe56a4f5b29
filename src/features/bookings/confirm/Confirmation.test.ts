/*
 * Runs the confirmation page in a browser against a seeded sandbox world, and checks both what the
 * guest sees and what the world holds afterwards. withDishes or withRoom lays the dishes, seatAt
 * makes up the stored choice of a table, and the app is opened on that same world. A test then
 * taps its way through, puts other answers in place of a service's own, or closes and reopens the
 * app. Bookings, wallet and cart are read from the world's own objects, so they show what really
 * happened behind the page.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { readDish } from '@/features/restaurant/dishes'
import { plainLine } from '@/features/restaurant/lines'
import { getStore, leave, openPages, setStore, type Stored } from '@/host'
import { openApp, payFromWallet, reopenApp, see } from '@/testing'
import { returnToEnterPage } from '@/utils/session'
import { hero } from '../../../../sandbox/account/people'
import { layDish } from '../../../../sandbox/restaurant/dishCart'
import { dishRecord } from '../../../../sandbox/restaurant/dishes'
import { bookingRoom, openRoom, seatOf, tellRoom } from '../../../../sandbox/restaurant/rooms'
import { seed, type World } from '../../../../sandbox/world'
import { cateringData } from './order'

const confirmation = '/package1/pages/bookingInf/bookingInf'
/**
 * exact matters: 支付 would otherwise match 支付并预订 as well.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * Looks up the topmost page at each call, so that expect.poll can wait for a change of page.
 */
const route = () => openPages().at(-1)!.route

/** A table for tomorrow, as the menu hands it over. */
function seatAt(table_id: number): Partial<Stored> {
  const day = new Date(Date.now() + 86_400_000)
  // Pads single digits: 5-1 becomes 05-01, while 12-10 stays. The test of a taken table cuts this
  // text at fixed places and needs both digits.
  const date = `${day.getMonth() + 1}-${day.getDate()}`.replace(/\b\d\b/g, '0$&')
  const dates = [{ date, dateTo: date, text: '明天', year: day.getFullYear() }]
  const contact = { member_name: '林晓雨', mobile: '13800001001', current: 1, goCount: 3, memo: '' }
  const dataAll = { farmId: 201, farmName: '', ...contact, dates, dateArr: ['12:00'], table_id }
  return { dataAll: { ...dataAll, datesCurrent: 0, dateIndex: 0, leiIndex: 0, regionIndex: 0 } }
}

function withDishes(number = 2, areRequired = false) {
  const world = seed()
  // Without plans the restaurant requires no dish, so no question about missing ones comes between
  // the tap and the payment.
  if (!areRequired) world.dishPlans = []
  const { catering_id } = world.dishes.find(({ name }) => name === '柴火米饭')!
  const wanted = { catering_id, sku_id: 0, action_id: [], material_id: [], portions: {}, number }
  layDish(world, hero(world, 'buyer'), wanted)
  return world
}
/**
 * The seed has bookings of its own, one of which a later test looks up; the expectations here
 * count only the live ones.
 */
const bookings = (world: World) => world.bookings.filter(({ isLive }) => isLive)

it('books a table with its dishes once, whatever is tapped, and takes them out of the cart', async () => {
  const { world, me } = openConfirmation(withDishes())
  const { balance } = me.wallet
  await expect.element(page.getByText('共2道菜品')).toBeVisible()
  await payFromWallet()
  // The second tap must not order again: the list below has to hold exactly one booking, and the
  // wallet may lose 600 only once.
  await button('支付并预订').dblClick()
  await see('下单成功')
  expect(bookings(world)).toMatchObject([{ table_id: 6101, member_number: 3, member_sex: 2, status: 0 }])
  expect(me.wallet.balance).toBe(balance - 600)
  // Polled because the cart may be emptied only after the message has appeared.
  await expect.poll(() => world.dishCart).toEqual([])
  await expect.poll(route).toBe('package1/pages/reservationDetail/reservationDetail')
})

/**
 * me belongs to the very world the app runs on, so its wallet shows what a test has spent.
 */
function openConfirmation(world: ReturnType<typeof seed>, table_id = 6101) {
  const stored = seatAt(table_id)
  return { ...openApp(`${confirmation}?tableId=${table_id}`, { as: 'buyer', world, stored }), me: hero(world, 'buyer') }
}

it('takes back an unpaid booking before it makes another', async () => {
  const { world } = openConfirmation(withDishes())
  // Without payFromWallet the tap ends in a question with 取消 and 支付. That lets a test break off
  // when the booking exists but is unpaid.
  await button('支付并预订').click()
  await button('取消').click()
  await see('支付失败')
  await button('支付并预订').click()
  await button('支付').click()
  await see('下单成功')
  // The first booking must be cancelled, status 4, with nothing paid; only the second carries the
  // payment.
  expect(bookings(world)).toMatchObject([
    { status: 4, payments: [] },
    { status: 0, payments: [{ money: 600 }] },
  ])
})

it.each([
  ['books anew while the old booking that it can’t take back is unpaid', false],
  ['leads to the bookings when the old one has been paid after all', true],
])('%s', async (_, isPaid) => {
  const { world, answer } = openConfirmation(withDishes())
  await button('支付并预订').click()
  await button('取消').click()
  await see('支付失败')
  const [old] = bookings(world)
  // The payment is written straight into the world, so the page still takes the booking for unpaid
  // until it tries to cancel it.
  if (isPaid) old!.payments = [{ money: 600 } as (typeof old.payments)[number]]
  // Refuses to cancel just once. What follows depends on the payment: a paid booking ends the test
  // at the list of bookings, an unpaid one leads on to a new order.
  answer('/api/cateringOrderDel', { code: 400, message: '当前状态无法取消' }, { times: 1 })
  await button('支付并预订').click()
  if (isPaid) return expect.poll(route).toBe('package1/pages/myBooking/myBooking')
  await button('支付').click()
  await see('下单成功')
})

it('names the dishes that the restaurant wants for more guests, and asks once whether they come later', async () => {
  // Three portions are enough for the three guests of seatAt; the fourth guest, added below, makes
  // the plan ask for more rice.
  openConfirmation(withDishes(3, true))
  await page.getByText('去修改').click()
  await page.getByRole('button', { name: '增加' }).click()
  await button('完成').click()
  await see(/4人用餐，餐厅要求再点柴火米饭。/)
  await button('到店再点').click()
  // The answer 到店再点 still holds at this tap, which goes straight on to the payment: the 取消 after
  // it is the payment's.
  await button('支付并预订').click()
  await button('取消').click()
  await see('支付失败')
})

it('leads back to the menu for dishes without which the meal could not end', async () => {
  // Two portions for three guests fall short from the start, so the tap itself brings up the
  // question and nothing is booked.
  const { world } = openConfirmation(withDishes(2, true))
  await button('支付并预订').click()
  await button('去加菜').click()
  await expect.poll(route).not.toContain('bookingInf')
  expect(bookings(world)).toEqual([])
})

it('is there again with what was changed when the phone has closed the app, and still knows the unpaid booking', async () => {
  const { world } = openConfirmation(withDishes())
  await page.getByText('去修改').click()
  await page.getByRole('button', { name: '增加' }).click()
  // The app closes before 完成 is tapped, so a change that is not yet confirmed has to be kept as
  // well.
  await reopenApp()
  await button('完成').click()
  await expect.element(page.getByText('4人', { exact: true })).toBeVisible()
  await button('支付并预订').click()
  await button('取消').click()
  await see('支付失败')
  // This time an unpaid booking exists. The reopened page must still know it, for leaving is what
  // cancels it.
  await reopenApp()
  await expect.element(page.getByText('4人', { exact: true })).toBeVisible()
  await leave()
  await see('未支付的预订已取消')
  expect(bookings(world)).toMatchObject([{ status: 4, member_number: 4 }])
})

it('leads to the bookings when the phone has closed the app just after the order', async () => {
  openConfirmation(withDishes())
  await payFromWallet()
  await button('支付并预订').click()
  await see('下单成功')
  // The order is made by now, so the reopened app has to go on to the bookings instead of offering
  // the same order again.
  await reopenApp()
  await expect.poll(route).toBe('package1/pages/myBooking/myBooking')
})

it('leaves the guests their table when they change something after a payment that was broken off', async () => {
  const { world } = openConfirmation(withDishes(), 6102)
  await button('支付并预订').click()
  await button('取消').click()
  await see('支付失败')
  await page.getByText('去修改').click()
  // The guests' own unpaid booking was for this table. It is cancelled by the time they choose
  // again, and 二号桌 is still theirs.
  await expect.element(page.getByRole('radio', { name: '二号桌' })).toBeChecked()
  expect(bookings(world)).toMatchObject([{ status: 4 }])
})

it('leaves no unpaid booking behind', async () => {
  const { world } = openConfirmation(withDishes())
  await button('支付并预订').click()
  await button('取消').click()
  await see('支付失败')
  await leave()
  await see('未支付的预订已取消')
  expect(bookings(world)).toMatchObject([{ status: 4 }])
})

// With a lost answer the booking is made although the page hears nothing, so one exists and the
// cart gets empty. A bare code 200 stands in for the service, so nothing is booked and the one
// line stays in the cart.
it.each([
  [{ lost: 'answer' } as const, 1],
  [{ code: 200 }, 0],
])('leads to the bookings when an answer doesn’t tell what was booked: %j', async (instead, made) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { world, answer } = openConfirmation(withDishes())
  answer('/api/cateringOrderAdd', instead, { times: 1 })
  await payFromWallet()
  await button('支付并预订').click()
  await button('查看我的预订').click()
  await expect.poll(route).toBe('package1/pages/myBooking/myBooking')
  expect(bookings(world)).toHaveLength(made)
  await expect.poll(() => world.dishCart.length).toBe(made ? 0 : 1)
})

it('leads home when a new sign-in comes back to it without what was chosen', async () => {
  // No stored is passed, so the page finds a table in its address but no dataAll to go with it.
  openApp(`${confirmation}?tableId=6101`, { as: 'buyer' })
  await see('数据加载失败，请重新选择')
  await expect.poll(route).toBe('pages/home/home')
})

it('leaves nobody else the name and number that were typed', async () => {
  openConfirmation(withDishes())
  await expect.element(page.getByText('共2道菜品')).toBeVisible()
  setStore('user_id', 1003) // the sign-in had ended, and somebody else takes the phone
  returnToEnterPage()
  await expect.poll(route).toBe('pages/home/home')
  await expect.element(page.getByText('共2道菜品')).not.toBeInTheDocument()
  // Leaving the page is not enough: what it had kept in the store must go too.
  expect([getStore('keepDish'), getStore('keepDishTo')]).toEqual(['', ''])
})

it('lets nobody order before all is known, and asks again for what did not arrive', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const world = withDishes()
  const { answer } = openConfirmation(world)
  // Only the first request for the cart is lost; the one after 再试一次 gets through.
  answer('/api/ma/cateringShoppingCart/list', { lost: true }, { times: 1 })
  await expect.element(button('再试一次')).toBeVisible()
  // The pattern matches any button with 支付 in its name, so no way to pay may show while the cart
  // is unknown.
  await expect.element(page.getByRole('button', { name: /支付/ })).not.toBeInTheDocument()
  await button('再试一次').click()
  await expect.element(page.getByText('共2道菜品')).toBeVisible()
})

it('leads back to the choice of a table when somebody else was quicker', async () => {
  const world = withDishes()
  // The guest chooses the table of a booking that the seed already has at restaurant 201; its
  // dinner time is then moved to the chosen hour, so that both clash.
  const taken = world.bookings.find(({ status, farm_id }) => status === 1 && farm_id === 201)!
  const stored = seatAt(taken.table_id)
  const { dates } = stored.dataAll!
  // The text is cut into month and day: 05-01 gives month index 4 and day 1. 12 is the one hour
  // that seatAt offers, and dividing by 1000 turns milliseconds into seconds.
  taken.dinner_time =
    new Date(
      dates![0]!.year!,
      Number(dates![0]!.date.slice(0, 2)) - 1,
      Number(dates![0]!.date.slice(3)),
      12,
    ).getTime() / 1000
  openConfirmation(world, taken.table_id)
  await see('餐桌已被停用或已预订')
  expect(getStore('isUpdataRegion')).toEqual([])
})

it('tells the tag of a dish that is added to a meal', () => {
  const dish = readDish(dishRecord(seed().dishes.find(({ tag }) => tag)!))
  // Calls cateringData directly, without opening the page; it gives JSON text, which is parsed
  // before the comparison.
  const order = cateringData([{ ...plainLine(dish), count: 1, number: 1 }], true)
  expect(JSON.parse(order)).toMatchObject([{ tag: dish.tag }])
})

/** A room in which a friend has chosen some tea. */
function withRoom(owner: 'buyer' | 'farmer') {
  const world = seed()
  world.dishPlans = []
  const [me, friend] = [hero(world, 'buyer'), hero(world, 'farmer')]
  const tea = world.dishes.find(({ name }) => name === '老川茶')!
  const { dates, ...seat } = seatAt(6101).dataAll!
  const data = { catering_id: tea.catering_id, number: 2, total: tea.price, catering: dishRecord(tea) }
  // The room belongs to whoever is named by owner, yet the app is always opened as the buyer: with
  // 'farmer' the page is seen by a guest.
  const room = openRoom(world, bookingRoom(201, hero(world, owner).user_id), hero(world, owner), [data])
  room.members = [me, friend]
  room.info = { ...seat, dates, member_mobile: seat.mobile, tableId: 6101 }
  const stored = { dataAll: { farmId: 201, farmName: '' } }
  // The link says isRoomOwner=true in either case, so a page that went by the link would let a
  // guest order.
  const query = `tableId=6101&isCommon=true&roomId=${room.room_id}&isRoomOwner=true`
  return { ...openApp(`${confirmation}?${query}`, { as: 'buyer', world, stored }), friend }
}

it('orders for all who have chosen together, and closes their room', async () => {
  const { world, friend } = withRoom('buyer')
  await expect.element(page.getByText('老川茶')).toBeVisible()
  await payFromWallet()
  await button('支付并预订').click()
  await see('下单成功')
  // The group holds both members, although the buyer alone has paid; 1001 is the buyer.
  expect(bookings(world)).toMatchObject([{ group: [1001, friend.user_id], detail: [{ name: '老川茶', number: 2 }] }])
  expect(world.orderRooms).toEqual([])
})

it('pays for what stood there at the tap: what a friend changes until it is sent is seen first', async () => {
  const { world, friend, answer } = withRoom('buyer')
  const { wallet } = hero(world, 'buyer')
  const { balance } = wallet
  await payFromWallet()
  // Holds the order back for half a second after the tap, which leaves time for the friend's
  // change to arrive.
  answer('/api/ma/catering/planList', { delay: 500 }, { times: 1 })
  await button('支付并预订').click()
  const [room] = world.orderRooms
  const [cart] = room!.carts
  // The world's cart is changed first and the room told afterwards, so the service and the page
  // come to the same four portions.
  cart!.data = { ...cart!.data, number: 4, count: 4 }
  tellRoom(room!, friend, 'cart_updated', { cart })
  await see('好友更新了菜品，请确认后再提交')
  expect([bookings(world), wallet.balance]).toEqual([[], balance])
  await button('支付并预订').click()
  await see('下单成功')
  // total is the price of one portion here, so four portions cost four times as much.
  expect(balance - wallet.balance).toBe(4 * cart!.data.total)
})

it('names what friends have added while the order was made, where the service lets them', async () => {
  const { world, answer } = withRoom('buyer')
  await expect.element(page.getByText('老川茶')).toBeVisible()
  const [room] = world.orderRooms
  let arrive = () => {}
  // The answer to the order waits for this promise, so the friend's dish comes in before the page
  // hears that the order is made.
  const made = new Promise<void>((resolve) => (arrive = resolve))
  answer('/api/cateringOrderAdd', { delay: made, code: 200, data: { order_id: 1 } }, { times: 1 })
  await button('支付并预订').click()
  // Added without tellRoom, so no message announces these three portions; the page has to find
  // them in the room itself.
  room!.carts.push({ id: 'c2', data: { ...room!.carts[0]!.data, number: 3 } })
  arrive()
  await see(/还没有下单：老川茶 \*3/)
  expect(world.orderRooms).toEqual([])
})

it('opens no room anew for a friend who comes back after the order', async () => {
  const { world } = withRoom('farmer')
  // The room goes away after the link was made. The page must say so and leave the list of rooms
  // empty.
  world.orderRooms = []
  await see('房间已关闭，无法继续点餐')
  expect(world.orderRooms).toEqual([])
})

it('lets a guest only look, whatever the link says, also while the owner pays, and tells when the order is made', async () => {
  const { world, answer } = withRoom('farmer')
  // The table is marked as in use. That would send somebody who orders back to choose another, but
  // a guest who only looks must stay.
  const held = { table_id: 6101, name: '一号桌', is_use: true }
  answer('/api/ma/cateringTable/list', { code: 200, data: [{ id: 601, name: '大厅', table: [held] }] })
  await see('一号桌(0-0人桌)')
  await button('请等待好友提交订单~').click()
  expect(getStore('isUpdataRegion')).toBe('')
  expect(bookings(world)).toEqual([])
  await expect.element(button('去修改')).not.toBeInTheDocument()
  tellRoom(world.orderRooms[0]!, hero(world, 'farmer'), 'room_closed_notice')
  await see('好友已经提交了订单，房间已关闭~')
})

it('lets a friend order once the owner has left the table', async () => {
  const { world } = withRoom('farmer')
  await expect.element(button('请等待好友提交订单~')).toBeVisible()
  const [room] = world.orderRooms
  room!.owner_id = hero(world, 'buyer').user_id
  // The new owner is set in the world first, and this message lets the open page learn of it; only
  // then can the buyer pay.
  tellRoom(room!, hero(world, 'buyer'), 'save_room_info', { info: seatOf(room!) })
  await payFromWallet()
  await button('支付并预订').click()
  await see('下单成功')
})
