/*
 * Opens the fans page through `openApp` and checks both what the screen shows and what changes in
 * the `world` behind it. The address picks the list: `type=1` shows whom the viewer follows,
 * `type=2` who follows the viewer.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { listen } from '@/host'
import { countRows, openApp, scrollTo } from '@/testing'

it('lists the followed accounts page by page, and unfollows one after asking', async () => {
  const { world } = openApp('/package3/pages/mimelist/fans/fans?type=1', { as: 'buyer' })
  await expect.element(page.getByRole('heading', { name: '我的关注' })).toBeVisible()
  await expect.poll(countRows).toBe(15)

  await scrollTo('暂无更多')
  // Counted before the tap, because unfollowing changes this same array in `world`.
  const follows = world.follows.length

  const told: unknown[] = []
  const stop = listen('essayUpdataItem', (change) => told.push(change))
  await page.getByRole('button', { name: '互相关注' }).first().click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.element(page.getByText('已取消关注')).toBeVisible()
  expect(world.follows).toHaveLength(follows - 1)
  // Other pages hear of the change through this event; an array of one also proves that it was
  // sent once.
  expect(told).toMatchObject([{ name: 'is_fans', value: 0 }])
  stop()
})

it('asks again for a page that did not arrive', async () => {
  const { answer } = openApp('/package3/pages/mimelist/fans/fans?type=1', { as: 'buyer' })
  await expect.poll(countRows).toBe(15)
  // Set only after the first 15 rows are in, so the loss hits the next page; `times: 1` lets the
  // retry through.
  answer('/api/farmerFollowList', { lost: true }, { times: 1 })
  await scrollTo('查看更多')
  await page.getByText('没有加载出来，点这里再试').click()
  await expect.element(page.getByText('暂无更多')).toBeVisible()
})

it('says so when nobody follows', async () => {
  openApp('/package3/pages/mimelist/fans/fans?type=2', { as: 'newcomer' })
  await expect.element(page.getByText('暂无禾友')).toBeVisible()
})
