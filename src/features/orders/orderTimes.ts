import type { Schedule } from '@/features/goods/times'
import { timingOf } from '@/features/purchase/quote'
import { shipTimeText } from '@/records/deliveryTexts'
import { formatDateTime, formatTime } from '@/utils/format'
import type { OrderFarmEntry, OrderGroupDetail } from './orderDetail'

// When the goods of an order leave and arrive, as buyers read it. Times are in seconds.

const plainDate = (seconds: number) => {
  const date = new Date(seconds * 1000)
  return `${date.getMonth() + 1}月${date.getDate()}日`
}
const dateWithWeekday = (seconds: number) =>
  `${plainDate(seconds)}(周${'日一二三四五六'[new Date(seconds * 1000).getDay()]})`
const clock = (seconds: number) => formatTime(seconds, 'h:m')
/** Such as "3月5日(周二)10:00". */
export const dayAndTime = (seconds: number) => dateWithWeekday(seconds) + clock(seconds)

const noText = { short: '', full: '' }

/** When the buyer wants the goods, such as "3月5日(周二)10:00~12:00送达" and "2024-03-05 10:00-12:00". */
export function windowTexts(start = 0, end = 0) {
  if (!start || !end) return noText
  const until = (sign: string) => (start === end ? '' : sign + clock(end))
  return {
    short: `${dayAndTime(start)}${until('~')}送达`,
    full: formatTime(start, 'Y-M-D h:m') + until('-'),
  }
}

/** When the buyer will fetch the goods. */
export const pickupTexts = (time: number) =>
  time ? { short: `${dayAndTime(time)}自提`, full: formatTime(time, 'Y-M-D h:m:00') } : noText

/**
 * Such as "预计3月6日10:00前送达", for a farm that delivers at certain hours. They count from the day of the payment,
 * or the promise would move on from day to day.
 */
export function estimatedArrivalText({ windows, preparation, delivery = 0 }: Schedule, paidAt = 0) {
  const opening = windows[0]?.[0]
  const closing = windows.at(-1)?.[1]
  if (!opening || !closing || delivery <= 0 || !paidAt) return ''
  const at = (time: string, days = 0) => {
    const [hour = 0, minute = 0] = time.split(':').map(Number)
    const day = new Date(paidAt * 1000)
    return new Date(day.getFullYear(), day.getMonth(), day.getDate() + days, hour, minute).getTime() / 1000
  }
  const sent = paidAt + preparation
  const arrival = sent + delivery
  const opens = at(opening) + preparation
  const closes = at(closing) + preparation
  if (arrival === opens || arrival === closes) return ''

  let leaves = sent
  if (arrival < opens) leaves = opens
  if (arrival > closes) {
    let days = 1
    while (at(opening, days) < sent) days++
    leaves = at(opening, days)
  }
  return `预计${plainDate(leaves + delivery)}${clock(leaves + delivery)}前送达`
}

/** What the order tells about when its goods leave and arrive. */
export function timesOf({ goods_order_info, goods_order_details, farm_list, pickup_details }: OrderGroupDetail) {
  const [{ details, expected_delivery_type, goods_list }] = farm_list as [OrderFarmEntry]
  const { pay_time } = goods_order_details
  const schedule = timingOf(goods_list)
  return {
    window: goods_order_info.status ? windowTexts(details.expect_start_time, details.expect_end_time) : noText,
    pickup: expected_delivery_type === 2 ? pickupTexts(pickup_details?.expect_pickup_time ?? 0) : noText,
    shipBy: shipTimeText(schedule.preparation * 1000, pay_time),
    arrival: estimatedArrivalText(schedule, pay_time),
  }
}
export type OrderTimes = ReturnType<typeof timesOf>

/** What a paid order says first. */
export function promiseOf({ window, pickup, shipBy }: OrderTimes, shippingType = 1) {
  if (window.short) return `期望送达时间：${window.short}`
  if (pickup.short) return `预计自提时间：${pickup.short}`
  return shipBy && `本单${shippingType === 3 ? '自送' : '快递'}商品,${shipBy}`
}

function deliveryName({ goods_order_details, farm_list }: OrderGroupDetail, { pickup }: OrderTimes) {
  if (farm_list.length !== 1) return ''
  if (goods_order_details.delivery_type === 3) return '商家自送'
  return pickup.full ? '到店速提' : '快递配送'
}

/** What is known about the order, name and value. */
export function factsOf(order: OrderGroupDetail, times: OrderTimes) {
  const { status, create_time, pay_time, send_time, receipt_time, cancel_time } = order.goods_order_details
  const { window, pickup, arrival } = times
  const facts = [
    ['下单时间', formatDateTime(create_time)],
    ['付款时间', status ? formatDateTime(pay_time) : ''],
    ['配送方式', deliveryName(order, times)],
    ['期望送达时间', window.full],
    ['预计自提时间', pickup.full],
    ['预计送达时间', window.full || pickup.full ? '' : arrival],
    ['发货时间', status > 1 ? formatDateTime(send_time) : ''],
    ['完成时间', formatDateTime(receipt_time)],
    ['取消原因', order.remarks?.cancel_reason],
    ['取消时间', formatDateTime(cancel_time)],
  ]
  return facts.filter(([, value]) => value) as [name: string, value: string][]
}
