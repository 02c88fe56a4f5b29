/*
 * Checks `idInLink` with plain, once and twice encoded links, a bare pair, and texts that must
 * give undefined, such as a broken escape.
 */
import { expect, it } from 'vitest'
import { idInLink } from './links'

const link = 'https://example.com/coupon?id=8001&from=poster'
it.each([
  [link, '8001'],
  [encodeURIComponent(link), '8001'],
  [encodeURIComponent(encodeURIComponent(link)), '8001'],
  ['id=8001', '8001'],
  ['id=8001/../../farm', undefined],
  ['id=', undefined],
  ['%E0%A4%A', undefined],
  [undefined, undefined],
])('reads the id in %s', (text, id) => expect(idInLink(text)).toBe(id))
