/*
 * Plays whole visits to a restaurant's menu in a browser, from the seat form over the cart to the
 * booking, along with scanned tables, shared orders and failing networks. A fresh world is seeded
 * before each test, changed to suit it, and handed to `openApp`; what the server side then holds
 * is read from the same object. `answer` bends single replies and `transport` all of them. Taps on
 * a dish count only once a seat is confirmed, which is why many tests tap, call `confirmSeat` and
 * tap again.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { back, getStore, openPages, scrollerOf, transport } from '@/host'
import { find, openApp, reopenApp, see } from '@/testing'
import { hero } from '../../../sandbox/account/people'
import { seed, signIn, type World } from '../../../sandbox/world'

const menu = '/package1/pages/bookingBox/bookingBox'
/**
 * Read at each call, so that `expect.poll` can follow a change of page.
 */
const route = () => openPages().at(-1)!.route
const button = (name: string) => page.getByRole('button', { name, exact: true })
/** Shorter when today has no time left. */
const bookSeat = page.getByRole('button', { name: /^预约(座位)?$/ })
const dish = (name: string) => page.getByRole('article').filter({ hasText: name })
const more = (name: string) => dish(name).getByRole('button', { name: '增加' })

/** All restaurants are open, whenever this runs. */
let world: World
beforeEach(() => {
  // Tests change the world freely, so each needs its own.
  world = seed()
  for (const { trade_time } of world.restaurants) trade_time.period = [{ start: '00:00', end: '23:59' }]
})
/**
 * Gives one number for each cart line of the dish. Expecting [4] therefore also proves that the
 * taps made one line, not two with 2 each.
 */
const cartOf = (name: string) => {
  const { catering_id } = world.dishes.find((one) => one.name === name)!
  return world.dishCart.filter(({ wanted }) => wanted.catering_id === catering_id).map(({ wanted }) => wanted.number)
}

/**
 * Picks tomorrow, which has hours left whatever the time of day at which this runs.
 */
async function confirmSeat(text = '继续选菜') {
  await page.getByPlaceholder('请输入联系人名称').fill('林晓雨')
  await page.getByRole('radio', { name: '明天' }).click()
  await button(text).click()
}

it('asks for a seat first, then hands over exactly what was tapped', async () => {
  // In fen, so the price shown is as long as 1168.00.
  world.dishes.find(({ name }) => name === '手撕包菜')!.price = 116_800
  openApp(`${menu}?farmId=202`, { as: 'buyer', world })
  // This tap only opens the seat form and adds nothing: the double click afterwards makes 2, not
  // 3.
  await more('手撕包菜').click()
  await confirmSeat()
  await more('手撕包菜').dblClick() // beside a long price, too, the button stays where it is
  await expect.poll(() => cartOf('手撕包菜')).toEqual([2])
  // Nothing waits between these taps and the booking, so numbers not yet sent must reach the
  // server first: 2 and 2 make 4.
  for (let tap = 0; tap < 2; tap++) await more('手撕包菜').click()
  await button('确认预订').click()
  await expect.element(page.getByText('共4道菜品')).toBeVisible()
  expect(cartOf('手撕包菜')).toEqual([4])
})

it('books a table with its dishes where ids come as texts', async () => {
  openApp(`${menu}?farmId=202`, { as: 'buyer', world })
  const { send } = transport
  // Turns "catering_id":12 into "catering_id":"12" in every reply, and likewise each key that ends
  // in id. Comparing ids strictly as numbers would then lose the dish or its table. The old reply
  // serves as the init, which keeps its status and headers.
  transport.send = async (request) => {
    const reply = await send(request)
    return new Response((await reply.text()).replace(/("\w*id":)(\d+)/g, '$1"$2"'), reply)
  }
  await more('手撕包菜').click()
  await confirmSeat()
  await more('手撕包菜').click()
  await expect.element(dish('手撕包菜').getByRole('button', { name: '减少' })).toBeVisible()
  await button('确认预订').click()
  await expect.element(page.getByText('共1道菜品')).toBeVisible()
  await button('用餐后支付').click()
  await see('下单成功')
})

it('keeps the chosen day over a reload, in the open form and once it is confirmed', async () => {
  // The lost reply below is expected, so errors logged on its account need not fill the output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { answer } = openApp(`${menu}?farmId=202`, { as: 'buyer', world })
  await bookSeat.click()
  await page.getByPlaceholder('请输入联系人名称').fill('林晓雨')
  await page.getByRole('radio', { name: '明天' }).click()
  await reopenApp()
  await expect.element(page.getByRole('radio', { name: '明天' })).toBeChecked()
  await button('继续选菜').click()
  await see(/明天.* 1人/)
  // Lost once: the first reload fails and the next one succeeds. The seat must outlive the failed
  // visit between them.
  answer('/api/farmCatering', { lost: true }, { times: 1 })
  await reopenApp()
  await expect.element(button('再试一次')).toBeVisible()
  await reopenApp()
  await see(/明天.* 1人/)
  await button('确认预订').click()
  await see('直接订座 到店点餐')
  await reopenApp()
  await see('直接订座 到店点餐')
  await back()
  await see(/明天.* 1人/)
  // Holds the booking page back long enough for the user to leave it before its data is there. The
  // half-loaded page must not spoil the chosen day.
  answer('/api/farmCatering', { delay: 1000 }, { times: 1 })
  await button('确认预订').click()
  await expect.poll(route).toBe('package1/pages/bookingInf/bookingInf')
  await back() // before it knows the tables
  await see(/明天.* 1人/)
})

it('keeps the table of those who go back to the menu without paying, before their booking is cancelled', async () => {
  world.dishPlans = []
  // The seed has the buyer sitting at 四号桌 already, so bookings are cleared to make that table
  // free.
  world.bookings = []
  const { answer } = openApp(`${menu}?farmId=201`, { as: 'buyer', world })
  await bookSeat.click()
  await page.getByRole('radio', { name: '明天' }).click()
  await page.getByRole('radio', { name: '四号桌' }).click()
  // Taps tomorrow once more; the table chosen just before has to survive that.
  await confirmSeat()
  await button('爽口凉菜').click()
  await more('拍黄瓜').click()
  await button('确认预订').click()
  await button('支付并预订').click()
  await button('取消').click()
  await see('支付失败')
  // The cancelling of the unpaid booking gets lost, so that booking may still hold the table when
  // the menu shows again. The user's own table must nevertheless stay chosen and be bookable a
  // second time.
  answer('/api/cateringOrderDel', { lost: true }, { times: 1 })
  await back()
  await see(/明天.* 四号桌/)
  await button('确认预订').click()
  await button('支付并预订').click()
  await button('支付').click()
  await see('下单成功')
})

it('shows after a refusal what a dish costs now, or that it is sold out, and keeps the place in the menu', async () => {
  world.dishPlans = []
  world.bookings = []
  // Gives the live record, so changing it alters what the server answers while the page still
  // shows the old state.
  const called = (name: string) => world.dishes.find((one) => one.name === name)!
  openApp(`${menu}?farmId=201`, { as: 'buyer', world })
  await bookSeat.click()
  await confirmSeat()
  await button('爽口凉菜').click()
  await more('拍黄瓜').click()
  await button('确认预订').click()
  await expect.element(page.getByText('共1道菜品')).toBeVisible()
  // Changed after the order page has shown the old price, so that the server refuses the booking.
  // The user must land on the dish with 15.80 beside it, in the category left before.
  called('拍黄瓜').price = 1580
  await button('支付并预订').click()
  await see('拍黄瓜的价格已变动，请重新选择')
  await expect.element(dish('拍黄瓜').getByText('15.80')).toBeInViewport()
  await expect.element(page.getByRole('button', { name: '爽口凉菜' })).toHaveAttribute('aria-current', 'true')

  // The menu was loaded while the dish was still to be had, so its button is there to tap and the
  // refusal comes from the server.
  called('凉拌木耳').surplus = 0
  await more('凉拌木耳').click()
  await see('凉拌木耳库存不足')
  await expect.element(dish('凉拌木耳').getByText('已售罄')).toBeInViewport()
  await expect.element(more('凉拌木耳')).not.toBeInTheDocument()
  // The refusal of one dish must not touch the other that is in the cart.
  expect(cartOf('拍黄瓜')).toEqual([1])
})

it('keeps the hour and the people on another day, and confirms no other table than the one that was chosen', async () => {
  const { answer } = openApp(`${menu}?farmId=202`, { as: 'buyer', world })
  await bookSeat.click()
  await page.getByPlaceholder('请输入联系人名称').fill('林晓雨')
  await page.getByRole('radio', { name: '后天' }).click()
  const late = page.getByRole('radio', { name: '20:00' })
  await late.click()
  const [first, second] = world.tables.filter(({ farm_id }) => farm_id === 202)
  await page.getByRole('radio', { name: first!.name }).click()
  // The form starts at one guest, and two taps make three. The dishes behind it have buttons of
  // the same name, hence the last one.
  for (let guest = 1; guest < 3; guest++) await page.getByRole('button', { name: '增加' }).last().click()
  // Closed without confirming. On reopening, the hour must be both kept and scrolled into sight.
  await button('关闭').click()
  await bookSeat.click()
  await expect.element(late).toBeInViewport()

  let arrive = () => {}
  // The executor runs at once, so `arrive` is the real resolver before anything can call it. The
  // list of tables for the next day waits until then.
  answer('/api/ma/cateringTable/list', { delay: new Promise<void>((go) => (arrive = go)) }, { times: 1 })
  first!.isGone = true
  await page.getByRole('radio', { name: '明天' }).click()
  // Lets the list come only after the tap below, so the form is confirmed while it still shows a
  // table that is gone.
  setTimeout(() => arrive(), 300)
  await button('继续选菜').click()
  await see(`餐桌已被停用或已预订，已换成${second!.name}`)
  // A second tap is needed: the first one only swapped the table and must not confirm a table that
  // nobody chose.
  await button('继续选菜').click()
  await see(`明天20:00 ${second!.name} 3人`)
})

it('keeps a set meal that is half chosen over a reload', async () => {
  openApp(`${menu}?farmId=201`, { as: 'buyer', world })
  // A locator looks anew at each use, so it serves before and after the seat form.
  const choose = dish('一家三口套餐').getByRole('button', { name: '选套餐' })
  await choose.click()
  await confirmSeat()
  await choose.click()
  await page.getByRole('button', { name: /干煸四季豆/ }).click()
  await reopenApp()
  // Only the drinks are chosen after the reload. The dish tapped before must come back by itself,
  // or the meal would not be whole.
  for (let cup = 0; cup < 3; cup++) await page.getByRole('button', { name: /^豆浆/ }).click()
  await button('加入购物车').click()
  await expect.poll(() => cartOf('一家三口套餐')).toEqual([1])
})

it('leads people who are not signed in to the sign-in, and back to this menu', async () => {
  // An empty span closes the restaurant of farm 202 for today; other days can still be booked.
  world.restaurants[1]!.trade_time.period = [{ start: '00:00', end: '00:00' }]
  openApp(`${menu}?farmId=202`, { world })
  await see('餐厅已休息，可预约其他日期哦~')
  await bookSeat.click()
  await expect.poll(route).toBe('pages/login/loginOption')
  // The address is kept with its query, as the menu could not tell without it which farm to show.
  expect(getStore('enterPage')).toBe(`${menu}?farmId=202`)
})

it('finds dishes by a word, and brings back the whole menu with a tap on a category', async () => {
  openApp(`${menu}?farmId=201`, { world })
  await page.getByPlaceholder('搜索').fill('鸡')
  await expect.element(dish('柴火土鸡')).toBeVisible()
  await expect.element(button('茶水饮料')).not.toBeInTheDocument()
  // Tapping a category that the search left over must lift the search, which brings back the
  // drinks that had vanished.
  await button('招牌热菜').click()
  await button('茶水饮料').click()
  await expect.element(dish('老川茶')).toBeInViewport()
})

it('brings a category to the top at the first tap, also one with a single dish', async () => {
  const soups = world.dishGroups.find(({ name }) => name === '柴火炖汤')!
  const [soup] = world.dishes.filter(({ type_id }) => type_id === soups.type_id)
  // Leaves one soup, so that its section is short and the next one could easily be taken for the
  // current one.
  world.dishes = world.dishes.filter((one) => one === soup || one.type_id !== soups.type_id)
  openApp(`${menu}?farmId=201`, { world })
  await button('柴火炖汤').click()
  const section = await find(dish(soup!.name))
  const top = () =>
    section.closest('section')!.getBoundingClientRect().top - scrollerOf(section).getBoundingClientRect().top
  // With -1 digits the tolerance is half of ten, so less than 5 pixels off counts as the top.
  await expect.poll(top).toBeCloseTo(0, -1)
})

it('asks once for groups that do not come, also after a search without a dish, and again at a tap', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const groups = '/api/cateringType'
  const { answer } = openApp(`${menu}?farmId=201`, { as: 'buyer', world })
  const { send } = transport
  let asked = 0
  // Counts the requests for groups and passes each on unchanged.
  transport.send = (request) => {
    if (request.url.endsWith(groups)) asked++
    return send(request)
  }
  const tryAgain = button('没有加载出来，点这里再试')
  const pause = () => new Promise((resolve) => setTimeout(resolve, 300))
  const mend = answer(groups, { status: 502 })
  await expect.element(tryAgain).toBeVisible()
  await pause()
  // The first request may have left before the counter was in place, so 0 and 1 are both right.
  // The pause gives a needless repeat time to show.
  expect(asked).toBeLessThan(2)
  mend()
  await tryAgain.click()
  await expect.element(button('招牌热菜')).toBeVisible()

  // A search without a dish empties the list. The next word has to ask for the groups again,
  // exactly once although they do not come.
  await page.getByPlaceholder('搜索').fill('龙虾')
  await see('暂无更多')
  answer(groups, { lost: true })
  asked = 0
  await page.getByPlaceholder('搜索').fill('鸡')
  await expect.element(tryAgain).toBeVisible()
  await pause()
  expect(asked).toBe(1)
})

it('leads to the dish that the restaurant wants to be ordered', async () => {
  openApp(`${menu}?farmId=201`, { as: 'buyer', world })
  await bookSeat.click()
  await page.getByText('女士').click()
  await confirmSeat()
  await page.getByPlaceholder('搜索').fill('龙虾')
  await see('暂无更多')
  // The search still hides everything, so the button has to lift it before it can scroll to the
  // dish.
  await button('未点必选品').click()
  await expect.element(dish('柴火米饭')).toBeInViewport()
  await new Promise((resolve) => setTimeout(resolve, 300)) // the list has told where it stands
  await expect.element(button('主食点心')).toHaveAttribute('aria-current', 'true')
  expect([getStore('order_linkman'), getStore('order_gender')]).toEqual(['林晓雨', 1]) // for the next time
})

it('asks the guests at a table how many they are, and shares the order with whoever sits there too', async () => {
  world.bookings = world.bookings.filter(({ table_id }) => table_id !== 6102) // others come at six
  world.dishPlans = []
  const { fetch } = openApp(`${menu}?farmId=201&tableId=6102`, { as: 'buyer', world })
  await button('开始点餐').click()
  await expect
    .poll(() => world.orderRooms)
    .toMatchObject([{ room_id: '201-1-6102', info: { goCount: 2, cartInitialized: false } }])

  const friend = signIn(world, 'farmer')
  // Speaks to the room with the friend's token, past the page, so what the page shows can only
  // have come from the room.
  const ask = (address: string, body: object) =>
    fetch(
      new Request(`${location.origin}/orderfood/api/order/room/${address}`, {
        method: 'POST',
        headers: { Authorization: `Bearer ${friend.token}` },
        body: JSON.stringify({ room_id: '201-1-6102', ...body }),
      }),
    )
  await ask('join', {})
  await see('1位好友正在和你一起点餐~')
  const { catering_id, name } = world.dishes.find((one) => one.name === '拍黄瓜')!
  const catering = { catering_id, name, images: [], cate_id: 0, is_check: 0 }
  await ask('cart', { id: '', data: { catering_id, number: 2, total: 1200, sku: {}, catering } })
  await see('好友点了拍黄瓜 *2')
})

// A table booked by others, one in use and one that does not exist: the empty name finds no table
// and falls back to the id 9999.
it.each([
  ['井台边', '糟糕！该餐桌已被预订，换一个餐桌试试吧~'],
  ['三号桌', '餐桌已占有，请换桌'],
  ['', '餐桌二维码失效'],
])('says why nobody can order at the table %s', async (name, text) => {
  const table_id = world.tables.find((one) => one.name === name)?.table_id ?? 9999
  // The scanned address arrives as one encoded parameter, and the farm and table must be read from
  // inside it.
  const q = encodeURIComponent(`https://example.com/?farmId=201&tableId=${table_id}`)
  openApp(`${menu}?q=${q}`, { as: 'farmer', world })
  await see(text)
  if (name === '三号桌') await expect.element(page.getByRole('radio', { name: '二号桌' })).toBeVisible()
})

it('looks at the table again when the first look got no answer', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  world.restaurants[1]!.seting_scan.number = 1
  const { answer } = openApp(`${menu}?farmId=202&tableId=6112`, { as: 'farmer', world })
  answer('/api/cateringTableScan', { lost: true }, { times: 1 })
  await expect.element(button('再试一次')).toBeVisible()
  // The second try fails in another way, with a reply that carries its own message, which must be
  // shown. The third try goes through, so neither failure may be remembered.
  answer('/api/farmCatering', { code: 400, message: '请稍后再试' }, { times: 1 })
  await button('再试一次').click()
  await see('请稍后再试')
  await button('再试一次').click()
  await expect.element(button('开始点餐')).toBeVisible()
})

it('opens the meal of somebody who sits there already, and nothing else', async () => {
  const { table_id } = world.tables.find(({ name }) => name === '四号桌')!
  openApp(`${menu}?farmId=201&tableId=${table_id}`, { as: 'buyer', world })
  await expect.poll(route).toBe('package1/pages/reservationDetail/reservationDetail')
  expect(openPages().at(-1)!.fullPath).not.toContain('open=') // it was booked before: there is nothing to congratulate on
  // No room may be opened for a meal that is already running.
  expect(world.orderRooms).toEqual([])
})

it('keeps the room when the network is gone, and says that it is closed only when it is', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const buyer = hero(world, 'buyer')
  const { answer } = openApp(`${menu}?farmId=201&isCommon=true`, { as: 'buyer', world })
  await see('共同点餐中')
  await expect.poll(() => world.orderRooms.length).toBe(1)
  const [room] = world.orderRooms
  const dropLine = () => room!.peers.forEach((_, peer) => peer.close())
  await userEvent.keyboard('{Escape}')
  // Set before the line is dropped, so that connecting again fails too.
  const mend = answer('/orderfood/*', { lost: true })
  dropLine()
  await more('手撕包菜')
    .or(page.getByRole('button', { name: '增加' }).first())
    .click()
  await see('连接失败，请稍后重试')
  mend()
  // A broken line is no farewell: the buyer stays a member and can come back to the room.
  expect(room!.members).toContain(buyer)
})
