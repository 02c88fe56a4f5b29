import type { ShippingMethodType } from '@/features/goods/goods'
import { firstTime, inSeconds, type ChosenTime, type Schedule } from '@/features/goods/times'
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

/** The same as quotes and orders carry it. */
export function farmExtra({ farm_id, methodList, deliveryType, time, remark }: FarmOrder): FarmExtra {
  const booked = deliveryType === 3 ? time : undefined
  return {
    farm_id,
    remark,
    expect_start_time: booked ? inSeconds(booked.start) : null,
    expect_end_time: booked ? inSeconds(booked.end) : null,
    shipping_method_type: methodList.length === 1 ? methodList[0]! : deliveryType,
  }
}

export const beansOf = (farms: FarmOrder[]) =>
  farms.filter(({ bean }) => bean).map(({ farm_id, bean }) => ({ farm_id, number: bean }))

/** Takes over what the server has filled in. */
export function takeQuote(order: FarmOrder, { details, goods_list, shipping_details }: QuoteFarm) {
  order.bean = details.beans
  order.deliveryType ??= shipping_details.type ?? null
  if (!order.schedule?.pickUp) order.schedule = timingOf(goods_list)
  order.time ??= firstTime(order.schedule)
}
