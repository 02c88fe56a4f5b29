/*
 * Drives the review page of one product against a seeded world, and checks the words that stand
 * for star ratings. The page tests change the world before openApp, because the page asks for its
 * reviews as it opens.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { countRows, openApp, scrollTo } from '@/testing'
import { seed } from '../../../sandbox/world'
import { verdictOf } from './reviews'

const address = '/package1/pages/comment/comment'

it('lists the reviews of a kind, page by page', async () => {
  const world = seed()
  const { goods_id } = world.goods[0]
  const [review] = world.reviews
  const make = (i: number, order_star: number) => ({
    ...review,
    review_id: i,
    goods_id,
    order_star,
    content: `第${i}条`,
  })
  // Reviews 0 to 9 get five stars and 10 to 12 get one, hence the 10 and the 3 on the buttons
  // below.
  world.reviews = Array.from({ length: 13 }, (_, i) => make(i, i < 10 ? 5 : 1))
  const { answer } = openApp(`${address}?id=${goods_id}`, { world })
  await expect.element(page.getByText('第0条')).toBeVisible()

  // ten good ones fill a page, so that only the next, empty one ends the list
  await page.getByRole('button', { name: '好评(10)' }).click()
  await expect.poll(countRows).toBe(10)
  // Only one answer is lost: scrolling asks for the second page in vain, and the tap asks again.
  answer('/api/ma/goods/commentList', { lost: true }, { times: 1 })
  await scrollTo('第9条')
  await page.getByText('没有加载出来，点这里再试').click()
  await expect.element(page.getByText('暂无更多')).toBeVisible()

  await page.getByRole('button', { name: '差评(3)' }).click()
  await expect.poll(countRows).toBe(3)
})

it('says when nobody has written yet', async () => {
  const world = seed()
  world.reviews = []
  openApp(`${address}?id=${world.goods[0].goods_id}`, { world })
  await expect.element(page.getByText('暂无相关评价')).toBeVisible()
})

// 4 is the lowest rating for the top word; 3.5 falls to the next.
it.each([
  [5, '太棒了'],
  [4, '太棒了'],
  [3.5, '好评'],
  [2, '中评'],
  [1.5, '差评'],
])('calls %d stars %s', (stars, verdict) => expect(verdictOf(stars)).toBe(verdict))
