/*
 * Checks the results page, which puts together the answers of two services: searchResult for the
 * various kinds and goodsList for goods. The tests replace one or both answers, with delays,
 * failures or empty data, and look at what is shown and where its buttons lead. The page has to
 * cope with the two arriving in either state, so neither may wipe out or hide what the other has
 * brought.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openPages } from '@/host'
import { openApp } from '@/testing'

const button = (name: string | RegExp) => page.getByRole('button', { name })
const heading = (name: string) => page.getByRole('heading', { name, exact: true })
const shows = (text: string) => expect.element(page.getByText(text).first()).toBeVisible()
/**
 * Compares the whole address of the top page, and polls because a tap takes a moment to lead
 * there.
 */
const leadsTo = (address: string) => expect.poll(() => openPages().at(-1)!.fullPath).toBe(address)

const results = '/package2/pages/search/searchInfo?searchKey='
const noGoods = { code: 200, data: [] }
const nothing = '没有搜索到相关商品、项目、农场'
/** An answer for all kinds with only what a test is about. */
const found = (list: object) => ({
  code: 200,
  data: { list: { goods: [], farm: [], project: [], article: [], video: [], villageVideo: [], ...list } },
})

it('shows the first of every kind, and leads to all of them', async () => {
  openApp(`${results}茶`, { as: 'buyer' })
  for (const name of ['动态', '视频', '商品', '项目', '农场'])
    await expect.element(heading(`热门${name}`)).toBeVisible()
  await shows('四川省成都市崇州市街子镇天顺村')
  await button('更多项目').click()
  // URLSearchParams percent-encodes 茶, and the page's address has to match to the letter.
  await leadsTo(`/package2/pages/search/moreSearch?${new URLSearchParams({ searchKey: '茶', type: '3' })}`)
  // The results page beneath has the same heading; the last one belongs to the page just opened.
  await expect.element(heading('热门项目').last()).toBeVisible()
})

// Both authors have create_id 9. Farm 203 leads to the farmer's page, while farm_id 0 means no
// farm, so the way goes to user 9.
it.each([
  ['a farmer', { farm_id: 203, create_id: 9 }, '/package1/pages/farmers/farmers?id=203'],
  ['a user', { farm_id: 0, create_id: 9 }, '/package3/pages/community/userDetail?id=9'],
])('shows two posts with three pictures each; the author can be %s', async (_, by, address) => {
  // Five pictures, of which three are shown, so the rest is told as +2.
  const post = { tittle: '春茶', image: 'a,b,c,d,e', author: '山里人', author_header: '', diff_str: '昨天', ...by }
  // Three posts for a block that shows two.
  const article = [1, 2, 3].map((article_id) => ({ ...post, article_id }))
  const { answer } = openApp('/package2/pages/search/search')
  answer('/api/searchResult', found({ article }))
  answer('/api/ma/goods/goodsList', noGoods)
  await page.getByRole('button', { name: '老川茶' }).click()
  await expect.poll(() => page.getByRole('article').all().length).toBe(2)
  await shows('+2')
  await button(/山里人/)
    .first()
    .click()
  await leadsTo(address)
})

it('keeps the goods of one answer when the other has none', async () => {
  const { world, answer } = openApp('/package2/pages/search/search', { as: 'buyer' })
  const [rice] = world.goods
  answer('/api/searchResult', found({ goods: [rice] }))
  // The empty answer comes 200 ms after the question, when the rice of the other one is on the
  // page already.
  answer('/api/ma/goods/goodsList', { delay: 200, ...noGoods })
  await button('新米').click()
  await shows(rice!.name)
  // Twice the delay, so the empty answer is in before the second look.
  await new Promise((resolve) => setTimeout(resolve, 400))
  await shows(rice!.name)

  // The rice is the one thing found, so once it proves to be sold out the page has to say that
  // there is nothing.
  for (const sku of world.skus) sku.stock = 0
  await button(`把${rice!.name}加入购物车`).click()
  await shows('商品已售罄')
  await shows(nothing)
})

it('says that there is nothing', async () => {
  // 1,500 characters, with signs that would break the address or the markup if they weren't
  // encoded and shown as plain text.
  const { answer } = openApp(`${results}${encodeURIComponent('%&<b>'.repeat(300))}`)
  // Null in place of an empty list; the page has to take both for no goods.
  answer('/api/ma/goods/goodsList', { code: 200, data: null })
  await shows(nothing)
})

it('shows what has arrived, and tries the rest again', async () => {
  const { answer } = openApp('/package2/pages/search/search')
  // Three rounds follow from these counts. First both requests fail, and the whole page offers
  // another try. Then the goods arrive while searchResult is lost again, so only that part can be
  // retried. The third request brings the posts.
  answer('/api/searchResult', { lost: true }, { times: 2 })
  answer('/api/ma/goods/goodsList', { status: 502 }, { times: 1 })
  await button('新米').click()
  await button('再试一次').click()
  await expect.element(heading('热门商品')).toBeVisible()
  await button('没有加载出来，点这里再试').click()
  await expect.element(heading('热门动态')).toBeVisible()
})
