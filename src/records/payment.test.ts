/*
 * Drives payments through the sandbox, from the order data up to the pages that show the result.
 * Each test opens its own app, and `world` stands for the server's side, so a test can count
 * payments there or delay the news of them. The later tests rely on what `usePay` keeps in storage
 * and on the `paidBefore` message that makes pages load again.
 */
import { expect, it, onTestFinished } from 'vitest'
import { page } from 'vitest/browser'
import { open, setStore, tellAll, type WeChatPayParams } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { prepay } from '../../sandbox/account/payments'
import { buildPayInfo, wechatPay } from './payment'

it('says how an order is paid', () => {
  setStore('openid', 'openid-1')
  expect(buildPayInfo()).toEqual({ pay_type: 'WeChat', pay_params: { trade_type: 'APP' } })
  expect(buildPayInfo('WeChat', 'JSAPI').pay_params).toEqual({ trade_type: 'JSAPI', openid: 'openid-1' })
  const wallet = { trade_type: 'APP', wallet_type: 1, wallet_change_type: 1 }
  // An empty trade type falls back to "APP", and the wallet never carries an openid.
  expect(buildPayInfo('Wallet', '')).toEqual({ pay_type: 'Wallet', pay_params: wallet })
})

it('pays an order for good, unless the user cancels', async () => {
  const { world, answer } = openApp('/pages/home/home', { as: 'buyer' })
  const paid: string[] = []
  const order = (title: string) => prepay(world, { amount: 1280, title, onPaid: () => paid.push(title) })

  const bought = wechatPay(order('青禾农场').app)
  await expect.element(page.getByRole('dialog', { name: '微信支付' })).toHaveTextContent('青禾农场￥12.80')
  answer('/payments', { lost: true }, { times: 1 })
  await page.getByRole('button', { name: '支付' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('请再试一次')
  // Unlike the lost request before, this lost answer still ends in 1, and `paid` must hold the
  // title just once.
  answer('/payments', { lost: 'answer' }, { times: 1 })
  await page.getByRole('button', { name: '支付' }).click()
  expect(await bought).toBe(1)

  const left = wechatPay(order('山里人家').app)
  await page.getByRole('button', { name: '取消' }).click()
  expect(await left).toBe(2)

  const late = wechatPay(
    prepay(world, { amount: 1280, title: '晚了', isOwed: () => false, onPaid: () => paid.push('晚了') }).app,
  )
  await page.getByRole('button', { name: '支付' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('没有扣款')
  await page.getByRole('button', { name: '返回' }).click()
  expect(await late).toBe(2)
  expect(paid).toEqual(['青禾农场'])
  expect(await wechatPay({} as WeChatPayParams)).toBe(2)
})

const button = (name: string | RegExp) => page.getByRole('button', { name })

it('asks before the same is paid again while the services may not have heard of it', async () => {
  const { world } = openApp('/package3/pages/mimelist/legumes/legumes', { as: 'buyer' })
  world.payLate = 60
  const payFor = async (beans: number, answer: string) => {
    await button(`${beans}颗`).first().click()
    await button(`充值${beans}颗`).click()
    await button(answer).click()
  }
  // Cancelling removes the stored entry, so the next try for the same sum opens without a
  // question.
  await payFor(1000, '取消')
  await payFor(1000, '支付')
  await see('充值成功')
  await payFor(3050, '取消') // something else
  expect(world.payments).toHaveLength(3)

  // The sum matches the stored payment of 1000 beans, so the question comes first; it comes again
  // after a restart because the entry is in storage, not in memory.
  await payFor(1000, '先不付')
  await reopenApp()
  await button('充值1000颗').click()
  await see('刚用微信付过￥10.00，对方可能还没收到消息。要再付一次吗？')
  await button('先不付').click()
  expect(world.payments).toHaveLength(3)
  await payFor(1000, '再付一次')
  await button('取消').click()
  // The cancelled second payment removes only its own entry, found by its time. The first still
  // matches, so the question returns and the count stays at 4.
  await payFor(1000, '先不付') // the first one is still on its way
  expect(world.payments).toHaveLength(4)
})

it('shows what the services hear of late as soon as they know it', async () => {
  const { world } = openApp('/package3/pages/mimelist/legumes/legumes', { as: 'buyer' })
  world.payLate = 2
  await button('1000颗').first().click()
  await button('充值1000颗').click()
  await button('支付').click()
  await see('充值成功')
  await expect.element(page.getByText('3520', { exact: true })).toBeVisible()
  // The first look after a payment comes 3 seconds later; 3520 + 1000 beans gives 4520.
  await expect.element(page.getByText('4520', { exact: true })).toBeVisible()
})

it('shows a list and an order also where the line is slower than the looks after a payment', async () => {
  const { answer, world } = openApp('/package3/pages/order/order', { as: 'buyer' })
  answer('/api/ma/goodsOrder/group/*', { delay: 1000 })
  // A new look starts every 400 ms, well before a delayed answer is back. A page that dropped an
  // answer whenever a newer look began would stay empty.
  const looks = setInterval(() => tellAll('paidBefore'), 400)
  onTestFinished(() => clearInterval(looks))
  await expect.element(page.getByText('待支付').nth(1)).toBeVisible()
  await open('/package3/pages/order/order_details/order_details', { group_id: world.orders[0]!.group_id })
  await expect.element(page.getByText('等待买家付款')).toBeVisible()
})
