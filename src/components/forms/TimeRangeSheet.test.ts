/*
 * Turns the wheels of a sheet that asks first for the start and then for the end, both in seconds.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openApp } from '@/testing'
import { mount } from '@/testing/mount'
import TimeRangeSheet from './TimeRangeSheet.vue'

/**
 * Months count from 1 here, from 0 in Date.
 */
const at = (...[year, month, ...rest]: [number, number, number, number, number]) =>
  new Date(year, month - 1, ...rest).getTime() / 1000
const press = (name: string) => page.getByRole('button', { name }).click()
const turnTo = (text: string) => page.getByRole('button', { name: text, exact: true }).last().click()

it('takes two moments, and no end before the start', async () => {
  const onChoose = vi.fn()
  const modelValue = [at(2027, 1, 31, 9, 0), at(2027, 2, 2, 18, 0)]
  openApp('/agreement/pages/question/question')
  mount(TimeRangeSheet, { show: true, modelValue, 'onUpdate:modelValue': onChoose })
  await turnTo('02月')
  await press('下一步')
  // February 2027 has no 31st, so the day falls back to the 28th.
  await expect.element(page.getByRole('button', { name: '开始时间' })).toHaveTextContent('2027/02/28 09:00')

  // This moves the end to 2 January, before the start on 28 February, so confirming is refused and
  // the sheet stays open.
  await turnTo('01月')
  await press('确定')
  await expect.element(page.getByText('结束时间要晚于开始时间')).toBeVisible()
  await turnTo('03月')
  await press('确定')
  expect(onChoose).toHaveBeenLastCalledWith([at(2027, 2, 28, 9, 0), at(2027, 3, 2, 18, 0)])
})
