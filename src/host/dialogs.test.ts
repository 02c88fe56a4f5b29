/*
 * Checks how a toast and the loading indicator share the one notice on the screen, and when its
 * mask takes the taps. Both tests run on a fake clock, whose steps are measured against 150 ms of
 * reading time per character and 1500 ms for the mask.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { nextTick } from 'vue'
import { confirm, hideToast, toast, withLoading } from '.'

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
  // This makes 2300 ms, just short of 16 × 150 = 2400; the next 200 pass it.
  vi.advanceTimersByTime(800)
  await expect.element(words).toBeVisible()
  vi.advanceTimersByTime(200)
  await expect.element(words).not.toBeVisible()
})

it('waits with a loading indicator that nothing takes away but the end of the work', async () => {
  vi.useFakeTimers()
  onTestFinished(() => {
    hideToast()
    vi.useRealTimers()
  })
  const loading = page.getByText('加载中')
  const takesTaps = () => document.querySelector<HTMLElement>('.van-overlay')?.style.display !== 'none'
  let finish = () => {}
  const work = withLoading(new Promise<void>((end) => (finish = end)))
  await expect.element(loading).toBeVisible()
  // Its end removes only its own entry, so the first work keeps the indicator up.
  await withLoading(Promise.reject(new Error('another work'))).catch(() => {})
  await expect.element(loading).toBeVisible()

  const reason = page.getByText('订单状态已变化，请核对后再操作') // fifteen characters
  toast('订单状态已变化，请核对后再操作', { mask: true })
  // The mask's own 1500 ms are over, but the unfinished work keeps it; the words stay until 15 ×
  // 150 = 2250 ms.
  vi.advanceTimersByTime(2000)
  await expect.element(reason).toBeVisible()
  expect(takesTaps()).toBe(true)
  vi.advanceTimersByTime(250)
  await expect.element(loading).toBeVisible()

  toast('订单状态已变化，请核对后再操作')
  await expect.element(reason).toBeVisible()
  // The mask lies inside the element that holds the toast, so this tap doesn't count as having
  // read it.
  document.querySelector<HTMLElement>('.van-overlay')!.click()
  void withLoading(work) // the page reads something by itself
  await nextTick()
  await expect.element(reason).toBeVisible()
  document.body.click()
  void withLoading(work) // its user tries again
  await expect.element(loading).toBeVisible()

  // A question covers the whole app, which hides the indicator until the answer.
  const answer = confirm('提示', '是否继续')
  await expect.element(loading).not.toBeVisible()
  await page.getByText('确认').click()
  expect(await answer).toBe(true)
  await expect.element(loading).toBeVisible()

  // The same promise was handed in three times but is one key among the works, so one end is
  // enough.
  finish()
  await work
  await expect.element(loading).not.toBeVisible()
  await expect.poll(takesTaps).toBe(false)
})
