/*
 * Checks the texts made from moments, counts, lengths, rich text and prices, mostly at the values
 * where the wording changes.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import {
  formatContentCount,
  formatDate,
  formatDateSlash,
  formatDateTime,
  formatDateTimeShort,
  formatMonthDay,
  formatVideoDuration,
  formatViewCount,
  splitNumber,
  stripHtml,
  timeAgo,
} from './format'

/**
 * Built from local time, as the formats read local time too, so the results hold in any time zone.
 * Month 0 is January.
 */
const seconds = new Date(2023, 0, 5, 6, 13, 20).getTime() / 1000

it.each([
  [formatDate, '2023-01-05'],
  [formatMonthDay, '01-05'],
  [formatDateTime, '2023-01-05 06:13:20'],
  [formatDateTimeShort, '2023/01/05 06:13'],
  [formatDateSlash, '2023/01/05'],
])('writes moments as dates', (format, text) => {
  expect(format(seconds)).toBe(text)
  // Fractions are cut off, not rounded: otherwise the time would end in 21 seconds.
  expect(format(`${seconds}.9`)).toBe(text)
  for (const nothing of [0, '', null, undefined, '待定']) expect(format(nothing)).toBe('')
})

describe('timeAgo', () => {
  beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 5, 20, 12) }))
  afterEach(() => void vi.useRealTimers())

  const day = 86400
  // A moment slightly ahead of the clock counts as just now. Months have 30 days, so 364 days give
  // 12. The last row falls on 21 June because 29 February 2024 lies between.
  it.each([
    [-30, '刚刚'],
    [59, '刚刚'],
    [60, '1分钟前'],
    [3600, '1小时前'],
    [day, '1天前'],
    [29 * day, '29天前'],
    [30 * day, '1个月前'],
    [364 * day, '12个月前'],
    [365 * day, '2023年6月21日'],
  ])('names an age of %i seconds "%s"', (age, text) => expect(timeAgo(Date.now() / 1000 - age)).toBe(text))
})

it.each([
  [undefined, '0', '0'],
  [999, '999', '999'],
  [1500, '1500', '1.5k'],
  [10000, '1.00w', '1.00w'],
  [123456, '12.35w', '12.35w'],
])('shortens the count %j', (count, views, content) => {
  expect(formatViewCount(count)).toBe(views)
  expect(formatContentCount(count)).toBe(content)
})

it.each([
  [5, '00:05'],
  ['65', '01:05'],
  [3725, '62:05'],
  [undefined, '00:00'],
])('tells the video length %j as "%s"', (seconds, text) => expect(formatVideoDuration(seconds)).toBe(text))

// Tags are sought only up to the last ">", so the later "<" stays. Line breaks vanish without a
// space.
it('leaves only the words of rich text', () => {
  expect(stripHtml('<p class="a">a<br/>b&nbsp;\r\nc</p> 1 < 2 &amp; 3')).toBe('abc 1 < 2 &amp; 3')
})

it.each([
  [12.5, [12, '.5']],
  ['8.00', [8, '.00']],
  [10, [10, '']],
])('splits the price %j', (price, parts) => expect(splitNumber(price)).toEqual(parts))
