/*
 * Follows an order through its detail page: closing, payment, parcels, review, refunds and the
 * ways in by link or message. The tests run the app on a sandbox world, whose orders they look up
 * and sometimes alter before the app opens. `openOrder` puts the list beneath the detail page, so
 * that a test can check both what the page shows and what the list learns from it through events.
 * Lost, late or refused answers are staged with `answer` right before the tap that should meet
 * them.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { listen, open, openPages, setStore, tellAll } from '@/host'
import { openApp, reopenApp, scrollTo } from '@/testing'
import { seed } from '../../../sandbox/world'
import { groupInLink } from './orderDetail'

const detail = '/package3/pages/order/order_details/order_details'
const list = '/package3/pages/order/order'
const heading = (name: string) => page.getByRole('heading', { name, exact: true })
const tap = (name: string) => page.getByRole('button', { name, exact: true }).click()

/** Opens the first order of this status from its row in the list of all orders. */
async function openOrder(status: number) {
  const sandbox = openApp(list, { as: 'buyer' })
  const mine = sandbox.world.orders.filter(({ user_id }) => user_id === 1001)
  const order = mine.find((one) => one.status === status)!
  await expect.element(page.getByRole('article').first()).toBeVisible()
  // The list runs from the newest order down, so the number of newer orders is this one's place in
  // it, counted from 0.
  const index = mine.filter(({ create_time }) => create_time > order.create_time).length
  await open(detail, { group_id: order.group_id, index })
  await expect.element(heading('订单详情')).toBeVisible()
  // Sets the clock to so many seconds before the order expires; a negative number means after it.
  // The order's time is in seconds, the clock's in milliseconds.
  const untilClosed = (seconds: number) => vi.setSystemTime((order.expired_time - seconds) * 1000)
  return { ...sandbox, order, untilClosed }
}

/**
 * Collects the news that the detail page sends to the list. `listen` gives back the function that
 * ends the listening, which runs when the test is over. Call this before the step whose news
 * matters, as earlier news is not caught.
 */
function hear() {
  const told: unknown[] = []
  onTestFinished(listen('statusUpdata', (news) => told.push(news)))
  return told
}

it('closes an unpaid order before the buyer’s eyes, here and in the list', async () => {
  const told = hear()
  const { order, untilClosed } = await openOrder(0)
  untilClosed(5)
  await expect.element(page.getByText(/0:00:05后关闭订单/)).toBeVisible()
  untilClosed(-1)
  await expect.element(heading('订单已取消')).toBeVisible()
  await expect.element(page.getByText('需付款')).toBeVisible() // nobody has paid
  await expect.element(page.getByRole('button', { name: '再次购买' })).toBeVisible()
  // The index is text because it has travelled through the page's address. Exactly one piece of
  // news may be sent, although the countdown goes on being looked at.
  expect(told).toEqual([{ index: '0', group_id: order.group_id, status: 5 }])
  await tap('返回')
  await expect.element(page.getByRole('article').first()).toHaveTextContent('已取消')
})

it('leaves a paid order, which stays paid although its time runs out', async () => {
  const told = hear()
  const { untilClosed } = await openOrder(0)
  await tap('立即支付')
  await page.getByLabelText(/余额支付/).click()
  await tap('确认支付')
  await expect.element(heading('等待卖家发货')).toBeVisible()
  // The expiry passes after the payment, and must no longer cancel the order.
  untilClosed(-1)
  // The detail page goes away by itself and leaves the list as the one open page.
  await expect.poll(() => openPages().length).toBe(1)
  // Cancelling would have added news with status 5, as in the test before.
  expect(told).toEqual([{ updata: true }])
  await expect.element(page.getByRole('article').first()).toHaveTextContent('待发货')
})

it('follows one parcel or the other', async () => {
  const { answer } = await openOrder(2)
  await tap('查看物流')
  await expect.element(page.getByText('顺丰速运 SF1390027718846')).toBeVisible()
  // Meant for the second parcel, whose tab is tapped next. An empty answer means that there is
  // nothing to tell, while the lost one further down offers another try.
  answer('/api/ma/goodsOrder/group/logistics', { code: 200, data: [] }, { times: 1 })
  await page.getByRole('tab', { name: '包裹2' }).click()
  await expect.element(page.getByText('暂无物流信息')).toBeVisible()
  // The first parcel's number must not stay behind under the second tab.
  await expect.element(page.getByText('顺丰速运 SF1390027718846')).not.toBeInTheDocument()
  answer('/api/ma/goodsOrder/group/logistics', { lost: true }, { times: 1 })
  await page.getByRole('tab', { name: '包裹1' }).click()
  await expect.element(page.getByText('没能查到物流信息')).toBeVisible()
  await tap('再查一次')
  await expect.element(page.getByText('顺丰速运 SF1390027718846')).toBeVisible()
  await page.getByRole('tab', { name: '包裹2' }).click()
  await expect.element(page.getByText('百世快递 558800236617402')).toBeVisible()
})

it('tells of a parcel only while there may be one', async () => {
  const { answer } = openApp('/pages/home/home', { as: 'buyer' })
  answer('/api/ma/goodsOrder/group/logistics', { lost: true }, { times: 1 })
  // A fresh seed serves to look up the id, which works because it gives the same orders as the
  // world that the app runs on.
  await open(detail, { group_id: seed().orders.find(({ parcels }) => parcels.length)!.group_id })
  await page.getByRole('button', { name: /卖家已发货\s*没能查到物流信息/ }).click()
  // Without a limit on its use this answer stays in force, so that later questions find no parcel
  // either.
  answer('/api/ma/goodsOrder/group/logistics', { code: 200, data: {} })
  await tap('再查一次')
  await expect.element(page.getByText('暂无物流信息')).toBeVisible()
  await expect.element(page.getByRole('button', { name: /卖家已发货/ })).not.toBeInTheDocument()
})

it('opens the parcel that a message told of, though something of it goes back by now', async () => {
  const world = seed()
  const order = world.orders.find(({ parcels }) => parcels.length)!
  // The status has moved on since the message was sent, yet the link still has to lead to the
  // parcel.
  order.status = 6
  openApp(`${detail}?group_id=${order.group_id}&poTrue=1`, { as: 'buyer', world })
  await expect.element(page.getByText('顺丰速运 SF1390027718846')).toBeVisible()
})

it('says that it is loading until the order is there', async () => {
  const { answer, world } = openApp('/pages/home/home', { as: 'buyer' })
  // The delay keeps the loading text on the page long enough to be seen.
  answer('/api/ma/goodsOrder/group/details', { delay: 700 })
  const { group_id } = world.orders.find(({ parcels }) => parcels.length)!
  await open(detail, { group_id })
  await expect.element(page.getByText('加载中…')).toBeVisible()
  await expect.element(page.getByRole('button', { name: '查看物流' })).toBeVisible()
})

it('leads to the orders when nobody knows whether a review arrived', async () => {
  const { answer } = await openOrder(3)
  await tap('立即评价')
  answer('/api/ma/goodsOrder/item/commentByGroup', { lost: 'answer' }, { times: 1 })
  // With the review's answer lost and the order refused as well, the app can't find out whether
  // the review was stored, so it offers the list instead.
  answer('/api/ma/goodsOrder/group/details', { code: 400 })
  await tap('确认发布')
  await tap('查看订单列表')
  await scrollTo('已完成')
})

it('is reviewed when its own review was published, and not another one’s', async () => {
  const { order } = await openOrder(3)
  // The event carries no order itself; the stored details say which one was reviewed. Group 1 is
  // not the open order, so its heading has to stay as it is.
  setStore('goodsDetail', { group_id: 1, goodsOrderItem: [] })
  tellAll('setStatus')
  await expect.element(heading('订单待评价')).toBeVisible()

  await tap('立即评价')
  await page.getByRole('radio', { name: '3星' }).first().click()
  await page
    .getByPlaceholder(/真实描述/)
    .first()
    .fill('茶汤很清')
  // What has been written must come back after the app is reopened, before it is published.
  await reopenApp()
  await expect.element(page.getByPlaceholder(/真实描述/).first()).toHaveValue('茶汤很清')
  await tap('确认发布')
  await expect.element(heading('订单已完成')).toBeVisible()
  expect(order.status).toBe(4)
  await tap('返回')
  await scrollTo('已完成')
})

it('finds the order in a scanned link, also in a broken one', () => {
  expect(groupInLink('https%3A%2F%2Fa.cn%2Fo%3Fgroup_id%3D900002')).toBe('900002')
  // The value ends at the next equals sign, so the trailing =1 is dropped.
  expect(groupInLink('https://a.cn/o?group_id=900002=1')).toBe('900002')
  // A lone percent sign can't be decoded, so the text is used as it stands.
  expect(groupInLink('group_id=900002%')).toBe('900002%')
  expect(groupInLink()).toBeUndefined()
})

it('shows a closed order, of which the server has kept little', async () => {
  await openOrder(10)
  await expect.element(heading('订单已关闭')).toBeVisible()
  await tap('返回')
  await scrollTo('已关闭')
})

it('says when there is no such order, and offers another try when the answer was lost', async () => {
  const { answer } = openApp(`${detail}?q=${encodeURIComponent('https://a.cn/order?group_id=5')}`, { as: 'buyer' })
  await expect.element(page.getByText('订单不存在或已删除').first()).toBeVisible()
  // The app was opened straight on the detail page, so there is no page beneath to return to, and
  // it ends up on the home page.
  await expect.poll(() => openPages()[0]!.route).toBe('pages/home/home')
  answer('/api/ma/goodsOrder/group/details', { lost: true }, { times: 1 })
  await open(detail, { group_id: seed().orders.find(({ parcels }) => parcels.length)!.group_id })
  await tap('再试一次')
  await expect.element(page.getByRole('button', { name: '查看物流' })).toBeVisible()
})

it('adds up what has made an order cheaper, and what was paid back', async () => {
  const world = seed()
  const order = world.orders.find(({ refunds }) => refunds.length)!
  const [refund] = order.refunds
  // Two refunds copied from one, with 60 and 40 beans, show whether the amounts are added up.
  order.refunds = [60, 40].map((refund_beans) => ({ ...refund!, refund_money: 300, refund_beans }))
  order.farm.goods_list[0]!.change_price = 150
  // Coupon and marketing are set to 0, which leaves the price change of 150 and the beans of 200
  // as the reductions: 150 + 200 = 350 fen, shown as 3.50.
  Object.assign(order.bill, { beans: 200, coupon: 0, marketing: 0 })
  openApp(`${detail}?group_id=${order.group_id}`, { as: 'buyer', world })

  await expect.element(page.getByRole('button', { name: /商店优惠/ })).toHaveTextContent('-￥ 1.50')
  await expect.element(page.getByText('共减￥ 3.50')).toBeVisible()
  await page.getByRole('button', { name: /退款明细/ }).click()
  // Of the 2 × 300 = 600 fen paid back, 100 are the beans, so 500 fen remain as money, and the
  // beans are told separately below.
  await expect.element(page.getByText('￥5.00(已退款)')).toBeVisible()
  await tap('差价明细')
  await expect.element(page.getByText('￥5.00，农豆100颗')).toBeVisible()
})
