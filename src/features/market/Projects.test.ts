/*
 * Checks the list of projects against the sandbox world it is opened with: the first 10 rows, the
 * rest on scrolling, then a search whose single hit leads to its detail page.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { topPage } from '@/host'
import { countRows, openApp, scrollTo } from '@/testing'
import { seed } from '../../../sandbox/world'

it('lists the projects page by page, and those that a search finds', async () => {
  const world = seed()
  // Changed before the app opens, so that the first row shows it: 68050 fen are 680.50 yuan.
  Object.assign(world.projects[0], { operate_start: 0, operate_end: 0, price: 68_050 })
  openApp('/pages/market/moreFarm', { world })
  const projects = page.getByRole('button', { name: '认购价格' })
  await expect.element(projects.first()).toHaveTextContent(/稻鸭共养水稻田\s*-\s*一块地约一分.*认购价格：680.50元\/块/)
  expect(countRows()).toBe(10)
  await scrollTo('暂无更多')
  expect(countRows()).toBe(world.projects.length)

  await page.getByRole('searchbox').fill('茶树')
  await page.getByRole('button', { name: '搜索' }).click()
  await expect.poll(countRows).toBe(1)
  await projects.click()
  await expect.poll(() => topPage.value?.address).toBe('/package1/pages/landDetail/landDetail?id=5103')
})
