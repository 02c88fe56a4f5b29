/*
 * Opens a village's page in the browser against a test world and follows a visitor who subscribes,
 * chats, pulls the sheet off the photos and looks at albums. The tests act on the rendered page
 * and then check the screen, the list of open pages, the world's records or the events that other
 * pages hear. Slow, lost or failing requests are set up through the `answer` that opening the app
 * returns. Gestures go through `drag`, with distances chosen just below and at the thresholds of
 * the code under test.
 */
import { expect, it, onTestFinished } from 'vitest'
import { page } from 'vitest/browser'
import { back, listen, open, openPages, switchTab, tellAll } from '@/host'
import { openApp, scrollTo, see } from '@/testing'
import { usePhone } from '@/testing/device'

const village = '/package_country/pages/ruralColumn/index'
function openVillage(query: string, options?: Parameters<typeof openApp>[1]) {
  usePhone('android', { position: async () => ({ latitude: 30.6594, longitude: 103.7 }) })
  return openApp(`${village}?${query}`, options)
}
const sheet = () => document.querySelector<HTMLElement>('.sheet')!

/** Moves a finger over an element, from one place to the next, and lifts it. */
function drag(element: Element, ...places: [x: number, y: number][]) {
  const touch = ([clientX, clientY]: [number, number]) =>
    new Touch({ identifier: 1, target: element, clientX, clientY })
  // Cancelable because the pull calls `preventDefault` on such moves; bubbling lets a listener on
  // an ancestor of the element hear them.
  const tell = (type: string, touches: Touch[]) =>
    element.dispatchEvent(new TouchEvent(type, { touches, bubbles: true, cancelable: true }))
  tell('touchstart', [touch(places[0]!)])
  for (const place of places.slice(1)) tell('touchmove', [touch(place)])
  tell('touchend', [])
}

it('opens by a scanned link, and tells the home page of a subscription even after another page', async () => {
  // Encoded twice: after one decoding of the page's query the inner `?` and `&` are still escaped,
  // so `id=301` and `from=x` don't become parameters of the page itself.
  const q = encodeURIComponent(encodeURIComponent('https://a.cn/v?id=301&from=x'))
  const { world } = openVillage(`q=${q}`, { as: 'newcomer' })
  let told = 0
  const stop = listen('refreshFollowVillage', () => told++)
  await see('竹编之乡')
  await page.getByRole('button', { name: '+ 订阅乡村' }).first().click()
  await see('订阅成功')
  await expect.element(page.getByRole('button', { name: '✓ 已订阅' })).toBeVisible()
  expect(world.follows.some((one) => one.user_id === 1003 && one.type === 8 && one.object_id === 301)).toBe(true)

  await page.getByRole('button', { name: /^竹编老师傅/ }).click()
  await expect.poll(() => openPages().length).toBe(2)
  await back()
  await expect.element(page.getByRole('button', { name: '✓ 已订阅' })).toBeVisible()
  await switchTab('/pages/home/home')
  // `useVillage` tells this on unmounting, when the subscription differs from the one first
  // loaded. Opening the album and coming back doesn't unmount the village, so one event is due,
  // and only now.
  await expect.poll(() => told).toBe(1)
  stop()
})

it('counts nobody in the room who has left it, also when a line was still on its way', async () => {
  const { world } = openVillage('id=301', { as: 'buyer' })
  await page.getByRole('button', { name: '进入聊天室' }).click()
  await see('林晓雨进入了房间')
  const [phone] = world.villagePhones.keys()
  const tell = phone!.send.bind(phone)
  let arrive = () => {}
  // Holds the line back: the text is sent only once `arrive` is called, through the original
  // `send` that was bound above.
  phone!.send = (text) => void (arrive = () => tell(text))
  await page.getByRole('button', { name: '请输入您想说的话' }).click()
  await page.getByRole('textbox').fill('我先走了')
  await page.getByRole('button', { name: '发送' }).last().click()
  await back()
  // The viewer has left the room, but the connection is still open for the line under way, so the
  // count stays at one until `arrive` lets it through.
  await see('当前在线：1人')
  arrive()
  await see('当前在线：0人')
})

it('lets go whoever doesn’t wait for a subscription, and tells the home page all the same', async () => {
  usePhone('android', { position: async () => ({ latitude: 30.6594, longitude: 103.7 }) })
  const { answer } = openApp('/pages/mine/mine', { as: 'newcomer' })
  let told = 0
  onTestFinished(listen('refreshFollowVillage', () => void told++))
  await open(village, { id: 301 })
  // One second is long enough for the page to be gone before the answer comes; `told` is still 0
  // then and becomes 1 afterwards.
  answer('/api/ma/village/followAdd', { delay: 1000 }, { times: 1 })
  await page.getByRole('button', { name: '+ 订阅乡村' }).first().click()
  history.back()
  await expect.poll(openPages).toHaveLength(1)
  expect(told).toBe(0)
  await expect.poll(() => told).toBe(1)
})

it('finds out by itself whether a lost answer was a yes', async () => {
  const { answer } = openVillage('id=301', { as: 'newcomer' })
  answer('/api/ma/village/followAdd', { lost: 'answer' }, { times: 1 })
  await page.getByRole('button', { name: '+ 订阅乡村' }).first().click()
  await expect.element(page.getByRole('button', { name: '✓ 已订阅' })).toBeVisible()
})

it('is pulled away from its top only, and uncovers the photos', async () => {
  openVillage('id=301')
  await see('竹编之乡')
  const area = sheet().querySelector('.area')!
  // 119 pixels down is one short of the 120 that close the sheet, so it springs back.
  drag(area, [100, 100], [100, 219])
  await expect.element(page.getByText('竹编之乡')).toBeVisible()
  area.scrollTo({ top: 300, behavior: 'instant' })
  // With the area scrolled to 300 the start of the touch isn't taken up at all, so even 300 pixels
  // pull nothing.
  drag(area, [100, 100], [100, 400])
  await expect.element(page.getByRole('tab', { name: '乡村介绍' })).toBeVisible()
  area.scrollTo({ top: 0, behavior: 'instant' })
  // From the top, 220 - 100 = 120 pixels just reach the threshold, which counts as enough.
  drag(area, [100, 100], [100, 220])
  await expect.element(page.getByText('竹编之乡')).not.toBeVisible()

  await expect.element(page.getByText('42张照片')).toBeVisible()
  // The wall starts with nine photos: 42 - 9 = 33 are left for the button.
  await page.getByRole('button', { name: '再看33张照片' }).click()
  const wall = document.querySelector('.photos .scroll-area')!
  // Scrolls again at every poll, because the wall grows as further blocks are added and its old
  // end is no longer the end.
  const readOn = () => (wall.scrollTo(0, wall.scrollHeight), page.getByText('没有更多了').query())
  await expect.poll(readOn).not.toBeNull()
  await page.getByRole('button', { name: '回到乡村介绍' }).click()
  await expect.element(page.getByText('竹编之乡')).toBeVisible()
})

it('opens all works after a pull beyond the last card, and drops an album that is gone', async () => {
  openVillage('id=301')
  await scrollTo('乡村相册')
  const albums = page.getByRole('button', { name: /张图片/ })
  await expect.poll(() => albums.all().length).toBe(5)
  const row = albums.first().element().parentElement!
  // 120 pixels to the left while cards are still to come: that is plain scrolling and opens no
  // page.
  drag(row, [200, 100], [80, 100])
  expect(openPages()).toHaveLength(1)
  // The browser limits 9999 to the row's real end; from there a shorter pull of 90 pixels is
  // enough.
  row.scrollTo({ left: 9999, behavior: 'instant' })
  drag(row, [200, 100], [110, 100])
  await expect.poll(() => openPages().at(-1)?.fullPath).toMatch(/sampleReels.*key=album/)
  await back()

  tellAll('countryAlbumDel', '37013')
  await expect.element(page.getByRole('button', { name: /^竹编老师傅/ })).not.toBeInTheDocument()
})

it('says that a village is not there, or did not arrive', async () => {
  const { answer } = openVillage('id=37')
  await see('没有找到这个乡村')
  // Lost once only, so the retry below gets the real answer.
  answer('/api/ma/village/index', { lost: true }, { times: 1 })
  await open(village, { id: 301 })
  await page.getByRole('button', { name: '再试一次' }).click()
  await see('竹编之乡')
})
