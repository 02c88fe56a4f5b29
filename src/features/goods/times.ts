import { arrivalTimeText, deliveryTimeText, formatHourMinute, shipTimeText } from '@/records/deliveryTexts'
import type { TimeWindow } from './goods'

// The days and times from which a buyer chooses when goods come, or when they are fetched. Instants are milliseconds.

const minute = 60_000
const halfHour = 30 * minute
const wholeDay = 86_400

export interface Slot {
  start: number
  end: number
  /** Such as "09:00~09:30", or "09:00" for goods that are fetched. */
  text: string
}

export interface SlotDay {
  /** Midnight at its start. */
  start: number
  /** "今天", "明天", "后天", or the date. */
  dateStr: string
  weekDay: string
}

/** That many minutes into a day; those past its end lie on the next. */
function at(day: number, minutes: number) {
  const date = new Date(day)
  return new Date(date.getFullYear(), date.getMonth(), date.getDate(), 0, minutes).getTime()
}

function slotDay(today: number, distance: number): SlotDay {
  const date = new Date(at(today, distance * 24 * 60))
  const year = date.getFullYear() === new Date(today).getFullYear() ? '' : `${date.getFullYear()}年`
  return {
    start: date.getTime(),
    dateStr: ['今天', '明天', '后天'][distance] ?? `${year}${date.getMonth() + 1}月${date.getDate()}日`,
    weekDay: `周${'日一二三四五六'[date.getDay()]}`,
  }
}

/** Four days from the first on which goods can come that need `lead` seconds. */
export function buildSlotDates(lead: number, now = Date.now()) {
  const first = Math.floor(lead / wholeDay)
  const today = at(now, 0)
  return [0, 1, 2, 3].map((i) => slotDay(today, first + i))
}

const minutesOf = (clock: string) => {
  const [hours = 0, minutes = 0] = clock.split(':').map(Number)
  return hours * 60 + minutes
}

const slot = (start: number, end: number): Slot => ({
  start,
  end,
  text: `${formatHourMinute(start)}~${formatHourMinute(end)}`,
})

export interface Timing {
  /** Seconds until the goods leave, or can be fetched. */
  preparation: number
  /** Seconds on the road. */
  delivery?: number
  /** The buyer fetches the goods. */
  pickUp?: boolean
  now?: number
}

/** The slots of one day, cut from the farm's daily windows. Nothing is offered before the goods are ready. */
export function buildSlots(
  day: SlotDay,
  windows: TimeWindow[],
  { preparation, delivery = 0, pickUp, now = Date.now() }: Timing,
) {
  const ready = Math.floor((now + preparation * 1000) / minute) * minute
  if (day.start < at(ready, 0)) return []
  const halfHours = (from: number, last: number) => {
    const starts: number[] = []
    for (
      let start = day.start + Math.ceil((from - day.start) / halfHour) * halfHour;
      start <= last;
      start += halfHour
    ) {
      starts.push(start)
    }
    return starts
  }

  return windows.flatMap(([from, to]): Slot[] => {
    const opens = minutesOf(from)
    const closes = minutesOf(to)
    const start = at(day.start, opens)
    const end = at(day.start, closes <= opens ? closes + 24 * 60 : closes)
    const first = Math.max(start, ready)

    if (pickUp) {
      if (first > end) return []
      const isShort = end - start < halfHour
      const isReadyDay = day.start === at(ready, 0)
      const times = isShort ? [first] : [...(isReadyDay ? [first] : []), ...halfHours(first, end)]
      return [...new Set(times)].map((time) => ({ start: time, end: time, text: formatHourMinute(time) }))
    }
    if (delivery >= wholeDay) {
      const arrival = Math.max(start, ready + delivery * 1000)
      return halfHours(arrival, end - halfHour).map((time) => slot(time, time + halfHour))
    }
    if (!delivery) return first < end ? [slot(first, end)] : []
    const arrival = first + Math.floor(delivery / 60) * minute
    if (arrival > end) return []
    return [slot(first, arrival), ...halfHours(arrival, end - halfHour).map((time) => slot(time, time + halfHour))]
  })
}

/** The first slot that any of these days has. */
export function firstSlot(days: SlotDay[], slotsOf: (day: SlotDay) => Slot[]) {
  for (const [dateIndex, day] of days.entries()) {
    const [slot] = slotsOf(day)
    if (slot) return { day, dateIndex, slot }
  }
}

/** What decides when goods can come, or when they can be fetched. */
export interface Schedule extends Timing {
  windows: TimeWindow[]
}
export const daysOf = ({ preparation, delivery = 0 }: Schedule) => buildSlotDates(preparation + delivery)
export const slotsOf = (day: SlotDay, { windows, ...timing }: Schedule) => buildSlots(day, windows, timing)

/** A time that the buyer has chosen, or is offered. */
export interface ChosenTime extends Slot {
  /** Midnight at the start of the day that it was offered for; nothing where it is only an estimate. */
  day?: number
}

/**
 * Such as "明天(周二)09:00-09:30送达" or "明天(周二)09:00自提". Written whenever it is shown: by then the day may have
 * another name.
 */
export function timeText({ day, text, end }: ChosenTime, now = Date.now()) {
  if (day === undefined) return arrivalTimeText(end - now).slice(1)
  const { dateStr, weekDay } = slotDay(now, Math.round((day - at(now, 0)) / (wholeDay * 1000)))
  return `${dateStr}(${weekDay})${text.includes('~') ? `${text.replace('~', '-')}送达` : `${text}自提`}`
}

/** The time to offer at first; where the farm has no delivery windows, the one at which the goods should arrive. */
export function firstTime(schedule: Schedule): ChosenTime | undefined {
  const { windows, preparation, delivery } = schedule
  const first = firstSlot(daysOf(schedule), (day) => slotsOf(day, schedule))
  if (first) return { ...first.slot, day: first.day.start }
  if (windows.length || !delivery) return
  const arrival = Date.now() + (preparation + delivery) * 1000
  return { start: arrival, end: arrival, text: '' }
}

/** The chosen time as long as it can be kept, give or take some minutes at the checkout; otherwise the next one. */
export function renewTime(schedule: Schedule, chosen?: ChosenTime) {
  const next = firstTime(schedule)
  const isLate = !next || !chosen || chosen.end < next.end - halfHour / 2
  return isLate ? next : chosen
}

/** When goods leave and when they arrive, as far as that is told. */
export function estimatesOf({ windows, preparation, delivery = 0 }: Schedule) {
  const [shipping, travel] = [preparation * 1000, delivery * 1000]
  const arrival = windows.length
    ? deliveryTimeText(windows[0]![0], windows.at(-1)![1], shipping, travel)
    : arrivalTimeText(shipping + travel)
  return { shipping: shipTimeText(shipping), arrival: travel ? arrival.slice(1) : '' }
}

export const inSeconds = (time: number) => Math.floor(time / 1000)
