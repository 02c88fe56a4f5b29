/*
 * Checks the page that lists search results of one kind, which the type in its address selects.
 * The tests go through the real app with a seeded world, change that world while the page is open,
 * and watch what the list does. Pages opened earlier stay in the document beneath the top one,
 * which is why some lookups take the last match.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { open, openPages } from '@/host'
import { openApp } from '@/testing'
import { videoFeed } from '../../../sandbox/posts/videos'

const button = (name: string | RegExp) => page.getByRole('button', { name })
const shows = (text: string) => expect.element(page.getByText(text).first()).toBeVisible()
const more = (searchKey: string, type: number) =>
  `/package2/pages/search/moreSearch?searchKey=${searchKey}&type=${type}` as const
/**
 * The foot of the list carries one of these two texts. Bringing it into view is what makes the
 * next page load.
 */
const scrollDown = () =>
  page
    .getByText(/查看更多|暂无更多/)
    .element()
    .scrollIntoView()

it('lists one kind page by page, and searches it again', async () => {
  const { world } = openApp('/package2/pages/search/search', { as: 'buyer' })
  const [project] = world.projects
  // Numbered copies of one project, enough that the last doesn't come with the first load.
  world.projects = Array.from({ length: 23 }, (_, i) => ({ ...project!, project_id: i + 1, name: `认养${i + 1}号` }))
  open('/package2/pages/search/moreSearch', { searchKey: '认养', type: 3 })
  await shows('认养1号')
  // The comma scrolls first and then looks, at each attempt, so the poll itself drives the paging
  // until the end is reached.
  await expect.poll(() => (scrollDown(), page.getByText('暂无更多').query())).toBeTruthy()
  await shows('认养23号')

  const field = page.getByRole('searchbox').last()
  await field.fill('认养7')
  await button('搜索').last().click()
  // 认养7 is part of 认养7号 but not of 认养17号, so one of the 23 is left.
  await expect.poll(() => page.getByText('查看详情').all().length).toBe(1)
  await field.fill('没有的')
  await button('搜索').last().click()
  await shows('暂无更多')
})

it('goes on with goods of the same category; sold-out ones leave their own block', async () => {
  const { world } = openApp(more('土鸡蛋', 2), { as: 'buyer' })
  await shows('推荐商品')
  const eggs = () => button('把土鸡蛋加入购物车')
  // One button in the results and one among the recommended goods.
  await expect.poll(() => eggs().all().length).toBe(2)
  // The page still offers the eggs, so the tap below is what finds them sold out. Only the block
  // that was tapped drops them: two buttons become one.
  for (const sku of world.skus) sku.stock = 0
  await eggs().last().click()
  await shows('商品已售罄')
  await expect.poll(() => eggs().all().length).toBe(1)

  await page.getByRole('searchbox').fill('没有的')
  await button('搜索').click()
  await shows('暂无更多')
  await expect.element(page.getByText('推荐商品')).toBeVisible()
})

it('opens a text by its id, and a video by its place among all videos', async () => {
  const { world } = openApp(more('新米', 1), { as: 'buyer' })
  const { article_id } = world.articles.find(({ tittle }) => tittle.startsWith('新米和陈米'))!
  await button(/新米和陈米/).click()
  await expect
    .poll(() => openPages().at(-1)!.fullPath)
    .toBe(`/pages/particulars/article/article?id=${article_id}&index=0`)
  open('/package2/pages/search/moreSearch', { searchKey: '稻田里的日落', type: 5 })
  await button(/稻田里的日落/).click()
  // The player goes by the place in the whole feed, not in the results. Some entries have no
  // tittle, hence the check before reading it.
  const place = videoFeed(world).findIndex((video) => 'tittle' in video && video.tittle === '稻田里的日落')
  await expect
    .poll(() => openPages().at(-1)!.fullPath)
    .toMatch(`/package1/pages/videoApp/videoApp?index=${place}&film=`)
})

it('asks again for a page that did not arrive, and knows no other kinds', async () => {
  const { answer } = openApp('/package2/pages/search/moreSearch?type=9')
  await shows('这里的内容已经不在了，请返回后重新打开')
  // Placed after the page of the unknown type 9 has shown its message, so that the failure meets
  // the page opened next; the second attempt gets the real answer.
  answer('/api/searchResult', { code: 500 }, { times: 1 })
  open('/package2/pages/search/moreSearch', { searchKey: '农场', type: 4 })
  await button('没有加载出来，点这里再试').click()
  await shows('农场活动')
})
