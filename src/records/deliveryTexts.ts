import { formatDate, formatTime } from '@/utils/format'

// When goods leave and when they arrive, as buyers read it. Durations are milliseconds. They count from now, or
// from `paidAt` (Unix seconds).

const minute = 60_000
const day = 24 * 60 * minute
const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']

export const formatHourMinute = (time: number) => formatTime(time / 1000, 'h:m')

/** That time of the day, this many days from today. */
function timeAtDayOffset(hour: number, minute: number, days: number) {
  const date = new Date()
  date.setDate(date.getDate() + days)
  return date.setHours(hour, minute, 0, 0)
}

function dayWord(time: number) {
  if (time < timeAtDayOffset(0, 0, 1)) return '今天'
  return time < timeAtDayOffset(0, 0, 2) ? '明天' : weekdays[new Date(time).getDay()]
}

const since = (paidAt?: number) => (paidAt ? paidAt * 1000 : Date.now())

/** Such as "预计明天18:00前发货"; for goods that are paid, such as "预计12-24 18:00前发货". */
export function shipTimeText(shipping: number, paidAt?: number) {
  if (!(shipping > 0)) return ''
  const time = since(paidAt) + shipping
  const isToday = formatDate(time / 1000) === formatDate(Date.now() / 1000)
  if (!paidAt || isToday) return `预计${dayWord(time)}${formatHourMinute(time)}前发货`
  const isThisYear = new Date(time).getFullYear() === new Date().getFullYear()
  return `预计${formatTime(time / 1000, isThisYear ? 'M-D h:m' : 'Y-M-D h:m')}前发货`
}

/** Midnight belongs to the day that it ends. */
const arrivalDay = (time: number) => dayWord(time - minute)
const arrivalText = (time: number) => `，预计${arrivalDay(time)}${formatHourMinute(time)}前送达`

/** Such as "，预计周三10:00前送达". */
export const arrivalTimeText = (duration: number, paidAt?: number) =>
  duration > 0 ? arrivalText(since(paidAt) + duration) : ''

function todayAt(clock: string) {
  const [hour, minute] = clock.split(':').map(Number)
  return timeAtDayOffset(hour, minute, 0)
}

/** The first moment after `time` at which the clock shows the same as at `today`, but none before `today`. */
const nextAfter = (time: number, today: number) => today + Math.max(0, Math.floor((time - today) / day) + 1) * day

/** When goods arrive from a farm that delivers from `opening` to `closing`, both like "08:00"; without them at any time. */
export function deliveryTimeText(opening: string, closing: string, shipping: number, delivery = 0, paidAt?: number) {
  if (!opening) return arrivalTimeText(shipping + delivery, paidAt)
  const opens = todayAt(opening)
  const closes = todayAt(closing)
  const sent = since(paidAt) + shipping
  if (delivery <= 0) return `，预计${arrivalDay(nextAfter(sent, closes))}${opening}-${closing}内送达`

  const arrival = sent + delivery
  if (arrival < opens + shipping) return arrivalText(opens + shipping + delivery)
  if (arrival <= closes + shipping) return arrivalText(arrival)
  return arrivalText(nextAfter(Math.max(sent, opens), opens) + delivery)
}

const arrivalPattern = /^(.*?预计)\s*(.*?)\s*(送达.*)$/s
const shippingPattern = /^(?=.*发货)(.*?)(\d{1,2}:\d\d(?:-\d{1,2}:\d\d)?)(.*)$/s

/** Cuts such a text into three pieces for `MarkedText`, which marks the second: the time. */
export function highlightEstimate(text = '') {
  const pieces = (text.includes('送达') ? arrivalPattern : shippingPattern).exec(text)
  return pieces ? pieces.slice(1) : [text]
}
