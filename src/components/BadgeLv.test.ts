/*
 * Checks which picture and words the level badge shows: each row holds the props, the picture's
 * file name and the text.
 */
import { expect, it } from 'vitest'
import { mount } from '@/testing/mount'
import BadgeLv from './BadgeLv.vue'

it.each([
  [{}, 'badgeLv0.png', '预备役'],
  [{ lv: 3, name: '分蘖', isActLv: 0 }, 'badgeNotLv3.png', '分蘖'],
  [{ member: { level_snapshot: { level: 2, name: '青苗' } } }, 'badgeNotLv2.png', '青苗'],
  [{ lv: 3, isFarm: true }, 'badgeFarmHead.png', '农场'],
  [{ lv: '', isCountry: true }, 'badgeFarmHead.png', '乡村'],
  [{ lv: '' }, undefined, ''],
])('shows %j as %s with "%s"', (props, picture, text) => {
  const place = mount(BadgeLv, props).$el.parentElement as HTMLElement
  // Without an `img` this gives undefined, which is what the last row expects for an empty level
  // with no flag.
  expect(place.querySelector('img')?.src.split('/').at(-1)).toBe(picture)
  expect(place.textContent).toBe(text)
})
