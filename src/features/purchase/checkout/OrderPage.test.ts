/*
 * Takes the order page from handed-over goods to paid orders, in a browser and against a seeded
 * world. settle builds the goodsPay entry that the page starts from, and openOrder stores it for
 * two farms, rice first and tea second. Tests then change addresses, coupons, beans or stock,
 * partly on the page and partly behind its back in the world, and compare the screen with the
 * orders, quotes and wallet found there. Most wait for priced() before going on, because the total
 * has to come from the server first.
 */
import { describe, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { payLine, type GoodsPayGroup } from '@/features/goods/goods'
import { back, getStore, open, openPages, relaunch, setStore } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { seed, type World } from '../../../../sandbox/world'
import type { QuoteGoods } from '../quote'
import { quoteLines, type OrderLine } from './orderPage'

/** What the buyer's cart holds of these goods, as it is settled; each from a farm of its own. */
const settle = ({ cart, skus, goods, farms }: World, names: string[]) =>
  names.map((name): GoodsPayGroup => {
    const { goods_id, farm_id, shipping_methods } = goods.find((one) => one.name === name)!
    const farm = farms.find((one) => one.farm_id === farm_id)!
    const ofGoods = skus.filter((sku) => sku.goods_id === goods_id)
    // The seeded cart must already hold a variety of each named goods; otherwise there is no line
    // and the next statement throws.
    const line = cart.find(({ goods_sku_id }) => ofGoods.some((sku) => sku.goods_sku_id === goods_sku_id))!
    const goods_sku = skus.find((sku) => sku.goods_sku_id === line.goods_sku_id)!
    return {
      farm_id,
      fram_header: farm.header,
      fram_name: farm.name,
      methodList: [...shipping_methods].sort((one, other) => other - one) as GoodsPayGroup['methodList'],
      group: [payLine({ ...line, goods_id, goods: { name }, goods_sku, serveObj: null })],
    }
  })

const [rice, tea] = ['崇禾稻鸭香米', '高山绿茶']
function openOrder(as: 'buyer' | 'newcomer' = 'buyer', prepare: (world: World) => void = () => {}) {
  const world = seed()
  // Changes are made before the goods are settled and the app starts, so the page never sees the
  // world without them.
  prepare(world)
  return openApp('/package1/pages/pay/pay', { as, world, stored: { goodsPay: settle(world, [rice, tea]) } })
}

const payButton = page.getByRole('button', { name: '确认支付' })
/**
 * The index is the farm's place in the order: 0 for the rice, 1 for the tea.
 */
const beans = (farm: number) => page.getByRole('textbox', { name: '使用的农豆' }).nth(farm)
const route = () => openPages().at(-1)!.route
const priced = () => expect.element(page.getByText(/合计 ¥/)).toBeVisible()

it('costs what it says, with a coupon of each farm, beans at one and a time of choice, and leaves the wallet once', async () => {
  const { world } = openOrder()
  await priced()
  const [buyer] = world.users
  // Both are taken as plain numbers before anything is bought, since paying changes the wallet and
  // adds to the orders in place.
  const [money, before] = [buyer!.wallet.balance, world.orders.length]

  await page.getByText('商家自送').click()
  const day = page.getByRole('button', { name: /\(周.\)$/ }).last()
  await day.click()
  await page.getByRole('button', { name: '15:30~16:00' }).click()
  // Going to the third day and back to the last proves that the chosen half hour does not hang on
  // the day.
  await page
    .getByRole('button', { name: /\(周.\)$/ })
    .nth(2)
    .click()
  await day.click() // the hour stays
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByText('权益优惠').click()
  await page.getByRole('button', { name: /新米尝鲜券/ }).click()
  await page.getByRole('button', { name: /绿茶品鉴券/ }).click()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await beans(1).fill('300')
  await page.getByRole('radio', { name: '余额支付' }).click()
  await payButton.click()

  const bill = page.getByRole('dialog', { name: '支付订单' })
  // 300 beans are worth ¥3.00, so a hundred make one yuan.
  await expect.element(bill.getByText('-¥3.00')).toBeVisible()
  await bill.getByRole('button', { name: '确认支付' }).click()
  await expect.poll(route).toBe('package3/pages/order/order')

  const orders = world.orders.slice(before)
  // One payment yields an order for each farm, with its own coupon, ¥15.00 and ¥10.00, and the
  // beans on the farm where they were typed.
  expect(orders).toMatchObject([
    { status: 1, bill: { coupon: 1500, beans: 0 } },
    { status: 1, bill: { coupon: 1000, beans: 300 } },
  ])
  const { expect_start_time, expect_end_time } = orders[0]!.farm.details
  // The world keeps seconds while Date wants milliseconds. The first five characters of the local
  // time string are hours and minutes.
  const times = [expect_start_time, expect_end_time].map((time) => new Date(time * 1000).toTimeString().slice(0, 5))
  expect(times).toEqual(['15:30', '16:00'])
  // The wallet must have lost exactly the sum of both orders; a second charge would make the
  // difference larger.
  const total = orders.reduce((sum, { bill }) => sum + bill.reality_price, 0)
  expect(money - buyer!.wallet.balance).toBe(total)
})

describe('the address', () => {
  it('is asked for when a buyer has none, and found on the way back', async () => {
    const { answer, world } = openOrder('newcomer')
    // The delay keeps the searching note on the screen long enough to be seen. The empty answer
    // holds once, so the question on the way back reaches the world.
    answer('/api/ma/goodsOrder/recipientAddress', { delay: 500, code: 200, data: null }, { times: 1 })
    await see('正在查找收货地址…')
    await page.getByRole('button', { name: '确认', exact: true }).click()
    await expect.poll(route).toBe('package2/pages/edit/edit')
    // A seeded address serves as a pattern: its id is dropped, and the copy gets a new one and the
    // newcomer as its owner.
    const [{ address_id: _, ...address }] = world.addresses as [World['addresses'][number]]
    world.addresses.push({ ...address, address_id: 1, user_id: 1003, name: '李小满' })
    await back()
    await expect.element(page.getByText('李小满')).toBeVisible()
    await priced()
  })

  it('is the one that the buyer has corrected in the chooser, and none once it is deleted there', async () => {
    const { world } = openOrder()
    await priced()
    await page.getByText('商家自送').click()
    // Another way than the first one is chosen so that the check further down can tell a kept
    // choice from a page that has fallen back to its start.
    await page.getByRole('dialog').getByRole('button', { name: '快递配送' }).click()
    await page.getByRole('button', { name: '确定' }).click()
    await expect.element(page.getByText('商家自送')).not.toBeInTheDocument()
    await priced()
    // The change is made in the world while the chooser is open, so the order page has to notice
    // it by itself on return.
    const visitChooser = async (change: () => void) => {
      await page.getByRole('button', { name: /林晓雨/ }).click()
      await expect.poll(route).toBe('package2/pages/edit/edit')
      change()
      await back()
    }
    const [address] = world.addresses
    const asked = world.quotes.size
    await visitChooser(() => (address!.mobile = '13911112222'))
    await expect.element(page.getByText('13911112222')).toBeVisible()
    // Each price that the server works out adds to the quotes. One more means that the corrected
    // address was priced once, not several times.
    await expect.poll(() => world.quotes.size).toBe(asked + 1)
    const corrected = page.getByRole('button', { name: /13911112222/ })
    await corrected.click()
    await expect.poll(route).toBe('package2/pages/edit/edit')
    await corrected.click() // chosen once more
    // Choosing the same address again counts as a choice and is priced anew, though nothing in it
    // has changed.
    await expect.poll(() => world.quotes.size).toBe(asked + 2)
    await priced()
    await expect.element(page.getByText('商家自送')).not.toBeInTheDocument() // the way stays
    // The first address is the one in use, so the page must let go of it instead of keeping a
    // copy.
    await visitChooser(() => world.addresses.shift())
    await expect.element(page.getByText('请添加收货地址')).toBeVisible()
  })

  it('is only the buyer’s to choose after one could not be served', async () => {
    const { answer, world } = openOrder()
    await priced()
    // Without `times` the refusal holds for every quote until the returned function is called.
    const unserved = answer('/api/ma/goodsOrder/getTmpGoodsOrder', { code: 403, message: '超出配送范围' })
    await beans(0).fill('100')
    await payButton.click()
    await expect.element(page.getByText('请添加收货地址')).toBeVisible()
    await expect.element(page.getByText('商品总价')).not.toBeInTheDocument()

    unserved()
    const asked = world.quotes.size
    await page.getByText(tea).click()
    await back()
    await expect.element(page.getByText('请添加收货地址')).toBeVisible()
    // Though quotes would work again, coming back must not pick an address by itself, so no new
    // price is asked for.
    expect(world.quotes.size).toBe(asked)

    await payButton.click()
    await expect.poll(route).toBe('package2/pages/edit/edit')
  })
})

it('keeps everything when an order is refused, for another try', async () => {
  const { answer, world } = openOrder()
  const before = world.orders.length
  await priced()
  await page.getByText('如有特殊要求请备注').first().click()
  await page.getByRole('textbox', { name: '备注' }).fill('放在门口')
  await page.getByRole('button', { name: '确定' }).click()
  // Refused once, so the second tap on the same page goes through with what was typed before.
  answer('/api/ma/goodsOrder/createGoodsOrder', { code: 400, message: '仓库盘点中' }, { times: 1 })
  await payButton.click()
  await expect.element(page.getByText('仓库盘点中')).toBeVisible()
  expect(world.orders).toHaveLength(before)

  await payButton.click()
  await page.getByRole('button', { name: /^支付/ }).click()
  await expect.poll(route).toBe('package3/pages/order/order')
  // The remark was typed for the first farm and must not spread to the other farm's order.
  expect(world.orders.slice(before)).toMatchObject([{ remark: '放在门口' }, { remark: '' }])
})

it('opens no payment over the page to which the buyer has gone back meanwhile', async () => {
  const { answer } = openOrder()
  // A second order page lies over the first. Both have the same route, so the number of open pages
  // tells whether the upper one is gone.
  open('/package1/pages/pay/pay')
  await expect.poll(() => openPages().length).toBe(2)
  await priced()
  // The second of delay lets the buyer leave while the order is still being made. When the answer
  // comes, a message has to take the place of the payment.
  answer('/api/ma/goodsOrder/createGoodsOrder', { delay: 1000 }, { times: 1 })
  await payButton.click()
  await back()
  await see('订单已提交，请在订单列表里付款')
  expect(openPages()).toHaveLength(1)
  expect(route()).toBe('package1/pages/pay/pay')
})

it('goes on where it was after a sign-in that had ended', async () => {
  const { answer } = openOrder()
  await priced()
  // Noted while they are still valid, so that the sign-in can be put back by hand after the 401.
  const [user_Info, user_id] = [getStore('user_Info'), getStore('user_id')]
  await page.getByText('如有特殊要求请备注').first().click()
  await page.getByRole('textbox', { name: '备注' }).fill('放在门口')
  await page.getByRole('button', { name: '确定' }).click()
  answer('/api/ma/goodsOrder/createGoodsOrder', { code: 401 }, { times: 1 })
  await payButton.click()
  await expect.poll(route).toMatch(/^pages\/login/)

  setStore('user_Info', user_Info as never)
  setStore('user_id', user_id as never)
  await relaunch('/package1/pages/pay/pay') // as the sign-in page does
  await priced()
  await see('放在门口')
})

it('costs more as soon as something is done to the goods, and less without it', async () => {
  openOrder()
  await priced()
  // Reads the shown sum as a number: “合计 ¥112.00” becomes 112.
  const total = () => Number(/合计 ¥([\d.]+)/.exec(page.getByText(/合计 ¥/).element().textContent!)![1])
  const before = total()
  // Each fee is the difference from the first total, not from the step before. The gift box adds
  // 12, and tapping it again brings the total back. In the second round the line is found by its
  // service, which now stands in place of the prompt.
  for (const [fee, name] of [
    [12, '选购服务'],
    [0, /礼盒包装/],
  ] as const) {
    await page.getByText(name).last().click()
    await page
      .getByRole('dialog')
      .getByRole('button', { name: /礼盒包装/ })
      .click()
    await page.getByRole('button', { name: '确定' }).click()
    await expect.poll(total).toBe(before + fee)
  }
})

it('says as long as it holds why there is no price', async () => {
  const { world } = openOrder()
  await priced()
  const { goods_id } = world.goods.find(({ name }) => name === tea)!
  for (const sku of world.skus) if (sku.goods_id === goods_id) sku.stock = 0
  // The page does not know of the empty stock yet. Typing beans asks for a new price, and that
  // answer brings the reason.
  await beans(0).fill('100')
  await expect.element(page.getByRole('status')).toHaveTextContent(`“${tea}”库存不足`)
})

it('offers a coupon that was taken meanwhile, and says when it is gone again', async () => {
  const { world } = openOrder()
  await priced()
  await open('/agreement/pages/question/question')
  const taken = world.couponUsers.find(({ user_id, status }) => user_id === 1001 && status === 1)!
  const { coupon_id } = world.coupons.find(({ title }) => title === '春茶上新券')!
  Object.assign(
    world.coupons.find((one) => one.coupon_id === coupon_id)!,
    { limit_type: 1 },
  )
  // A coupon the buyer already holds is copied under a new id while the order page is covered, so
  // it can be offered only if the page asks for the coupons again on return.
  world.couponUsers.push({ ...taken, coupon_user_id: 8999, coupon_id })
  await back()
  await page.getByText('权益优惠').click()
  await page.getByRole('button', { name: /春茶上新券/ }).click()
  await see('共优惠￥20.00')
  await page.getByRole('button', { name: '确认', exact: true }).click()

  await open('/agreement/pages/question/question')
  // Takes away the record just added, which is the one chosen on the order page. The choice must
  // be dropped and named, while the remaining coupons are still counted.
  world.couponUsers.pop() // used on another phone
  await back()
  await see('“春茶上新券”不能用了')
  await expect.element(page.getByRole('button', { name: '权益优惠' })).toHaveTextContent('3张')
})

it('spends no more beans than there are', async () => {
  openOrder('buyer', ({ users: [buyer] }) => (buyer!.wallet.balance_nd = 500))
  await priced()
  // The value is set by hand with nothing but an input event, and the scripted click does not move
  // the focus. So the tap on the pay button comes while 900 still stands in the field, and must
  // not lead to a payment.
  const field = beans(0).element() as HTMLInputElement
  field.value = '900'
  field.dispatchEvent(new Event('input', { bubbles: true }))
  ;(payButton.element() as HTMLElement).click() // at once; it corrects them first, and says why
  await expect.element(page.getByText('不能超过已有农豆，请确认后再支付')).toBeVisible()
  await expect.element(beans(0)).toHaveValue('500')
  await beans(0).fill('300')
  await beans(1).fill('400')
  await expect.element(page.getByText('超出拥有农豆')).toBeVisible()
  await expect.element(beans(0)).toHaveValue('300')
  // Of 500 beans the first farm uses 300, so the 400 typed here are cut to 200 and the first field
  // is left alone.
  await expect.element(beans(1)).toHaveValue('200') // what is left
})

it('is paid though there are fewer beans than farms', async () => {
  const { world } = openOrder('buyer', ({ users: [buyer] }) => (buyer!.wallet.balance_nd = 1))
  const before = world.orders.length
  await priced()
  await beans(0).fill('1')
  // The single bean is already used by the first farm, so nothing is left for this one, and its
  // order must go through with 0.
  await beans(1).fill('1')
  await expect.element(page.getByText('超出拥有农豆')).toBeVisible()
  await priced()
  await page.getByRole('radio', { name: '余额支付' }).click()
  await payButton.click()
  await page.getByRole('dialog', { name: '支付订单' }).getByRole('button', { name: '确认支付' }).click()
  await expect.poll(route).toBe('package3/pages/order/order')
  expect(world.orders.slice(before)).toMatchObject([{ bill: { beans: 1 } }, { bill: { beans: 0 } }])
})

it('leads to the orders when nothing was handed over', async () => {
  openApp('/package1/pages/pay/pay', { as: 'buyer' })
  await page.getByRole('button', { name: '查看订单' }).click()
  await expect.poll(route).toBe('package3/pages/order/order')
})

it('tells the same goods with and without a service apart', () => {
  const lines = [{ goods_sku_id: 1 }, { goods_sku_id: 1 }] as OrderLine[]
  // Both lines have the same variety, so the id alone would give each of them the first price. The
  // quotes must be handed out in order: 900 to the first line, 800 to the second.
  quoteLines(lines, { goods_list: [900, 800].map((unit_price) => ({ goods_sku_id: 1, unit_price }) as QuoteGoods) })
  expect(lines.map(({ quoted }) => quoted?.unit_price)).toEqual([900, 800])
})

it('goes where the buyer wants it, as the buyer wants it, also when the phone has closed the app meanwhile', async () => {
  const { world, answer } = openOrder()
  const before = world.orders.length
  await priced()
  await page.getByRole('button', { name: /林晓雨/ }).click()
  await page.getByText(/商鼎国际/).click()
  await expect.element(page.getByRole('button', { name: /商鼎国际/ })).toBeVisible()
  await page.getByText('如有特殊要求请备注').first().click()
  await page.getByRole('textbox', { name: '备注' }).fill('放在门口')
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('radio', { name: '余额支付' }).click()
  await beans(1).fill('300')
  await priced()
  // The refusal leaves an order that is filled in but not made, which is the state that has to
  // survive the closing of the app.
  answer('/api/ma/goodsOrder/createGoodsOrder', { code: 400, message: '农场正忙' }, { times: 1 })
  await payButton.click()
  await page.getByRole('dialog', { name: '支付订单' }).getByRole('button', { name: '确认支付' }).click()
  await see('农场正忙')

  // The stored goods are overwritten with three farms. The reopened page must go on with its own
  // two; toMatchObject also compares the length of the list, so a third order would fail the test.
  const another = settle(world, [rice, tea, '鲜活草鱼'])
  setStore('goodsPay', another) // in another window
  await reopenApp()
  await priced()
  // No way to pay is chosen again: the wallet's dialog opening at once shows that this choice has
  // survived too.
  await payButton.click()
  await page.getByRole('dialog', { name: '支付订单' }).getByRole('button', { name: '确认支付' }).click()
  await expect.poll(route).toBe('package3/pages/order/order')
  expect(world.orders.slice(before)).toMatchObject([{ remark: '放在门口' }, { bill: { beans: 300 } }])
  expect(world.orders.at(-1)!.recipient.address_detail).toMatch('商鼎国际')
})
