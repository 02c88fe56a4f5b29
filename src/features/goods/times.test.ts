/*
 * Pins the day and slot arithmetic at fixed moments, so the outcome does not hang on when the
 * tests run. Days are built first, slots are then cut from a farm's windows for one of them, and
 * the first slot found is finally turned into text. Moments are written and shown in local time,
 * as the functions under test compute them.
 */
import { describe, expect, it } from 'vitest'
import type { TimeWindow } from './goods'
import { buildSlotDates, buildSlots, firstSlot, timeText } from './times'

const at = (text: string) => new Date(text).getTime()
const hour = 3600

// A lead of 54 hours holds two whole days, so the list starts at the third day. The year is
// written where it differs from today's.
describe('the days', () => {
  it.each([
    ['2024-12-30 10:00', 0, '今天(周一) 明天(周二) 后天(周三) 2025年1月2日(周四)'],
    ['2024-12-01 10:00', 54 * hour, '后天(周二) 12月4日(周三) 12月5日(周四) 12月6日(周五)'],
  ])('from %s with %i seconds of lead', (now, lead, wanted) => {
    const days = buildSlotDates(lead, at(now))
    expect(days.map(({ dateStr, weekDay }) => `${dateStr}(${weekDay})`).join(' ')).toBe(wanted)
  })
})

describe('the slots', () => {
  const day: TimeWindow[] = [['09:00', '18:00']]
  const pickUp = { preparation: 0.5 * hour, pickUp: true }
  const hourly = { preparation: 0, delivery: hour }
  const daily = { preparation: 0, delivery: 24 * hour }
  // In order: title, clock time now, days from today, windows, timing, wanted texts. At 10:07 with
  // half an hour of preparation, pick-up starts at 10:37 and goes on at the next half hour, 11:00.
  // At 10:10 with an hour on the road, the first slot is 10:10~11:10 and the next starts at 11:30.
  const cases: [string, string, number, TimeWindow[], Omit<Parameters<typeof buildSlots>[2], 'now'>, string][] = [
    ['pick-up before the window', '07:00', 0, day, pickUp, '09:00 09:30 … 18:00'],
    ['pick-up inside it', '10:07', 0, day, pickUp, '10:37 11:00 … 18:00'],
    ['pick-up on the half hour', '10:00', 0, day, pickUp, '10:30 11:00 … 18:00'],
    ['pick-up too late for today', '17:50', 0, day, pickUp, ''],
    ['pick-up tomorrow', '17:50', 1, day, pickUp, '09:00 09:30 … 18:00'],
    ['pick-up in a short window', '08:00', 0, [['12:00', '12:20']], pickUp, '12:00'],
    ['pick-up once a short window is over', '13:00', 0, [['12:00', '12:20']], pickUp, ''],
    [
      'whole windows, the running one cut',
      '10:00',
      0,
      [
        ['08:00', '12:00'],
        ['14:00', '18:00'],
      ],
      { preparation: 0 },
      '10:00~12:00 14:00~18:00',
    ],
    ['an hour on the road, later', '10:10', 1, day, hourly, '09:00~10:00 10:00~10:30 … 17:30~18:00'],
    ['an hour on the road, today', '10:10', 0, day, hourly, '10:10~11:10 11:30~12:00 … 17:30~18:00'],
    ['an hour on the road that ends with the window', '17:00', 0, day, hourly, '17:00~18:00'],
    ['an hour on the road that ends after it', '17:01', 0, day, hourly, ''],
    [
      'past midnight',
      '10:00',
      1,
      [['22:00', '02:00']],
      { preparation: 0, delivery: 0.5 * hour },
      '22:00~22:30 22:30~23:00 … 01:30~02:00',
    ],
    ['a day on the road, not before it is over', '15:06', 1, day, daily, '15:30~16:00 16:00~16:30 … 17:30~18:00'],
    ['a day on the road that ends too late', '17:31', 1, day, daily, ''],
    ['a day on the road, later', '17:31', 2, [['08:10', '10:00']], daily, '08:30~09:00 09:00~09:30 09:30~10:00'],
    ['goods that are not ready before tomorrow', '20:00', 0, day, { preparation: 15 * hour, delivery: hour }, ''],
    [
      'the day on which they are ready',
      '20:00',
      1,
      day,
      { preparation: 15 * hour, delivery: hour },
      '11:00~12:00 12:00~12:30 … 17:30~18:00',
    ],
  ]
  it.each(cases)('%s', (_, clock, distance, windows, timing, wanted) => {
    const now = at(`2024-06-03 ${clock}`)
    // With a lead of 0, the index into the days equals the distance from today.
    const texts = buildSlots(buildSlotDates(0, now)[distance]!, windows, { ...timing, now }).map(({ text }) => text)
    // More than three slots are shortened to the first two and the last.
    expect((texts.length > 3 ? [texts[0], texts[1], '…', texts.at(-1)] : texts).join(' ')).toBe(wanted)
  })

  it('puts what lies past midnight on the next day', () => {
    const now = at('2024-06-03 10:00')
    const slots = buildSlots(buildSlotDates(0, now)[1]!, [['22:00', '02:00']], { preparation: 0, delivery: 1800, now })
    // The text holds no date, so the instants are compared: the window of 4 June ends at 02:00 on
    // 5 June.
    expect(slots.at(-1)).toMatchObject({ start: at('2024-06-05 01:30'), end: at('2024-06-05 02:00') })
  })
})

it('proposes the first time that there is, and names its day as of when it is read', () => {
  const now = at('2024-06-03 17:50')
  const windows: TimeWindow[] = [['09:00', '18:00']]
  const first = (timing: Omit<Parameters<typeof buildSlots>[2], 'now'>) =>
    firstSlot(buildSlotDates(0, now), (day) => buildSlots(day, windows, { ...timing, now }))!
  // Ready at 18:20, after the window closes at 18:00, so today has no slot and tomorrow's 09:00 is
  // proposed.
  const pickUp = first({ preparation: 1800, pickUp: true })
  const text = ({ day, slot }: typeof pickUp, read = now) => timeText({ ...slot, day: day.start }, read)
  expect(text(pickUp)).toBe('明天(周二)09:00自提')
  // The same slot read a day later: the name of the day follows the moment of reading.
  expect(text(pickUp, at('2024-06-04 07:00'))).toBe('今天(周二)09:00自提')
  const delivery = first({ preparation: 0, delivery: 3600 })
  expect([delivery.dateIndex, text(delivery)]).toEqual([1, '明天(周二)09:00-10:00送达'])
  expect(firstSlot(buildSlotDates(0, now), () => [])).toBeUndefined()
})
