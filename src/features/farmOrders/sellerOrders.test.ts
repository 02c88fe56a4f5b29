/*
 * Plays a farm's order handling in a real browser against a sandbox world: shipping, pickup,
 * exchange and refund. The farmer mostly acts through the pages, while the buyer acts through
 * `ask` from `visit`, on the same world. Checks therefore look at both what a page shows and what
 * the world holds afterwards. Tests that need a special order change the seeded world before
 * `openApp` gets it.
 */
import { expect, it, onTestFinished } from 'vitest'
import { page } from 'vitest/browser'
import { back, open, openPages } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import type { World } from '../../../sandbox/domain'
import { lineRecord } from '../../../sandbox/orders/sellerOrders'
import { visit } from '../../../sandbox/visit'
import { seed } from '../../../sandbox/world'

/**
 * Several lines offer the same button, so the topmost match is taken. `exact` matters for strings
 * only; a pattern may match part of a name.
 */
const tap = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().click()
/** Eggs and rice that the buyer has received. */
const boughtAt201 = ({ orders }: World) =>
  orders.find(({ farm, farm_id, status }) => farm_id === 201 && status === 3 && farm.goods_list.length === 2)!
const list = '/package1/pages/farmOrderAll/farmOrder/farmOrder'

it('ships a line once, and takes it out of the list', async () => {
  const { world, answer } = openApp(list, { as: 'farmer' })
  await page.getByRole('tab', { name: /待发货/ }).click()
  const first = page.getByRole('article').first()
  await expect.element(first).toHaveTextContent(/待发货.*真空小包装￥3.00/)
  // Kept to recognise the line later: the list has dropped it once its first article reads
  // differently.
  const shipped = first.element().textContent!
  // Counts over all orders, so a parcel that was put down twice, or with another order, would show
  // too.
  const parcels = () => world.orders.flatMap((order) => order.parcels).length
  const sent = parcels()

  await tap('立即发货')
  await tap(/快递公司/)
  await tap(/京东快递/)
  await tap('确定')
  const number = page.getByPlaceholder('请填写快递单号')
  const { innerWidth, innerHeight } = window
  // Registered before the window shrinks, so the size is restored even when a later step fails.
  onTestFinished(() => page.viewport(innerWidth, innerHeight))
  await page.viewport(320, 260) // the keyboard's
  await number.fill('JD0099887766')
  const edgeOf = (place: typeof number) => place.element().getBoundingClientRect()
  const foot = page.getByRole('button', { name: '确认发货' })
  // The confirm button must start below the field's lower edge: a field ending at 150 and a button
  // starting at 180 give 30, while an overlap gives a negative number.
  await expect.poll(() => edgeOf(foot).top - edgeOf(number).bottom).toBeGreaterThan(0)
  await page.viewport(innerWidth, innerHeight)
  // The courier that was chosen has to survive a restart of the app.
  await reopenApp()
  await expect.element(page.getByText('京东快递')).toBeVisible()
  // The shipment goes through but its answer doesn't arrive. The page has to find out that the
  // line is already on its way, and the parcel count may grow by one only.
  answer('/api/orderLogistics', { lost: 'answer' }, { times: 1 })
  await tap('确认发货')
  await see('这件商品现在是“待收货”，不用发货')
  expect(parcels()).toBe(sent + 1)
  await tap('返回')
  await expect.poll(() => first.element().textContent).not.toBe(shipped)
  await expect.element(first).toHaveTextContent('待发货')
  expect(parcels()).toBe(sent + 1)
})

it('sends with the farm’s own van what has neither a courier nor a number, and nothing that has only one of them', async () => {
  const world = seed()
  const order = boughtAt201(world)
  // Back to paid but unsent: without parcels the line can be shipped again.
  Object.assign(order, { status: 1, parcels: [], create_time: 2e9 }) // it stands on top
  order.farm.shipping_details.type = 3
  openApp(list, { as: 'farmer', world })
  await tap('立即发货')
  await see('自己送货，不用填快递')
  const number = page.getByPlaceholder('请填写快递单号')
  await number.fill('SF0099887766')
  // A number without a courier is half an entry, so the page asks for both and no parcel comes
  // into being.
  await tap('确认发货')
  await see('请选择快递公司，填写快递单号')
  expect(order.parcels).toEqual([])
  // With the field empty again neither part is given, which is valid for a farm that delivers
  // itself.
  await number.fill('')
  await tap('确认发货')
  await see('确认成功')
  expect(order.parcels).toMatchObject([{ delivery_type: 3 }])
})

it('gets ready what the buyer will fetch, and sends only its replacement by courier', async () => {
  const world = seed()
  const order = boughtAt201(world)
  const [eggs, rice] = order.farm.goods_list.map(({ item_id }) => item_id)
  const [{ repository_id }] = world.farms.find(({ farm_id }) => farm_id === 201)!.pickup_points as [never]
  // Months count from 0, so this is 5 January 2027, 10:00 local time, in seconds. That day is a
  // Tuesday, as the list's text below expects.
  const expect_pickup_time = new Date(2027, 0, 5, 10).getTime() / 1000
  Object.assign(order, { status: 1, parcels: [], pickup: { repository_id, expect_pickup_time } })
  Object.assign(order, { create_time: 2e9 }) // it stands on top
  order.farm.expected_delivery_type = 2
  const app = openApp(list, { as: 'farmer', world })
  const { ask } = visit('buyer', app)
  // Asks anew at each call, as the buyer sees the order.
  const status = async () =>
    (await ask('/api/ma/goodsOrder/group/details', { group_id: order.group_id })).data.goods_order_details.status

  const line = page.getByRole('article').first()
  await expect.element(line).toHaveTextContent('自提 1月5日(周二)10:00')
  const courier = { logistics_name: '顺丰速运', logistics_code: 'shunfeng', logistics_sn: 'SF0099887766' }
  // Goods that the buyer fetches can't go by courier: the server refuses it, whatever a page would
  // offer.
  expect(await ask('/api/orderLogistics', { detail_id: rice, ...courier }, 'farmer')).toMatchObject({ code: 400 })
  await line.getByRole('button', { name: '立即发货' }).click()
  await see(/买家自己来取/)
  await expect.element(page.getByText('快递公司')).not.toBeInTheDocument()
  await tap('确认发货')
  await see('确认成功')
  // The shipping page closes itself after success, which leaves the list alone on the stack.
  await expect.poll(() => openPages()).toHaveLength(1)
  expect(await status()).toBe(1) // the other line is not ready
  // Both lines are reported, though the page has already done one of them, so it doesn't matter
  // which stood first in the list.
  await ask('/api/orderLogistics', { detail_id: rice }, 'farmer')
  await ask('/api/orderLogistics', { detail_id: eggs }, 'farmer')
  expect(await status()).toBe(2)

  // The buyer takes the goods first; the exchange is asked for after that.
  await ask('/api/ma/goodsOrder/group/confirmReceipt', { group_id: order.group_id })
  const { goods_id } = order.farm.goods_list[0]!
  const sku = world.skus.find((one) => one.goods_id === goods_id)!
  // Gives the wanted size a known stock, so the exchange doesn't hang on what the seed left.
  sku.stock = 9
  const recipient_address = { name: '林晓雨', mobile: '13800001001', detail: '文三路9号', address: [330000, 330100] }
  const wish = {
    serve_type: 1,
    apply_cause: 2,
    detail: '碎了两个',
    new_goods_sku_id: sku.goods_sku_id,
    recipient_address,
  }
  const { id } = (await ask('/api/ma/goodsOrder/afterSale/apply', { ...wish, goods_order_item_id: eggs })).data
  // Opened with the line as JSON in its query, from which `lineOf` reads the line to load.
  await open('/package1/pages/farmOrderAll/AfterSales/AfterSales', {
    orderDetail: JSON.stringify((await ask('/api/shopOrderDetail', { detail_id: eggs })).data.detail),
  })
  await see('碎了两个')
  await tap('同意换货')
  await tap('确认')
  await see('同意成功')
  await ask(`/api/ma/goodsOrder/afterSale/sendBackGoods/${id}`, {
    type: 1,
    logistics: { code: 'jd', num: 'JD00112233' },
  })
  await back()
  await expect.poll(() => line.element().textContent).toContain('退回待收货')
  await line.getByRole('button', { name: '售后详情' }).click()
  await see(/JD00112233/)
  await tap('确认收货')
  await tap('确认')
  await tap('立即发货')
  // The line was fetched the first time, but its replacement needs a courier: `log_type` 3 without
  // one is refused.
  expect(await ask('/api/orderLogistics', { detail_id: eggs, log_type: 3 }, 'farmer')).toMatchObject({ code: 400 })
  await tap(/快递公司/)
  // Confirmed without tapping an entry, so the courier that the picker already stands on is taken.
  await tap('确定')
  await page.getByPlaceholder('请填写快递单号').fill('SF0099887766')
  await tap('确认发货')
  await see('确认成功')
  expect(world.afterSales.at(-1)).toMatchObject({ replacement: { num: 'SF0099887766' } })
})

it('finds an order by its number, and claims no way of delivery that nobody has told', async () => {
  const world = seed()
  const order = boughtAt201(world)
  // The order's numbers differ from those of `SellerOrderStatus`: 5 shows here as 已取消, which is 6
  // for a line.
  order.status = 5
  openApp(list, { as: 'farmer', world })
  await page.getByRole('searchbox').fill(` ${order.group_code} `) // as it was copied
  const line = page.getByRole('article').first()
  await expect.element(line).toHaveTextContent(order.group_code)
  await expect.element(line).toHaveTextContent('已取消')
  // `wayOf` gives nothing for a line that is neither fetched nor brought by the farm, so the label
  // must be absent as well.
  await expect.element(line).not.toHaveTextContent('配送方式')
})

it('hears that the buyer has moved, in the list and before anything is sent', async () => {
  const world = seed()
  const [order] = world.orders
  order!.status = 1
  const app = openApp(list, { as: 'farmer', world })
  const { ask } = visit('buyer', app)
  // Changes region and street but keeps the recipient. The answer is returned so that a refusal
  // can be checked.
  const moveTo = (address_detail: string) => {
    const { province_id, city_id, district_id, coordinate } = world.addresses[1]!
    const address = { address: [province_id, city_id, district_id], address_detail, coordinate }
    return ask('/api/ma/goodsOrder/group/modifyAddress', {
      group_id: order!.group_id,
      ...order!.recipient,
      ...address,
    })
  }
  await tap('显示号码和地址')
  await see(/芙蓉苑/)
  // Another page covers the list while the buyer moves; coming back has to bring the new address.
  await open('/pages/mimelist/morelist/aboutus/aboutus')
  await moveTo('文三路9号')
  await back()
  await see(/文三路9号/)

  await tap('立即发货')
  // The page's address stays in the browser's history, so `lineText` leaves the buyer out of it.
  expect(decodeURIComponent(location.hash)).not.toContain(order!.recipient.recipient_mobile)
  await tap(/快递公司/)
  await tap('确定')
  await page.getByPlaceholder('请填写快递单号').fill('SF0099887766')
  // The buyer moves while the shipping page is open. The first confirmation only reports the new
  // address and sends nothing; the second one ships.
  await moveTo('文三路11号')
  await tap('确认发货')
  await see('买家已修改收货地址，请核对后再发货')
  await see(/文三路11号/)
  expect(order!.parcels).toHaveLength(0)
  await tap('确认发货')
  await see('确认成功')
  // Once the goods are sent, the address is fixed.
  expect(await moveTo('文三路13号')).toMatchObject({ code: 400 })
})

it('sends another size to another town in exchange, whatever answers get lost', async () => {
  const app = openApp('/pages/home/home', { as: 'farmer' })
  const { world, answer } = app
  const { ask, me } = visit('buyer', app)
  // Balances of the buyer and the farmer; an exchange must leave both as they were.
  const purse = () => [me.wallet.balance, world.users[1]!.wallet.balance]
  const before = purse()
  const order = boughtAt201(world)
  const rice = order.farm.goods_list[1]!
  const larger = world.skus.filter(({ goods_id }) => goods_id === rice.goods_id).at(-1)!
  const recipient_address = { name: '林晓云', mobile: '13900002222', detail: '文三路9号', address: [330000, 330100] }
  const wish = { serve_type: 1, apply_cause: 2, new_goods_sku_id: larger.goods_sku_id, recipient_address }
  const item = { goods_order_item_id: rice.item_id }
  const { id } = (await ask('/api/ma/goodsOrder/afterSale/apply', { ...wish, ...item })).data

  // Read once, before the farm agrees, and handed to both openings of the page. The second time it
  // is out of date, so the page has to go by what it loads.
  const { detail } = (await ask('/api/shopOrderDetail', { detail_id: rice.item_id })).data
  const openReview = () =>
    open('/package1/pages/farmOrderAll/AfterSales/AfterSales', { orderDetail: JSON.stringify(detail), index: 0 })
  await openReview()
  // The agreement is stored though its answer is lost; the button must vanish all the same.
  answer('/api/examine', { lost: 'answer' }, { times: 1 })
  await tap('同意换货')
  await tap('确认')
  await expect.element(page.getByRole('button', { name: '同意换货' })).not.toBeInTheDocument()
  await back()
  await ask(`/api/ma/goodsOrder/afterSale/sendBackGoods/${id}`, {
    type: 1,
    logistics: { code: 'jd', num: 'JD00112233' },
  })
  await openReview()
  await tap('确认收货')
  await tap('确认')
  await tap('立即发货')
  await expect.element(page.getByText(larger.name).last()).toBeVisible()
  await expect.element(page.getByText(/杭州市.*文三路9号/).last()).toBeVisible()
  await tap(/快递公司/)
  await tap('确定')
  await page.getByPlaceholder('请填写快递单号').fill('SF0099887766')
  await tap('确认发货')
  await see('确认成功')
  await ask(`/api/ma/goodsOrder/afterSale/returnBackConfirm/${id}`)
  expect(world.afterSales.at(-1)).toMatchObject({ step: 'done', replacement: { num: 'SF0099887766' } })
  expect(purse()).toEqual(before)
})

it('agrees, gets the goods back and pays to the fen, and nobody twice', async () => {
  const { world, ask, me } = visit('buyer')
  const order = boughtAt201(world)
  const [egg, rice] = order.farm.goods_list.map(({ item_id }) => item_id)
  const farmer = world.users[1]!
  const purse = () => [me.wallet.balance, farmer.wallet.balance]
  const [had, earned] = purse()
  const line = (detail_id: unknown) => ({ detail_id, order_id: order.order_id })

  for (const item of [egg, rice]) {
    const wish = { serve_type: 2, goods_order_item_id: item, apply_cause: 2 }
    const { data } = await ask('/api/ma/goodsOrder/afterSale/apply', wish)
    // A second request for the same line is refused while the first is open.
    expect(await ask('/api/ma/goodsOrder/afterSale/apply', wish)).toMatchObject({ code: 400 })
    const decision = { detail_id: item, substitution_id: data.id, status: 1 }
    expect(await ask('/api/examine', decision)).toMatchObject({ code: 403 }) // the buyer can't agree
    await ask('/api/examine', decision, 'farmer')
    const parcel = { type: 1, logistics: { code: 'jd', num: 'JD00112233' } }
    await ask(`/api/ma/goodsOrder/afterSale/sendBackGoods/${data.id}`, parcel)
    // Once the parcel is on its way back, the buyer can't withdraw the request.
    expect(await ask(`/api/ma/goodsOrder/afterSale/undo/${data.id}`)).toMatchObject({ code: 400 })
    await ask('/api/orderLogisticsConfirm', line(item), 'farmer')
    await ask('/api/ordeRefund', line(item), 'farmer')
    // Repeating the refund succeeds without paying again, which the balances below prove.
    expect(await ask('/api/ordeRefund', line(item), 'farmer')).toMatchObject({ code: 200 })
  }
  // Both lines' refunds must add up to exactly what was paid: for 2500 fen the buyer ends 2500
  // higher and the farmer 2500 lower.
  expect(purse()).toEqual([had! + order.bill.reality_price, earned! - order.bill.reality_price])
  const { data } = await ask('/api/ma/goodsOrder/group/details', { group_id: order.group_id })
  expect(data.goods_order_info.status).toBe(9)
})

it('proposes to pay back what came in for the line', async () => {
  const world = seed()
  const order = boughtAt201(world)
  const line = lineRecord(world, order, order.farm.goods_list[0]!)
  // Fen to yuan with two decimals: 1250 becomes "12.50".
  const sum = (line.reality / 100).toFixed(2)
  const query = new URLSearchParams({ orderDetail: JSON.stringify(line) })
  openApp(`/package1/pages/farmOrderAll/refund/refund?${query}`, { as: 'farmer', world })
  await tap(new RegExp(`￥${sum} 修改`))
  await expect.element(page.getByPlaceholder('请输入退款金额')).toHaveValue(sum)
  // Confirming the untouched proposal must keep the same sum.
  await tap('确认')
  await tap(new RegExp(`￥${sum} 修改`))
  // Typed without a leading zero, it has to come out as 0.50.
  await page.getByPlaceholder('请输入退款金额').fill('.5')
  await tap('确认')
  await expect.element(page.getByRole('button', { name: /￥0.50 修改/ })).toBeVisible()
})
