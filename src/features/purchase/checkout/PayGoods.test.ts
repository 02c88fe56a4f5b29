/*
 * Mounts the checkout sheet over a page of a sandboxed app and works it as a buyer does, by role,
 * name and visible text. openSheet starts the sandbox, looks up the goods by name and mounts
 * either that one product or the cart lines of its farm. The tests then tap, wait for text, and
 * compare the orders in the sandbox's world with what the screen promised. sandbox and isShown are
 * shared at module level and set by openSheet, so newest and cartOf have to be called after it. A
 * few cases need no sheet and call farmExtra or shortDistance directly.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, nextTick, provide, ref } from 'vue'
import { back, DeviceError, open, openPages, pageKey, topPage } from '@/host'
import { openApp, see } from '@/testing'
import { usePhone } from '@/testing/device'
import { mount } from '@/testing/mount'
import { ask } from '@/utils/api'
import type { Hero } from '../../../../sandbox/account/people'
import type { CartFarmGroup } from '../cart/cart'
import { shortDistance } from '../pickupPoints'
import { farmExtra, newWishes } from './farmOrder'
import PayCart from './PayCart.vue'
import PayGoods from './PayGoods.vue'

const near = async () => ({ latitude: 30.6306, longitude: 103.6721 })
// Set anew before each test, because one of them swaps the position for a refusal.
beforeEach(() => usePhone('android', { position: near }))

let sandbox: ReturnType<typeof openApp>
/**
 * Lives outside the mounted component so that a test can close and reopen the sheet, and can read
 * here whether the sheet has closed itself.
 */
const isShown = ref(true)
/**
 * A plain string matches as part of a button's name; where that would be too wide, the tests ask
 * for an exact name instead.
 */
const tap = (name: string | RegExp) => page.getByRole('button', { name }).click()
const route = () => openPages().at(-1)!.route
/**
 * Reads the last order at the moment of the call, so an order must have been made by then.
 */
const newest = () => sandbox.world.orders.at(-1)!
/**
 * Goes through the API instead of reading world.cart, as the lines are needed grouped by farm. It
 * asks for one page of ten, so the farm has to be among those.
 */
const cartOf = (farm_id: number) =>
  ask('/api/ma/shoppingCart/list', { current_page: 0, page_size: 10 }, { tell: 'always' }).then(
    (cart) => cart!.list!.find((one) => one.farm_id === farm_id) as CartFarmGroup,
  )

/** Opens the sheet over a page, for some goods or for what lies in the cart from their farm. */
async function openSheet(name: string, { as = 'buyer' as Hero, fromCart = false, lost = [] as string[] } = {}) {
  sandbox = openApp('/agreement/pages/question/question', { as })
  // Each path fails just once, so a second request gets through. This has to be set up before the
  // sheet is mounted and starts asking.
  for (const path of lost) sandbox.answer(path, { lost: true }, { times: 1 })
  const { world } = sandbox
  const { goods_id, farm_id, shipping_methods: methodList } = world.goods.find((one) => one.name === name)!
  // An undefined farm is also what makes the render function below choose PayGoods over PayCart.
  const { farm, group: lines } = fromCart ? await cartOf(farm_id) : { farm: undefined, group: [] }
  const sizeList = world.skus.filter((sku) => sku.goods_id === goods_id)
  // An earlier test may have left it false.
  isShown.value = true
  const onCloseAdd = () => (isShown.value = false)
  mount({
    setup() {
      // The sheet is mounted on its own, not by a page, so it is handed the top page as the one it
      // belongs to. openApp must have run for there to be one.
      provide(pageKey, topPage.value!)
      const info = { goods_id, farm_id, name, sizeList }
      return () =>
        farm
          ? h(PayCart, { farm, lines, methodList, show: isShown.value, onCloseAdd })
          : h(PayGoods, { info, methodList, isPayBtn: true, show: isShown.value, onCloseAdd })
    },
  })
  // orders is a function because a plain number would stay at the count from before the purchase.
  return { ...sandbox, lines, orders: () => world.orders.length }
}

describe('what is ordered is what the screen shows', () => {
  it('asks for the new price when more is paid for than was priced', async () => {
    const { world, orders } = await openSheet('崇禾稻鸭香米')
    const before = orders()
    await see(/立即支付 ￥\d/)
    // Both elements are fetched beforehand so that the two native clicks follow each other with no
    // await between them; a new price can't arrive in that gap.
    const [more, pay] = ['增加', /立即支付/].map((name) => page.getByRole('button', { name }).element() as HTMLElement)
    more!.click()
    pay!.click() // before the new price is asked for by itself
    await see('价格已更新，请确认后再支付')
    expect(orders()).toBe(before)

    // Takes the digits out of the button's label, so that the bill, kept in hundredths, can be
    // compared as text: 17250 would have to read "172.50".
    const [, total] = /￥([\d.]+)/.exec(page.getByRole('button', { name: /立即支付/ }).element().textContent!)!
    await tap(/立即支付/)
    await page.getByRole('dialog', { name: '微信支付' }).getByRole('button', { name: '支付' }).click()
    await expect.poll(route).toBe('package3/pages/order/order')
    expect(world.orders.length).toBe(before + 1)
    expect((newest().bill.reality_price / 100).toFixed(2)).toBe(total)
    expect(newest().farm.goods_list[0]).toMatchObject({ qty: 2 })
    expect(isShown.value).toBe(false)
  })
  it('adds up coupon, beans and member price for lines of the cart, and empties it of them', async () => {
    const { world, lines } = await openSheet('崇禾稻鸭香米', { fromCart: true })
    // Noted before paying, since these lines should be gone from the cart afterwards.
    const ids = lines.map(({ shopping_cart_id }) => shopping_cart_id)
    await page.getByRole('textbox', { name: '使用的农豆' }).fill('1000')
    await tap(/权益优惠/)
    await tap(/新米尝鲜券/)
    await see('共优惠￥15.00')
    // Without exact, any button whose name contains 确认 would match, 确认支付 among them.
    await page.getByRole('button', { name: '确认', exact: true }).click()
    // Rice 2 × 56.80 and duck 89.00, 16.10 less for members, 15.00 by the coupon, 10.00 by beans, 11.00 for the way.
    await see('¥172.50')
    await page.getByRole('radio', { name: '余额支付' }).click()
    await tap('确认支付')
    await page.getByRole('dialog', { name: '支付订单' }).getByRole('button', { name: '确认支付' }).click()
    await see('支付成功')
    // 17_250 is the ¥172.50 seen above and 1500 the coupon's 15.00, while beans counts the beans
    // themselves: 1000 of them took off 10.00.
    expect(newest().bill).toMatchObject({ reality_price: 17_250, beans: 1000, coupon: 1500 })
    expect(world.cart.filter(({ shopping_cart_id }) => ids.includes(shopping_cart_id))).toEqual([])
  })

  it('needs no WeChat, and no money, where a coupon covers it all', async () => {
    const { world } = await openSheet('崇禾稻鸭香米')
    const [buyer] = world.users
    buyer!.wallet.balance = 0
    // Far more than the goods cost, so the total has to stop at 0.00 and not fall below it.
    world.coupons.find(({ title }) => title === '老朋友见面礼')!.discount = 100_000
    await tap(/到店速提/)
    await see(/\d\d:\d\d自提/)
    await tap(/权益优惠/)
    await tap(/老朋友见面礼/)
    await page.getByRole('button', { name: '确认', exact: true }).click()
    await page.getByRole('button', { name: '2.5kg袋装', pressed: true }).click() // it is chosen already
    // With nothing to pay, this choice does not stick: the wallet is the one checked afterwards,
    // and its balance of 0 suffices.
    await page.getByRole('radio', { name: '微信支付' }).click()
    await expect.element(page.getByRole('radio', { name: '余额支付' })).toBeChecked()
    await tap('立即支付 ￥0.00')
    await page.getByRole('dialog', { name: '支付订单' }).getByRole('button', { name: '确认支付' }).click()
    await see('支付成功')
    expect(newest()).toMatchObject({ status: 1, bill: { reality_price: 0 } })
    expect(buyer!.wallet.balance).toBe(0)
  })

  it('says why a chosen coupon no longer counts', async () => {
    const { world } = await openSheet('崇禾稻鸭香米')
    // The loop variable hides the helper of the same name, hence the click through page. Three
    // clicks take the quantity from 1 to 4, where two coupons can be used; at 3 the first one
    // falls short.
    for (let tap = 0; tap < 3; tap++) await page.getByRole('button', { name: '增加' }).click()
    await expect.element(page.getByRole('button', { name: '权益优惠' })).toHaveTextContent('2张')
    await tap(/权益优惠/)
    await tap(/新米尝鲜券/)
    await see('共优惠￥15.00')
    await page.getByRole('button', { name: '确认', exact: true }).click()
    await tap('减少')
    await see(/“新米尝鲜券”不能用了：还差[\d.]+元可用/)

    await tap(/权益优惠/)
    await tap(/老朋友见面礼/)
    await see('共优惠￥5.00')
    await page.getByRole('button', { name: '确认', exact: true }).click()
    // The quantity stands at 3 and the next tap wants 4, but 2 are left: the sheet ends at 2 and
    // gives up the coupon, telling the buyer so.
    world.skus.find(({ name }) => name === '2.5kg袋装')!.stock = 2 // somebody else was quicker
    await tap('增加')
    await see('“老朋友见面礼”没有用上，可以重新选择')
    await expect.element(page.getByRole('button', { name: '数量2，点按修改' })).toBeVisible()
  })

  it('drops an address that can not be served', async () => {
    const { answer } = await openSheet('崇禾稻鸭香米')
    // Waits for the first price, so that the single refusal below meets the request made by the
    // tap and not the one made on opening.
    await see(/立即支付 ￥\d/)
    answer('/api/ma/goodsOrder/getTmpGoodsOrder', { code: 403, message: '送不到这里' }, { times: 1 })
    await tap('增加')
    await see('请选择收货地址')
    await tap(/立即支付/)
    await see('请填写地址')
  })
})

// Twenty minutes on the clock move each time by twenty minutes: 15:00-17:00 becomes 15:20-17:20,
// and 09:30 becomes 09:50.
it.each([
  ['即时配送', '15:00-17:00送达', '15:20-17:20送达', '24.80'],
  ['到店速提', '09:30自提', '09:50自提', '19.80'],
])('shows the next time before it orders, when the last one can’t be kept: %s', async (way, first, next, price) => {
  // Only Date is faked; real timers must go on running, or waiting for text would never end.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-06-07 09:00') })
  const { orders } = await openSheet('当日青菜组合')
  const before = orders()
  await tap(new RegExp(way))
  await see(first)
  vi.setSystemTime(new Date('2027-06-07 09:10'))
  await see(`立即支付 ￥${price}`) // the last way's shows until then
  vi.setSystemTime(new Date('2027-06-07 09:20'))
  // This tap only swaps the time and says so. It takes a second one, with the new time in view, to
  // make the order.
  await tap(/立即支付/)
  await see('原来的时间来不及了')
  await see(next)
  expect(orders()).toBe(before)
  await tap(/立即支付/)
  await expect.element(page.getByRole('dialog', { name: '微信支付' })).toBeVisible()
  // The order exists as soon as the payment dialog shows, before anything is paid.
  expect(orders()).toBe(before + 1)
})

it('names the day anew when the phone is taken up again the next morning', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-06-07 20:00') })
  await openSheet('当日青菜组合')
  await see(/，明天\(周二\)[\d:-]+送达/)
  await open('/agreement/pages/apply/apply')
  // The clock moves while another page is on top, so the sheet meets the new day when its page
  // shows again. Tuesday is the same day in both texts, first as tomorrow, then as today.
  vi.setSystemTime(new Date('2027-06-08 06:00'))
  await back()
  await see(/，今天\(周二\)[\d:-]+送达/)
})

describe('goods that the buyer fetches', () => {
  it('are ordered with a point, a time and a phone number', async () => {
    const { orders } = await openSheet('当日青菜组合')
    const before = orders()
    await tap(/到店速提/)
    await see(/\d\d:\d\d自提/)
    const phone = page.getByRole('textbox', { name: /预留电话/ })
    await phone.fill('1234')
    await tap(/立即支付/)
    await see('请输入正确的手机号')
    expect(orders()).toBe(before)

    await phone.fill('13900001111')
    await tap(/自提时间/)
    await tap(/^明天/)
    await tap('08:30')
    await tap('确定')
    await see(/明天.*08:30自提/)
    await tap(/立即支付/)
    // Calling off the payment does not undo the order: it stays with status 0, and the buyer lands
    // on the order list.
    await tap('取消')
    await see('支付取消')
    await expect.poll(route).toBe('package3/pages/order/order')
    expect(orders()).toBe(before + 1)
    const { recipient, pickup, status } = newest()
    expect(status).toBe(0)
    expect(recipient.recipient_mobile).toBe('13900001111')
    // The time is kept in seconds and Date wants milliseconds. toTimeString gives local time, as
    // the buyer chose it.
    expect(new Date(pickup!.expect_pickup_time * 1000).toTimeString()).toContain('08:30')
  })

  it('need the phone to be found, and a point', async () => {
    // Replaces the position from beforeEach, and must do so before the sheet can ask for it.
    usePhone('android', { position: () => Promise.reject(new DeviceError('getLocation:fail auth deny')) })
    const { world } = await openSheet('当日青菜组合')
    await tap(/到店速提/)
    await see('定位权限未开启')
    await tap('取消')
    await see('林晓雨')

    usePhone('android', { position: near })
    // The phone can be found again, so the empty lists are the only reason left for the message.
    world.farms.forEach((farm) => (farm.pickup_points = []))
    await tap(/到店速提/)
    await see('附近没有自提点，请改用配送')
  })
})

it('asks for no delivery time where the buyer fetches the goods, whatever way the price names', () => {
  const schedule = { preparation: 1800, pickUp: true, windows: [] }
  // A complete time is passed in, so the nulls expected below are not just an unset time handed
  // through.
  const time = { start: 1000, end: 1000, text: '09:00' }
  const extra = farmExtra({ ...newWishes, farm_id: 201, methodList: [3, 1], deliveryType: 3, schedule, time })
  expect(extra).toMatchObject({ expect_start_time: null, expect_end_time: null })
})

it('shows prices to somebody without an address, and leads to one instead of an order', async () => {
  const { world, orders } = await openSheet('崇禾稻鸭香米', { as: 'newcomer' })
  const before = orders()
  await see('默认用户')
  await see(/立即支付 ￥\d/)
  await tap(/立即支付/)
  await expect.poll(route).toBe('package2/pages/edit/edit')
  expect(orders()).toBe(before)

  const me = world.users.find(({ user_name }) => user_name === '李小满')!
  // Stands for an address saved on the edit page. Copying a known one changes only its id, owner
  // and name, not the place. On coming back, useAddress looks again as long as no address has
  // served.
  world.addresses.push({ ...world.addresses[0]!, address_id: 1, user_id: me.user_id, name: '李小满' })
  await back()
  await see('李小满')
})

it('asks again, when it is opened once more, for what a bad line has kept back', async () => {
  const openAgain = async () => {
    isShown.value = false
    // Without this tick both writes would fall together, and a watcher would see no change at all.
    // askWhenShown asks again at each showing until one ask has succeeded.
    await nextTick()
    isShown.value = true
  }
  const lost = ['goods/selfPickupInfo/*', 'goods/goodsServices/*', 'goodsOrder/recipientAddress', 'coupon/sceneList']
  await openSheet('崇禾稻鸭香米', { lost: lost.map((path) => `/api/ma/${path}`) })
  await see('请选择收货地址')
  await openAgain()
  for (const text of ['到店速提', '拓展服务', '林晓雨', /立即支付 ￥\d/]) await see(text)
  const coupons = page.getByRole('button', { name: '权益优惠' })
  // The coupons take one opening more than the rest: still unknown after the second, they are
  // counted after the third.
  await expect.element(coupons).toHaveTextContent('--') // nobody knows yet
  await openAgain()
  await expect.element(coupons).toHaveTextContent('1张')
  await tap(/^＋/)
  await see(/服务费 ¥3.00/)
})

it('says when there is nothing left', async () => {
  await openSheet('明前老川茶')
  await see('售空')
  // The button can still be tapped when sold out, and answers with the reason.
  await tap('暂时无法购买')
  await see('该商品正在备货，可看看其他商品~')
})

// Below a kilometre metres are shown; 9900 still gets a decimal, 12_345 loses it, and 120_000
// meets the cap of 99km+.
it.each([
  [850, '850m'],
  [1234, '1.2km'],
  [9900, '9.9km'],
  [12_345, '12km'],
  [120_000, '99km+'],
])('reads %i metres as %s', (metres, text) => expect(shortDistance(metres)).toBe(text))
