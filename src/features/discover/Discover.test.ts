/*
 * Exercises the community tab as visitor, buyer, newcomer and farmer, over its feed of posts, the
 * strip of followed authors, the day's figures and the start of a new post. Much of it concerns
 * what must survive a restart or a visit to another page, and what must not survive signing out.
 * Several cases change the simulated world or the transport directly and then watch how the open
 * page reacts, so the order of those steps is part of the check.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { back, getStore, openPages, switchTab, tellAll, transport } from '@/host'
import { goodsStore } from '@/records/goodsStore'
import { openApp, reopenApp, scrollTo, see } from '@/testing'
import { photo, willPick } from '@/testing/picker'
import { seed } from '../../../sandbox/world'

const tab = '/pages/community/community'
const card = (title: string) => page.getByRole('article').filter({ hasText: title })
const followTab = () => page.getByRole('tab', { name: '关注', exact: true })

it('shows visitors the posts, and leads them to the sign-in for all that is theirs', async () => {
  openApp(tab)
  await see('未登录')
  await expect.element(page.getByText('暂无作品')).toBeVisible()
  await page.getByRole('tab', { name: '最新' }).click()
  await see('今早的豆角')
  // The chosen order has to outlive a restart; the feed would otherwise begin with 推荐 again.
  await reopenApp()
  await expect.element(page.getByRole('tab', { name: '最新' })).toHaveAttribute('aria-selected', 'true')
  await page.getByText('去登录').click()
  await expect.poll(() => openPages().at(-1)?.route).toBe('pages/login/loginOption')
})

it('keeps the picked author and the place in the list over a read post and a like', async () => {
  const { world } = openApp(tab, { as: 'buyer' })
  await followTab().click()
  const strip = page.getByRole('button', { name: /^崇禾生态农场/ }).first()
  await expect.element(strip).toHaveAccessibleName('崇禾生态农场，有新动态')
  await strip.click()
  await see('崇禾生态农场的动态')
  // Picking the farm also reports that it was looked at, which is what takes the mark for news off
  // its button.
  await expect.poll(() => world.looks).toMatchObject([{ type: 1, object_id: 201 }])

  const post = card('为什么我们的稻田里要放鸭子').first()
  const likes = () => post.getByRole('button', { name: /^点赞/ })
  await expect.element(likes()).toBeVisible()
  const { like } = { like: Number(/\d+/.exec(likes().element().getAttribute('aria-label')!)![0]) }
  // The seed may have the post liked or not, so the expected count follows from the state before
  // the click: 12 becomes 11 if it was liked, 13 if not.
  const wasLiked = likes().element().getAttribute('aria-pressed') === 'true'
  await likes().click()
  await expect.element(likes()).toHaveAccessibleName(`点赞 ${like + (wasLiked ? -1 : 1)}`)

  await post.getByText('为什么我们的稻田里要放鸭子').click()
  await expect.poll(() => openPages().length).toBe(2)
  await back()
  await see('崇禾生态农场的动态')
  // The name has lost “，有新动态”, while the picked author is still the same.
  await expect.element(strip).toHaveAccessibleName('崇禾生态农场')
  await reopenApp()
  await see('崇禾生态农场的动态')
  await expect.element(likes()).toHaveAccessibleName(`点赞 ${like + (wasLiked ? -1 : 1)}`)
})

it('reads the posts once, however far the strip of their authors goes', async () => {
  const world = seed()
  // Following all farms makes the strip longer than one page of ten authors.
  for (const { farm_id } of world.farms) world.follows.push({ user_id: 1003, type: 1, object_id: farm_id })
  openApp(tab, { as: 'newcomer', world })
  await followTab().click()
  await expect.element(page.getByRole('article').first()).toBeVisible()
  await expect.poll(() => document.querySelector('.strip')).toBeTruthy()
  // Watching begins after the first posts are there, so that their own request isn't counted.
  const send = vi.spyOn(transport, 'send')
  const strip = document.querySelector('.strip')!
  // Scrolls again at every poll, because further authors load only as the end comes near; more
  // than 20 children need at least a third page.
  await expect.poll(() => (strip.scrollBy({ left: 500 }), strip.childElementCount)).toBeGreaterThan(20)
  expect(send.mock.calls.filter(([{ url }]) => url.endsWith('/api/artList'))).toHaveLength(0)
})

it('lets an author go only who is no longer followed', async () => {
  const { world } = openApp(tab, { as: 'buyer' })
  await followTab().click()
  await page
    .getByRole('button', { name: /^崇禾生态农场/ })
    .first()
    .click()
  // Says that the owner, 1002, is no longer followed, while the world still has the farm among the
  // follows. The authors are asked for again, and farm 201 must stay picked.
  tellAll('essayUpdataItem', { name: 'is_fans', value: 0, user_id: 1002 })
  await see('崇禾生态农场的动态')
  // The follow has to be gone from the world before the event, as the page believes the renewed
  // list and not the message.
  world.follows = world.follows.filter(({ type, object_id }) => type !== 1 || object_id !== 201)
  tellAll('essayUpdataItem', { name: 'is_fans', value: 0, farm_id: 201 })
  await expect.element(page.getByText('崇禾生态农场的动态')).not.toBeInTheDocument()
})

it('knows no figures until they arrive, and asks for them again by itself', async () => {
  const { answer } = openApp('/pages/mine/mine', { as: 'farmer' })
  // One lost answer makes the dashes visible; the next request, which nobody triggers by hand,
  // brings the numbers.
  answer('/api/tipss', { lost: true }, { times: 1 })
  await switchTab(tab)
  const figures = page.getByRole('button', { name: /^今日阅读量/ })
  await expect.element(figures).toHaveTextContent('今日阅读量--主页访客数--新增禾友数--')
  await expect.element(figures).toHaveTextContent(/今日阅读量\d/)
})

it('empties what belongs to a viewer who has signed out', async () => {
  openApp(tab, { as: 'buyer' })
  await see('林晓雨')
  await switchTab('/pages/mine/mine')
  // Ends the session while another tab is shown, so the community tab has to notice it on return.
  localStorage.clear()
  await switchTab(tab)
  await see('未登录')
  await followTab().click()
  await see('你还未关注其他人，快来关注他们吧')
})

it('begins a post with pictures on their way, and stops those when its author goes on with a draft', async () => {
  const { answer } = openApp(tab, { as: 'buyer' })
  await see('林晓雨')
  const begin = async () => {
    willPick(await photo(), await photo())
    await page.getByRole('button', { name: '开始创作' }).click()
    await expect.poll(() => openPages().at(-1)?.route).toBe('package3/pages/community/postEssay')
  }
  // One of the two uploads fails, which leaves one picture ready and one to be sent again.
  answer('/bucket', { lost: true }, { times: 1 })
  await begin()
  await expect.element(page.getByRole('button', { name: '查看大图' })).toBeVisible()
  await page.getByRole('button', { name: '重新上传' }).click()
  const stored = { onlinePath: expect.stringContaining('/image/') }
  // Both pictures need an online address in the draft before leaving, since the second visit goes
  // on with them.
  await expect.poll(() => getStore('newsDraft')).toMatchObject({ arrimg1: [stored, stored] })
  await back()

  const stopped = vi.fn()
  // Uploads that never settle stay under way until their signal aborts them, which makes the two
  // stops countable.
  transport.sendForm = (_url, _form, signal) => {
    signal.addEventListener('abort', stopped)
    return new Promise(() => {})
  }
  await begin()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await expect.poll(() => stopped.mock.calls.length).toBe(2)
  // Two pictures are those of the draft; four would mean that the newly picked ones had stayed.
  expect(page.getByRole('button', { name: '查看大图' }).all()).toHaveLength(2)
})

it('shows articles alone while the app shows less, all of them', async () => {
  const world = seed()
  const first = world.articles.find(({ tittle }) => tittle === '蜂蜜结晶了还能吃吗')!
  const older = Array.from({ length: 20 }, (_, i) => ({ ...first, article_id: 90_000 + i, tittle: `第${i}篇` }))
  // Each copy is 1,000,000 older than the one before, so 第19篇 lies 20,000,000 behind the original.
  // Being the oldest of twenty, it comes into view only if further pages load.
  world.articles.push(...older.map((one, i) => ({ ...one, create_time: first.create_time - (i + 1) * 1_000_000 })))
  goodsStore.IsDevelop = false
  openApp(tab, { world })
  await see('为什么我们的稻田里要放鸭子')
  goodsStore.IsDevelop = true
  await scrollTo('第19篇')
})
