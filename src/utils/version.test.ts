/*
 * Checks which app version counts as newer and which store a phone is sent to.
 */
import { expect, it } from 'vitest'
import { isNewer, storeLinks } from './version'

// Compared as text, 99 would beat 109.
it.each([
  ['2.0.110', '2.0.109', true],
  ['2.0.109', '2.0.109', false],
  ['2.0.99', '2.0.109', false],
  ['2.1.0', '2.0.109', false],
  ['2.0.110', '', false],
])('offered %s over installed %s: %s', (offered, installed, newer) => expect(isNewer(offered, installed)).toBe(newer))

// The model decides where the brand is empty; otherwise OPPO wins over Redmi.
it.each([
  ['HONOR', 'ANY-AN00', 'appmarket:'],
  ['', 'Redmi Note 12', 'mimarket:'],
  ['', 'SM-G9980', 'samsungapps:'],
  ['OPPO', 'Redmi', 'oppomarket:'],
  ['meizu', 'M481Q', 'market:'],
])('a phone of brand "%s", model "%s" has the store %s', (brand, model, store) => {
  expect(storeLinks({ platform: 'android', brand, model })).toEqual([expect.stringMatching(`^${store}`)])
})
