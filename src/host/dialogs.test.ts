import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { hideToast, toast } from '.'

it('keeps a toast until it is read, and its mask for a shorter while', async () => {
  vi.useFakeTimers()
  onTestFinished(() => {
    hideToast()
    vi.useRealTimers()
  })
  const text = '收货地址超出了配送范围，请换一个' // sixteen characters
  const words = page.getByText(text)
  const takesTaps = () => {
    const mask = document.querySelector<HTMLElement>('.van-overlay')
    return Boolean(mask && mask.style.display !== 'none')
  }
  toast(text, { mask: true })
  await expect.element(words).toBeVisible()
  await expect.poll(takesTaps).toBe(true)

  vi.advanceTimersByTime(1500)
  await expect.poll(takesTaps).toBe(false)
  vi.advanceTimersByTime(800)
  await expect.element(words).toBeVisible()
  vi.advanceTimersByTime(200)
  await expect.element(words).not.toBeVisible()
})
