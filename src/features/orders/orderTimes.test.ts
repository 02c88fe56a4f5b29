/*
 * Pins the wording of order times: the wanted window, the pick-up, the promise, the estimated
 * arrival and the countdown. The moments are fixed, so no case depends on the current date.
 */
import { describe, expect, it } from 'vitest'
import type { TimeWindow } from '@/features/goods/goods'
import { timeLeft } from './countdown'
import { estimatedArrivalText, pickupTexts, promiseOf, windowTexts } from './orderTimes'

/**
 * A date and time without a zone is read as local time, which suits estimatedArrivalText, as it
 * builds its opening hours in local time too.
 */
const at = (text: string) => new Date(text).getTime() / 1000
const hour = 3600

it('tells when the buyer wants the goods', () => {
  const [start, end] = [at('2024-03-05 10:00'), at('2024-03-05 12:00')]
  expect(windowTexts(start, end)).toEqual({ short: '3月5日(周二)10:00~12:00送达', full: '2024-03-05 10:00-12:00' })
  expect(windowTexts(start, start)).toEqual({ short: '3月5日(周二)10:00送达', full: '2024-03-05 10:00' })
  expect(pickupTexts(start)).toEqual({ short: '3月5日(周二)10:00自提', full: '2024-03-05 10:00:00' })
})

it('promises the window, else the pick-up, else when the goods leave', () => {
  const [window, pickup, none] = ['送达', '自提', ''].map((short) => ({ short, full: '' })) as [never, never, never]
  const times = { window, pickup, shipBy: '预计今天18:00前发货', arrival: '' }
  expect(promiseOf(times)).toBe('期望送达时间：送达')
  expect(promiseOf({ ...times, window: none })).toBe('预计自提时间：自提')
  expect(promiseOf({ ...times, window: none, pickup: none }, 3)).toBe('本单自送商品,预计今天18:00前发货')
  expect(promiseOf({ ...times, window: none, pickup: none, shipBy: '' })).toBe('')
})

describe('a farm that delivers from 9 to 18', () => {
  const windows: TimeWindow[] = [
    ['09:00', '12:00'],
    ['15:00', '18:00'],
  ]
  // Paid at 17:00 with 2 hours of delivery, the goods would arrive at 19:00, after closing, so
  // they leave at 9:00 the next day and arrive at 11:00. Paid at 16:00 they would arrive at 18:00
  // sharp, and an arrival equal to opening or closing gives no text.
  const cases: [paid: string, preparation: number, delivery: number, text: string][] = [
    ['2024-03-05 10:00', 0, 2, '预计3月5日12:00前送达'],
    ['2024-03-05 05:00', 0, 2, '预计3月5日11:00前送达'],
    ['2024-03-05 17:00', 0, 2, '预计3月6日11:00前送达'],
    ['2024-03-05 10:00', 12, 2, '预计3月6日00:00前送达'],
    ['2024-03-05 20:00', 72, 2, '预计3月9日11:00前送达'], // never before the goods have left
    ['2024-03-05 16:00', 0, 2, ''],
    ['2024-03-05 10:00', 0, 0, ''],
  ]
  it.each(cases)('paid at %s, with %i and %i hours', (paid, preparation, delivery, text) => {
    const schedule = { windows, preparation: preparation * hour, delivery: delivery * hour }
    expect(estimatedArrivalText(schedule, at(paid))).toBe(text)
  })
})

it('writes what is left until a deadline', () => {
  // 108300 seconds are 30 hours and 5 minutes; a negative rest is raised to zero.
  expect([899, 108_300, 1, -3].map(timeLeft)).toEqual(['0:14:59', '30:05:00', '0:00:01', '0:00:00'])
})
