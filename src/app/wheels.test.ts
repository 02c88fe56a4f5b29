/*
 * Checks that a date sheet confirmed while a wheel still turns hands over the date the wheel is
 * turning to, not the one it left.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import DateSheet from '@/components/forms/DateSheet.vue'
import { find, openApp } from '@/testing'
import { mount } from '@/testing/mount'

it('takes the date that the wheels are still turning to', async () => {
  const onChoose = vi.fn()
  openApp('/agreement/pages/question/question')
  mount(DateSheet, { show: true, title: '生日', modelValue: '1990-05-03', 'onUpdate:modelValue': onChoose })
  // Month and day wheels can both show 03; the day's comes last.
  const day = await find(page.getByRole('button', { name: '03', exact: true }).last())
  const wheel = day.closest('.van-picker-column')!
  // The finger moves up by 40px, which turns the wheel towards later days.
  for (const [type, clientY] of [
    ['touchstart', 600],
    ['touchmove', 580],
    ['touchmove', 560],
    ['touchend', 560],
  ] as const) {
    const touches = [new Touch({ identifier: 1, target: wheel, clientX: 300, clientY })]
    wheel.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, touches }))
  }
  await page.getByRole('button', { name: '确认' }).click()
  const [[taken]] = onChoose.mock.calls
  expect(taken).toMatch(/^1990-05-\d\d$/)
  // How many days 40px makes depends on the row height, so any later day of May will do. Dates
  // written this way compare correctly as text.
  expect(taken > '1990-05-03').toBe(true)
})
