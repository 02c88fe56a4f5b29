/*
 * Measures where a centred sheet lies while the height of the viewport changes, as it does when a
 * keyboard comes and goes. Both tests resize the page around an open sheet and then compare the
 * card's rectangle with the height that is left.
 */
import { expect, it, onTestFinished } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { find, fingerTap, openApp } from '@/testing'
import { mount } from '@/testing/mount'
import Sheet from './Sheet.vue'

it.each([
  ['a long one on a low phone', 536, 568, 900],
  ['one to type into, once the keyboard is there', 340, 330, 150],
])('shows all of a question, its button too: %s', async (_, finger, left, height) => {
  onTestFinished(() => page.viewport(390, 844))
  // Both rows begin 568 px high. The first stays so, and its content of 900 px is too tall anyway;
  // the second shrinks to 330 px once the sheet is there.
  await page.viewport(360, Math.max(left, 568))
  openApp('/pages/mine/mine', { as: 'buyer' })
  fingerTap(await find(page.getByText('我的订单')), 180, finger)
  const words = { default: () => h('p', { style: { height: `${height}px` } }), foot: () => h('button', '支付') }
  mount({ setup: () => () => h(Sheet, { show: true, place: 'center', title: '支付' }, words) })
  await page.viewport(360, left)
  const card = page.getByRole('dialog').element()
  await expect.poll(() => card.getBoundingClientRect().top).toBeGreaterThanOrEqual(0)
  expect(card.getBoundingClientRect().bottom).toBeLessThanOrEqual(left)
})

it('stands in the middle again once somebody has typed into it', async () => {
  onTestFinished(() => page.viewport(390, 844))
  await page.viewport(360, 640)
  mount({
    setup: () => () => h(Sheet, { show: true, place: 'center' }, { default: () => h('input'), foot: () => '好' }),
  })
  const card = page.getByRole('dialog').element() as HTMLElement
  await page.viewport(360, 340)
  fingerTap(card.querySelector('input')!, 60, 320)
  await page.viewport(360, 640)
  // The card may only be measured once the window itself has its new height.
  await expect.poll(() => innerHeight).toBe(640)
  const { top, bottom } = card.getBoundingClientRect()
  // Half of 640 is 320; a precision of 0 digits lets the middle be off by less than half a pixel.
  expect((top + bottom) / 2).toBeCloseTo(320, 0)
})
