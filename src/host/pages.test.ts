/*
 * Drives the page stack against the browser's real history and compares which pages are open
 * afterwards. Moves made through the module can be awaited; history.back(), a changed hash or a
 * click are only answered later, so their outcome is polled for.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp } from '@/testing'
import { back, leave, open, openLink, openPages, pages, relaunch, replace, switchTab, toastThen, withLoading } from '.'

/**
 * Cuts greedily up to the last slash: '/package1/pages/pay/pay?x=1' becomes 'pay?x=1'.
 */
const routes = () => openPages().map(({ fullPath }) => fullPath.replace(/.*\//, ''))
const settled = (wanted: string[]) => expect.poll(routes).toEqual(wanted)

it('follows the app and the browser through the open pages', async () => {
  openApp('/pages/home/home')
  await open('/pages/shopCar/shopCar')
  // Left unencoded, the & would split the value in two; a key that is undefined must not reach the
  // address.
  await open('/package1/pages/pay/pay', { from: '购物车&id=1', empty: undefined })
  expect(routes()).toEqual(['home', 'shopCar', `pay?from=${encodeURIComponent('购物车&id=1')}`])
  expect(pages.value.at(-1)!.query).toEqual({ from: '购物车&id=1' })

  history.back()
  await settled(['home', 'shopCar'])
  history.forward()
  await expect.poll(() => routes().length).toBe(3)
  back(2)
  open('/package1/pages/pay/pay') // asked for before the browser has gone back
  await settled(['home', 'pay'])
  await replace('/pages/shopCar/shopCar')
  // Capped at the pages above the first, here one.
  await back(5)
  expect(routes()).toEqual(['home'])
})

it('keeps the tab pages between visits, and closes them all for the next person', async () => {
  openApp('/pages/home/home')
  // A page created anew would get another id, so an equal one proves that home lived on.
  const home = pages.value[0]!.id
  await open('/pages/shopCar/shopCar')
  await switchTab('/pages/mine/mine')
  expect(routes()).toEqual(['mine'])
  await switchTab('/pages/home/home')
  expect(pages.value.find(({ route }) => route === 'pages/home/home')!.id).toBe(home)
  await relaunch('/pages/mine/mine')
  expect(pages.value.map(({ route }) => route)).toEqual(['pages/mine/mine'])
})

it('opens pasted addresses and texts from outside only where there is such a page', async () => {
  openApp('/pages/home/home')
  location.hash = '#/pages/shopCar/shopCar?a=1'
  await settled(['home', 'shopCar?a=1'])
  // Every plain object inherits 'constructor', so only the route table's own keys may count as
  // pages.
  for (const name of ['nowhere', 'constructor']) {
    location.hash = `#/${name}`
    await settled(['home', 'shopCar?a=1'])
  }
  expect(openLink('https://example.com')).toBe(false)
  expect(openLink('/package1/pages/pay/pay?x=1')).toBe(true)
  await settled(['home', 'shopCar?a=1', 'pay?x=1'])
  // A tab page takes the place of the whole stack instead of opening on top.
  openLink('/pages/mine/mine')
  await settled(['mine'])
})

it('leads home from a page that was opened by itself', async () => {
  openApp('/pages/mimelist/morelist/aboutus/aboutus')
  await page.getByRole('button', { name: '首页' }).first().click()
  await settled(['home'])
})

it('leaves one page for a double tap', async () => {
  openApp('/pages/home/home')
  await open('/pages/shopCar/shopCar')
  await open('/package1/pages/pay/pay')
  // Both calls are made with three pages open; the second finds two when its turn comes, and does
  // nothing.
  await Promise.all([leave(), leave()])
  expect(routes()).toEqual(['home', 'shopCar'])
})

it('stays where the user has gone back to while an answer was awaited, until they tap again', async () => {
  openApp('/pages/home/home')
  await open('/agreement/pages/question/question')
  await open('/agreement/pages/apply/apply')
  let give = () => {}
  const sent = withLoading(new Promise<void>((answer) => (give = answer)))
  history.back()
  await settled(['home', 'question'])
  await expect.element(page.getByText('加载中')).not.toBeVisible()
  give()
  await sent
  toastThen('已保存', leave, { duration: 30 })
  // Outlasts the toast's 30 ms, so that a leave which wrongly came through would show.
  await new Promise((resolve) => setTimeout(resolve, 60))
  expect(routes()).toEqual(['home', 'question'])
  document.body.click()
  toastThen('已保存', leave, { duration: 30 })
  await settled(['home'])
})

it('goes on after a toast only while its page is on top', async () => {
  openApp('/pages/home/home')
  await open('/agreement/pages/question/question')
  // Its page is closed before the toast ends, and the late leave must not close apply instead.
  toastThen('已保存', leave, { duration: 30 })
  await back()
  await open('/agreement/pages/apply/apply')
  await new Promise((resolve) => setTimeout(resolve, 60))
  expect(routes()).toEqual(['home', 'apply'])
  toastThen('已保存', leave, { duration: 30 })
  await settled(['home'])
})
