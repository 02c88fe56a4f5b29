import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { openApp, see } from '@/testing'

const button = (name: string) => page.getByRole('button', { name })

it('redeems a card once', async () => {
  openApp('/package3/pages/mimelist/exchange/exchange', { as: 'buyer' })
  await expect.element(button('类型')).toBeVisible()
  vi.useFakeTimers()
  const redeem = async (result: string) => {
    await button('立即兑换').click()
    await expect.element(page.getByText(result, { exact: true })).toBeVisible()
    vi.advanceTimersByTime(1500)
  }

  await button('类型').click()
  await button('地块兑换').click()
  await button('类型').click()
  await button('取消').click()
  await redeem('请选择类型')
  await button('类型').click()
  await button('物资兑换').click()
  await redeem('请填写卡号')
  await userEvent.fill(page.getByLabelText('卡号'), 'MI-2025-5Q7T')
  await redeem('兑换成功')
  await redeem('兑换码无效')
  await expect.element(page.getByText('兑换码无效')).not.toBeInTheDocument()
})

it('says why a card is invalid whose answer got lost', async () => {
  const { answer } = openApp('/package3/pages/mimelist/exchange/exchange', { as: 'buyer' })
  await button('类型').click()
  await button('物资兑换').click()
  await userEvent.fill(page.getByLabelText('卡号'), 'MI-2025-5Q7T')
  answer('/api/getExchange', { lost: 'answer' }, { times: 1 })
  await button('立即兑换').click()
  await see('网络开小差了，请稍后再试')
  await button('立即兑换').click()
  await see('刚才网络中断，这张卡可能已经兑换成功。')
})
