/*
 * Orders at a farm's restaurant, from the choice of a seat to the confirmation page, alone or
 * together with friends. Each test gets a fresh `world`, may change it, and then starts the app
 * through `enter` or `openApp`. `fillSeat` completes the seat form, and the text it is given
 * decides which way the order goes on. Carts and shared rooms are checked in the world, the rest
 * on the screen and the page stack.
 */
import { beforeEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, getStore, openPages } from '@/host'
import { openApp, payFromWallet, see } from '@/testing'
import { hero } from '../../../sandbox/account/people'
import { bookingRoom, openRoom } from '../../../sandbox/restaurant/rooms'
import { seed, type World } from '../../../sandbox/world'

const farm = '/package3/pages/farm/farm?id=201&open=2'
const top = () => openPages().at(-1)!
const button = (name: string) => page.getByRole('button', { name, exact: true })
/** Shorter when today has no time left. */
const bookSeat = page.getByRole('button', { name: /^预约(座位)?$/ })
/**
 * Dishes share button labels such as 选套餐, so a button is looked for within its dish's card.
 */
const dish = (name: string) => page.getByRole('article').filter({ hasText: name })

/** The restaurant is open, whenever this runs. */
let world: World
// Tests change hours, carts and rooms; with a shared world one would spoil the next.
beforeEach(() => {
  world = seed()
  world.articles = world.articles.filter(({ cate_id }) => cate_id !== 2) // films take a busy machine's time
  for (const { trade_time } of world.restaurants) trade_time.period = [{ start: '00:00', end: '23:59' }]
})
/**
 * Turns the cart into pairs of name and number, in the cart's order. A dish that the world doesn't
 * know makes it throw.
 */
const ordered = () =>
  world.dishCart.map(({ wanted }) => [
    world.dishes.find(({ catering_id }) => catering_id === wanted.catering_id)!.name,
    wanted.number,
  ])

async function enter(as?: 'buyer') {
  const app = openApp(farm, { as, world })
  await button('关闭').click()
  return app
}
async function fillSeat(text: string) {
  await bookSeat.click()
  await page.getByPlaceholder('请输入联系人名称').fill('林晓雨')
  // Tomorrow has times left at whatever hour the test runs.
  await page.getByRole('radio', { name: '明天' }).click()
  await button(text).click()
}

// An error arrives and can be caught, but a promise that never settles would hold up whoever waits
// for it.
it.each([
  ['fail', { status: 502 }],
  ['keep silent', { delay: new Promise<void>(() => {}) }],
])('serves while the rooms of friends who order together %s', async (_, instead) => {
  // Repeats `enter` by hand, since the override has to stand before the menu is waited for and
  // closed.
  const { answer } = openApp(farm, { as: 'buyer', world })
  answer('/orderfood/*', instead)
  await button('关闭').click()
  await expect.element(dish('一家三口套餐')).toBeVisible()
  await bookSeat.click()
  await expect.element(page.getByPlaceholder('请输入联系人名称')).toBeVisible()
})

it('has no word on its hours where the farm has told none', async () => {
  // Takes back, for this farm alone, the hours that `beforeEach` has set.
  world.restaurants.find(({ farm_id }) => farm_id === 201)!.trade_time.period = []
  await enter('buyer')
  await see('餐厅已休息，可预约其他日期哦~')
  await bookSeat.click()
  await expect.element(page.getByPlaceholder('请输入联系人名称')).toBeVisible()
  expect(page.getByText(/营业时间|打烊中/).query()).toBeNull()
})

it('books a table with exactly the dishes that were tapped', async () => {
  await enter('buyer')
  await fillSeat('继续选菜')
  await see('已自动将必点菜品加入至购物车')
  await button('爽口凉菜').click()
  const more = dish('凉拌木耳').getByRole('button', { name: '增加' })
  await more.click()
  // The first tap has to be in the cart before the next two follow at once; 1 + 2 gives the 3
  // expected below.
  await expect.poll(ordered).toContainEqual(['凉拌木耳', 1])
  await more.click()
  await more.click()
  await button('确认预订').click()
  await expect.poll(() => top().fullPath).toBe('/package1/pages/bookingInf/bookingInf')
  // Nobody tapped the rice: its 2 portions are the required dish that was added automatically.
  expect(ordered()).toEqual([
    ['柴火米饭', 2],
    ['凉拌木耳', 3],
  ])
})

it('opens the confirmation once for a table alone, with the required dishes; a lost table is chosen anew', async () => {
  const { answer } = await enter('buyer')
  answer('/api/ma/catering/customer/autoGetShopCart', { delay: 300 }, { times: 1 })
  await fillSeat('直接订座')
  await see('柴火米饭')
  // The slow cart leaves time for a second opening, so the whole stack is compared: `bookingInf`
  // may be there once only.
  expect(openPages().map(({ route }) => route.split('/').at(-1))).toEqual(['farm', 'bookingInf'])

  // The refusal comes once, after the page was filled in. The buyer must land on the restaurant
  // again, with the seat form open.
  answer('/api/cateringOrderAdd', { code: 400, message: '餐桌已被预订', data: { errCode: 1 } }, { times: 1 })
  await payFromWallet()
  await button('支付并预订').click()
  await expect.element(button('继续选菜')).toBeVisible()
  expect(top().fullPath).toBe(farm)
})

it('leads visitors to the sign-in and back to the restaurant', async () => {
  await enter()
  await dish('一家三口套餐').getByRole('button', { name: '选套餐' }).click()
  await expect.poll(() => top().route).toBe('pages/login/loginOption')
  // The stored address includes `open=2`, so the way back leads to the restaurant and not just to
  // the farm.
  expect(getStore('enterPage')).toBe(farm)
})

it('goes on at the menu page once friends have been invited', async () => {
  await enter('buyer')
  await fillSeat('继续选菜')
  await button('共同点餐').click()
  // An invitation that is called off must leave the button usable for the next try.
  await button('取消').click()
  await button('共同点餐').click()
  await button('发送').click()
  await see('取消点餐')
  await back()
  await expect.element(button('共同点餐中')).toBeVisible()
  await dish('一家三口套餐').getByRole('button', { name: '选套餐' }).click()
  await expect.poll(() => top().route).toBe('package1/pages/bookingBox/bookingBox')
})

/** An order that the buyer began yesterday, for "明天". */
function beginYesterday(time: string, daysAhead: number) {
  const dayAt = (ahead: number, text: string) => {
    const day = new Date(Date.now() + ahead * 86_400_000)
    // Pads single digits only: 3-7 becomes 03-07, while 12-10 stays as it is.
    const date = `${day.getMonth() + 1}-${day.getDate()}`.replace(/\b\d\b/g, '0$&')
    return { date, dateTo: date, text, year: day.getFullYear() }
  }
  // The days carry the names they had yesterday, so the entry called 明天 is today's date.
  const dates = [dayAt(-1, '今天'), dayAt(0, '明天')]
  // `datesCurrent` is an index into `dates`: 1 means today and 0 yesterday. `dateIndex` 1 picks
  // the given time, not 07:00.
  const when = { dates, datesCurrent: daysAhead, dateArr: ['07:00', time], dateIndex: 1 }
  const me = hero(world, 'buyer')
  const contact = { member_name: '林晓雨', member_mobile: '13800001001' }
  openRoom(world, bookingRoom(201, me.user_id), me).info = { ...contact, goCount: 6, tableId: 6105, ...when }
}

it('finds the order that was begun with friends yesterday, and gives its day the name of today', async () => {
  beginYesterday('23:59', 1)
  await enter('buyer')
  // The room still says 明天 for this date, so the name has to be worked out anew from the date.
  await see(/今天23:59 荷塘厅 6人/)
  await expect.element(button('共同点餐中')).toBeVisible()
})

it('asks once for another time when that of an order with friends has passed', async () => {
  beginYesterday('12:00', 0)
  await enter('buyer')
  await fillSeat('继续选菜')
  await dish('一家三口套餐').getByRole('button', { name: '选套餐' }).click()
  await see('取消点餐')
  // `fillSeat` picks 明天, the second day, so the shared room must now hold 1 in place of the 0 it
  // began with.
  await expect.poll(() => world.orderRooms[0]!.info.datesCurrent).toBe(1)
  await expect.element(bookSeat).not.toBeInTheDocument()
})
