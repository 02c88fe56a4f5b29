import { padTwo } from '@/utils/format'

/** When a restaurant is open. Times of day are texts such as "09:30". */
export interface TradeTime {
  /** Monday is 1, Sunday 7; an empty list means every day. */
  day?: number[]
  period?: { start: string; end: string }[]
}

export interface OpenDate {
  /** Such as "12-25". */
  date: string
  /** Such as "12月25日". */
  dateTo: string
  /** "今天", "明天", "后天", or the weekday. */
  text: string
  year?: number
  /** The year as scanned tables name it. */
  newYear?: number
}

const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']
const nearDays = ['今天', '明天', '后天']
const step = 30
const midnight = 24 * 60

const minutesOf = (time: string) => {
  const [hours, minutes] = time.split(':')
  return Number(hours) * 60 + Number(minutes)
}
const timeOf = (minutes: number) => `${padTwo(Math.floor(minutes / 60))}:${padTwo(minutes % 60)}`
const minutesNow = () => new Date().getHours() * 60 + new Date().getMinutes()
const isOpenOn = (days: number[], weekday: number) => !days.length || days.includes(weekday || 7)

/** The periods that have a beginning, in minutes; one that lasts beyond midnight ends after more than a day has. */
const periodsOf = ({ period = [] }: TradeTime) =>
  period
    .filter(({ start }) => start)
    .map((times) => {
      const [start, end] = [minutesOf(times.start), minutesOf(times.end)]
      return { start, end: end < start ? end + midnight : end }
    })

/** The half hours at which a table can be booked: what is left of today, or all of another day. */
export function buildTimeSlots(schedule: TradeTime, fromPeriodStart = false) {
  if (!schedule.day) return []
  const now = minutesNow()
  return periodsOf(schedule).flatMap(({ start, end }) => {
    const isRunning = !fromPeriodStart && now > start
    const slots: string[] = []
    for (let time = isRunning ? Math.ceil(now / step) * step : start; time <= end && time < midnight; time += step)
      slots.push(timeOf(time))
    return slots
  })
}

function openDate(day: Date, text: string): OpenDate {
  const month = padTwo(day.getMonth() + 1)
  const date = padTwo(day.getDate())
  return { date: `${month}-${date}`, dateTo: `${month}月${date}日`, text, year: day.getFullYear() }
}

/** The next five days on which a restaurant is open. */
export function buildOpenDates(days?: number[]) {
  const dates: OpenDate[] = []
  if (!days) return dates
  const today = new Date()
  for (let ahead = 0; dates.length < 5 && ahead < 35; ahead++) {
    const day = new Date(today.getFullYear(), today.getMonth(), today.getDate() + ahead)
    if (isOpenOn(days, day.getDay())) dates.push(openDate(day, nearDays[ahead] ?? weekdays[day.getDay()]!))
  }
  return dates
}

/** Today, for those who sit at a table already. */
export function todayEntry(): OpenDate {
  const { year, ...today } = openDate(new Date(), nearDays[0]!)
  return { ...today, newYear: year }
}
export const timeNow = () => timeOf(minutesNow())

const yearOf = ({ year, newYear }: OpenDate) => year ?? newYear ?? new Date().getFullYear()
export const isToday = (day: OpenDate) =>
  `${yearOf(day)}-${day.date}` === `${new Date().getFullYear()}-${todayEntry().date}`

/** The moment of a meal, in seconds; without a time it is now. */
export function dinnerTime(day?: OpenDate, time?: string) {
  if (!day || !time) return Math.floor(Date.now() / 1000)
  const [month, date] = day.date.split('-').map(Number)
  return new Date(yearOf(day), month! - 1, date, 0, minutesOf(time)).getTime() / 1000
}

/** Such as "2026-12-25 18:30". */
export const dinnerTimeText = (day?: OpenDate, time = '') => (day ? `${yearOf(day)}-${day.date} ${time}` : '')

/** Whether a guest who sits there now can order. Without periods it is always open. */
export function isOpenNow(schedule: TradeTime) {
  if (!schedule.period?.length) return true
  const isOpen = (now: number, weekday: number) =>
    isOpenOn(schedule.day ?? [], weekday) &&
    periodsOf(schedule).some(({ start, end }) => end && now >= start && now < end)
  const today = new Date().getDay()
  return isOpen(minutesNow(), today) || isOpen(minutesNow() + midnight, (today + 6) % 7) // still from yesterday
}

/** Such as "10:00-14:00; 17:00-21:00". */
export const openingHours = ({ period = [] }: TradeTime = {}) =>
  period
    .filter(({ start }) => start)
    .map(({ start, end }) => `${start}-${end}`)
    .join('; ')

/** Whether a table can still be booked for today. */
export function hasTimesToday(schedule: TradeTime) {
  const [first] = buildOpenDates(schedule.day)
  return Boolean(first && isToday(first) && buildTimeSlots(schedule).length)
}

const hourOf = (minutes: number) => Math.floor(minutes / 60)
const range = (from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from + 1) }, (_, i) => padTwo(from + i))

/** The hours in which a table can be booked at any minute; today from half an hour ahead, until none is left. */
export function buildCustomHours(schedule: TradeTime, today: boolean) {
  const hours = periodsOf(schedule).flatMap(({ start, end }) => {
    const from = today ? Math.max(start, minutesNow() + step) : start
    return from < end ? range(hourOf(from), hourOf(Math.min(end, midnight) - 1)) : []
  })
  return hours.length || today ? [...new Set(hours)] : ['00']
}

/** The minutes of such an hour, in which one opening may end and the next begin. */
export function buildCustomMinutes(schedule: TradeTime, hour: string, today: boolean) {
  const periods = periodsOf(schedule)
  if (!periods.length) return ['00']
  const first = today ? minutesNow() + 1 : 0
  return range(0, 59).filter((minute) => {
    const time = minutesOf(`${hour}:${minute}`)
    return time >= first && periods.some(({ start, end }) => start <= time && time <= end)
  })
}
