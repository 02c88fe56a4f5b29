/*
 * Taps through the article page in a browser against a sandbox world that `openApp` returns. What
 * a tap did is looked for on the screen, in the events that other pages listen to, and in the
 * world's own records, which show that the service really took the change. Listeners are attached
 * before the first tap, since an event leaves nothing behind for whoever listens later. Most
 * checks poll, because answers come after the tap has returned.
 */
import { expect, it, onTestFinished } from 'vitest'
import { page } from 'vitest/browser'
import { listen, leave, openPages } from '@/host'
import { openApp, see } from '@/testing'
import { seed } from '../../../sandbox/world'

const address = '/pages/particulars/article/article'
const button = (name: string | RegExp) => page.getByRole('button', { name })
const top = () => openPages().at(-1)!.fullPath

// Each row checks the label and the whole address, so a right page with a wrong id fails too:
// article 31002 must offer 查看活动 and end at the activity page with id=41004.
it.each([
  [31_001, '查看项目', '/package1/pages/landDetail/landDetail?id=5101'],
  [31_002, '查看活动', '/package3/pages/activity/activity?id=41004'],
  [31_003, '查看动态', '/package1/pages/spaceDetail/spaceDetail?id=32011'],
  [31_004, '查看商品', '/package1/pages/goodsDetail/goodsDetail?id=3001'],
])('article %s leads to what it is about', async (id, name, leadsTo) => {
  openApp(`${address}?id=${id}`)
  await button(new RegExp(name)).click()
  await expect.poll(top).toBe(leadsTo)
})

it('tells its list of likes, also of the first row, and that it left uncollected', async () => {
  const { world } = openApp(`${address}?id=31001&index=0`, { as: 'newcomer' })
  const news: unknown[] = []
  onTestFinished(listen('essayUpdataItem', (change) => news.push(change)))
  const left: unknown[] = []
  onTestFinished(listen('delete_id', (id) => left.push(id)))
  // The number is copied before anything is awaited. Were the article kept instead, a count raised
  // in place would be compared with itself plus one. Liking and commenting afterwards must not
  // raise it again.
  const { view } = world.articles.find(({ article_id }) => article_id === 31_001)!
  await button(/^点赞/).click()
  await expect.poll(() => news).toEqual([{ index: '0', name: 'has_like', value: 1, id: 31_001 }])
  await button(/^评论/).click()
  const field = page.getByRole('textbox', { name: '想说点什么' })
  await field.fill('学到了')
  await button('关闭').click()
  await button(/^评论/).click()
  await expect.element(field).toHaveValue('学到了')
  await button('发送').click()
  await expect.element(page.getByRole('heading', { name: '3条评论' })).toBeVisible()
  expect(news.at(-1)).toEqual({ name: 'comment', value: 3, id: 31_001 })
  expect(world.articles.find(({ article_id }) => article_id === 31_001)!.view).toBe(view + 1)
  leave()
  // Nobody tapped 收藏 here, so leaving must report this id, once.
  await expect.poll(() => left).toEqual([31_001])
})

it('says the next thing to everybody after an answer', async () => {
  const { world } = openApp(`${address}?id=31001`, { as: 'newcomer' })
  const type = async (content: string) => {
    const field = page.getByRole('textbox', { name: '想说点什么' })
    await field.fill(content)
    await button('发送').click()
    // The emptied field is the sign that the comment was taken; only then is the last comment in
    // the world the one just sent.
    await expect.element(field).toHaveValue('')
    expect(world.comments.at(-1)!.content).toBe(content)
    return world.comments.at(-1)!.parent_id
  }
  await button(/^评论/).click()
  await button('回复').first().click()
  expect(await type('说得对')).toBeGreaterThan(0)
  expect(await type('学到了')).toBe(0)
})

it('refuses all but sharing while it is under review, and can be deleted by its author', async () => {
  const world = seed()
  // Without any seeded likes, the empty list further down proves that the refused tap stored
  // nothing.
  world.likes = []
  openApp(`${address}?id=34004&index=1`, { as: 'farmer', world })
  for (const name of [/^点赞/, /^收藏/, /^评论/, /^崇禾生态农场/]) {
    await button(name).first().click()
    await see('审核中')
  }
  expect(world.likes).toEqual([])
  await button('编辑').click()
  await button('删除').click()
  await button('删除').click()
  await see('删除成功')
  expect(world.articles.some(({ article_id }) => article_id === 34_004)).toBe(false)
})

it('is hidden from others, and shown again, as its author says', async () => {
  const { world } = openApp(`${address}?id=34004`, { as: 'farmer' })
  const article = world.articles.find(({ article_id }) => article_id === 34_004)!
  for (const [name, isPrivate] of [
    ['设为私密', true],
    ['设为公开', false],
  ] as const) {
    await button('编辑').click()
    await button('设置权限').click()
    await button(name).click()
    await see('修改成功')
    expect(article.is_private).toBe(isPrivate)
  }
})

it.each([
  ['in the sheet when it was written', `${address}?id=31001`, '3天前'],
  ['below a post when its talk went on', '/package1/pages/spaceDetail/spaceDetail?id=32011', '刚刚'],
] as const)('tells of a comment %s', async (_, page, time) => {
  const now = Math.floor(Date.now() / 1000)
  // Two times that differ, so that the text shows which was used: three days are 259,200 seconds,
  // told as 3天前 from `create_time`, while `update_time` gives 刚刚.
  const said = { comment_id: 9, user_id: 9, content: '学到了', create_time: now - 3 * 86_400, update_time: now }
  const { answer } = openApp(page, { as: 'buyer' })
  answer('/api/commentList', { code: 200, data: { list: [said], count: 1 } })
  // Only the article keeps its comments in a sheet that has to be opened; below a post they show
  // at once.
  if (time !== '刚刚') await button(/^评论/).click()
  await see(time)
})
