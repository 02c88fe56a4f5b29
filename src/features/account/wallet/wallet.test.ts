/*
 * Tests how amounts are written, then buys beans and follows the balance pages in a browser. The
 * tests act through the pages and compare what these show with `world`, the state behind the
 * simulated server. Changes made directly in `world` reach an open page only after an event tells
 * it to load again.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { tellAll } from '@/host'
import { countRows, openApp, scrollTo } from '@/testing'
import { hero } from '../../../../sandbox/account/people'
import { changeWallet } from '../../../../sandbox/account/wallet'
import { formatBeanCount, signedBeans, signedYuan } from './wallet'

const button = (name: string | RegExp) => page.getByRole('button', { name })
const rows = () => page.getByRole('listitem')

it('writes beans and money as their pages do', () => {
  const counts = [undefined, 1234, 12345, 123456, 1234567, 1234567890]
  // Separators start at five digits: 1234 stays as it is, while 12345 becomes 12,345. A missing
  // count is written as 0.
  expect(counts.map(formatBeanCount)).toEqual(['0', '1234', '12,345', '123,456', '1,234,567', '1,234,567,890'])
  expect([50, 0, -20].map(signedBeans)).toEqual(['+50', '+0', '-20'])
  // Money is counted in fen and written in yuan without needless zeros: -1250 becomes -12.5.
  expect([300, 0, -1250, 5].map(signedYuan)).toEqual(['+3', '+0', '-12.5', '+0.05'])
})

it('buys the chosen beans; the balance and the history show them at once', async () => {
  const { world } = openApp('/package3/pages/mimelist/legumes/legumes', { as: 'buyer' })
  await expect.element(page.getByText('3520', { exact: true })).toBeVisible()
  await button('充值').click()
  // The pattern is anchored because the pay button, 充值1000颗, contains the same words once this
  // amount is chosen.
  await button(/^1000颗/).click()
  await button(/^3050颗/).click()
  await button('充值3050颗').click()
  await expect.element(page.getByRole('dialog', { name: '微信支付' })).toHaveTextContent('￥30.00')
  // Changing the choice from 1000 to 3050 must leave a single payment, for the last one.
  expect(world.payments).toHaveLength(1)
  await button('支付').click()

  // 3520 beans and the 3050 bought make 6570.
  await expect.element(page.getByText('6570', { exact: true })).toBeVisible()
  await expect.element(rows().first()).toHaveTextContent(/充值农豆\+3050.*农豆余额:6570/)
})

it('buys nothing when the payment is cancelled or the connection breaks', async () => {
  const { world, answer } = openApp('/package3/pages/mimelist/legumes/legumes', { as: 'newcomer' })
  await expect.element(page.getByText('暂无更多')).toBeVisible()
  await button(/^1000颗/).click()
  // The first attempt fails before any payment opens; the second gets that far and is cancelled.
  answer('/api/getPayment', { lost: true }, { times: 1 })
  await button('充值1000颗').click()
  await expect.element(page.getByText('网络开小差了，请稍后再试')).toBeVisible()
  await button('充值1000颗').click()
  await button('取消').click()
  await expect.element(button('充值1000颗')).toBeVisible()
  expect(hero(world, 'newcomer').wallet.balance_nd).toBe(0)
})

it('shows the balance and its history, anew after a change; money can not be bought', async () => {
  const { world } = openApp('/package3/pages/mimelist/balance/balance', { as: 'buyer' })
  await expect.element(page.getByText('￥ 1286.5')).toBeVisible()
  // The first load brings 30 rows, and scrolling to the end brings the other 12.
  await expect.poll(countRows).toBe(30)
  await scrollTo('暂无更多')
  expect(countRows()).toBe(42)

  await button('50 元').click()
  await expect.element(button('充值50元')).toBeVisible()
  const typed = page.getByPlaceholder('请输入整数')
  await typed.click()
  // Entering the field drops the chosen 50 yuan, so the button names no amount until something is
  // typed.
  await expect.element(button('充值')).toBeVisible()
  await typed.fill('80')
  await button('充值80元').click()
  await expect.element(page.getByText('暂未开放')).toBeVisible()

  // Takes 1299 fen, so 1286.5 yuan become 1273.51.
  changeWallet(world, hero(world, 'buyer'), '购买农产品', { money: -1299 })
  tellAll('updateBalance')
  await expect.element(rows().first()).toHaveTextContent(/购买农产品-12.99.*账户余额:1273.51/)
  await expect.element(page.getByText('￥ 1273.51')).toBeVisible()
  // The history starts over with its first 30 rows instead of keeping all that had been scrolled
  // in.
  expect(countRows()).toBe(30)
})
