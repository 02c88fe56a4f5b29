/*
 * Adds dishes to a booking that already exists and pays for them when the server asks for it.
 * `load` fetches the booking's rules and the detail ids of its earlier additions, and `order` then
 * sends the chosen lines through `outcome`. Those ids lie in the store while the request is under
 * way, so `load` has to finish before `order` is called.
 */
import { shallowRef, type Ref } from 'vue'
import type { CateringCartLine } from '@/features/restaurant/lines'
import type { CateringRules } from '@/features/restaurant/restaurant'
import { handOverKeys } from '@/features/restaurant/seatForm'
import { handed, removeStore, setStore, tellAll, withLoading } from '@/host'
import type { PaymentChoice } from '@/records/payment'
import { apiRequest } from '@/utils/api'
import { loadBooking } from '../bookingRecord'
import { bookingDeed, cateringData } from './order'
import type { Outcome } from './outcome'

interface Options {
  /** Filled with the dishes that were chosen on the page before. */
  lines: Ref<CateringCartLine[]>
  remark: () => string
  payment: PaymentChoice
  outcome: Outcome
}

/** More dishes for a meal that has begun. */
export function useAddedDishes(order_id: string, { lines, remark, payment, outcome }: Options) {
  const chosen = handed('setArr') ?? []
  /** The rules of the meal. */
  const rules = shallowRef<CateringRules>()
  /** What has been added to it before. */
  let before: number[] = []

  async function load() {
    lines.value = chosen
    const order = await loadBooking(order_id, { tell: 'always' })
    rules.value = order?.order_seting
    before = order?.additional.map(({ detail_id }) => detail_id) ?? []
    return Boolean(order)
  }

  async function addAndPay() {
    const body = {
      order_id: Number(order_id),
      catering_data: cateringData(lines.value, true),
      remarks: remark(),
      pay_info: payment.payInfo(),
    }
    const reply = await withLoading(apiRequest('/api/orderDetailAdd', body, { tell: 'never' }))
    // `pay` is also true for the empty list that stands for nothing to pay. A refused request
    // counts as unpaid without `pay` being called.
    return { ...reply, isPaid: reply.code === 200 && (await outcome.pay(reply.data?.additionalPay)) }
  }

  async function order() {
    setStore('addedBefore', before)
    const reply = await outcome.sendAndPay(bookingDeed('加菜', order_id), addAndPay)
    // Whoever has gone back meanwhile may have looked too early.
    if (!reply) return setStore('addedBefore', before)
    removeStore('addedBefore')
    if (reply.code !== 200) return outcome.refused(reply.message, lines.value, 2)
    // Without payment the stored hand-over data and the page stay as they are, so the same dishes
    // can be sent again.
    if (!reply.isPaid) return
    tellAll('dishesAdded')
    setStore('bookOrderIdTo', order_id)
    handOverKeys.forEach(removeStore)
    outcome.finished('加菜成功')
  }

  return { rules, load, order }
}
