/*
 * Runs the home page in a browser against a seeded world and follows its feeds through loading,
 * failing, retrying, swiping and signing out. Tests change the world or the answers behind the
 * page's back, then use tellAll, a tab or a retry button to make the page notice. As the page
 * catches up in its own time, most checks poll instead of looking once. The last cases need no
 * page: they check the arithmetic of the farm label.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { nextTick } from 'vue'
import { back, open, openPages, switchTab, tellAll } from '@/host'
import { countRows, find, openApp, see } from '@/testing'
import { seed } from '../../../sandbox/world'
import { farmLabel } from './home'

const choose = (feed: string) => page.getByRole('tab', { name: feed }).click()
/**
 * The full path keeps the query, so a test can also check which record was opened.
 */
const top = () => openPages().at(-1)!.fullPath
/**
 * Reads the document at once without waiting, so callers wrap it in expect.poll when the content
 * is still to come.
 */
const texts = (selector: string) => Array.from(document.querySelectorAll(selector), (one) => one.textContent!.trim())

it('greets a guest with farms, and shows a buyer the followed ones and the cart', async () => {
  openApp('/pages/home/home')
  await expect.poll(countRows).toBe(20)
  expect(page.getByText('全部关注').query()).toBeNull()
  await page.getByRole('button', { name: '阿婆的菜园子' }).last().click()
  await expect.poll(top).toBe('/package3/pages/farm/farm?id=202')
})

it('shows a buyer the followed farms, anew when a farm has been followed elsewhere', async () => {
  const { world } = openApp('/pages/home/home', { as: 'buyer' })
  await expect.poll(() => texts('.followed .farm').length).toBe(5)
  await expect.element(page.getByRole('button', { name: '购物车' })).toHaveTextContent(/\d/)

  // This changes only the server's side. The page goes on showing five farms until the message
  // makes it load them again.
  world.follows.push({ user_id: 1001, type: 1, object_id: 212 })
  tellAll('uploadFollow', 1)
  await expect.poll(() => texts('.followed .farm').length).toBe(6)
})

it('shows nothing of somebody any more once their sign-in has run out', async () => {
  const { answer, world } = openApp('/pages/home/home', { as: 'buyer' })
  await choose('乡村')
  await expect.element(page.getByText('乡村订阅，情系家乡')).toBeVisible()
  await expect.poll(() => texts('.subscribed .own button').length).toBeGreaterThan(0)
  const messages = page.getByRole('button', { name: '消息' })
  await expect.element(messages).toHaveTextContent(/\d/)

  // The app still believes it is signed in. Only the next page that needs a valid token finds out
  // and leads to the login page.
  world.tokens.clear()
  await open('/package3/pages/mimelist/balance/balance')
  await expect.poll(top).toBe('/pages/login/loginOption')
  answer('/api/ma/village/recommend', { delay: 100 })
  await back(2)
  await expect.element(messages).toHaveTextContent('消息')
  await expect.element(page.getByText('你还未订阅乡村，快来订阅吧')).toBeVisible()
  await choose('农场')
  await expect.poll(countRows).toBe(20)
  expect(texts('.followed .farm')).toEqual([])
})

it('lets a buyer ask again for followed farms that alone did not arrive', async () => {
  const { answer } = openApp('/pages/mine/mine', { as: 'buyer' })
  // The test starts on another tab so that this is in place before the home page first asks. Just
  // one answer is lost, so the farm feed itself arrives and the retry succeeds.
  answer('/api/followList', { lost: true }, { times: 1 })
  await switchTab('/pages/home/home')
  await page.getByRole('button', { name: '没有加载出来，点这里再试' }).click()
  await expect.poll(() => texts('.followed .farm').length).toBe(5)
})

it('asks for the followed farms, too, when the feed is tried again; without any their row takes no room', async () => {
  const { world, answer } = openApp('/agreement/pages/question/question', { as: 'buyer' })
  // Every call fails until mend() is called, so the feed and the followed farms are both missing,
  // and one tap has to bring back both.
  const mend = answer('/api/*', { lost: true })
  switchTab('/pages/home/home')
  const again = page.getByRole('button', { name: '没有加载出来，点这里再试' })
  await expect.element(again).toBeVisible()
  await expect.poll(() => document.querySelector('.followed')).toBeNull() // that has failed, too
  mend()
  await again.click()
  await expect.poll(() => texts('.followed .farm').length).toBe(5)

  world.follows = []
  tellAll('uploadFollow', 1)
  await expect.poll(() => document.querySelector('.followed')).toBeNull()
  await choose('推荐')
  // If coming back to the feed asks for the followed farms again, the answer takes five seconds.
  // The check below thus looks while it is pending, when the row must not take up room either.
  answer('/api/followList', { delay: 5000 })
  await choose('农场')
  expect(document.querySelector('.followed')).toBeNull()
})

it('marks the own farm of its owner in the whole list', async () => {
  openApp('/pages/home/home', { as: 'farmer', stored: { changeRuleid: { farm_id: 201 } } })
  await expect.element(page.getByAltText('我的农场')).toBeVisible()
  // Still 20 rows: the own farm is marked where it stands and not added as a further row.
  expect(countRows()).toBe(20)
})

it('shows less while a store is reviewing this version', async () => {
  // The version must equal settings.APP_VERSION, or asksForAllFeatures gives true and the page
  // shows everything.
  openApp('/pages/home/home', { world: { ...seed(), reviewed_version: '1.0.5' } })
  await expect.element(page.getByRole('tab', { name: '图文' })).toBeVisible()
  expect(page.getByRole('button', { name: '购物车' }).query()).toBeNull()
  await choose('图文')
  await expect.poll(() => texts('.video-card').length).toBe(10)
  expect(texts('.video-card')[0]).not.toContain('00:08')
})

it('asks again for a page of a feed that did not arrive', async () => {
  const { answer } = openApp('/pages/home/home')
  await choose('视频')
  // Feeds out of sight stay in the document but are inert, so the selector has to skip them. Being
  // a function, it looks up the current feed at each call.
  const feed = () => document.querySelector('.swipe-view:not([inert]) .home-feed')!
  await expect.poll(() => texts('.video-card').length).toBe(10)
  const mend = answer('/api/bodyContent', { status: 502 })
  feed().scrollTop = feed().scrollHeight
  const again = page.getByRole('button', { name: '没有加载出来，点这里再试' })
  await expect.element(again).toBeVisible()
  // Measured while the retry button shows. Growth of more than 500 pixels then means that new
  // cards came, not just that the button gave way to something else.
  const length = feed().scrollHeight
  mend()
  await again.click()
  await expect.poll(() => feed().scrollHeight).toBeGreaterThan(length + 500)
})

it('shows the chosen feed, wherever a swipe was still carrying it', async () => {
  openApp('/pages/home/home')
  const tab = await find(page.getByRole('tab', { name: '农旅' }))
  const frame = document.querySelector('.swipe-views')!
  tab.click()
  await nextTick()
  // Puts the frame on the second view while the tap is still taking it to the fifth. The chosen
  // tab must win, so the offset has to end at 4 widths, counted from 0.
  frame.scrollTo({ left: frame.clientWidth, behavior: 'instant' })
  await expect.poll(() => frame.scrollLeft / frame.clientWidth).toBe(4)
  await expect.element(page.getByRole('tab', { name: '农旅' })).toHaveAttribute('aria-selected', 'true')
  await see('免费')
})

it('plays and turns what heads a feed only while it can be seen', async () => {
  openApp('/pages/home/home')
  await choose('推荐')
  const video = () => document.querySelector('video')
  await expect.poll(() => video()?.paused).toBe(false)
  await page.getByRole('button', { name: '打开声音' }).click()
  // A page on top hides the feed without changing the tab, while the tap on another tab further
  // down hides it on an uncovered page. Either must pause the video, and the sound that was turned
  // on must survive the pause.
  await open('/pages/mimelist/morelist/aboutus/aboutus')
  await expect.poll(() => video()?.paused).toBe(true)
  await back()
  await expect.poll(() => video()?.paused).toBe(false)
  expect(video()!.muted).toBe(false)
  await choose('农旅')
  await expect.poll(() => video()!.paused).toBe(true)
})

it('opens each video by its place in the feed of all videos', async () => {
  openApp('/pages/home/home')
  await choose('推荐')
  const card = () => document.querySelector<HTMLElement>('.video-card')
  await expect.poll(card).toBeTruthy()
  const title = card()!.querySelector('b')!.textContent!
  card()!.click()
  await expect.poll(top).toContain('/package1/pages/videoApp/videoApp?index=')
  // The index counts in the feed of all videos, not among the recommendations. With index=3, the
  // fourth title of the video feed must be the one on the tapped card.
  const index = Number(/index=(\d+)/.exec(top())![1])
  await back()
  await choose('视频')
  await expect.poll(() => texts('[inert] ~ .swipe-view:not([inert]) .video-card b')[index]).toBe(title)
})

it('follows a recommended farm with one tap', async () => {
  const { world } = openApp('/pages/home/home', { as: 'newcomer' })
  await choose('推荐')
  await page.getByRole('button', { name: '关注崇禾生态农场' }).click()
  await expect.element(page.getByText('已关注')).toBeVisible()
  expect(world.follows).toContainEqual(expect.objectContaining({ user_id: 1003, type: 1, object_id: 201 }))
  // The message alone, with isBo 0, must turn the card back; the test leaves the entry in
  // world.follows as it is.
  tellAll('upFarmFollow', { id: 201, isBo: 0 })
  await expect.element(page.getByRole('button', { name: '关注崇禾生态农场' })).toBeVisible()
})

it('shows the villages anew when a subscription has changed', async () => {
  const { world } = openApp('/pages/home/home', { as: 'newcomer' })
  await choose('乡村')
  await expect.element(page.getByText('你还未订阅乡村，快来订阅吧')).toBeVisible()
  // Type 8 is a subscribed village, where type 1 is a followed farm.
  world.follows.push({ user_id: 1003, type: 8, object_id: 301 })
  tellAll('refreshFollowVillage')
  // The slogan is cut after 15 signs, as shortManifesto does, which is where the dots come from.
  await expect.element(page.getByText('一根竹子编出来的村子，欢迎来坐...')).toBeVisible()
})

// At 0.8 of the current feed, 0.2 has moved, which is under a quarter, so its own face stays at
// 0.8. At 0.7, 0.3 has moved, so the other face shows at twice that, 0.6. For a feed that is not
// current, the share itself is what has moved: 0.75 doubles to 1.5 and is capped at 1.
it.each([
  [1, true, { active: 1, plain: 0 }],
  [0.8, true, { active: 0.8, plain: 0 }],
  [0.7, true, { active: 0, plain: 0.6 }],
  [0.2, false, { active: 0, plain: 0.8 }],
  [0.75, false, { active: 1, plain: 0 }],
])('draws the label of a farm feed that is %f in sight', (share, isCurrent, look) => {
  const { active, plain } = farmLabel(share, isCurrent)
  // Rounded, because 1 - 0.7 is not exactly 0.3 in floating point.
  expect([active, plain].map((one) => one.toFixed(2))).toEqual([look.active, look.plain].map((one) => one.toFixed(2)))
})
