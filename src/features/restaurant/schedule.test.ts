/*
 * Pins the schedule functions to a faked local clock and checks what they offer guests at that
 * moment. Each case first sets the time through a small helper, then passes a hand-built schedule,
 * since the functions read the current time themselves. Real time is restored after each test, so
 * no case depends on the one before.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  buildCustomHours,
  buildCustomMinutes,
  buildOpenDates,
  buildTimeSlots,
  dinnerTime,
  isOpenNow,
  type TradeTime,
} from './schedule'

const at = (time: string) => vi.setSystemTime(new Date(`2026-12-24T${time}`)) // a Thursday
/**
 * The empty day list means open daily; leaving it out would make buildTimeSlots return nothing.
 */
const open = (...period: [string, string][]): TradeTime => ({
  day: [],
  period: period.map(([start, end]) => ({ start, end })),
})
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

// Once a period is running, slots snap to the clock's half hours: at 09:20, 560 minutes round up
// to 570, so 09:30 replaces the 09:15 rhythm. Slots stop before midnight even if the period goes
// on.
it.each([
  ['10:00', [['09:00', '11:00']], '10:00 10:30 11:00'],
  ['10:01', [['09:00', '11:00']], '10:30 11:00'],
  ['11:00', [['09:00', '11:00']], '11:00'],
  ['11:01', [['09:00', '11:00']], ''],
  ['08:00', [['09:15', '10:30']], '09:15 09:45 10:15'],
  ['09:20', [['09:15', '10:30']], '09:30 10:00 10:30'],
  [
    '12:10',
    [
      ['11:00', '13:00'],
      ['17:00', '18:00'],
    ],
    '12:30 13:00 17:00 17:30 18:00',
  ],
  ['12:10', [['', '13:00']], ''],
  ['22:40', [['18:00', '02:00']], '23:00 23:30'],
] as [string, [string, string][], string][])('offers at %s what is left of today in %j', (now, period, slots) => {
  at(now)
  expect(buildTimeSlots(open(...period)).join(' ')).toBe(slots)
})

it('offers all of another day, and nothing without a schedule', () => {
  at('20:00')
  expect(buildTimeSlots(open(['09:15', '10:30']), true)).toEqual(['09:15', '09:45', '10:15'])
  expect(buildTimeSlots({ period: [{ start: '09:00', end: '11:00' }] }, true)).toEqual([])
  expect(buildOpenDates(undefined)).toEqual([])
  expect(buildOpenDates([9])).toEqual([])
})

it('finds the next five open days, with their year', () => {
  at('12:00')
  const days = buildOpenDates([5, 6])
  expect(days.map(({ date, text }) => `${date} ${text}`)).toEqual([
    '12-25 明天',
    '12-26 后天',
    '01-01 周五',
    '01-02 周六',
    '01-08 周五',
  ])
  // The fourth day falls in the next year, so the date text alone would not be enough; dinnerTime
  // returns seconds, hence the factor.
  expect(new Date(dinnerTime(days[3], '18:30') * 1000)).toEqual(new Date('2027-01-02T18:30'))
})

it('lets guests choose any minute of the opening hours that is still to come', () => {
  at('10:20')
  const schedule = open(['10:00', '14:00'])
  // Half an hour ahead is 10:50, still hour 10; closing at 14:00 makes 13 the last hour.
  expect(buildCustomHours(schedule, true)).toEqual(['10', '11', '12', '13'])
  expect(buildCustomHours({ period: [{ start: '09:00', end: '10:40' }] }, true)).toEqual([]) // closes too soon
  expect(buildCustomMinutes(schedule, '10', true)[0]).toBe('21')
  expect(buildCustomMinutes(schedule, '10', false)).toHaveLength(60)
  // The closing minute itself counts here, though isOpenNow excludes it.
  expect(buildCustomMinutes(schedule, '14', true)).toEqual(['00'])
  expect(buildCustomMinutes(schedule, '15', true)).toEqual([])
  const allDay = open(['10:00', '14:00'], ['14:00', '21:00'])
  expect(buildCustomMinutes(allDay, '14', false)).toHaveLength(60)
  at('14:05')
  expect(buildCustomMinutes(allDay, '14', true)[0]).toBe('06')
})

it('knows whether guests at a table can order now', () => {
  at('13:59')
  expect(isOpenNow(open(['10:00', '14:00']))).toBe(true)
  expect(isOpenNow({ ...open(['10:00', '14:00']), day: [5] })).toBe(false)
  at('14:00')
  expect(isOpenNow(open(['10:00', '14:00']))).toBe(false)
  at('01:30')
  // 01:30 is also tried as 25:30 on Wednesday, which lies before the end at 26:00.
  expect(isOpenNow({ ...open(['18:00', '02:00']), day: [3] })).toBe(true) // since yesterday
  expect(isOpenNow({ ...open(['18:00', '02:00']), day: [4] })).toBe(false)
  vi.setSystemTime(new Date('2026-12-27T01:30')) // a Sunday
  expect(isOpenNow({ ...open(['18:00', '02:00']), day: [6] })).toBe(true)
})
