/*
 * Plays guests at a restaurant table in a real browser: the tests open the booking page against a
 * seeded world, tap as the user does, and check both the screen and the world's rooms. Friends
 * have no page of their own; begin() lays their room into the world, and tellRoom or endRoom
 * speaks to the user's page on their behalf. A test changes the world before it tells the page,
 * because the checks read both. Waits of a fixed length stand where something must not happen,
 * since polling can't prove that.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { back, getStore, openPages, relaunch, transport } from '@/host'
import { openApp, see } from '@/testing'
import { hero } from '../../../sandbox/account/people'
import { layDish } from '../../../sandbox/restaurant/dishCart'
import { dishRecord } from '../../../sandbox/restaurant/dishes'
import { bookingRoom, endRoom, openRoom, tellRoom } from '../../../sandbox/restaurant/rooms'
import { seed, type World } from '../../../sandbox/world'
import { buildOpenDates, timeNow, todayEntry } from './schedule'

const table = (id = 6102) => `/package1/pages/bookingBox/bookingBox?farmId=201&tableId=${id}` as const
/**
 * Its first and last parts are the farmId and tableId of the default address above, so a room
 * begun under this id is the one that the page meets at table 6102.
 */
const room_id = '201-1-6102'
const route = () => openPages().at(-1)!.route
const button = (name: string) => page.getByRole('button', { name, exact: true })
const more = (name: string) => page.getByRole('article').filter({ hasText: name }).getByRole('button', { name: '增加' })

/** The restaurant is open, and nobody has booked the table, whenever this runs. */
let world: World
// Runs before the tests' own changes, so a test that needs other hours or a taken table sets them
// afterwards. Without the whole-day hours the results would depend on the time of the run.
beforeEach(() => {
  world = seed()
  for (const { trade_time } of world.restaurants) trade_time.period = [{ start: '00:00', end: '23:59' }]
  world.bookings = world.bookings.filter(({ table_id }) => table_id !== 6102)
})
/**
 * Gives the world's own record, not a copy: setting its price changes what the world sells from
 * then on.
 */
const dishCalled = (name: string) => world.dishes.find((one) => one.name === name)!
/**
 * Looked up again at each call. It means the room that was opened first, so a test with two rooms
 * has to mind their order.
 */
const room = () => world.orderRooms[0]!
/**
 * Pairs of name and number in the order of the cart, such as [['番茄炒蛋', 1], ['凉拌木耳', 1]]. It is a
 * function so that expect.poll can read the room again and again.
 */
const ordered = () => room().carts.map(({ data }) => [data.catering.name, data.number])

/**
 * Turns { 拍黄瓜: 1, 凉拌木耳: 3 } into two cart lines. They keep the order in which the dishes are
 * written, and a name that the world doesn't have fails here.
 */
const linesOf = (dishes: Record<string, number>) =>
  Object.entries(dishes).map(([name, number]) => {
    const dish = dishCalled(name)
    return { catering_id: dish.catering_id, number, total: dish.price, catering: dishRecord(dish) }
  })

/** Somebody has begun an order there. */
const begin = (owner: 'buyer' | 'newcomer', dishes: Record<string, number>, info: object = { goCount: 4 }) =>
  Object.assign(openRoom(world, room_id, hero(world, owner), linesOf(dishes)), { info })

it('lets the next guests order what they want once those before them have left', async () => {
  const { seen, peers } = begin('newcomer', { 番茄炒蛋: 1 })
  openApp(table(), { as: 'buyer', world })
  await expect.poll(() => peers.size).toBe(1)
  // This is how the guests before leave: their last sign of life is set back to 0. The page is
  // connected by then, so it lives through the change rather than finding it on arrival.
  seen.set(hero(world, 'newcomer').user_id, 0)
  await button('爽口凉菜').click()
  await more('凉拌木耳').click()
  await expect.poll(ordered).toHaveLength(2)
  await page.getByRole('button', { name: '购物车' }).first().click()
  await page.getByRole('button', { name: '清空购物车' }).click()
  // The newcomer's 番茄炒蛋 has to go as well as the user's own dish, so the user may clear what
  // others left behind.
  await expect.poll(ordered).toEqual([])
})

it('counts every tap when two friends change a dish at once', async () => {
  const { carts } = begin('newcomer', { 拍黄瓜: 1, 凉拌木耳: 3, 花生米: 1 })
  openApp(table(), { as: 'buyer', world })
  // Taken once, before the loop: each round's replacement then calls the real send, not the one of
  // the round before, which waits for its own arrival.
  const { send } = transport
  await page.getByRole('button', { name: '爽口凉菜' }).click() // with a number, once the cart has come
  // Cart line, the user's tap, the friend's change at the same time, and the number that must come
  // out: 1 + 1 + 1 = 3, 3 + 1 - 2 = 2 and 1 - 1 + 1 = 1. A page that sent or kept its own final
  // number would lose the friend's share.
  for (const [line, tap, step, sum] of [
    [carts[0]!, '增加', 1, 3],
    [carts[1]!, '增加', -2, 2],
    [carts[2]!, '减少', 1, 1],
  ] as const) {
    const { name } = line.data.catering
    const counter = page.getByRole('group', { name })
    // The empty function only gives the variable a value for the type checker. A promise runs its
    // executor at once, so arrive is the real resolver before anything can call it.
    let arrive = () => {}
    const arrival = new Promise<void>((go) => (arrive = go))
    // Holds back the tap's cart request until arrive() is called, so the friend's change reaches
    // the room first. Other requests pass without delay.
    transport.send = async (request) => {
      if (request.url.endsWith('/room/cart')) await arrival
      return send(request)
    }
    await counter.getByRole('button', { name: tap }).click()
    await new Promise((resolve) => setTimeout(resolve, 600)) // the new number is on its way
    line.data = { ...line.data, number: line.data.number + step }
    // The world already has the friend's number when the message goes out, and the user's request
    // is let through only after that.
    tellRoom(room(), hero(world, 'newcomer'), 'cart_updated', { cart: line })
    arrive()
    await expect.poll(ordered).toContainEqual([name, sum])
    await expect.element(counter.getByText(String(sum), { exact: true })).toBeVisible()
  }
})

it('shows late friends the table that the owner has, not one that is still free', async () => {
  // The time is made from the present moment, so the page shows it as today's; the second look
  // below relies on that.
  const info = { member_name: '李小满', goCount: 4, tableId: 6102, dates: [todayEntry()], dateArr: [timeNow()] }
  begin('newcomer', {}) // so that it is taken for all others
  const owner = hero(world, 'newcomer')
  const bookingAhead = Object.assign(openRoom(world, bookingRoom(201, owner.user_id), owner), { info })
  // With isShare=1 the page may join the named room but not open one, as joinLinkedRoom has it.
  const card = `isCommon=true&isShare=1&roomId=${bookingRoom(201, owner.user_id)}`
  const { answer } = openApp(`/package1/pages/bookingBox/bookingBox?farmId=201&${card}`, { as: 'buyer', world })
  await see(/二号桌 4人/)
  // Without a table the seat is told by its time: 二号桌 4人 turns into something like 今天12:30 4人.
  // Table 6102 is taken by the other room, so the page must not fall back on what the table list
  // says.
  tellRoom(bookingAhead, owner, 'save_room_info', { info: { ...info, tableId: 0, leiIndex: -1 } })
  await see(/今天\d\d:\d\d 4人/) // the owner has lost it

  await button('退出点餐').click()
  // The room refuses to let go of somebody it doesn't know. The farewell comes only after out()
  // has finished, so this refusal must not stop the user from leaving.
  answer('/orderfood/api/order/room/out', { code: 400, message: '请先加入房间' })
  await button('确认退出').click()
  await see('已退出本次共同点餐')
})

it('tells friends what a dish costs now that the owner had to take out of the order', async () => {
  const { carts, peers } = begin('newcomer', { 拍黄瓜: 1 })
  openApp(table(), { as: 'buyer', world })
  await page.getByRole('button', { name: '爽口凉菜 1' }).click()
  await expect.poll(() => peers.size).toBe(1)
  // Set after the page has loaded its dishes, so the card still has the old price until the
  // deletion makes the page renew it. Prices count in hundredths: 1580 shows as 15.80.
  dishCalled('拍黄瓜').price = 1580
  // pop() takes the line out of the room and hands it to the message in one step. The check below
  // asks for the viewport, not mere presence, so the list must not jump away from the dish either.
  tellRoom(room(), hero(world, 'newcomer'), 'cart_deleted', { cart: carts.pop() })
  await expect.element(page.getByRole('article').filter({ hasText: '拍黄瓜' }).getByText('15.80')).toBeInViewport()
})

it('moves no dish under the finger of those who choose while the owner takes one out', async () => {
  const { carts } = begin('newcomer', { 自选下饭菜: 1 })
  openApp(table(), { as: 'buyer', world })
  await page.getByRole('button', { name: '选套餐' }).first().click()
  await button('关闭').click()
  // These words within the set's article are the mark for what the user is looking at: they have
  // to be there before the deletion and still after it.
  const words = page
    .getByRole('article')
    .filter({ hasText: '一家三口套餐' })
    .getByText(/^固定分组/)
  await expect.element(words).toBeVisible()
  dishCalled('自选下饭菜').price = 3800
  tellRoom(room(), hero(world, 'newcomer'), 'cart_deleted', { cart: carts.pop() })
  // The new price proves that the page has dealt with the deletion. Without this wait the last
  // check could pass before anything had happened.
  await expect.element(page.getByText('38.00', { exact: true })).toBeVisible()
  await expect.element(words).toBeVisible()
})

it('keeps the word that a friend has ordered once the service hangs up', async () => {
  const { peers } = begin('newcomer', { 番茄炒蛋: 1 })
  openApp(table(), { as: 'buyer', world })
  await expect.poll(() => peers.size).toBe(1)
  // The room ends with stauts 1, which the page has to tell as an order that a friend has sent.
  endRoom(world, room(), { stauts: 1 })
  const word = page.getByText('好友已经提交了订单~')
  await expect.element(word).toBeVisible()
  dispatchEvent(new Event('online')) // the page would come back at once
  // The word is visible already, so a check right away would prove nothing. The pause gives a
  // reconnection time to replace it.
  await new Promise((resolve) => setTimeout(resolve, 300))
  await expect.element(word).toBeVisible()
})

it('keeps no table for somebody who has left while its room was opening', async () => {
  const { answer } = openApp(table(), { as: 'buyer', world })
  await expect.element(button('开始点餐')).toBeVisible()
  let arrive = () => {}
  // A promise as delay keeps the answer back until arrive() is called, so the user can leave at
  // exactly the moment between question and answer.
  const delay = new Promise<void>((resolve) => (arrive = resolve))
  answer('/orderfood/api/order/room/join', { delay }, { times: 1 })
  await button('开始点餐').click()
  relaunch('/pages/home/home')
  arrive()
  // The room does exist in the world, so the request got through; what must not follow is a
  // connection from a page that is gone.
  await expect.poll(() => world.orderRooms).toHaveLength(1)
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(room().peers.size).toBe(0)
})

it('brings back neither deleted dishes nor another number of people when the owner comes back', async () => {
  const { catering_id } = dishCalled('柴火米饭')
  const wanted = { catering_id, sku_id: 0, action_id: [], material_id: [], portions: {}, number: 2 }
  // Two portions lie in the owner's personal cart, while the room is empty but has cartInitialized
  // set. An owner who enters a new room brings such dishes along; one who comes back to this room
  // must not.
  layDish(world, hero(world, 'buyer'), wanted)
  begin('buyer', {}, { goCount: 4, cartInitialized: true })
  openApp(table(), { as: 'buyer', world })
  await see(/二号桌 4人/)
  // The required dishes stay missing too: nothing is put back for an owner who may have deleted
  // them.
  await expect.element(button('未点必选品')).toBeVisible()
  expect(room()).toMatchObject({ carts: [], info: { goCount: 4 } })
})

it('lets nobody order beside the friends while the room has not answered', async () => {
  begin('newcomer', { 番茄炒蛋: 1 })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { answer } = openApp(table(), { as: 'buyer', world })
  const join = '/orderfood/api/order/room/join'
  // The first attempt to join gets no answer at all, which brings up the button to try again.
  answer(join, { lost: true }, { times: 1 })
  await button('再试一次').click()
  // A second and a half without an answer leaves time for the taps below to fall before the room
  // is there.
  answer(join, { delay: 1500 }, { times: 1 })
  await button('爽口凉菜').click()
  await more('凉拌木耳').click()
  await expect.poll(ordered).toEqual([
    ['番茄炒蛋', 1],
    ['凉拌木耳', 1],
  ])
  // A dish that went into the personal cart instead would be invisible to the friends, so that
  // cart has to stay empty.
  expect(world.dishCart).toEqual([])
})

it('asks visitors at a taken table to sign in for that table, and leads them into no other', async () => {
  // Switches off ordering together, so a taken table can't be joined and the page has to say so.
  world.restaurants[0]!.seting_scan.together = 0
  const { table_id } = world.tables.find(({ name }) => name === '三号桌')!
  openApp(table(table_id), { world })
  await see('餐桌已占有，请换桌')
  await button('开始点餐').click()
  await expect.poll(route).toBe('pages/login/loginOption')
  // The sign-in leads back to the stored address, which therefore has to name this table.
  expect(getStore('enterPage')).toContain(`tableId=${table_id}`)
})

it('leads those who have come back from the sign-in there again once they want to order', async () => {
  // Used twice: the page leads to the sign-in by itself at first, and after the way back only when
  // the user wants to order.
  const isAsked = () => expect.poll(route).toBe('pages/login/loginOption')
  openApp(table(), { world })
  await isAsked()
  await back()
  await button('爽口凉菜').click()
  await more('凉拌木耳').click()
  await button('开始点餐').click()
  await isAsked()
})

it('leads whoever must change tables to a free one, not to strangers who have just sat down', async () => {
  const { table_id } = world.tables.find(({ name }) => name === '三号桌')!
  openApp(table(table_id), { as: 'buyer', world })
  await page.getByRole('radio', { name: '二号桌' }).click()
  // The newcomer sits down after the page has shown 二号桌 as free, so the user's choice rests on a
  // list that is out of date.
  begin('newcomer', { 番茄炒蛋: 1 })
  await button('开始点餐').click()
  await see('餐桌已占有，请换桌')
  // One member means that the user was turned away and not added to the strangers' room.
  expect(room().members).toHaveLength(1)
  await page.getByRole('radio', { name: '荷塘厅' }).click()
  await button('开始点餐').click()
  // The newcomer's room is the first in the world, so the user's own comes second, at index 1.
  await expect.poll(() => world.orderRooms[1]).toMatchObject({ room_id: '201-1-6105', info: { goCount: 6 } })
})

it('leaves it to the owner to choose another table once theirs is lost, for as many people as before', async () => {
  const me = hero(world, 'buyer')
  const contact = { member_name: '林晓雨', member_mobile: me.mobile }
  // The first open date is left out so that 12:00 is still to come at whatever hour the test runs;
  // a seat whose time has passed doesn't hold.
  const when = { dates: buildOpenDates([]).slice(1), dateArr: ['12:00'] }
  const lines = linesOf({ 柴火米饭: 3 })
  openRoom(world, bookingRoom(201, me.user_id), me, lines).info = { ...contact, ...when, goCount: 3, tableId: 6102 }
  const { answer } = openApp('/package1/pages/bookingBox/bookingBox?farmId=201&isCommon=true', { as: 'buyer', world })
  // The order is refused because the table has gone to others in the meantime.
  answer('/api/cateringOrderAdd', { code: 400, message: '餐桌已被预订', data: { errCode: 1 } })
  await button('确认预订').click()
  await button('支付并预订').click()
  await see('餐桌已被预订')
  // Set back to 0 so that the poll below can tell a new request of the page from the earlier ones.
  room().seen.set(me.user_id, 0)
  await expect.element(button('继续选菜')).toBeVisible()
  await expect.poll(() => room().seen.get(me.user_id)).toBeTruthy() // the page has asked what the room holds
  await new Promise((resolve) => setTimeout(resolve, 300))
  await see(/就餐信息：.*12:00 3人/)
  // Only the table is given up. The three people stay, in the room as well as on the page.
  expect(room().info).toMatchObject({ goCount: 3, tableId: 0 })
})

it('takes no order while the restaurant is closed, and opens no room', async () => {
  // Replaces the whole day that beforeEach has set, and does so before the page opens.
  world.restaurants[0]!.trade_time.period = [{ start: '', end: '' }]
  openApp(table(), { as: 'buyer', world })
  await see('餐厅已打烊')
  await button('选套餐').first().click()
  await expect.element(button('预约')).not.toBeInTheDocument()
  expect(world.orderRooms).toEqual([])
})

it('takes a table for free when the service has nothing to say of it, and leaves with one tap where it must', async () => {
  world.restaurants[0]!.qualification = 1
  const { answer } = openApp(table(), { as: 'buyer', world })
  // Success without any data: the page must read it as a table that nobody has, not as a failure.
  answer('/api/cateringTableScan', { code: 200 })
  let arrive = () => {}
  const delay = new Promise<void>((resolve) => (arrive = resolve))
  // Kept back until 开始点餐 shows, which proves that the menu doesn't wait for this answer. Once it
  // arrives, a single tap on 返回页面 has to end on the farm's page.
  answer('/api/ma/farmBusinessProfile/qualificationStatus', { delay })
  await expect.element(button('开始点餐')).toBeVisible()
  arrive()
  await button('返回页面').click()
  await expect.poll(route).toBe('package3/pages/farm/farm')
})
