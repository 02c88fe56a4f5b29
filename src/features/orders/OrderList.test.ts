/*
 * Drives the buyer's order list in a browser against a sandbox world and checks both what the page
 * shows and what the world's orders hold afterwards. The world is live: a test changes an order in
 * it to play the server's part, or uses `answer` to replace what one address replies. Data that
 * must exist before the first load is seeded and handed to `openList`. Page checks wait and retry,
 * while the world is read just once, so a visible sign of success has to be awaited before it.
 */
import { describe, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, open, openPages, setStore, tellAll } from '@/host'
import { countRows, openApp, reopenApp, scrollTo, see } from '@/testing'
import type { Order } from '../../../sandbox/orders/orders'
import { visit } from '../../../sandbox/visit'
import { seed } from '../../../sandbox/world'

/**
 * The id chooses the tab: 1 holds all orders, 2 the unpaid, 3 those waiting to be sent. Options
 * are spread last, so a test can pass its own world or even replace `as`.
 */
const openList = (id = 1, options = {}) => openApp(`/package3/pages/order/order?id=${id}`, { as: 'buyer', ...options })
/**
 * Counts what is there at the moment of the call without waiting, which is why its length is
 * polled.
 */
const rows = () => page.getByRole('article').all()
const row = (name: string | RegExp) => page.getByRole('article').filter({ hasText: name })
/**
 * The match must be exact: 支付 alone would also find 立即支付 and 确认支付, and a click needs a single
 * button.
 */
const tap = (name: string) => page.getByRole('button', { name, exact: true }).click()
const tapIn = (article: string | RegExp, name: string) =>
  row(article).getByRole('button', { name, exact: true }).click()

/**
 * The text has to fit one row only. Waiting for the success message at the end lets callers read
 * the world straight away.
 */
async function cancel(article: string | RegExp) {
  await tapIn(article, '取消订单')
  await tap('确认')
  await page.getByText('价格有点贵').click()
  await tap('提交信息')
  await expect.element(page.getByText('取消成功')).toBeVisible()
}

describe('an order stays where it belongs', () => {
  it('keeps its row among all orders when it is cancelled, and leaves the tab of the unpaid', async () => {
    const { world } = openList()
    await cancel('待支付')
    await expect.element(row('已取消')).toBeVisible()
    expect(world.orders[0]).toMatchObject({ status: 5, cancel_reason: '价格有点贵' })

    await page.getByRole('tab', { name: '待发货' }).click()
    // Both rows of the new tab must be there before cancelling, or the click could still meet the
    // rows of the previous tab. This tab filters by status, so the cancelled order leaves it: 2
    // rows become 1.
    await expect.poll(() => rows().length).toBe(2)
    await cancel('阿婆的菜园子')
    await expect.poll(() => rows().length).toBe(1)
    await expect.element(row('西江河果园')).toBeVisible()
  })

  it('takes along what was ordered at another farm in one go, when it is cancelled unpaid', async () => {
    const world = seed()
    const [first, second] = world.orders as [Order, Order]
    // A shared goods_order_id turns two farms' orders into one purchase, so cancelling the first
    // row must close the second as well.
    Object.assign(second, { goods_order_id: first.goods_order_id, status: 0 })
    openList(1, { world })
    await expect.poll(() => page.getByRole('button', { name: '立即支付' }).all().length).toBe(2)
    await cancel(first.farm.farm_info.name)
    await expect.poll(() => page.getByRole('button', { name: '立即支付' }).all().length).toBe(0)
    expect([first.status, second.status]).toEqual([5, 5])
    // Label and price must stand in the same row. The bill is in fen: 1990 would be looked for as
    // ￥19.90.
    for (const { bill } of [first, second])
      await expect.element(row(new RegExp(`已取消.*￥${(bill.reality_price / 100).toFixed(2)}`))).toBeVisible()
  })

  it('takes over what other pages have done with the order, wherever its row stands by then', async () => {
    const { world } = openList()
    // The rows have to be loaded first, as the messages below are about rows that already stand in
    // the list.
    await expect.poll(countRows).toBe(10)
    const [first, second] = world.orders as [Order, Order]
    const { group_id } = first
    const address = { address: '四川省-成都市', detail: '新家' }
    tellAll('statusUpdata', { index: '1', group_id: second.group_id, address })
    // The world doesn't hide this order yet, and its row is expected to outlast the message: the
    // next one still turns it into 已取消.
    tellAll('statusUpdata', { index: '-1', group_id, remove: true })
    tellAll('statusUpdata', { index: '0', group_id, status: 5 })
    await expect.element(row('已取消')).toBeVisible()
    await expect.element(row('四川省成都市新家')).toBeVisible()

    first.is_hidden = true
    tellAll('statusUpdata', { index: '0', group_id, remove: true })
    // The first order's row has just gone, so index 0 now belongs to the second order. The
    // group_id has to decide: the second must still read 待发货 and not take status 4.
    tellAll('statusUpdata', { index: '0', group_id, status: 4 })
    await expect.element(row('已取消')).not.toBeInTheDocument()
    await expect.element(page.getByRole('article').first()).toHaveTextContent(/阿婆的菜园子.*待发货/)
  })

  it('tells what has happened elsewhere when the buyer comes back to it', async () => {
    const { world } = openList()
    await expect.element(row('待支付')).toBeVisible()
    await open('/pages/shopCar/shopCar')
    // Changed behind the page's back with no message told, so only loading again on return can
    // reveal it.
    world.orders[0]!.status = 1
    await back()
    await expect.element(row('待支付')).not.toBeInTheDocument()
  })

  it('shows every order once although some leave while it is read', async () => {
    const world = seed()
    const waiting = world.orders.filter(({ user_id }) => user_id === 1001).slice(0, 14)
    // Leaves exactly 14 orders for the tab: one page of 10 and a second of 4.
    for (const order of world.orders) order.status = waiting.includes(order) ? 1 : 4
    for (const order of waiting) Object.assign(order, { parcels: [], pickup: undefined })
    openList(3, { world })
    await expect.poll(countRows).toBe(10)
    for (const { group_id } of waiting.slice(0, 2)) {
      // The loop runs over a copy, so `shift` takes out the very order whose group_id is being
      // told. The world changes before the message goes out.
      waiting.shift()!.status = 8
      tellAll('statusUpdata', { index: 0, group_id, status: 8 })
    }
    await expect.element(page.getByText('查看更多')).toBeVisible()
    await scrollTo('暂无更多')
    // 14 less 2 is 12. With 8 rows left on the page, a second page counted from place 11 would
    // bring just 2 more and skip the two orders that had moved up.
    expect(countRows()).toBe(12)
  })
})

it('shows what has become of an order when the answer got lost, and offers nothing twice', async () => {
  const { world, answer } = openList()
  // The world carries the request out but the page gets no reply. It holds for one request, so
  // whatever the page asks next is answered normally.
  const lose = (action: 'goodsOrderCancel' | 'group/confirmReceipt' | 'group/delete') =>
    answer(`/api/ma/goodsOrder/${action}`, { lost: 'answer' }, { times: 1 })
  lose('goodsOrderCancel')
  await tapIn('待支付', '取消订单')
  await tap('确认')
  await tap('提交信息')
  await expect.element(row('已取消')).toBeVisible()
  await expect.element(page.getByRole('button', { name: '提交信息' })).not.toBeInTheDocument()

  lose('group/delete')
  await tapIn('已取消', '删除订单')
  await tap('确认')
  await expect.element(row('已取消')).not.toBeInTheDocument()

  lose('group/confirmReceipt')
  await page.getByRole('tab', { name: '待收货' }).click()
  await expect.poll(() => rows().length).toBe(3)
  await tapIn('再生稻新米', '确认收货')
  await tap('确认')
  await expect.poll(() => rows().length).toBe(2)
  // Both changes reached the order although the page heard back about neither.
  expect(world.orders[0]).toMatchObject({ status: 5, is_hidden: true })
})

it('asks again for reasons that were refused, and has some of its own where there are none', async () => {
  const { answer } = openList()
  // Without `times` this reply stays until the next `answer` for the address. A refusal leads to a
  // retry, while a success with null data makes the page fall back on its own reasons.
  answer('/api/ma/goodsOrder/cancelReasonList', { code: 400 })
  await tapIn('待支付', '取消订单')
  await tap('确认')
  await expect.element(page.getByText('原因没有加载出来')).toBeVisible()
  answer('/api/ma/goodsOrder/cancelReasonList', { code: 200, data: null })
  await tap('再试一次')
  await page.getByText('地址信息填写错误').click()
  await expect.element(page.getByRole('button', { name: '提交信息' })).toBeEnabled()
})

describe('paying what was left open', () => {
  it('pays nothing for an order that was cancelled on another phone meanwhile', async () => {
    const app = openList()
    const [order] = app.world.orders as [Order]
    await tapIn('待支付', '立即支付')
    await tap('确认支付')
    const sheet = page.getByRole('dialog', { name: '微信支付' })
    await expect.element(sheet.getByText(order.farm.farm_info.name)).toBeVisible()
    const { goods_order_id } = order
    // A second session of the same buyer in the same world cancels while the payment sheet is
    // already open, so the sheet's order is out of date when 支付 is pressed.
    await visit('buyer', app).ask('/api/ma/goodsOrder/goodsOrderCancel', { goods_order_id, cancel_reason: 31 })
    await sheet.getByRole('button', { name: '支付', exact: true }).click()
    await sheet.getByRole('button', { name: '返回' }).click()
    await expect.element(page.getByText('支付取消')).toBeVisible()
    await expect.element(row('已取消')).toBeVisible()
    expect(order).toMatchObject({ status: 5, pay_time: 0 })
  })

  it('pays from the wallet, or by phone unless the buyer changes their mind', async () => {
    const { world } = openList(2)
    await tap('立即支付')
    await tap('确认支付')
    await tap('取消')
    await expect.element(page.getByText('支付取消')).toBeVisible()
    // Backing out of the phone payment must leave the order unpaid, and payable again by the next
    // steps.
    expect(world.orders[0]!.status).toBe(0)

    await tap('立即支付')
    await page.getByLabelText(/余额支付/).click()
    await tap('确认支付')
    await expect.element(page.getByText('支付成功')).toBeVisible()
    await expect.element(page.getByText('您还没有相关订单')).toBeVisible()
    expect(world.orders[0]!.status).toBe(1)
  })

  it('asks before an order of two farms is paid by one row and then by the other, whatever sum each tells', async () => {
    const world = seed()
    const [first, second] = world.orders as [Order, Order]
    Object.assign(second, { goods_order_id: first.goods_order_id, status: 0, pay_time: 0 })
    world.payLate = 60
    const { answer } = openList(2, { world })
    await tapIn(first.farm.farm_info.name, '立即支付')
    await tap('确认支付')
    // The fen are added before dividing: 1990 and 2550 make 45.40. The sheet asks for the whole
    // purchase although one row was tapped.
    const all = ((first.bill.reality_price + second.bill.reality_price) / 100).toFixed(2)
    await expect.element(page.getByRole('dialog', { name: '微信支付' })).toHaveTextContent(`￥${all}`)
    await tap('支付')
    await see('支付成功')

    const { farm, bill } = second
    // Hides the `row` helper within this test. The list now tells the second order alone with its
    // own sum, yet the question below must name the sum of both, since that was paid.
    const row = { ...second, goodsOrderItem: farm.goods_list, real_total_money: bill.reality_price }
    answer('/api/ma/goodsOrder/group/list', { code: 200, data: [row] })
    await page.getByRole('tab', { name: '全部' }).click()
    await expect.poll(() => rows().length).toBe(1)
    await tap('立即支付')
    await page.getByLabelText(/余额支付/).click()
    await tap('确认支付')
    await see(`刚用微信付过￥${all}，对方可能还没收到消息。要再付一次吗？`)
  })

  it('offers to top up a wallet that is too small, and looks again at an order that can’t be paid any more', async () => {
    const { world } = openList(2)
    await expect.poll(() => rows().length).toBe(1)
    // The balance is in fen: 10 shows as 0.10, and 100_000 further down as 1000.00.
    world.users[0]!.wallet.balance = 10
    await tap('立即支付')
    await expect.element(page.getByText('余额不足，剩余：0.10')).toBeVisible()
    await tap('立即充值')
    await expect.poll(() => openPages().length).toBe(2)
    world.users[0]!.wallet.balance = 100_000
    history.back()
    await expect.element(page.getByText('当前余额：1000.00')).toBeVisible()
    // Closes the order while the payment choice is open. The refusal must also refresh the list,
    // which is then empty.
    world.orders[0]!.status = 5
    await tap('确认支付')
    await expect.element(page.getByText('订单已支付或已关闭')).toBeVisible()
    await expect.element(page.getByText('您还没有相关订单')).toBeVisible()
  })
})

it('changes the address to the one that was chosen, for the order that it was chosen for', async () => {
  const { world } = openList(3)
  await tapIn('阿婆的菜园子', '修改地址')
  await expect.poll(() => openPages().at(-1)!.fullPath).toMatch(/edit\/edit\?pay=3&goodsArr=\d+%2C\d+/)
  const region = { province: '四川省', city: '成都市', district: '青羊区', street: '', street_id: 0 }
  const ids = { province_id: 510000, city_id: 510100, district_id: 510105 }
  const person = { address_id: 1, name: '外婆', mobile: '13688021945', address: '新华大道1号', default: 0 as const }
  // Stands in for the address page, leaving the chosen address where the list picks it up. The
  // restart that follows shows that neither the address nor its order is forgotten.
  setStore('orderedit', { ...region, ...ids, ...person, coordinate: [103.85, 30.68] })
  await reopenApp()
  await back()
  await expect.element(page.getByText('地址:四川省成都市青羊区新华大道1号')).toBeVisible()
  await tap('确定')
  await expect.element(page.getByText('收货地址：四川省成都市青羊区新华大道1号')).toBeVisible()
  expect(world.orders[1]!.recipient).toMatchObject({ recipient_name: '外婆', address_detail: '新华大道1号' })
})

it('puts the goods of an old order into the cart, or says why not', async () => {
  const { answer } = openList(5)
  answer(
    '/api/ma/goodsOrder/group/addOrderGroupCart/*',
    { code: 200, warning_code: 1, warning_msg: '已售罄' },
    { times: 1 },
  )
  await scrollTo('街子山茶坊')
  await tapIn('街子山茶坊', '再次购买')
  await expect.element(page.getByText('已售罄')).toBeVisible()
  await tapIn('街子山茶坊', '再次购买')
  await expect.poll(() => openPages().at(-1)!.fullPath).toMatch(/shopCar\?skuIds=\d+%2C\d+/)
  await back()
  answer('/api/ma/goodsOrder/group/addOrderGroupCart/*', { lost: 'answer' }, { times: 1 })
  await tapIn('街子山茶坊', '再次购买')
  // Only the route is compared, without the query, because the lost answer can't have told which
  // goods went in.
  await expect.poll(() => openPages().at(-1)!.route).toBe('pages/shopCar/shopCar')
})
