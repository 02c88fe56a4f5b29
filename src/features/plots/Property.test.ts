/*
 * Drives the pages about a buyer's plots in a browser: fetching produce and paying its fees,
 * giving plots away, and revoking either. The browser tests act through visible labels and compare
 * the screen with `world`, the data behind the server's answers. `answer` changes or delays what
 * the server says, and `reopenApp` reloads in the middle of a task. The last tests call the plain
 * functions directly. Amounts in `world` are in fen, those on the screen in yuan.
 */
import { expect, it, onTestFinished } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { back, topPage } from '@/host'
import { openApp, reopenApp, scrollTo, see } from '@/testing'
import { codeOf } from './gifts'
import { plotFacts, plotState, type PropertyPlot } from './property'
import { cleanQuantity } from './retrieval'

type World = ReturnType<typeof openApp>['world']
const property = '/package3/pages/property/property'
const gifts = '/package3/pages/property/protransfer/protransfer'
const card = (name: string) => page.getByRole('article').filter({ hasText: name })
/**
 * The exact name keeps 支付 from also matching longer labels that contain it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * Gives the record in `world` itself and not a copy, so a test can keep it and read what an action
 * has changed. A missing one shows up only when it is used.
 */
const holding = (world: World, user_id: number, name: string) =>
  world.holdings.find((one) => one.user_id === user_id && one.name === name)!

async function openCard(name: string) {
  await scrollTo(name)
  await card(name).getByRole('button', { name: '展开' }).click()
}

it('has some produce sent in a gift box, pays the fees to the fen and once, and shows what is left', async () => {
  const { world, answer } = openApp(property, { as: 'buyer' })
  await openCard('阿婆的包月菜地A2')
  answer('/api/addressList', { delay: 60_000 }, { times: 1 }) // nothing is sent without an address
  await card('阿婆的包月菜地A2').getByRole('button', { name: '取回' }).click()
  await page.getByPlaceholder('请输入取回数量').fill('5')
  // The box adds 7.50 to the fee: 1.45 becomes 8.95, which is stored as 895 fen.
  await see('￥1.45')
  await page.getByText('礼盒包装').click()
  await see('￥8.95')
  // Two quick clicks must leave one order; the count of retrievals below would be higher
  // otherwise.
  await userEvent.dblClick(button('提交取回订单'))
  await button('支付').click()
  await see('支付成功')
  await expect.poll(() => topPage.value?.address).toBe('/package3/pages/property/record/record')
  // Taking 5 leaves 34, so the plot held 39 before, and the card has to show 34 after the way
  // back.
  expect(world.retrievals.at(-1)).toMatchObject({ number: 5, after: 34, fee: 895 })
  expect(world.retrievals).toHaveLength(6)
  await back()
  await expect.poll(() => topPage.value?.address).toBe(property)
  await expect.element(card('阿婆的包月菜地A2').getByText('持有：34斤')).toBeVisible()
})

it('has the order as it was after a reload, and is never paid twice', async () => {
  const { world, answer } = openApp(property, { as: 'buyer' })
  await openCard('阿婆的包月菜地A2')
  await card('阿婆的包月菜地A2').getByRole('button', { name: '取回' }).click()
  await page.getByRole('button', { name: /林晓雨/ }).click()
  await page.getByText(/商鼎国际/).click()
  await page.getByPlaceholder('请输入取回数量').fill('5')
  await page.getByText('礼盒包装').click()
  const chosen = world.addresses.find(({ address }) => address.includes('商鼎国际'))!
  chosen.mobile = '19900001001'
  // With the ids as text, the address chosen before the reload is found again only if the kind of
  // id makes no difference.
  const list = world.addresses.map((one) => ({ ...one, address_id: String(one.address_id) })) // other lists have numbers
  answer('/api/addressList', { code: 200, data: { list } })
  await reopenApp()
  await see('￥8.95')
  // The new number shows that the address was read again after the reload and not restored as it
  // was when chosen.
  await expect.element(page.getByRole('button', { name: /商鼎国际/ })).toHaveTextContent('19900001001')
  await button('提交取回订单').click()
  await see('微信支付')
  // The payment goes through without the page hearing of it in time, as the app is reloaded at
  // once. The page must then lead to the records and not offer to pay again.
  world.payments.at(-1)!.onPaid()
  await reopenApp()
  await button('查看取回记录').click()
  await see('取回数量：5斤')
  await back()
  await expect.poll(() => topPage.value?.address).toBe(property)

  await scrollTo('阿婆的包月菜地A2')
  await card('阿婆的包月菜地A2').getByRole('button', { name: '取回' }).click()
  await page.getByPlaceholder('请输入取回数量').fill('1')
  await button('提交取回订单').click()
  await button('支付').click()
  await expect.poll(() => topPage.value?.address).toBe('/package3/pages/property/record/record')
  // Even with a reload on the records page, going back must reach the plots and not the form that
  // has been paid.
  await reopenApp()
  await back()
  await expect.poll(() => topPage.value?.address).toBe(property)
})

it('sends to no address that was deleted', async () => {
  const { world } = openApp(property, { as: 'buyer' })
  await openCard('阿婆的包月菜地A2')
  await card('阿婆的包月菜地A2').getByRole('button', { name: '取回' }).click()
  await page.getByRole('button', { name: /林晓雨/ }).click()
  await page.getByText(/商鼎国际/).click()
  const chosen = page.getByRole('button', { name: /商鼎国际/ })
  await expect.element(chosen).toBeVisible()
  // Opens the address list again from the form, so that the address disappears while the form lies
  // underneath.
  await chosen.click()
  world.addresses = world.addresses.filter(({ address }) => !address.includes('商鼎国际'))
  await back()
  // On its return the form has to drop the deleted address and fall back to one that still exists.
  await expect.element(chosen).not.toBeInTheDocument()
  await expect.element(page.getByRole('button', { name: /林晓雨/ })).toBeVisible()
})

it('takes back what still waits, with its fees', async () => {
  const { world } = openApp('/package3/pages/property/record/record', { as: 'buyer' })
  const { stock } = holding(world, 1001, '阿婆的包月菜地A2')
  await button('撤销取回').first().click()
  // The second 已取消 is awaited because one such record is there from the start.
  await expect.element(page.getByText('已取消').nth(1)).toBeVisible()
  expect(stock!.surplus).toBe(40)
  // The record just revoked no longer has this button, so `first()` now means another one, which
  // turns out to be sent already.
  await button('撤销取回').first().click()
  await see('已经发货，不能撤销')
})

it('gives the plot whose card is open to somebody, who alone receives it', async () => {
  const { world } = openApp(property, { as: 'buyer' })
  // Gives the receiver the number that is typed below.
  world.users.find(({ user_id }) => user_id === 1003)!.mobile = '19900001003'
  await openCard('甜糯玉米小地块A1')
  await button('转赠').click()
  // This number has eleven digits too, so the refusal is about how it begins and not about its
  // length.
  await page.getByPlaceholder('请输入接收人手机号码').fill('12800001003')
  await button('确认').click()
  await see('号码格式错误')
  await button('转赠').click()
  // Spaces between the digits are accepted, as the gift is made with this number.
  await page.getByPlaceholder('请输入接收人手机号码').fill('199 0000 1003')
  await button('确认').click()
  await expect.poll(() => topPage.value?.address).toBe(gifts)
  await expect.element(card('甜糯玉米小地块A1').getByText('未接收')).toBeVisible()
  const { code } = world.gifts.at(-1)!

  // The same `world` is passed on, so the newcomer finds the gift that the buyer has just made.
  openApp(gifts, { as: 'newcomer', world })
  await button('兑换码获取').last().click()
  await page.getByPlaceholder('请输入地块兑换码').fill(` ${code.toLowerCase()} `) // as it was copied from a chat
  await button('确认').click()
  await see('接收成功')
  // The giver's record stays and is marked with 2, while the receiver gets a record of their own
  // that starts at 0.
  expect(holding(world, 1001, '甜糯玉米小地块A1').passon).toBe(2)
  expect(holding(world, 1003, '甜糯玉米小地块A1').passon).toBe(0)
})

it('revokes a gift, and says what may have happened when the answer is lost', async () => {
  const { world, answer } = openApp(gifts, { as: 'buyer' })
  const given = holding(world, 1001, '竹林跑山鸡认养A5')
  // The server carries out the change and just its answer is lost. The page can't know this at
  // first, so it says that it may be done and then shows the real state.
  answer('/api/passonEdit', { lost: 'answer' }, { times: 1 })
  await card(given.name).getByRole('button', { name: '撤销转赠' }).click()
  await button('确认').click()
  await see('可能已经办好')
  await expect.element(card(given.name).getByText('已撤销')).toBeVisible()
  expect(given.passon).toBe(0)
})

it('shows the field that is typed in above the foot once the keyboard leaves little room', async () => {
  openApp(property, { as: 'buyer' })
  await openCard('阿婆的包月菜地A2')
  await card('阿婆的包月菜地A2').getByRole('button', { name: '取回' }).click()
  const field = page.getByPlaceholder('请输入取回数量')
  await field.click()
  const { innerWidth, innerHeight } = window
  // Registered before the window shrinks, so that later tests get the old size back even if this
  // one fails.
  onTestFinished(() => page.viewport(innerWidth, innerHeight))
  await page.viewport(320, 220)
  const foot = button('提交取回订单')
  const edge = (place: typeof field, side: 'top' | 'bottom') => place.element().getBoundingClientRect()[side]
  // The difference is positive once the field's lower edge lies above the upper edge of the foot.
  await expect.poll(() => edge(foot, 'top') - edge(field, 'bottom')).toBeGreaterThan(0)
})

it('can’t fetch anything without knowing of which plot', async () => {
  openApp('/package3/pages/property/retrieve/retrieve', { as: 'buyer' })
  await see('这里的内容已经不在了')
})

// The second argument is the most that can be taken: 99 becomes 46. A leading zero is dropped from
// 012, a single 0 stays, and fractions, words and 00 give empty text.
it.each([
  ['00', ''],
  ['1.5', ''],
  ['五', ''],
  ['012', '12'],
  ['0', '0'],
  ['99', '46'],
])('makes %j of what was typed into %j', (typed, quantity) => expect(cleanQuantity(typed, 46)).toBe(quantity))

it('tells the state of a plot and its contract', () => {
  // The cast lets a plot have just the fields that matter here; the variants below change a few of
  // them.
  const plot = { harvest: 1, status: 1, assets: { surplus: 0 }, unit: '斤', money: 1230 } as PropertyPlot
  expect(plotState(plot).text).toBe('无库存')
  // Before the harvest `assets` is an empty list and not an object, and the text differs from that
  // of a plot whose stock is used up.
  expect(plotState({ ...plot, harvest: 0, assets: [] }).text).toBe('待入库')
  expect(plotFacts(plot)).toContainEqual(['签约金额', '12.3元'])
  // The same 1230 fen are now the price of one share, and the amount left is counted in shares
  // instead of 斤.
  const invested = { ...plot, harvest: 0, status: 4, break: 0 } as PropertyPlot
  expect(plotState(invested)).toMatchObject({ label: '剩余数量', text: '1份' })
  expect(plotFacts(invested).slice(-2)).toEqual([
    ['上架份数', '自定义'],
    ['每份单价', '12.3元'],
  ])
  // A scanned link and a code typed by hand must give the same code.
  expect([codeOf(`${location.origin}/passonscantest/AB12`), codeOf('AB12')]).toEqual(['AB12', 'AB12'])
})
