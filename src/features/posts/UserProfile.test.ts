/*
 * Tests the age calculation on its own and the profile page in the running app. Two of the page
 * tests prepare a seeded world before they pass it to openApp, so that the data fit the case.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openPages, tellAll } from '@/host'
import { openApp, see } from '@/testing'
import { seed } from '../../../sandbox/world'
import { ageOf } from './profile'

const address = '/package3/pages/community/userDetail'
const tab = (name: string) => page.getByRole('tab', { name })
const tile = (name: RegExp) => page.getByRole('button', { name })

// On 2024-06-01 a birthday of 2000-06-02 is still a day ahead, so 2024 - 2000 - 1 = 23, while
// 2000-06-01 has been reached and gives 24. An empty birthday yields year 0 and therefore
// undefined.
it.each([
  ['2000-12-31', '2024-06-01', 23],
  ['2000-06-01', '2024-06-01', 24],
  ['2000-06-02', '2024-06-01', 23],
  ['', '2024-06-01', undefined],
])('somebody born on %s is on %s %s years old', (birthday, today, age) => {
  expect(ageOf(birthday, new Date(today))).toBe(age)
})

it('shows somebody’s posts and follows them', async () => {
  const world = seed()
  world.users.find(({ user_id }) => user_id === 1002)!.birthday = ''
  openApp(`${address}?id=1002`, { as: 'newcomer', world })
  await see('未知')
  await expect.element(tile(/今天收了第一块田/)).toBeVisible()
  const fans = page.getByRole('button', { name: /禾友$/ })
  await expect.element(fans).toBeDisabled()
  const count = parseInt(fans.element().textContent!)
  await page.getByRole('button', { name: '关注', exact: true }).click()
  await see('关注成功~')
  await expect.element(fans).toHaveTextContent(`${count + 1}禾友`)
  expect(world.follows).toContainEqual(expect.objectContaining({ user_id: 1003, type: 6, object_id: 1002 }))
})

it('drops a deleted post from both lists, by its id', async () => {
  const world = seed()
  // The owner likes their own post, so the same article stands under both tabs and its removal can
  // be checked in each.
  world.likes = [{ user_id: 1001, type: 3, object_id: 32_017 }]
  openApp(`${address}?id=1001`, { as: 'buyer', world })
  await expect.element(tile(/收到了自己认养的米/)).toBeVisible()
  await tab('喜欢').click()
  await expect.element(tile(/收到了自己认养的米/)).toBeVisible()
  world.articles = world.articles.filter(({ article_id }) => article_id !== 32_017)
  tellAll('essayUpdataItem', { name: 'remEssayItem', id: 32_017 })
  await expect.poll(() => tile(/收到了自己认养的米/).query()).toBeNull()
  await tab('动态').click()
  await see('暂无更多')
})

it('lets the owner like and unlike in the liked list, where the tile stays', async () => {
  openApp(`${address}?id=1001`, { as: 'buyer' })
  await tab('喜欢').click()
  const like = page.getByRole('button', { name: /^点赞/ }).first()
  await like.click()
  // The list holds liked posts, so the click takes the like back. Finding the button still there,
  // now unpressed, shows that the tile stayed.
  await expect.element(like).toHaveAttribute('aria-pressed', 'false')
  await page.getByRole('button', { name: '编辑资料' }).click()
  await expect.poll(() => openPages().at(-1)!.route).toBe('package3/pages/mimelist/editorial/editorial')
})
