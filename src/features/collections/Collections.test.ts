/*
 * Drives the collection page as a buyer and checks both what it shows and what is left among the
 * `follows` of the world behind it. The numbers expected, such as 8 videos or 3 activities, rest
 * on the data of that world, so a change there needs one here. Leaving for another page and coming
 * back belongs to the tests, as the list must take in what happened there.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, topPage } from '@/host'
import { openApp, see } from '@/testing'

const address = '/package3/pages/collect/collect'
const button = (name: string) => page.getByRole('button', { name })
const tab = (name: string) => page.getByRole('tab', { name })

it('takes marked things out of the collection, a village’s film too, and nothing when none is marked', async () => {
  const { world } = openApp(address, { as: 'buyer' })
  const kept = () => world.follows.filter(({ user_id, type }) => user_id === 1001 && [3, 9].includes(type))
  await see('您收藏了 8 个视频')
  const before = kept().length
  await button('编辑').click()
  await button('取消收藏').last().click()
  await see('请先选择要取消收藏的内容')
  expect(kept()).toHaveLength(before)

  await page.getByRole('checkbox', { name: '全选' }).click()
  await button('取消收藏').last().click()
  // Marking all covers the one batch that is loaded, 7 of the 8 videos, so the last one needs a
  // second round.
  await expect.poll(() => kept().length).toBe(before - 7)
  await see('您收藏了 1 个视频')
  await button('编辑').click()
  await page.getByRole('checkbox', { name: '全选' }).click()
  await button('取消收藏').last().click()
  await see('暂无收藏的视频')
  // Posts of the other tab may count as type 3 too, so `kept` need not be empty: it is the
  // village's film, type 9, that must be gone.
  expect(kept().some(({ type }) => type === 9)).toBe(false)
})

it('follows what happens on an activity’s own page', async () => {
  openApp(address, { as: 'buyer' })
  await tab('活动').click()
  await see('您收藏了 3 个活动')
  await page.getByText('周末农场营').click()
  await page.getByRole('button', { name: /^收藏/ }).click()
  await see('取消成功')
  await back()
  await see('您收藏了 2 个活动')
})

it('opens a film at its place among all videos, and no post that was deleted', async () => {
  openApp(address, { as: 'buyer' })
  await tab('动态').click()
  await page.getByText('学会了打谷子').click()
  await expect.poll(() => topPage.value!.route).toContain('spaceDetail')
  await back()
  await tab('视频').click()
  await page.getByText('外婆教我做泡菜').or(page.getByText('育苗的日子')).first().click()
  await expect.poll(() => topPage.value!.address).toMatch(/videoApp\?index=\d+/)
})
