/*
 * Checks how a farm's served settings and the way a visitor came in decide which entries the page
 * offers and which view opens first. The right is always worked out from a template that
 * `readTemplate` has made, as on the page itself.
 */
import { expect, it } from 'vitest'
import { entryMenu, firstRight, openFlag, readTemplate, type Opening, type FarmPanelRight } from './template'

/**
 * The entries stand as 2, 1, 3 whatever the rights are, so the first view is 2 where it is
 * allowed.
 */
const served = (...rights: FarmPanelRight[]) => ({
  title: '',
  tab_background_color: 'green',
  rights,
  decoration_data: ([2, 1, 3] as const).map((right) => ({ rights: right, tabName: '', leftImg: '', rightImg: '' })),
})
const names = (template: ReturnType<typeof readTemplate>) => template.decoration_data.map(({ rights }) => rights)

it('shows what a farm has switched on, and usual entries for one that has set up nothing', () => {
  expect(names(readTemplate(served(1, 3), true))).toEqual([1, 3])
  expect(names(readTemplate(null, true))).toEqual([1, 2, 3])
  expect(names(readTemplate(undefined, false))).toEqual([1, 3])
  // Without `decoration_data` the usual entries appear, although the rights name only 1.
  expect(names(readTemplate({ title: '果园', rights: [1] }, false))).toEqual([1, 3])
  expect(entryMenu(readTemplate(null, true)).map(({ rights }) => rights)).toEqual([1, 2, 4, 3])
})

// Flag 1 is not yet the shop: a guest with flag 1 gets view 2, the first entry, while `open` "1"
// gives view 1.
it.each<[what: string, opening: Partial<Opening>, isBookable: boolean, flag: number, right?: FarmPanelRight]>([
  ['a member stays in the chat', {}, true, 0],
  ['a guest sees the first view', { isGuest: true }, true, 1, 2],
  ['so does whoever got a card', { isShared: true }, true, 1, 2],
  ['a coupon leads to the shop', { open: '1' }, true, 1, 1],
  ['a task to the restaurant', { open: '2' }, true, 2, 2],
  ['a restaurant that takes no bookings opens for nobody', { open: '2' }, false, 0],
  ['one farm is known for its restaurant', { farm_id: '33', isShared: true }, true, 2, 2],
  ['any other wish is one for the first view', { open: 'true' }, true, 1, 2],
])('%s', (_, opening, isBookable, flag, right) => {
  const asked = { farm_id: '201', isShared: false, isGuest: false, ...opening }
  expect(openFlag(asked, isBookable)).toBe(flag)
  expect(firstRight(readTemplate(served(1, 2, 3), isBookable), asked, isBookable)).toBe(right)
})

// Rights 2 and 3 leave no shop, so the wish for 1 falls back to 2.
it('opens the first view where a farm lacks the one that was asked for', () => {
  const asked = { farm_id: '201', isShared: false, isGuest: false, open: '1' }
  expect(firstRight(readTemplate(served(2, 3), true), asked, true)).toBe(2)
})
