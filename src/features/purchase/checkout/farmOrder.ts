import type { ShippingMethodType } from '@/features/goods/goods'
import { inSeconds, renewTime, type ChosenTime, type Schedule } from '@/features/goods/times'
import { timingOf, type FarmExtra, type QuoteFarm } from '../quote'

/** How a buyer wants the goods of one farm. */
export interface FarmOrder {
  farm_id: number
  /** The ways in which all the goods can travel. */
  methodList: ShippingMethodType[]
  deliveryType: ShippingMethodType | null
  /** What decides when goods can come, or be fetched; known from the first price on. */
  schedule?: Schedule
  /** When the farm should bring the goods, if it does, or when the buyer fetches them. */
  time?: ChosenTime
  /** Farm beans to spend here. */
  bean: number
  remark: string
}

export const newWishes = { deliveryType: null, bean: 0, remark: '' }

/** A buyer's wishes for the goods of one farm, as quotes and orders carry them. */
export function farmExtra({ farm_id, methodList, deliveryType, schedule, time, remark }: FarmOrder): FarmExtra {
  const booked = deliveryType === 3 && !schedule?.pickUp ? time : undefined
  return {
    farm_id,
    remark: remark || null,
    expect_start_time: booked ? inSeconds(booked.start) : null,
    expect_end_time: booked ? inSeconds(booked.end) : null,
    shipping_method_type: methodList.length === 1 ? methodList[0]! : deliveryType,
  }
}

/** How the goods come, as far as it is known: most come by courier. */
export const shownMethod = ({ deliveryType, methodList }: FarmOrder) =>
  deliveryType ?? (methodList.length === 1 ? methodList[0]! : 1)

export const beansOf = (farms: FarmOrder[]) =>
  farms.filter(({ bean }) => bean).map(({ farm_id, bean }) => ({ farm_id, number: bean }))

/** Takes over what the server has filled in. */
export function takeQuote(order: FarmOrder, { details, goods_list, shipping_details }: QuoteFarm) {
  order.bean = details.beans
  order.deliveryType ??= shipping_details.type ?? null
  if (!order.schedule?.pickUp) order.schedule = timingOf(goods_list)
  order.time = renewTime(order.schedule, order.time)
}

/**
 * Puts the next time in place of one that can't be kept any more, and says so where the buyer goes by it. Whatever the
 * page says of the schedule is written anew.
 */
export function correctTime(order: FarmOrder) {
  const { schedule, time, deliveryType } = order
  if (!schedule) return
  order.schedule = { ...schedule }
  order.time = renewTime(schedule, time)
  const isBooked = schedule.pickUp || deliveryType === 3
  if (time && isBooked && order.time !== time) return '原来的时间来不及了，已改为下一个'
}
