/*
 * Shares from pages that run in a real browser and checks the card that comes out. A card is what
 * the page gave to useShare, or else the stored shareInfo, or else the app's own title and picture
 * with the page on screen. Chat cards carry a path, timeline cards a query.
 */
import { createApp, h } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openPages, setStore, startPages } from '@/host'
import PageStack from '@/host/PageStack.vue'
import { openApp } from '@/testing'
import { shareCard, shareToWeChat, useShare } from './share'

it('shares the page on screen, or once the card that was stored', async () => {
  openApp('/package3/pages/mimelist/fans/fans?type=1', { as: 'buyer' })
  const [{ fullPath }] = openPages()
  const card = { title: '禾川汇', imageUrl: expect.stringContaining('/icon/shareLogo.png') }
  expect(shareCard('chat')).toEqual({ ...card, path: fullPath })
  expect(shareCard('timeline')).toEqual({ ...card, query: 'type=1' })

  const own = { title: '高山菜园', path: 'id=8', imageUrl: '' }
  setStore('shareInfo', own)
  // The stored path goes out whole as the query; queryOf would find no question mark in "id=8" and
  // give an empty text.
  expect(shareCard('timeline')).toEqual({ title: '高山菜园', query: 'id=8', imageUrl: '' })
  // takeStore used the card up in the call before.
  expect(shareCard('timeline')).toMatchObject(card)
})

it('shares the page’s own card, and tells it when that is for a chat', () => {
  const onChat = vi.fn()
  const own = { title: '高山菜园', path: '/package3/pages/farm/farm?shareId=8', imageUrl: '' }
  // Read anew at each share, so the test can change the card while the page stays mounted.
  let card: Parameters<typeof useShare>[0] = () => undefined
  const Farm = () => {
    useShare(() => card(), onChat)
    return h('p')
  }
  startPages({ 'pages/home/home': { title: '', component: { setup: () => Farm } } }, '/pages/home/home')
  const place = document.body.appendChild(document.createElement('div'))
  const app = createApp(PageStack)
  app.mount(place)
  expect(shareCard('chat').title).toBe('禾川汇')
  card = () => own
  expect(shareCard('timeline').query).toBe('shareId=8')
  // Neither share so far counts: the chat had no card of the page's own, and the other went to the
  // timeline.
  expect(onChat).not.toHaveBeenCalled()
  expect(shareCard('chat')).toEqual(own)
  expect(onChat).toHaveBeenCalledOnce()
  // A query of its own wins over the path's shareId=8.
  card = () => ({ ...own, query: 'id=8' })
  expect(shareCard('timeline').query).toBe('id=8')
  app.unmount()
  place.remove()
})

it('sends a card to a chat when the user says so', async () => {
  openApp('/pages/home/home')
  const card = { title: '【订单分享】', path: '/pages/home/home', imageUrl: '' }
  const sent = shareToWeChat(card)
  await page.getByRole('button', { name: '发送' }).click()
  await sent
  // Caught before the click, so the rejection is never left unhandled.
  const kept = shareToWeChat(card).catch(({ errMsg }) => errMsg)
  await page.getByRole('button', { name: '取消' }).click()
  expect(await kept).toBe('share:fail cancel')
})

it('lets a browser that can share send the address of the page', async () => {
  openApp('/pages/home/home')
  // Browsers driven by a test report true here; only the next read gives false.
  vi.spyOn(navigator, 'webdriver', 'get').mockReturnValueOnce(false)
  const share = vi.fn(async () => {})
  const own = ['canShare', 'share'] as const
  Object.assign(navigator, { canShare: () => true, share })
  // These lie on navigator itself and hide the browser's own methods until they are deleted.
  onTestFinished(() => own.forEach((name) => Reflect.deleteProperty(navigator, name)))
  await shareToWeChat({ title: '高山菜园', path: '/package3/pages/farm/farm?shareId=8', imageUrl: '' })
  const url = `${location.href.split('#')[0]}#/package3/pages/farm/farm?shareId=8`
  expect(share).toHaveBeenCalledWith({ title: '高山菜园', text: '高山菜园', url })
})
