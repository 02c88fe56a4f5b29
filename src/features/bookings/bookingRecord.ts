/*
 * Asks the service for a booking and turns its record, in which parts may be missing, into a
 * complete CateringOrder. loadBooking and loadBill both go through loadRecord and then
 * readBooking, which hands rules, bill, dishes and returns to their own readers. In the spreads
 * here defaults come first, so a sent value wins and only an absent key falls back; a sent null
 * stays null.
 */
import { readRules, untoldOfRestaurant, type CateringRules } from '@/features/restaurant/restaurant'
import { ask, type AskOptions, type Lacking } from '@/utils/api'
import type { PageRequest } from '@/utils/pager'
import { readBookedDishes, readMaking, type BookedDishRecord, type MakingRecord } from './bookedDishes'
import type { BookingStatus, CateringOrder, ReturnedDish, ReturnedDishes, Settlement } from './bookings'

declare module '@/utils/api' {
  interface Services {
    /** The caller's own bookings, the newest first. */
    '/api/cateringOrderListV2': (sent: Partial<PageRequest> & { status?: BookingStatus }) => {
      list?: BookingRecord[]
      status_count?: { status?: number; count?: number }[]
    }
    '/api/cateringOrderDetail': (sent: { order_id: string | number }) => { order?: BookingRecord[] }
  }
}

interface DishList {
  list?: BookedDishRecord[]
}
/** The parts of a booking as servers tell them: each may be missing, and so may what it holds. */
interface Parts {
  farmCatering: Partial<CateringOrder['farmCatering']>
  order_seting: Partial<CateringRules>
  settlement: Partial<Omit<Settlement, 'update_detail'>> & {
    update_detail?: DishList
    /** What was ordered during the meal, where a booking comes alone; lists have it in `additional`. */
    additional_detail?: DishList
  }
  detail: BookedDishRecord[]
  additional: BookedDishRecord[]
  withdraw: Partial<Omit<ReturnedDishes, 'details'>> & {
    details?: (Omit<ReturnedDish, 'making'> & { info?: [] | MakingRecord })[]
  }
  comment: Partial<CateringOrder['comment']>
}

/**
 * Serves twice: as fallbacks in readBooking and, through keyof, as the names of the fields that
 * BookingRecord hands to Lacking.
 */
const untold = {
  status: 0 as const,
  farm_name: '',
  farm_header: '',
  tips: '',
  member_name: '',
  mobile: '',
  table_name: '',
  min: 0,
  max: 0,
  image: '',
  total: 0,
  breach_total: 0,
}
export type BookingRecord = Lacking<Omit<CateringOrder, keyof Parts>, keyof typeof untold | 'dinner_time'> &
  Partial<Parts>

const noBill = { total: 0, add_total: 0, withdrawSum: 0, update_total: 0, discount: 0, amount: 0, paid: 0, debt: 0 }
const noReturns = { withdraw_count: 0, withdraw_sum: 0, withdraw_status: 0, withdraw_count_unagree: 0 }

/**
 * additional_detail is taken out so that it does not stay in the bill; readBooking gets it from
 * the raw settlement.
 */
const readBill = ({ update_detail, additional_detail: _, ...bill }: Parts['settlement'] = {}): Settlement => ({
  ...noBill,
  discount_list: [],
  ...bill,
  update_detail: { list: readBookedDishes(update_detail?.list) },
})

/**
 * An info that comes as an array is read as {}, which gives a making without set-meal dishes and
 * with no options.
 */
const readReturns = ({ details = [], ...returns }: Parts['withdraw'] = {}): ReturnedDishes => ({
  ...noReturns,
  ...returns,
  details: details.map(({ info, ...dish }) => ({ ...dish, making: readMaking(Array.isArray(info) ? {} : info) })),
})

export function readBooking(record: BookingRecord): CateringOrder {
  const { farm_name = '', farmCatering, order_seting, settlement, withdraw, comment } = record
  // The order matters: a dinner_time in the record replaces create_time, and the parts come after
  // the record so that the filled ones replace the raw ones. An empty additional list also falls
  // back to the settlement's.
  return {
    ...untold,
    dinner_time: record.create_time, // of guests who sit there already
    ...record,
    farmCatering: { ...untoldOfRestaurant, name: farm_name, ...farmCatering },
    order_seting: readRules(order_seting),
    settlement: readBill(settlement),
    detail: readBookedDishes(record.detail),
    additional: readBookedDishes(record.additional?.length ? record.additional : settlement?.additional_detail?.list),
    withdraw: readReturns(withdraw),
    comment: { comment_id: 0, ...comment },
  }
}

/**
 * Undefined when there is no answer or the list is missing or empty; both loaders pass that on.
 */
const loadRecord = async (order_id: number | string, options?: AskOptions) =>
  (await ask('/api/cateringOrderDetail', { order_id }, options))?.order?.[0]

/** Nothing where there is no such booking. */
export async function loadBooking(...asked: Parameters<typeof loadRecord>) {
  const record = await loadRecord(...asked)
  return record && readBooking(record)
}
/** A booking for whoever pays: nothing without its bill, which would else look paid. */
export async function loadBill(order_id: string) {
  const record = await loadRecord(order_id)
  return record?.settlement && readBooking(record)
}
