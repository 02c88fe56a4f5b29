/*
 * Runs the navigation bar in a browser. The first test works inside the opened app and follows the
 * bar's button through the list of open pages; the second mounts the bar alone and reads computed
 * styles for several sets of props.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { open, openPages } from '@/host'
import { openApp } from '@/testing'
import { mount } from '@/testing/mount'
import Navbar from './Navbar.vue'

it('goes back, or home from a page that was opened by itself', async () => {
  openApp('/package1/pages/changePwd/changePwd')
  await page.getByRole('button', { name: '首页' }).click()
  await expect.poll(openPages).toMatchObject([{ route: 'pages/home/home' }])
  await open('/package1/pages/changePwd/changePwd')
  await page.getByRole('button', { name: '返回' }).click()
  // The list is polled, as the click may resolve before the pages have changed.
  await expect.poll(openPages).toMatchObject([{ route: 'pages/home/home' }])
})

it.each([
  [{}, 'rgba(0, 0, 0, 0)', '1'],
  [{ opacity: '0' }, 'rgba(255, 255, 255, 0)', '0'],
  [{ opacity: 0.5, isText: true }, 'rgba(255, 255, 255, 0.5)', '1'],
  [{ isBlack: true, opacityBlack: 1 }, 'rgb(0, 0, 0)', '1'],
])('with %j its ground is %s and its title shows by %s', (props, ground, strength) => {
  mount(Navbar, { navTitle: '订单', ...props })
  const title = page.getByRole('heading', { name: '订单' }).element()
  expect(getComputedStyle(title).opacity).toBe(strength)
  // The ground is read from the title's direct parent, so an element put between the two would
  // make this compare the wrong colour.
  expect(getComputedStyle(title.parentElement!).backgroundColor).toBe(ground)
})
