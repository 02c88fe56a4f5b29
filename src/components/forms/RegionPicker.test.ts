/*
 * Opens the region field on a simulated address service and taps through its levels. The tests
 * look at the last list handed to onChoose, which is undefined as long as nothing has been chosen.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { find, fingerTap, openApp } from '@/testing'
import { mount } from '@/testing/mount'
import RegionPicker from './RegionPicker.vue'

function openField(region: string, depth?: number) {
  const sandbox = openApp('/pages/home/home')
  const onChoose = vi.fn()
  mount(RegionPicker, { region, depth, onChoose })
  const chosen = () => onChoose.mock.lastCall?.[0].map(({ value }: { value: string }) => value)
  return { ...sandbox, chosen }
}
const tap = (name: string) => page.getByText(name, { exact: true }).click()

it('goes down level by level, and ends where nothing lies below', async () => {
  const { chosen } = openField('')
  await tap('请选择')
  for (const name of ['四川省', '成都市']) await tap(name)
  // Two levels alone report nothing, as the city still has districts below it.
  expect(chosen()).toBeUndefined()
  await tap('崇州市')
  // Each value carries the codes above it, joined by hyphens.
  expect(chosen()).toEqual(['510000', '510000-510100', '510000-510100-510184'])
})

it('names what was chosen before, and keeps it when a level does not arrive', async () => {
  const { answer, chosen } = openField('510000-510100', 2)
  await tap('四川省 成都市')
  // Only the next request is lost, the one for what lies below 云南省; the earlier choice must not be
  // replaced by half a new one.
  answer('/api/addressGet', { lost: true }, { times: 1 })
  await page.getByRole('tab', { name: '四川省' }).click()
  await tap('云南省')
  await expect.element(page.getByText('请选择所在地区')).not.toBeInTheDocument()
  expect(chosen()).toBeUndefined()
  await page.getByRole('button', { name: '清除地区' }).click()
  expect(chosen()).toEqual([])
})

it('takes no street by the second tap on a district', async () => {
  const { answer, chosen } = openField('510000-510100', 4)
  await tap('四川省 成都市')
  const district = await find(page.getByText('崇州市', { exact: true }))
  // The delay lets the streets appear while the finger may still be tapping the district.
  answer('/api/addressGet', { delay: 300 }, { times: 1 })
  fingerTap(district)
  const street = await find(page.getByText(/(镇|乡|街道)$/).first())
  await expect.element(page.getByText('加载中')).not.toBeVisible()
  // A tap so soon after the streets came is refused; after the pause below the same street is
  // taken, as the fourth level.
  expect(fingerTap(street)).toBe(false)
  await new Promise((resolve) => setTimeout(resolve, 800))
  expect(chosen()).toBeUndefined()
  fingerTap(street)
  await expect.poll(chosen).toHaveLength(4)
})
