/*
 * Opens the end month's picker for a start in December, where the earliest end falls into the next
 * year.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { ref } from 'vue'
import { openApp } from '@/testing'
import { mount } from '@/testing/mount'
import GrowthMonths from './GrowthMonths.vue'

it('ends no earlier than a month after it starts', async () => {
  // Next year keeps the start in the future whenever the test runs.
  const year = new Date().getFullYear() + 1
  const end = ref('')
  openApp('/agreement/pages/question/question')
  mount(GrowthMonths, { start: `${year}-12`, end: '', 'onUpdate:end': (month: string) => (end.value = month) })
  await page.getByRole('button', { name: '选择结束时间' }).click()
  await expect.element(page.getByRole('button', { name: `${year + 1}年`, exact: true })).toBeVisible()
  await expect.element(page.getByRole('button', { name: `${year}年`, exact: true })).not.toBeInTheDocument()
  await page.getByRole('button', { name: '确定' }).click()
  // Confirming without turning anything gives the earliest month allowed, a January.
  expect(end.value).toBe(`${year + 1}-01`)
})
