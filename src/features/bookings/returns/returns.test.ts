/*
 * Checks how dishes are sent back, first in the plain functions that count parts and describe a
 * request's state, then through the pages. The page tests either replace the server's answers or
 * seed a world and compare its requests, payments and wallet with what the screen says.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp, reopenApp, see } from '@/testing'
import { hero } from '../../../../sandbox/account/people'
import { settlementOf } from '../../../../sandbox/bookings/bookings'
import { addReturn } from '../../../../sandbox/bookings/dishReturns'
import { seed } from '../../../../sandbox/world'
import { readBookedDishes, type BookedDishRecord } from '../bookedDishes'
import { returnSteps, useReturnedParts } from './returns'

/**
 * Two portions at 1000 with a making that adds 100, and two add-ons at 200. The '0' has to be read
 * as no `cate_id`: only then is a portion worth 1000 + 100 and not the `total_price` of 1500.
 */
const [line] = readBookedDishes([
  {
    catering_id: 7,
    cate_id: '0', // as some servers write it
    price: 1000,
    total_price: 1500,
    number: 2,
    other: {
      sku: [],
      action: [{ name: '微辣', price: 100 }],
      thali: [],
      material: [{ log_id: 3, name: '豆芽', price: 200, number: 2 }],
    },
  } as unknown as BookedDishRecord,
])

it('takes add-ons back with their dish, or alone', () => {
  const parts = useReturnedParts(line!)
  const [sprouts] = parts.addOns as [(typeof parts.addOns)[number]]
  expect(parts.total()).toBe(2 * 1100 + 2 * 200)
  parts.stepDish(-1)
  parts.stepDish(-1)
  // Taking the dish away doesn't pull its add-ons along: both still go back, and now they may be
  // reduced on their own.
  expect([parts.dish.count, sprouts.count]).toEqual([0, 2])
  parts.stepAddOn(sprouts, -1)
  parts.stepAddOn(sprouts, -1)
  expect([sprouts.count, parts.number(), parts.info()]).toEqual([0, 0, []])
  parts.stepDish(1)
  // One portion going back takes at least one add-on with it, so the count rises from 0 to 1: 1100
  // + 200 = 1300.
  expect([sprouts.count, parts.total()]).toEqual([1, 1300])
  parts.stepAddOn(sprouts, -1)
  // The lower limit is the smaller of the dish's count and the add-on's number, here 1, so the
  // step down changes nothing.
  expect(sprouts.count).toBe(1)
})

// Status 3 names the restaurant's reason and 5 the timeout. The unknown 99 falls back to the
// waiting step.
it.each([
  [{ status: 3, refuse: { name: '已经上桌' } }, '商家已拒绝退菜服务', '拒绝原因：已经上桌'],
  [{ status: 5 }, '商家已拒绝退菜服务', '拒绝原因：10分钟内超时未处理，系统自动拒绝服务'],
  [{ status: 4 }, '用户已撤销退菜', '用户已撤销退菜，退菜服务关闭'],
  [{ status: 99 }, '等待商家处理退菜服务', '商家将即刻处理退菜服务'],
])('tells where a request stands: %o', (request, title, detail) => {
  // Filtering first also proves that exactly one step is current.
  expect(returnSteps(request).filter(({ isCurrent }) => isCurrent)).toMatchObject([{ title, detail }])
})

it('says no more than the reason where the requests are refused', async () => {
  const { answer } = openApp('/package1/pages/serveDetail/serveDetail?id=1', { as: 'buyer' })
  answer('/api/ma/withdraw/applyList', { code: 403, message: '只有点餐的人能看' })
  await see('只有点餐的人能看')
  await expect.element(page.getByText('这个订单没有退菜申请')).not.toBeInTheDocument()
  // A success without any data counts as an empty list, and only now may the page say that there
  // are no requests.
  answer('/api/ma/withdraw/applyList', { code: 200 })
  await page.getByRole('button', { name: '再试一次' }).click()
  await see('这个订单没有退菜申请')
})

it('takes a request without a state for one that waits', async () => {
  // Has no `status`, which is then taken as 0, and its `total` is a string that must still come
  // out as 12.50.
  const request = { withdraw_id: 1, farm_id: 201, order_sn: '1', total: '1250', create_time: 1 }
  const { answer } = openApp('/package1/pages/serveDetail/serveDetail?id=1', { as: 'buyer' })
  answer('/api/ma/withdraw/applyList', { code: 200, data: { list: [request] } })
  answer('/api/ma/withdraw/detail', { code: 200, data: [request] })
  await see('退菜服务已申请')
  await see('￥12.50')
  await expect.element(page.getByRole('button', { name: '撤销申请' })).toBeVisible()
})

it('sends a dish back once: the bill and the wallet agree to the fen', async () => {
  const world = seed()
  const me = hero(world, 'buyer')
  const booking = world.bookings.find(({ user_id, status, detail }) => {
    return user_id === me.user_id && status === 0 && detail.length > 2
  })!
  const [first] = booking.detail
  const [payment] = booking.payments
  payment!.isWallet = true
  const paid = payment!.money
  const { balance } = me.wallet
  const { answer } = openApp(`/package1/pages/reservationDetail/reservationDetail?id=${booking.order_id}`, {
    as: 'buyer',
    world,
  })
  await page.getByRole('button', { name: '申请退菜' }).first().click()
  await page.getByRole('button', { name: '个人原因' }).click()
  await page.getByRole('button', { name: '点错了' }).click()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await reopenApp()
  await page.getByRole('button', { name: /退菜原因/ }).click()
  // The reason that was confirmed before the app closed is still the pressed one.
  await expect.element(page.getByRole('button', { name: '点错了', pressed: true })).toBeVisible()
  await page.getByRole('button', { name: '菜品问题' }).click()
  await page.getByRole('button', { name: '关闭' }).click() // the reason stays as it was
  // The request is stored but its reply is lost, and the button is clicked twice as well; one
  // request must come of it all.
  answer('/api/ma/withdraw/apply', { lost: 'answer' }, { times: 1 })
  await page.getByRole('button', { name: '提交申请' }).dblClick()
  await see('申请成功')
  await expect.element(page.getByText('退菜服务已申请')).toBeVisible()
  const requests = world.dishReturns.filter(({ order_id }) => order_id === booking.order_id)
  expect(requests).toHaveLength(1)

  // Ages the request by a minute. The attempt to cancel it then comes too late and finds it
  // completed, with the money paid back.
  requests[0]!.create_time -= 60
  await page.getByRole('button', { name: '撤销申请' }).click()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await expect.element(page.getByText('退菜服务已完成')).toBeVisible()
  expect(first!.number).toBe(0)
  // What left the payment and what reached the wallet must both equal the total of the dish.
  expect([paid - payment!.money, me.wallet.balance - balance]).toEqual([first!.total, first!.total])
  expect(settlementOf(booking)).toMatchObject({ debt: 0, withdrawSum: first!.total })
})

it('withdraws the request on the screen, though another one was asked for', async () => {
  const world = seed()
  const { order_id, detail } = world.bookings.find((one) => one.user_id === 1001 && one.detail.length > 1)!
  // Added in this order, `first` is the older request and `last` the newer one, which the page
  // shows at the start.
  const [first, last] = detail.slice(0, 2).map(({ detail_id, total }) => {
    const parts = [{ log_id: 0, number: 1, total }]
    return addReturn(world, { order_id, detail_id, cause: '点多了', parts, isLive: false })
  })
  const { answer } = openApp(`/package1/pages/serveDetail/serveDetail?id=${order_id}`, { as: 'buyer', world })
  await see('申请编号')
  // Set only after the first request is on the screen, so that the delay hits the switch of tabs
  // and not the opening of the page.
  answer('/api/ma/withdraw/detail', { delay: 1000 }, { times: 1 })
  await page.getByRole('tab', { name: '1次退菜' }).click()
  // The older request is still loading, so the newer one is on the screen and is the one to be
  // cancelled: `last` ends at 4 and `first` stays at 0.
  await page.getByRole('button', { name: '撤销申请' }).click()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await see('撤销成功')
  await expect.element(page.getByRole('tab', { name: '2次退菜' })).toHaveAttribute('aria-selected', 'true')
  await see('退菜服务已关闭')
  expect([first!.status, last!.status]).toEqual([0, 4])
})
