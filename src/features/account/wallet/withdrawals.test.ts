/*
 * Tries out withdrawing money from the balance to a bank card. The helpers `faultOf`, `hasArrived`
 * and `arrivalTime` are called directly, while the other tests press buttons in an app that
 * `openApp` starts. That call returns `world`, the state behind the simulated server, which tests
 * read and change, and `answer`, which replaces the reply of one address. A card has to be chosen
 * and a sum entered before 立即提现 can succeed, so the tests share that sequence of clicks.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, open, openPages } from '@/host'
import { openApp, reopenApp } from '@/testing'
import { toFen } from '@/utils/money'
import { hero } from '../../../../sandbox/account/people'
import type { BankCard } from './bankCards'
import { arrivalTime, faultOf, hasArrived, type WithdrawalRecord } from './withdrawals'

const button = (name: string | RegExp) => page.getByRole('button', { name })
const folder = '/package3/pages/bankCard'

it('says what keeps a withdrawal from being asked for', () => {
  // An empty object will do, since `faultOf` only asks whether there is a card at all.
  const card = {} as BankCard
  // The balance of 1230 fen is 12.30 yuan, so 12.31 becomes 1231 and is the first sum too high,
  // while 12.30 equals the balance and passes.
  const fault = (typed: string, balance = 1230) => faultOf(card, toFen(typed), balance)
  expect(faultOf(undefined, undefined, 0)).toBe('请选择银行卡')
  // `faultOf` only tests `!money` here, so `toFen` has to turn each of these into 0 or nothing. A
  // negative number would slip through both checks. 1.234 has a fraction of a fen, which 12.300
  // below has not.
  for (const typed of ['', '0', '0.00', '-5', '1.234']) expect(fault(typed)).toBe('请输入正确提现金额')
  expect(fault('12.31')).toBe('提现金额不能大于账户余额')
  for (const typed of ['12.30', '12.300', '5.', '.5', '0.01']) expect(fault(typed)).toBeUndefined()
})

it('takes money from the balance to a card, to the fen', async () => {
  const { world } = openApp('/package3/pages/mimelist/balance/balance', { as: 'buyer' })
  await button('提现').click()
  await button('请选择银行卡').click()
  await button('中国建设银行').click()
  await expect.element(button('成都金牛支行')).toHaveTextContent('**** **** **** 6707')

  await page.getByPlaceholder('请输入提现金额').fill('19.99')
  await reopenApp()
  // The chosen card outlives the reload, but the end of its number must not be written to storage.
  expect(JSON.stringify(localStorage)).not.toMatch('6707')
  await expect.element(button('成都金牛支行')).toBeVisible()
  await button('立即提现').click()
  await expect.element(page.getByText('中国建设银行 6217****6707')).toBeVisible()
  await reopenApp()
  await expect.element(page.getByText('中国建设银行 6217****6707')).toBeVisible()
  // In floating point 19.99 * 100 is slightly less than 1999, so cutting off the fraction would
  // lose a fen.
  expect(world.withdrawals.at(-1)!.money).toBe(1999)
  await button('完成').click()
  // 1286.50 less 19.99.
  await expect.element(page.getByText('￥ 1266.51')).toBeVisible()
  await expect.element(page.getByRole('listitem').first()).toHaveTextContent('提现-19.99')
  expect(openPages()).toHaveLength(1)
})

it('lets whoever did not want to wait write on elsewhere', async () => {
  const { world, answer } = openApp('/package3/pages/mimelist/balance/balance', { as: 'buyer' })
  await button('提现').click()
  await button('请选择银行卡').click()
  await button('中国建设银行').click()
  await button('全部提现').click()
  // The promise below runs its callback at once and puts its `resolve` here, so `arrive()` can
  // later release the delayed answer.
  let arrive = () => {}
  answer('/api/ma/cash/create', { delay: new Promise<void>((resolve) => (arrive = resolve)) }, { times: 1 })
  await button('立即提现').click()
  await expect.element(page.getByText('加载中')).toBeVisible()
  history.back()
  await button('离开').click()
  await expect.poll(() => openPages()).toHaveLength(1)
  await open('/package1/pages/feedback/feedback')
  arrive()
  // The whole balance in fen: the request is carried out although its page was left.
  await expect.poll(() => world.withdrawals.at(-1)!.money).toBe(128_650)
  // A page change that must not happen can't be polled for, so a late one gets 100 ms to show
  // itself.
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(openPages().at(-1)!.route).toBe('package1/pages/feedback/feedback')
})

it('leads to the records when no answer came, since the money may have gone', async () => {
  const { world, answer } = openApp('/package3/pages/mimelist/balance/balance', { as: 'buyer' })
  await button('提现').click()
  await button('请选择银行卡').click()
  await button('中国建设银行').click()
  await button('全部提现').click()
  // The server carries the withdrawal out, as the balance of 0 below proves; only its reply goes
  // missing.
  answer('/api/ma/cash/create', { lost: 'answer' }, { times: 1 })
  await button('立即提现').click()
  await button('查看提现记录').click()
  await expect.element(page.getByText('余额提现-到中国建设银行(6707)').first()).toBeVisible()
  expect(hero(world, 'buyer').wallet.balance).toBe(0)
  await back()
  await expect.element(page.getByText('￥ 0')).toBeVisible()
})

it('tells what is left when another phone has taken money meanwhile', async () => {
  const { world } = openApp(`${folder}/withdrawal/withdrawal`, { as: 'buyer' })
  await button('请选择银行卡').click()
  await button('中国建设银行').click()
  await button('全部提现').click()
  // Changed after 全部提现 filled in the former balance, so the request asks for more than the 5.50
  // yuan left.
  hero(world, 'buyer').wallet.balance = 550
  await button('立即提现').click()
  await expect.element(page.getByText('账号余额 ¥5.50')).toBeVisible()
})

it('leaves when the balance is not told', async () => {
  const { answer } = openApp('/package3/pages/mimelist/balance/balance', { as: 'buyer' })
  await expect.element(page.getByText('￥ 1286.5')).toBeVisible()
  // Set only once the balance is on show, so that the failure meets the next page's request and
  // not this one's.
  answer('/api/memberInfo', { code: 500 })
  await button('提现').click()
  await expect.element(page.getByText('获取失败')).toBeVisible()
  await expect.poll(() => openPages()).toHaveLength(1)
})

it('unfolds one month at a time, and opens a withdrawal', async () => {
  const { world } = openApp(`${folder}/withdrawalHistory/withdrawalHistory`, { as: 'buyer' })
  const { add_time, refuse } = world.withdrawals.find(({ status }) => status === 3)!
  const date = new Date(add_time * 1000)
  const month = button(`${date.getFullYear()}年${date.getMonth() + 1}月`)
  await expect.element(month).toBeVisible()
  // The locator searches anew each time, and `element()` throws when several match, so it also
  // proves that no second month is open.
  const unfolded = page.getByRole('button', { expanded: true })
  expect(unfolded.element()).not.toBe(month.element())
  await month.click()
  expect(unfolded.element()).toBe(month.element())
  await month.click()
  await expect.element(unfolded).not.toBeInTheDocument()

  // Opens the month again, which the second click had folded.
  await month.click()
  await button(/^余额提现.*¥300.00/).click()
  await expect.element(page.getByText(refuse)).toBeVisible()
  await expect.element(page.getByText('当前状态')).not.toBeInTheDocument()
})

it('tells when money has arrived', () => {
  const record = (status: number, arrive: number | '') => ({ status, arrive }) as WithdrawalRecord
  // Either status 2 or a time of arrival is enough: the third record has only the status, the
  // fourth only the time.
  expect(
    [record(0, ''), record(1, ''), record(2, ''), record(1, 1_700_000_000), record(3, '')].map(hasArrived),
  ).toEqual([false, false, true, true, false])
  // Month 4 is May, and the date is built in local time, so the result is the same in any time
  // zone. Only the month loses its leading zero.
  expect(arrivalTime(new Date(2026, 4, 3, 9, 5).getTime() / 1000)).toBe('5月03日 09:05')
  expect(arrivalTime('')).toBe('')
})
