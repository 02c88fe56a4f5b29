/*
 * Pins the wording of shipping and arrival estimates against a faked clock, mostly on Wednesday, 1
 * November 2023. Durations are in milliseconds, and the expected texts show when a day is called
 * today, tomorrow, a weekday or a date.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { arrivalTimeText, deliveryTimeText, highlightEstimate, shipTimeText } from './deliveryTexts'

const hour = 3_600_000
const day = 24 * hour
/**
 * Months count from zero, so 10 is November.
 */
const november = (date: number, clock = 0) => new Date(2023, 10, date, clock) // the 1st was a Wednesday

afterEach(() => void vi.useRealTimers())

// From 10:00, 14 hours end at midnight, which counts as tomorrow 00:00; 47 hours end on Friday at
// 09:00.
it.each([
  [10, 0, ''],
  [10, 8 * hour, '预计今天18:00前发货'],
  [10, 14 * hour, '预计明天00:00前发货'],
  [10, 47 * hour, '预计周五09:00前发货'],
  [10, 30 * day, '预计周五10:00前发货'],
])('at %i o’clock, goods sent within %i ms: "%s"', (clock, shipping, text) => {
  vi.useFakeTimers({ now: november(1, clock) })
  expect(shipTimeText(shipping)).toBe(text)
})

it.each([
  [november(1, 2), '预计今天18:00前发货'],
  [november(2, 2), '预计11-02 18:00前发货'],
  [new Date(2022, 11, 24, 2), '预计2022-12-24 18:00前发货'],
])('paid goods name the date', (paidAt, text) => {
  // The payment time goes in as seconds, and the 16 hours run from it, not from now: 02:00 becomes
  // 18:00.
  vi.useFakeTimers({ now: november(1, 12) })
  expect(shipTimeText(16 * hour, paidAt.getTime() / 1000)).toBe(text)
})

// Unlike shipping, an arrival at midnight still counts as today: 20:00 plus 4 hours gives today
// 00:00.
it.each([
  [10, 0, ''],
  [23, 2 * hour, '，预计明天01:00前送达'],
  [20, 4 * hour, '，预计今天00:00前送达'],
  [23, 24 * hour, '，预计明天23:00前送达'],
  [23, 26 * hour, '，预计周五01:00前送达'],
  [10, 10 * day, '，预计周六10:00前送达'],
])('at %i o’clock, goods that arrive within %i ms: "%s"', (clock, duration, text) => {
  vi.useFakeTimers({ now: november(1, clock) })
  expect(arrivalTimeText(duration)).toBe(text)
  expect(deliveryTimeText('', '', duration / 2, duration / 2)).toBe(text)
})

// Travel counts only from opening time: at 21:00 with 16 hours on the way, it starts tomorrow at
// 08:00 and ends at 00:00.
it.each([
  [5, 0, 0, '今天08:00-20:00内'],
  [10, 0, 0, '今天08:00-20:00内'],
  [21, 0, 0, '明天08:00-20:00内'],
  [10, 24, 0, '明天08:00-20:00内'],
  [18, 4, 0, '明天08:00-20:00内'],
  [5, 0, 2, '今天10:00前'],
  [8, 0, 12, '今天20:00前'],
  [10, 0, 2, '今天12:00前'],
  [21, 0, 2, '明天10:00前'],
  [21, 0, 16, '明天00:00前'],
  [10, 24, 2, '明天12:00前'],
  [21, 24, 2, '周五10:00前'],
  [21, 0, 48, '周六08:00前'],
])('at %i o’clock, %i h until sent and %i h on the way, delivered by day: %s', (clock, shipping, delivery, text) => {
  vi.useFakeTimers({ now: november(1, clock) })
  expect(deliveryTimeText('08:00', '20:00', shipping * hour, delivery * hour)).toBe(`，预计${text}送达`)
})

it.each([
  ['，预计 今天10:00前 送达', ['，预计', '今天10:00前', '送达']],
  ['预计周五09:30前发货', ['预计周五', '09:30', '前发货']],
  ['明天08:00-20:00发货，9:00', ['明天', '08:00-20:00', '发货，9:00']],
  ['<b>08:00</b>', ['<b>08:00</b>']],
  [undefined, ['']],
])('marks the time in %j', (text, pieces) => expect(highlightEstimate(text)).toEqual(pieces))
