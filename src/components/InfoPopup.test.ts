/*
 * Checks the question popup from outside, by its buttons, toasts and events: first a plain
 * question with data of the caller's, then one that stays open until the caller's work is done.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { mount } from '@/testing/mount'
import InfoPopup from './InfoPopup.vue'

const question = page.getByRole('dialog', { name: '提示', exact: true })

/** Taps at once, also where a toast still covers the button. */
async function answer(name: string) {
  const button = page.getByRole('button', { name })
  await expect.element(button).toBeVisible()
  button.element().dispatchEvent(new MouseEvent('click'))
}

// The first test stops the clock, and a failure there must not leave it stopped for the next.
afterEach(() => void vi.useRealTimers())

it('hands the extra data back, and refuses to open again at once', async () => {
  vi.useFakeTimers()
  const events = { onConfirm: vi.fn(), onClosePopup: vi.fn(), onChangePopup: vi.fn() }
  const popup = mount(InfoPopup, events)
  // `card_id` is no setting of the popup, so it comes back with the events.
  popup.openPopup({ headerTxt: '删除提示', contentTxt: '确认移除吗？', confirmText: '确认删除', card_id: 7 })
  await answer('确认删除')
  expect(events.onConfirm).toHaveBeenCalledWith({ card_id: 7 })
  expect(events.onChangePopup).toHaveBeenLastCalledWith({ e: { show: false }, userInfo: { card_id: 7 } })

  popup.openPopup()
  await expect.element(page.getByText('操作频繁，请稍后重试')).toBeVisible()
  expect(question.query()).toBeNull()
  // The clock is faked, so the wait before another opening passes at once.
  vi.advanceTimersByTime(700)
  popup.openPopup()
  await answer('取消')
  // Opened without data this time, it hands back an empty object: the earlier `card_id` is gone.
  expect(events.onClosePopup).toHaveBeenCalledWith({})
})

it('waits for the work, and stays for another try when it fails', async () => {
  const popup = mount(InfoPopup)
  // Holds the switches of the newest promise, as each call of the work replaces them. So `reject`
  // below ends the first try and `resolve` the second.
  let end = { resolve() {}, reject() {} }
  const executionMethod = vi.fn(() => new Promise<void>((resolve, reject) => (end = { resolve, reject })))
  popup.openPopup({ isAsyncClose: true, sAsyncFun: { executionParams: 5, executionMethod } })
  await answer('确认')
  expect(executionMethod).toHaveBeenCalledWith(5)
  // While the work runs, neither the cancel button nor a tap on the popup's outer element closes
  // it.
  await answer('取消')
  await expect.element(page.getByText('正在执行，请稍后')).toBeVisible()
  document.querySelector<HTMLElement>('.popup')!.click()
  await expect.element(question).toBeVisible()

  end.reject()
  await answer('确认')
  // The second call shows that the failure has freed the button again.
  expect(executionMethod).toHaveBeenCalledTimes(2)
  end.resolve()
  await expect.element(question).not.toBeInTheDocument()
})
