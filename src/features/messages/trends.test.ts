/*
 * Checks the page of reactions to the user's posts, and that answering a comment survives a bad
 * connection. The second test loses the request first and the server's reply afterwards, and
 * expects one stored answer in the end.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp, reopenApp, see } from '@/testing'

it('tells who liked, kept and commented the posts', async () => {
  openApp('/package3/pages/community/notice', { as: 'buyer' })
  await expect.element(page.getByText('评论了你的动态')).toBeVisible()
  await page.getByRole('button', { name: /点赞\/收藏/ }).click()
  await expect.element(page.getByText(/等多人/)).toBeVisible()
  await expect.poll(() => page.getByRole('article').elements().length).toBeGreaterThan(5)
})

it('likes and answers a comment, and keeps an answer that did not arrive', async () => {
  const { world, answer } = openApp('/package3/pages/community/gather?type=1', { as: 'buyer' })
  const like = page.getByRole('button', { name: '点赞' }).first()
  await like.click()
  await expect.element(like).toHaveAttribute('aria-pressed', 'true')
  expect(world.likes.at(-1)).toMatchObject({ user_id: 1001, type: 7 })

  const known = world.comments.length
  // This request is lost before the server stores anything, so the words must still be in the
  // field after reopening.
  answer('/api/commentAdd', { lost: true }, { times: 1 })
  await page.getByRole('button', { name: '回复' }).first().dblClick() // the second tap closes nothing
  const field = page.getByPlaceholder('说点什么')
  await field.fill('欢迎来家里吃')
  const send = page.getByRole('button', { name: '发送' })
  await send.click()
  await see(/网络/)
  await reopenApp()
  await expect.element(field).toHaveValue('欢迎来家里吃')
  history.back()
  await page.getByRole('button', { name: '回复' }).first().click()
  await expect.element(field).toHaveValue('欢迎来家里吃')
  // Now the comment is stored and just the reply goes missing; the app has to find out that it
  // arrived instead of reporting a failure or sending it twice.
  answer('/api/commentAdd', { lost: 'answer' }, { times: 1 })
  await send.click()
  await see('回复成功')
  expect(world.comments).toHaveLength(known + 1)
  // The like and the answer both went to the first comment, so the like's object is the answer's
  // parent.
  expect(world.comments.at(-1)).toMatchObject({ parent_id: world.likes.at(-1)!.object_id, user_id: 1001 })
})
