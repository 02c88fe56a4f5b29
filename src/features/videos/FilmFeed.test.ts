/*
 * Runs the film pages in a browser against a sandbox world and checks what is on screen, what was
 * requested and what the world holds afterwards. Tests move with swipe, which scrolls the pager by
 * whole screens, and read the outcome through title and playing. Expected titles come from
 * videoFeed over the same world, so a place is an index into that list. Films and pages arrive
 * late, so a test polls until a step has taken effect before it takes the next one.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { back, open, openPages, transport } from '@/host'
import { openApp, see } from '@/testing'
import { isArticle, videoFeed } from '../../../sandbox/posts/videos'
import { seed, type World } from '../../../sandbox/world'
import { pagesAtOnce } from './feed'

const app = '/package1/pages/videoApp/videoApp'
const web = '/package1/pages/video/video'
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
/** On the film that shows, not on its neighbours. */
const here = (name: string | RegExp) =>
  page.elementLocator(document.querySelector('.screen:not([inert])')!).getByRole('button', { name, exact: true })
/**
 * Gives null while no pager is shown, in spite of the asserted type; the test of a film that is
 * gone relies on this.
 */
const films = () => document.querySelector<HTMLElement>('.page:not([inert]) .screen-pager')!
/**
 * Counts over the whole document, so a player on a covered page that went on playing would be
 * noticed too.
 */
const playing = () => [...document.querySelectorAll('video')].filter((video) => !video.paused).length
const title = () => document.querySelector('.screen:not([inert]) .title span')?.textContent
/**
 * The feed mixes two record shapes, and the key that is present tells which one holds the title.
 * The place must lie within the feed.
 */
const titleAt = (world: World, place: number) => {
  const film = videoFeed(world)[place]!
  return 'tittle' in film ? film.tittle : film.title
}
/**
 * A smooth scroll would still be on its way when the next step measures scrollTop, so the jump is
 * instant.
 */
const swipe = (by = 1) => films().scrollBy({ top: by * films().clientHeight, behavior: 'instant' })

/** The pages of the feed that were asked for: number and size. */
function watchPages() {
  // Has to be installed before the feed opens, as requests that went out earlier are not in the
  // list.
  const asked: string[] = []
  const { send } = transport
  transport.send = async (request) => {
    if (request.url.endsWith('/api/bodyContent')) {
      // A request body can be read once, so a clone is read and the original still has its body
      // when it is sent on.
      const { current_page, page_size } = await request.clone().json()
      asked.push(`${current_page}×${page_size}`)
    }
    return send(request)
  }
  return asked
}

// Pages hold 50 films. Film 48 still has film 49 after it on page 0, so one page will do. Film 49
// is the last of its page and gets 0 + 3 pages, film 99 gets 1 + 2, and film 120 gets 2 + 2.
it.each([
  [0, 1],
  [48, 1],
  [49, 3],
  [99, 3],
  [120, 4],
])('begins at film %s with %s pages in one request', (start, pages) => expect(pagesAtOnce(start)).toBe(pages))

it('opens at its place, goes on page by page, and holds three players at most', async () => {
  const world = seed()
  openApp('/pages/home/home', { as: 'buyer', world })
  const asked = watchPages()
  // Place 47 is near the end of the first 50 films, so the swipes up to 59 cannot succeed without
  // the second page.
  await open(app, { index: 47 })
  await expect.poll(title).toBe(titleAt(world, 47))
  swipe()
  await expect.poll(title).toBe(titleAt(world, 48))
  for (let place = 49; place < 60; place++) {
    // The film at a place exists once the pager is more than that many screens high: place 50
    // needs 51 screens, hence films from the second page. Swiping sooner would stop at the last
    // film loaded.
    await expect.poll(() => films().scrollHeight / films().clientHeight).toBeGreaterThan(place)
    swipe()
    await expect.poll(title).toBe(titleAt(world, place))
  }
  expect(document.querySelectorAll('.film-slide video').length).toBeLessThan(4)
  expect(openPages().at(-1)!.fullPath).toContain(`${app}?index=59&film=`) // where a reload or a sign-in leads back to
  // Feed pages have 50 rows; the filter drops requests to the same address with other sizes.
  // Exactly two entries also prove that no page was fetched twice.
  expect(asked.filter((one) => one.endsWith('50'))).toEqual(['0×50', '1×50'])
})

// Index 120 opens on page 2, which begins at film 100. Index 2000 points to page 40, which comes
// back empty, so the feed starts over from page 0 and shows film 0.
it.each([
  ['opens late in the feed, and goes back from there', 120, 120],
  ['plays the first film of its page where an old card names none', 2000, 0],
])('behind a shared card it %s', async (_, index, place) => {
  const world = seed()
  openApp(`${web}?index=${index}`, { world })
  await expect.poll(title).toBe(titleAt(world, place))
  if (!place) return
  for (const before of [1, 2]) {
    swipe(-1)
    await expect.poll(title).toBe(titleAt(world, place - before))
  }
})

it('finds the film of a card again after others came or went, and says when it is gone', async () => {
  const world = seed()
  const [newest, , shared] = videoFeed(world).filter(isArticle)
  const place = videoFeed(world).indexOf(shared!)
  // Sixty copies are more than a page of 50, so a film that they push down leaves the page its
  // card's index points to and has to be found by its key.
  const newer = Array.from({ length: 60 }, (_, i) => ({ ...newest!, article_id: 99_000 + i }))
  world.articles.push(...newer)
  openApp(`${web}?index=${place}&film=${shared!.article_id}`, { world })
  await expect.poll(title).toBe(shared!.tittle)
  // No film has the key 1. The index is still valid, yet the message must come up instead of
  // whichever film stands there now.
  await open(app, { index: place, film: 1 })
  await see(/没有找到这个视频/)
  expect(films()).toBeNull()
  await button('看看别的视频').click()
  await expect.poll(films).not.toBeNull()
})

it('is silent while another page covers it, unless its viewer had paused it, and plays on afterwards', async () => {
  openApp('/pages/login/loginname', { as: 'buyer' })
  await page.getByRole('textbox').first().click() // phones play with sound only after a touch
  await open(app, { index: 0 })
  await expect.poll(playing).toBe(1)
  // Opening a page on top leaves the feed mounted, so its player has to be paused and not just
  // removed.
  await open('/agreement/pages/question/question')
  await expect.poll(playing).toBe(0)
  await back()
  await expect.poll(playing).toBe(1)
  // From here the pause is the viewer's own, and coming back must not undo it.
  await here('暂停').click()
  await expect.poll(playing).toBe(0)
  await open('/agreement/pages/question/question')
  await back()
  // The visible play button shows that the feed is back, so the count after it can be checked at
  // once without polling.
  await expect.element(here('播放')).toBeVisible()
  expect(playing()).toBe(0)
})

/** As on iPhones, a player sounds only once it has been started, or loaded, while a tap was handled. */
function allowByTap() {
  // Permission belongs to the single media element, so a player created after the tap stays
  // refused.
  const allowed = new WeakSet<HTMLMediaElement>()
  let isTap = false
  const tap = () => {
    isTap = true
    // The timer runs after the click's handlers and the promise callbacks they queued, so a play
    // call slightly later within the same tap still counts.
    setTimeout(() => (isTap = false))
  }
  // Listening in the capture phase on the window sets the flag before the button's own click
  // handler calls play.
  addEventListener('click', tap, true)
  // The real methods are taken before the spies replace them; otherwise the mocks would call
  // themselves.
  const { play, load } = HTMLMediaElement.prototype
  const played = vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async function (
    this: HTMLVideoElement,
  ) {
    if (isTap) allowed.add(this)
    // Inside an async function this becomes a rejected promise, which is how browsers refuse to
    // play.
    if (!allowed.has(this)) throw new DOMException('', 'NotAllowedError')
    return play.call(this)
  })
  const loaded = vi.spyOn(HTMLMediaElement.prototype, 'load').mockImplementation(function (this: HTMLVideoElement) {
    if (isTap) allowed.add(this)
    load.call(this)
  })
  // The prototype is shared by the whole document, so the spies and the listener must go even when
  // the test fails.
  onTestFinished(() => {
    removeEventListener('click', tap, true)
    played.mockRestore()
    loaded.mockRestore()
  })
}

it('plays on by itself from film to film after one tap, also on iPhones', async () => {
  allowByTap()
  const world = seed()
  openApp(`${app}?index=0`, { world })
  await expect.poll(title).toBe(titleAt(world, 0))
  await here('播放').click()
  await expect.poll(playing).toBe(1)
  // Going five films deep and back with a single tap works only if players that the tap allowed
  // are used again for other films.
  for (const place of [1, 2, 3, 4, 3, 2, 1, 0]) {
    // The distance is taken from where the pager stands now: from film 4 to film 3 it is 3 - 4 =
    // -1.
    swipe(place - films().scrollTop / films().clientHeight)
    await expect.poll(title).toBe(titleAt(world, place))
    await expect.poll(playing).toBe(1)
    await expect.element(here('暂停')).toBeVisible()
  }
})

it('likes, collects and follows by the codes of its kind', async () => {
  const { world } = openApp(`${app}?villageId=301&index=0`, { as: 'newcomer' })
  await expect.poll(title).toBe('竹编三十年，手不停')
  await here(/^点赞/).click()
  // A village film is liked and collected under type 9 with its own id, while the comment further
  // down goes out under type 10 for the same id.
  await expect.poll(() => world.likes.at(-1)).toMatchObject({ user_id: 1003, type: 9, object_id: 35_000 })
  await here(/^收藏/).click()
  await expect.poll(() => world.follows.at(-1)).toMatchObject({ user_id: 1003, type: 9, object_id: 35_000 })
  await here('订阅').click()
  await see('订阅成功')
  swipe(4)
  await expect.poll(title).not.toBe('竹编三十年，手不停')
  // The follow was made on another film; an event carries it to loaded films of the same author.
  await expect.element(here('已订阅')).toBeVisible()
  swipe(-4)
  await expect.poll(title).toBe('竹编三十年，手不停')
  await here(/^评论/).click()
  await page.getByRole('textbox', { name: '想说点什么' }).fill('真美')
  await button('发送').click()
  await expect.poll(() => world.comments.at(-1)).toMatchObject({ type: 10, object_id: 35_000, content: '真美' })
})

it('lets the author delete the film on screen', async () => {
  const { world } = openApp(`${app}?createId=1002&index=1`, { as: 'farmer' })
  await expect.poll(title).toBe('稻田里的日落')
  await here('管理').click()
  await button('删除').click()
  await button('删除').click()
  await see('删除成功')
  expect(world.articles.some(({ tittle }) => tittle === '稻田里的日落')).toBe(false)
  await expect.poll(() => openPages().at(-1)!.route).toBe('pages/home/home')
})

it('asks again for a feed that did not arrive', async () => {
  const { answer } = openApp('/pages/login/loginname', { as: 'buyer' })
  // Just the first request is lost, so the retry reaches the sandbox. Starting on the login page
  // leaves time to set this up before the feed asks.
  answer('/api/bodyContent', { lost: true }, { times: 1 })
  await open(app, { index: 0 })
  await button('再试一次').click()
  await expect.poll(title).toBeTruthy()
})
