/*
 * Tests somebody's home page against a sandbox world: a follow must raise the shown count by one,
 * a comment event must reach the one news item being read, and an unknown id must get a message.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, tellAll } from '@/host'
import { openApp, see } from '@/testing'

const home = '/pages/particulars/homepage/homepage?id=1002'

it('counts a follow once, and a comment only on the news that is being read', async () => {
  const { world } = openApp(home, { as: 'newcomer' })
  await see('周大山')
  const fans = world.follows.filter(({ type, object_id }) => type === 6 && object_id === 1002).length
  const shown = () => page.getByRole('button', { name: '禾友' })
  await expect.element(shown()).toHaveTextContent(`${fans}禾友`)
  await page.getByRole('button', { name: '关注', exact: true }).click()
  await see('关注成功')
  await expect.element(shown()).toHaveTextContent(`${fans + 1}禾友`)

  const comments = () => page.getByRole('button', { name: /^评论 \d/ }).nth(1)
  const before = Number(comments().element().textContent)
  tellAll('addCount', { typeName: '评论', index: 1, num: 1 }) // of another list
  await page.getByText('鸭棚换了新稻草').click()
  await page.getByRole('button', { name: /^点赞/ }).last().click()
  // Sent while the news is open, with its index as a string. The earlier event came before the
  // opening, so the count ends at before + 1, not before + 2.
  tellAll('addCount', { typeName: '评论', index: '1', num: 1 })
  await back()
  await expect.element(comments()).toHaveTextContent(String(before + 1))
  await expect.element(page.getByRole('button', { name: /^点赞/, pressed: true })).toBeVisible()
})

it('says so when there is no such person', async () => {
  openApp('/pages/particulars/homepage/homepage?id=7')
  await see('没有找到这位用户')
})
