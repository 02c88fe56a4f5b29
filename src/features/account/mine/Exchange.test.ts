/*
 * Redeems cards on the exchange page: first the checks on type and number, then a card used twice,
 * then a card whose first answer got lost. The cards live in the sandbox, so a second attempt
 * meets what the first one did.
 */
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { back, openPages } from '@/host'
import { openApp, see } from '@/testing'

const button = (name: string) => page.getByRole('button', { name })

it('redeems a card once', async () => {
  openApp('/package3/pages/mimelist/exchange/exchange', { as: 'buyer' })
  await expect.element(button('类型')).toBeVisible()
  vi.useFakeTimers()
  const redeem = async (result: string) => {
    await button('立即兑换').click()
    await expect.element(page.getByText(result, { exact: true })).toBeVisible()
    // Lets the message run out, so the next `redeem` cannot take an old one for its own.
    vi.advanceTimersByTime(1500)
  }

  await button('类型').click()
  await button('地块兑换').click()
  await button('类型').click()
  await button('取消').click()
  // Cancelling has dropped the type chosen before, so the page asks for one again.
  await redeem('请选择类型')
  await button('类型').click()
  await button('物资兑换').click()
  await redeem('请填写卡号')
  // The trailing space must not make the number invalid.
  await userEvent.fill(page.getByLabelText('卡号'), 'MI-2025-5Q7T ')
  await redeem('兑换成功')
  await redeem('兑换码无效')
  await expect.element(page.getByText('兑换码无效')).not.toBeInTheDocument()
})

it.each([
  ['物资兑换', 'MI-2025-5Q7T'],
  ['地块兑换', 'TIAN-2025-8K3M'],
])('says why a card is invalid whose answer got lost: %s', async (type, number) => {
  const { answer } = openApp('/package3/pages/mimelist/exchange/exchange', { as: 'buyer' })
  await button('类型').click()
  await button(type).click()
  await userEvent.fill(page.getByLabelText('卡号'), number)
  // The server redeems the card and only its answer is lost, so the second attempt is refused as
  // already used and the page has to explain why.
  answer('/api/getExchange', { lost: 'answer' }, { times: 1 })
  await button('立即兑换').click()
  if (type === '物资兑换') await see('网络开小差了，请稍后再试')
  else {
    await button('查看我的资产').click()
    await expect.poll(openPages).toHaveLength(2)
    await back()
  }
  await button('立即兑换').click()
  await see('刚才网络中断，这张卡可能已经兑换成功。')
})
