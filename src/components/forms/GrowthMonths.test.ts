import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { ref } from 'vue'
import { mount } from '@/testing/mount'
import GrowthMonths from './GrowthMonths.vue'

it('ends no earlier than a month after it starts', async () => {
  const end = ref('')
  mount(GrowthMonths, { start: '2024-12', end: '', 'onUpdate:end': (month: string) => (end.value = month) })
  await page.getByRole('button', { name: '选择结束时间' }).click()
  await expect.element(page.getByRole('button', { name: '2024年', exact: true })).not.toBeInTheDocument()
  await page.getByRole('button', { name: '2025年', exact: true }).click()
  await page.getByRole('button', { name: '1月', exact: true }).click()
  await page.getByRole('button', { name: '确定' }).click()
  expect(end.value).toBe('2025-01')
})
