/*
 * Covers the farmer's page and the lists around it: followed farms and allies. Following is
 * checked across pages, since the page tells of it through a `change` event and a list lying below
 * has to catch up. Expected counts are taken from the sandbox world, not written down as numbers.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, getStore, listen, open, openPages } from '@/host'
import { countRows, openApp, scrollTo, see } from '@/testing'
import { seed } from '../../../sandbox/world'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })
const top = () => openPages().at(-1)!.fullPath

it('shows guests what a farm publishes, films and sells', async () => {
  const { world } = openApp('/package1/pages/farmers/farmers?id=201')
  await expect.element(page.getByRole('heading', { name: '崇禾生态农场' })).toBeVisible()
  const followers = world.follows.filter((one) => one.type === 1 && one.object_id === 201).length
  await expect.element(button(/禾友/)).toHaveTextContent(`${followers}禾友`)
  await expect
    .element(
      page
        .getByRole('article')
        .getByRole('button', { name: /主理人/ })
        .first(),
    )
    .toBeDisabled() // it's here
  await page.getByRole('tab', { name: '橱窗' }).click()
  await button(/崇禾稻鸭香米/).click()
  await expect.poll(top).toBe('/package1/pages/goodsDetail/goodsDetail?id=3001')
})

it('says whether its farm is followed when it closes, but only if it knows', async () => {
  const told: unknown[] = []
  // Listens before the app starts, so no message is missed.
  const stop = listen('change', (change) => told.push(change))
  const { answer } = openApp('/pages/mine/mine', { as: 'farmer' })
  open('/package1/pages/farmers/farmers', { id: 202 })
  await button('关注农场').click()
  await expect.element(button('取消关注')).toBeVisible()
  await back()
  // 201 is this farmer's stored farm, and a visit to 202 must not replace it.
  expect(getStore('farmId')).toBe(201)

  // With its only reply lost, the page of 203 never learns whether the farm is followed.
  answer('/api/farmerInfo', { lost: true }, { times: 1 })
  open('/package1/pages/farmers/farmers', { id: 203 })
  await expect.element(button('没有加载出来，点这里再试')).toBeVisible()
  await back()
  // The whole list is compared: one message about 202, none about 203.
  await expect.poll(() => told).toEqual([{ fan: true, farm_id: 202 }])
  stop()
})

it('lists the followed farms anew when one is followed elsewhere', async () => {
  openApp('/package1/pages/myFocus/myFocus', { as: 'newcomer' })
  await see('还没有关注农场，去首页看看吧')
  open('/package1/pages/farmers/farmers', { id: 203 })
  await button('关注农场').click()
  await expect.element(button('取消关注')).toBeVisible()
  await back()
  // The list was empty when it was opened and isn't opened again, so the farm can only appear by a
  // renewed request.
  await expect.element(button(/街子山茶坊/).first()).toBeVisible()
  await expect.element(page.getByText('欢迎进入我的农场')).toBeVisible()
})

it('lists all followed farms, page by page', async () => {
  const world = seed()
  // The newcomer follows nothing at first, as the test above shows, so one entry for each farm
  // makes no duplicates.
  for (const { farm_id } of world.farms) world.follows.push({ user_id: 1003, type: 1, object_id: farm_id })
  openApp('/package1/pages/myFocus/myFocus', { as: 'newcomer', world })
  await scrollTo('暂无更多')
  // Rows are counted only after the end mark has come, when all pages are loaded.
  expect(countRows()).toBe(world.farms.length)
})

it('lists the allies of a farm', async () => {
  openApp('/package1/pages/fans/fans?type=2&id=1002&farmId=201')
  await expect.element(page.getByRole('heading', { name: '盟友列表' })).toBeVisible()
  await button(/高小川|盟友/)
    .first()
    .click()
  await expect.poll(top).toMatch(/userDetail\?id=\d+$/)
})
