/*
 * Checks the sales page's figures: first the arithmetic behind the income ring, then the page
 * itself with payments made in the seeded world.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp, see } from '@/testing'
import { payFarm } from '../../../sandbox/farm/earnings'
import { seed } from '../../../sandbox/world'
import { incomeParts } from './figures'

it('shares the ring among what has come in, or equally while nothing has', () => {
  // Keeps each source's share and slice, in the order given. Of 300, 100 and 0 the total is 400,
  // so 300 is 75.00%; with a total of 0 each slice is 1.
  const told = (...values: number[]) =>
    incomeParts(Object.fromEntries(values.map((value, i) => [`source ${i}`, value]))).map(({ share, slice }) => [
      share,
      slice,
    ])
  expect(told(300, 100, 0)).toEqual([
    ['75.00%', 300],
    ['25.00%', 100],
    ['0%', 0],
  ])
  expect(told(0, 0)).toEqual([
    ['0%', 1],
    ['0%', 1],
  ])
  // The fifth source has index 4, and 4 % 4 leads back to the first of the four colours.
  expect(incomeParts({ a: 1, b: 1, c: 1, d: 1, e: 1 })[4]!.colour).toBe('#43A140')
})

it('tells what was paid today, and drops the columns of a period that was left', async () => {
  const world = seed()
  // Seeded earnings would shift the shares: 1990 of 2000 fen is 99.50%, and the sum ¥20.00.
  world.earnings = []
  payFarm(world, 201, 'goods', 1990, '商品销售')
  payFarm(world, 201, 'activities', 10, '活动报名')
  openApp('/manager/pages/shop/detail/detail', { as: 'farmer', world })
  await see('99.50%')
  await see('¥20.00')
  await page.getByRole('tab', { name: '按月' }).click()
  const chart = page.getByRole('img', { name: '销售额' })
  await expect.element(chart).toBeVisible()
  await expect.element(chart.getByText('27', { exact: true })).toBeInTheDocument()
  await expect.element(chart.getByText('0', { exact: true })).toBeInTheDocument() // also where a day had no sales
  // A weekday's label would mean that the week's columns were still there.
  await expect.element(chart.getByText('一', { exact: true })).not.toBeInTheDocument()
})
