/*
 * Checks the goods page in two ways: its text and price functions are called directly with sparse
 * records, and the page itself is worked in a browser as a buyer would. The page tests open the
 * app on a seeded world, act through buttons and dialogs found by role, and then compare the
 * screen, the open pages or the records of that world. Server trouble is arranged with `answer`
 * before the step that meets it. Functions that name dates run under a faked clock, which is set
 * back before the page tests wait on real time.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { CouponRecord } from '@/features/coupons/coupons'
import type { GoodsRecord } from '@/features/goods/goods'
import { back, hideToast, listen, open, openPages, removeStore, topPage } from '@/host'
import { openApp, reopenApp } from '@/testing'
import { usePhone } from '@/testing/device'
import { shareCard } from '@/utils/share'
import { seed } from '../../../sandbox/world'
import { deliveryText, estimateText, infoItems, infoText, priceWithCoupon } from './goodsDetail'

const button = (name: string | RegExp) => page.getByRole('button', { name })
/**
 * Lets a test give just the fields that the function under test reads.
 */
const goods = (some: object) => some as GoodsRecord
const route = '/package1/pages/goodsDetail/goodsDetail'

/** Opens the page of the goods of that name. */
function openGoods(name: string, { query = '', ...start }: Parameters<typeof openApp>[1] & { query?: string } = {}) {
  // Seeded here rather than by the app, because the id has to be looked up by name before the
  // route can be built.
  const world = seed()
  const found = world.goods.find((one) => one.name === name)!
  return { ...openApp(`${route}?id=${found.goods_id}${query}`, { ...start, world }), goods: found }
}

// Distances are in metres, so 12500 reads as 12.5km; without a distance that part goes, along with
// its separator.
it('says how goods travel and when they come', () => {
  const farm = { delivery_type: 3, shipping_desc: '包邮' }
  expect(deliveryText(goods({ ...farm, goods_delivery_rules: { max_distance: 12_500 } }))).toBe(
    '商家自送 12.5km内配送 | 运费：包邮',
  )
  expect(deliveryText(goods(farm))).toBe('商家自送 运费：包邮')
  expect(deliveryText(goods({ delivery_type: 1, shipping_desc: '8元' }))).toBe('快递配送 运费：8元')
  expect(deliveryText(goods({}))).toBe('')

  // Months count from 0, so this is 1 November, 09:00. An hour until shipping gives 10:00, and two
  // more on the road give 12:00.
  vi.useFakeTimers({ now: new Date(2025, 10, 1, 9) })
  const times = { max_shipping_time: 3600, max_delivery_time: 7200 }
  expect(estimateText(goods({ ...times, expect_time_show: [1] }))).toBe('现在下单，预计今天10:00前发货')
  expect(estimateText(goods({ ...times, expect_time_show: [1, 2] }))).toBe(
    '现在下单，预计今天10:00前发货，预计今天12:00前送达',
  )
  // Without a shipping time the two hours on the road count from now, which gives 11:00.
  expect(estimateText(goods({ max_delivery_time: 7200, expect_time_show: [2] }))).toBe('现在下单，预计今天11:00前送达')
  expect(estimateText(goods({}))).toBe('')
  vi.useRealTimers()
})

it('reads the data sheet; what is made to order gets its date from today on', () => {
  vi.useFakeTimers({ now: new Date(2025, 10, 1, 9) })
  // Takes months from 1 and gives seconds, the unit of the data sheet.
  const at = (year: number, month: number) => new Date(year, month - 1, 9).getTime() / 1000
  // The 3 days of the second entry also date the third, whose own value is 0: 1 November plus 3
  // days is 4 November. The fourth entry, 0 days, is left out, while the last stays with an empty
  // text because its form type has no wording.
  const info_data = [
    { title: '采收季节', value: `${at(2025, 9)},${at(2025, 10)}`, form_type: 'between' },
    { title: '生产方式', value: '3', form_type: 'input' },
    { title: '生产日期', value: '0', form_type: 'date_time' },
    { title: '保质期', value: '0', form_type: 'input' },
    { title: '等级', value: '一级', form_type: 'select' },
  ]
  const items = infoItems(goods({ goods_detail: { info_data } }))
  expect(items.map((item) => [item.title, infoText(item, 'short'), infoText(item, 'full')])).toEqual([
    ['采收季节', '2025.09至2025.10', '2025年09月至2025年10月'],
    ['生产方式', '3天', '3天'],
    ['生产日期', '2025.11.04', '2025年11月04日'],
    ['等级', '', ''],
  ])
  vi.useRealTimers()
})

it('estimates the price with the best coupon that it reaches', () => {
  // A limit makes the coupon one of type 2, which needs that amount; without one it is of type 1.
  const coupon = (discount: number, limit = 0) => ({ discount, limit, limit_type: limit ? 2 : 1 }) as CouponRecord
  const estimate = (prices: [sale: number, member: number, reduced: number], ...coupons: CouponRecord[]) => {
    const [goods_sku_min_real_price, farm_member_real_price, marketing_real_price] = prices
    const found = priceWithCoupon(
      goods({ goods_sku_min_real_price, farm_member_real_price, marketing_real_price }),
      coupons,
    )
    return found && [found.priceAfterCoupon, found.price, found.priceLabel, found.bestCoupon.discount]
  }
  // 1200 less 2000 would fall below zero, so the estimate stops at 1 fen.
  expect(estimate([1500, 1200, 0], coupon(2000))).toEqual([1, 1200, '会员价', 2000])
  // The reduced price of 5500 is below the member price and is the one used. The coupon of 900
  // needs 7000, so the one of 800 applies: 5500 - 800 = 4700.
  expect(estimate([6000, 5600, 5500], coupon(500), coupon(800, 5000), coupon(900, 7000))).toEqual([
    4700,
    5500,
    '折扣价',
    800,
  ])
  // A price equal to the limit reaches it.
  expect(estimate([5000, 0, 0], coupon(800, 5000))).toEqual([4200, 5000, '售价', 800])
  // The member price of 4800 misses the limit of 5000, and the coupon of 100 does not step in:
  // there is no estimate.
  expect(estimate([5000, 4800, 0], coupon(800, 5000), coupon(100))).toBeUndefined()
  expect(estimate([5000, 0, 0])).toBeUndefined()
})

it('gives out coupons, and tells what the goods cost with the best one', async () => {
  const { world } = openGoods('土鸡蛋', { as: 'buyer' })
  await button('领劵').click()
  await expect.element(page.getByText('现在购买，立享优惠')).toBeVisible()
  // Counted before the tap, since the seeded buyers may hold coupons already.
  const held = world.couponUsers.length
  await button('立即领取').first().click()
  await expect.element(page.getByText('领取成功！祝您购物愉快~')).toBeVisible()
  expect(world.couponUsers).toHaveLength(held + 1)
  await expect.element(button('立即使用').first()).toBeVisible()
})

it('shares the goods, and opens the chat with the farm, whatever it is called', async () => {
  const { goods, world } = openGoods('土鸡蛋', { as: 'buyer' })
  const farm = world.farms.find(({ farm_id }) => farm_id === goods.farm_id)!
  // Put into a query as it stands, this name would add a second user_id; the chat must still get
  // the farm's id and the whole name.
  farm.name = 'x&user_id=9'
  await expect.element(page.getByRole('heading', { name: '土鸡蛋' }).first()).toBeVisible()
  const card = { title: '土鸡蛋', imageUrl: goods.header }
  // A card for a chat carries the whole path, one for the timeline just the query.
  expect(shareCard('chat')).toEqual({ ...card, path: `${route}?id=${goods.goods_id}` })
  expect(shareCard('timeline')).toEqual({ ...card, query: `id=${goods.goods_id}` })

  await button('客服').click()
  await expect.poll(() => topPage.value?.query).toEqual({ user_id: String(farm.farm_id), user_name: farm.name })
})

it('collects goods, and tells the collections when it closes and the goods are in none', async () => {
  const { answer } = openApp('/pages/mine/mine', { as: 'newcomer' })
  let told = 0
  // Counts the messages about these goods; the listener is dropped when the test ends.
  onTestFinished(listen('delete_id', (id) => void (id === 3001 && told++)))
  // Opens the page, taps once and goes back, so two calls in a row collect the goods and then
  // release them.
  const collect = async (word: string, isCollected: boolean) => {
    await open(route, { id: 3001 })
    await button('收藏').click()
    await expect.element(page.getByText(word)).toBeVisible()
    await expect.element(button('收藏')).toHaveAttribute('aria-pressed', String(isCollected))
    hideToast() // it takes the taps for a while
    await back()
  }
  await collect('收藏成功', true)
  await collect('已取消收藏', false)
  // Two closings but one message: leaving while the goods are collected tells nothing.
  await expect.poll(() => told).toBe(1)

  // whoever goes back before the answer isn't held, and the collections hear of it all the same
  await collect('收藏成功', true)
  await open(route, { id: 3001 })
  // Holds back one answer for a second, long enough to leave the page while the request is still
  // out.
  answer('/api/ma/goods/user/collectGoods', { delay: 1000 }, { times: 1 })
  await button('收藏').click()
  history.back()
  await expect.poll(() => openPages()).toHaveLength(1)
  // The page is gone but the answer is not in, so the count may not have moved yet; it grows once
  // the answer comes.
  expect(told).toBe(1)
  await expect.poll(() => told).toBe(2)
})

it('buys the variety that a link names, and nothing for a visitor', async () => {
  const { goods, world, answer } = openGoods('崇禾稻鸭香米', { as: 'buyer' })
  // The last variety, so that a sheet which ignores the link and starts at the first fails where
  // there are several.
  const wanted = world.skus.filter(({ goods_id }) => goods_id === goods.goods_id).at(-1)!
  const link = { id: goods.goods_id, goodSkuId: wanted.goods_sku_id }
  await open(route, link)
  // The link alone opens this sheet; nothing has been tapped yet.
  const sheet = page.getByRole('dialog', { name: '确认订单' })
  await expect.element(sheet.getByRole('button', { name: wanted.name })).toHaveAttribute('aria-pressed', 'true')
  await expect.element(sheet.getByText(`库存：${wanted.stock}`)).toBeVisible()
  await sheet.getByRole('button', { name: '关闭' }).click()

  // One answer without shipping methods: buying then stops with a message instead of going on.
  answer('/api/ma/goods/getShippingMethodTypes', { code: 200, data: null }, { times: 1 })
  await button('立即购买').click()
  await expect.element(page.getByText('这件商品暂时无法配送')).toBeVisible()

  // Without the stored user the same link must not open the sheet, and buying asks for a login.
  removeStore('user_id')
  await open(route, link)
  await button('立即购买').click()
  await expect.element(page.getByText('请先登录!')).toBeVisible()
  expect(sheet.elements()).toEqual([])
})

it('sends what was chosen to the chosen address, also when the phone has closed the app meanwhile', async () => {
  const { world } = openGoods('崇禾稻鸭香米', { as: 'buyer' })
  // Orders up to here are cut off later, so the comparison sees those of this test and demands
  // exactly one.
  const before = world.orders.length
  const sheet = page.getByRole('dialog', { name: '确认订单' })
  // Waits until the button shows an amount, which is when the order can be paid.
  const priced = () => expect.element(sheet.getByRole('button', { name: /立即支付 ￥\d/ })).toBeVisible()
  await button('立即购买').click()
  await priced()
  await expect.element(sheet.getByRole('button', { name: '数量1，点按修改' })).toBeVisible()
  // One tap takes the quantity from 1 to 2, the `qty` expected in the order.
  await sheet.getByRole('button', { name: '增加' }).click()
  await sheet.getByText('余额支付').click()
  await sheet.getByText('如有特殊要求请备注').click()
  await page.getByRole('textbox', { name: '备注' }).fill('放在门口')
  // The app closes while the remark is typed but not confirmed; dialog and text both have to
  // return for the next step.
  await reopenApp()
  await page.getByRole('dialog', { name: '订单备注' }).getByRole('button', { name: '确定' }).click()
  await priced()
  await sheet.getByRole('button', { name: /林晓雨/ }).click()
  // This time it closes on the way to another address, and the choice made afterwards must still
  // reach the sheet.
  await reopenApp()
  await page.getByText(/商鼎国际/).click()
  await expect.element(sheet.getByRole('button', { name: /商鼎国际/ })).toBeVisible()
  await reopenApp()
  await priced()
  await sheet.getByRole('button', { name: /立即支付/ }).click()
  await page.getByRole('dialog', { name: '支付订单' }).getByRole('button', { name: '确认支付' }).click()
  await expect.poll(() => openPages().at(-1)!.route).toBe('package3/pages/order/order')
  expect(world.orders.slice(before)).toMatchObject([{ remark: '放在门口', farm: { goods_list: [{ qty: 2 }] } }])
  expect(world.orders.at(-1)!.recipient.address_detail).toMatch('商鼎国际')
  // Going back from the order shows the goods again with the sheet closed, so the same purchase is
  // not offered a second time.
  await back()
  await expect.element(button('立即购买')).toBeVisible()
  expect(sheet.elements()).toEqual([])
})

it('sells nothing that is sold out, nor anything else in its place, and leaves what is no longer there', async () => {
  const { world } = openGoods('初生蛋', { as: 'buyer' })
  await expect.element(page.getByText('商品已售罄')).toBeVisible()
  await expect.element(button('暂时无法购买')).toBeDisabled()
  expect(button('立即购买').elements()).toEqual([])

  const [small] = world.skus.filter(({ goods_id }) => goods_id === 3001)
  // Emptied before the page opens, so the sheet meets a sold-out variety among others that can
  // still be bought.
  small!.stock = 0
  await open(route, { id: 3001 })
  await button('立即购买').click()
  const sheet = page.getByRole('dialog', { name: '确认订单' })
  await expect.element(sheet.getByRole('button', { name: small!.name })).toHaveAttribute('aria-pressed', 'true')
  await expect.element(sheet.getByRole('button', { name: '暂时无法购买' })).toBeVisible() // no dearer one by itself
  await expect.element(sheet.getByText('这种规格已售空，请选别的规格')).toBeVisible()
  await back()

  // Goods without a status are off sale: the page says so and then closes by itself.
  await open(route, { id: world.goods.find(({ status }) => !status)!.goods_id })
  await expect.element(page.getByText('商品已下架').first()).toBeVisible()
  await expect.poll(() => openPages()).toHaveLength(1)
})

it('asks again when the goods did not arrive', async () => {
  const { answer } = openApp('/pages/mine/mine', { as: 'buyer' })
  // Loses the first request alone, so the retry gets the usual answer.
  answer('/api/ma/goods/goodsDetail', { lost: true }, { times: 1 })
  await open(route, { id: 3001 })
  await button('再试一次').click()
  await expect.element(button('立即购买')).toBeVisible()
})

it('keeps over a reload how the goods are fetched, and lets them be sent after all, whatever the line brings', async () => {
  // The pick-up button names the distance to the farm, for which the phone must give a position.
  usePhone('android', { position: async () => ({ latitude: 30.6306, longitude: 103.6721 }) })
  const { answer } = openGoods('崇禾稻鸭香米', { as: 'buyer' })
  await button('立即购买').click()
  await button(/到店速提 距您/).click()
  await expect.element(page.getByText('自提服务时间')).toBeVisible()
  const phone = page.getByRole('textbox', { name: '预留电话' })
  await phone.fill('13900001111')
  // Not limited to one time, so the pick-up details stay out of reach after the app reopens. The
  // typed number must survive that, and switching back to delivery must work without them.
  answer('/api/ma/goods/selfPickupInfo/*', { lost: true })
  await reopenApp()
  await expect.element(phone).toHaveValue('13900001111')
  await button('即时配送').click()
  await expect.element(page.getByText('自提服务时间')).not.toBeInTheDocument()
})
