/*
 * Drives the app in a browser against a simulated world of bookings, wallets and reviews, from the
 * booking list through cancelling, paying and ordering more dishes to the review. A test opens a
 * page as one person, clicks what that person would click, and then checks both the screen and the
 * world's records. Tests that need a special situation seed a world and pass it to `openApp`, so
 * that both sides work on the same objects. `answer` bends what one server path replies, for a
 * number of calls or until it is changed.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { back, openPages } from '@/host'
import { countRows, openApp, payFromWallet, reopenApp, see } from '@/testing'
import { hero } from '../../../sandbox/account/people'
import type { Booking } from '../../../sandbox/bookings/bookings'
import { now } from '../../../sandbox/domain'
import { seed, type World } from '../../../sandbox/world'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const top = () => openPages().at(-1)!.fullPath
/**
 * The first of the buyer's bookings that fits. The `!` rests on the seed holding one; without it
 * the test breaks at the first use of the result.
 */
const own = (world: World, fits: (booking: Booking) => boolean) =>
  world.bookings.find((booking) => booking.user_id === hero(world, 'buyer').user_id && fits(booking))!

it('lists the bookings page by page, and loses none when one is deleted', async () => {
  const { world } = openApp('/package1/pages/myBooking/myBooking', { as: 'buyer' })
  await expect.poll(countRows).toBeGreaterThanOrEqual(3)
  await page.getByRole('tab', { name: /已完成/ }).click()
  await expect.element(page.getByText('去评论').first()).toBeVisible()
  await reopenApp()
  await expect.element(page.getByText('去评论').first()).toBeVisible()
  // Deleting only marks a booking as hidden in the world, so the marks are counted before and
  // after instead of the bookings.
  const before = world.bookings.filter(({ isHidden }) => isHidden).length
  await page.getByRole('button', { name: '删除预订' }).first().click()
  await button('确认').click()
  await see('删除成功')
  expect(world.bookings.filter(({ isHidden }) => isHidden)).toHaveLength(before + 1)
})

it('opens a new booking once, and offers to share it', async () => {
  const world = seed()
  const { order_id } = own(world, ({ status }) => status === 1)
  openApp(`/package1/pages/myBooking/myBooking?id=${order_id}`, { as: 'buyer', world })
  // The id in the list's address leads on to the detail page, and `open=1` is what marks the
  // booking as newly opened there.
  await expect.poll(top).toBe(`/package1/pages/reservationDetail/reservationDetail?id=${order_id}&open=1`)
  await expect.element(button('去分享')).toBeVisible()
})

it('asks anew when cancelling has begun to cost something while the question stood', async () => {
  const world = seed()
  const booking = own(world, ({ status, payments }) => status === 0 && payments.length > 0)
  const { order_seting } = booking
  const paid = booking.payments[0]!.money
  openApp(`/package1/pages/reservationDetail/reservationDetail?id=${booking.order_id}`, { as: 'buyer', world })
  await button('取消预订').click()
  await see('您的预订已经为您保留，取消可能错过这份美味哦！')
  // Changed while the question is on the screen: dinner is now 60 less than the `cancel` span
  // away, so cancelling has just begun to cost something.
  Object.assign(booking, { status: 1, dinner_time: now() + order_seting.cancel - 60 })
  // The second click must not slip through as consent to the fee; the status is still 1 below.
  await button('取消订单').dblClick()
  // `breach` is a percentage and money is in fen: 5000 paid at a `breach` of 30 gives a fee of
  // 1500, shown as 15.00.
  const fee = Math.round((paid * order_seting.breach) / 100)
  await see(`扣除${(fee / 100).toFixed(2)}元`)
  expect(booking.status).toBe(1)
  await page.getByRole('dialog').getByRole('button', { name: '取消预订' }).click()
  await see('取消成功')
  // The payment shrinks to the fee; the rest has gone back to the guest.
  expect(booking).toMatchObject({ status: 4, breach_total: fee, payments: [{ money: fee }] })
})

it('pays what is owed once, also after a lost answer', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const world = seed()
  const booking = own(world, ({ status, order_status }) => status === 5 && order_status === 1)
  const me = hero(world, 'buyer')
  const { balance } = me.wallet
  const { answer } = openApp(`/package1/pages/checkout/checkout?orderId=${booking.order_id}`, { as: 'buyer', world })
  // The payment takes effect in the world and only its reply is lost, once.
  answer('/api/cateringOrderPay', { lost: 'answer' }, { times: 1 })
  await payFromWallet()
  await reopenApp()
  await expect.element(page.getByRole('radio', { name: '余额支付' })).toBeChecked()
  // The look at the bill after the payment is lost too, so the page can't tell whether it was paid
  // and has to ask the guest.
  answer('/api/cateringOrderDetail', { lost: true }, { times: 1 })
  await button('立即支付￥20.00').click()
  await see('账单可能已经支付')
  await button('已完成支付').click()
  await expect.poll(top).toContain('/package1/pages/postCom/postCom')
  // 20.00 yuan are 2000 fen. A second charge would make the difference 4000.
  expect(balance - me.wallet.balance).toBe(2000)
  expect(booking).toMatchObject({ order_status: 2 })
})

it('leaves a bill owed when its payment was broken off', async () => {
  const world = seed()
  const booking = own(world, ({ status, order_status }) => status === 5 && order_status === 1)
  // A copy, because comparing the booking's own array with itself would pass even if a payment had
  // been added to it.
  const paid = [...booking.payments]
  openApp(`/package1/pages/checkout/checkout?orderId=${booking.order_id}`, { as: 'buyer', world })
  await button('立即支付￥20.00').click()
  await button('取消').click()
  await see('支付失败')
  await expect.element(button('立即支付￥20.00')).toBeVisible()
  expect(top()).toContain('checkout')
  expect(booking).toMatchObject({ order_status: 1, payments: paid })
})

it('no longer asks for the rest of a bill in the list, once it is paid', async () => {
  openApp('/package1/pages/myBooking/myBooking', { as: 'buyer' })
  await page.getByRole('tab', { name: /待结账/ }).click()
  await button('补差价').click()
  await payFromWallet()
  await button('立即支付￥20.00').click()
  await expect.poll(top).toContain('/package1/pages/postCom/postCom')
  await back()
  await expect.element(button('去评论').first()).toBeVisible()
  // The list was loaded before the payment, so it has to catch up when the guest comes back to it.
  await expect.element(button('补差价')).not.toBeInTheDocument()
})

it('counts the dishes of a meal alike in the list and after a look at its bill', async () => {
  const { answer } = openApp('/package1/pages/myBooking/myBooking', { as: 'buyer' })
  answer('/api/ma/catering/orderPlanFilter', { code: 409 })
  await page.getByRole('tab', { name: /进行中/ }).click()
  const card = page.getByRole('article').filter({ hasText: '茶叶蛋' }).filter({ hasText: '明前老川茶' })
  await expect.element(card).toHaveTextContent('共4道菜品')
  await card.getByRole('button', { name: '去结账' }).click()
  await button('等一等').click()
  // The same number as before the visit: list and bill must not count dishes by different rules.
  await expect.element(card).toHaveTextContent('共4道菜品')
})

it('shows a booking of which the server tells little, and takes no missing bill for a paid one', async () => {
  // Only these fields are told: no dishes, no sums, no dinner time. With `status_count` null as
  // well, the list has to fill the gaps itself.
  const thin = { order_id: 1, farm_id: 203, farm_name: '山茶小馆', status: 5, order_status: 1, create_time: now() }
  const { answer } = openApp('/package1/pages/myBooking/myBooking', { as: 'buyer' })
  answer('/api/cateringOrderListV2', { code: 200, data: { list: [thin], status_count: null } })
  answer('/api/cateringOrderDetail', { code: 200, data: { order: [thin] } })
  await see('山茶小馆')
  expect(document.body.textContent).not.toMatch(/NaN|undefined/)
  // The bill is answered with the same thin record, which must lead to a message and not to the
  // page for a bill that is paid.
  await button('补差价').click()
  await see('没有找到这个账单')
})

it('leads a friend who has paid the bill to the booking: only whoever booked can say how it was', async () => {
  const world = seed()
  const booking = own(world, ({ status, order_status }) => status === 5 && order_status === 1)
  const friend = hero(world, 'newcomer')
  // Makes the newcomer a member of the table, who may pay the bill without having booked it.
  Object.assign(booking, { type: 1, group: [booking.user_id, friend.user_id] })
  // Exactly the 20.00 yuan of the bill: a balance equal to the sum still covers it, and 0 is left.
  friend.wallet.balance = 2000
  openApp(`/package1/pages/checkout/checkout?orderId=${booking.order_id}`, { as: 'newcomer', world })
  await see('当前余额：20.00')
  await payFromWallet()
  await button('立即支付￥20.00').click()
  // Whoever booked is led to the review page `postCom` after paying; a friend gets the booking
  // instead.
  await expect.poll(top).toBe(`/package1/pages/reservationDetail/reservationDetail?id=${booking.order_id}`)
  expect(friend.wallet.balance).toBe(0)
})

it('invites who was sent the card of a shared table, and lets nobody else do more than share', async () => {
  const world = seed()
  const booking = own(world, ({ status, group }) => status === 1 && Boolean(group))
  // Puts the booking in the middle of its meal, the state in which more can be ordered and the
  // bill asked for.
  Object.assign(booking, { status: 7, reach_time: now() })
  const detail = '/package1/pages/reservationDetail/reservationDetail'
  // The farmer isn't in the group yet, and `isCommon=1` in the address is what makes the page
  // offer to join.
  openApp(`${detail}?id=${booking.order_id}&isCommon=1`, { as: 'farmer', world })
  await expect.element(button('分享')).toBeVisible()
  await expect.element(button('追加服务')).not.toBeInTheDocument()
  await button('加入好友的订单').click()
  await expect.element(button('追加服务')).toBeVisible()
  // Joining opens the ordering of dishes, but the way to the bill stays closed to a member here.
  await expect.element(button('去结账')).not.toBeInTheDocument()
  expect(booking.group).toContain(hero(world, 'farmer').user_id)
})

it('changes the review that there is', async () => {
  const world = seed()
  const { order_id, farm_id } = own(world, ({ status }) => status === 3)
  // The empty `author` comes back as a ticked 匿名评价, and the stock phrase in `content` as an empty
  // text field.
  const scores = { star: 2, environment: 3, taste: 2, service: 4, author: '', author_header: '' }
  const known = { comment_id: 1, order_id, farm_id, create_time: 1, content: '暂无文字评价', image: '', ...scores }
  world.mealReviews.push(known)
  openApp(`/package1/pages/postCom/postCom?farmId=${farm_id}&order_id=${order_id}`, { as: 'buyer', world })
  await expect.element(page.getByRole('checkbox', { name: '匿名评价' })).toBeChecked()
  await expect.element(page.getByRole('textbox', { name: '评价' })).toHaveValue('')
  await page.getByRole('textbox', { name: '评价' }).fill('这次好多了')
  await reopenApp()
  await page.getByRole('radiogroup', { name: '餐厅点评' }).getByRole('radio', { name: '4星' }).click()
  // Reopened once after the text and once after the stars, so both parts of the draft have to
  // survive.
  await reopenApp()
  await button('确认发布').click()
  await see('发布成功')
  // An array pattern also fixes the length, so a second review of this booking would fail. `taste`
  // was not touched and keeps its 2.
  expect(world.mealReviews.filter((review) => review.order_id === order_id)).toMatchObject([
    { star: 4, taste: 2, author: '', content: '这次好多了' },
  ])
})

/** Chooses one more dish during a meal that is paid afterwards, up to its confirmation. */
async function addDish() {
  const world = seed()
  const booking = own(world, ({ status, farm_id }) => status === 7 && farm_id === 201)
  // With `pay` at 0 the confirmation offers 用餐后支付. It is set before the app opens, so that the
  // page reads it.
  booking.order_seting.pay = 0
  const { answer } = openApp(`/package1/pages/addDish/addDish?order_id=${booking.order_id}`, { as: 'buyer', world })
  await button('爽口凉菜').click()
  const dish = page.getByRole('article').filter({ hasText: '凉拌木耳' })
  await dish.getByRole('button', { name: '增加' }).click()
  await button('选好了').click()
  return { answer, booking, dish }
}

// With 'answer' the dishes reach the meal and only the reply is lost, so none are left to order;
// with true the request itself is lost, and the one dish must be offered again.
it.each([
  ['answer', 0],
  [true, 1],
] as const)('offers dishes again only when they have not reached the meal: lost %s', async (lost, left) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { answer, dish } = await addDish()
  answer('/api/orderDetailAdd', { lost }, { times: 1 })
  await button('用餐后支付').click()
  await expect.element(button('查看预订详情')).toBeVisible()
  // Has no `times`, so the booking can't be looked up until `mendLine` is called.
  const mendLine = answer('/api/cateringOrderDetail', { lost: true })
  await button('查看预订详情').click()
  await expect.poll(top).toMatch('reservationDetail')
  await back()
  await button('选好了').click()
  // The address is already right at this moment, so a check at once would prove nothing. The wait
  // gives a wrong step forward time to happen.
  await new Promise((resolve) => setTimeout(resolve, 1000))
  expect(top()).toContain('addDish') // nobody knows yet what has become of them
  mendLine()
  await button('选好了').click()
  if (left) await expect.element(button('用餐后支付')).toBeVisible()
  else await expect.poll(() => dish.getByRole('button', { name: '减少' }).elements()).toEqual([])
})

it('offers dishes no more to whoever has gone back before they are ordered', async () => {
  const { answer, booking, dish } = await addDish()
  // The promise runs its callback at once, so `arrive` already holds the real resolver when it is
  // called below.
  let arrive = () => {}
  answer('/api/orderDetailAdd', { delay: new Promise<void>((go) => (arrive = go)) }, { times: 1 })
  await button('用餐后支付').click()
  await back()
  // The order is still on its way, so the dish still counts as chosen.
  await expect.element(dish.getByRole('button', { name: '减少' })).toBeVisible()
  arrive()
  // Once the order arrives, the choice is emptied although the confirmation page is gone;
  // otherwise the same dish could be ordered twice.
  await expect.poll(() => dish.getByRole('button', { name: '减少' }).elements()).toEqual([])
  expect(booking.additional).toHaveLength(1)
})

it('brings the dishes that were chosen during a meal to the kitchen, whenever the phone closes the app', async () => {
  const world = seed()
  const booking = own(world, ({ status, farm_id }) => status === 7 && farm_id === 201)
  const dish = world.dishes.find(({ name }) => name === '凉拌木耳')!
  openApp(`/package1/pages/addDish/addDish?order_id=${booking.order_id}`, { as: 'buyer', world })
  await button('爽口凉菜').click()
  await page.getByRole('article').filter({ hasText: dish.name }).getByRole('button', { name: '增加' }).click()
  await reopenApp()
  await see(`￥${(dish.price / 100).toFixed(2)}`)
  await button('选好了').click()
  await expect.element(page.getByText('共1道菜品')).toBeVisible()
  await reopenApp()
  await expect.element(page.getByText('共1道菜品')).toBeVisible()
  await button(/备注/).click()
  await page.getByRole('textbox').fill('不要香菜')
  await button('确定').click()
  // Taken just before ordering, so that the slice below holds only what this order added.
  const known = booking.additional.length
  // Matches either label, as the seeded restaurant may want its money before or after the meal;
  // the extra click on 支付 follows only in the first case.
  await button(/^支付后用餐|用餐后支付$/).click()
  if (booking.order_seting.pay) await button('支付').click()
  await see('加菜成功')
  expect(booking.additional.slice(known)).toMatchObject([{ name: dish.name, number: 1 }])
  expect(booking.afoot_remarks).toBe('不要香菜')
})
