import type { CateringCartLine } from '@/features/restaurant/lines'
import { handOverKeys } from '@/features/restaurant/seatForm'
import { alert, removeStore, setStore, withLoading } from '@/host'
import { apiRequest, ask, submit, unnamed } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import type { BookingRecord } from '../bookingRecord'
import { myBookings, type NewBooking } from './order'
import type { Outcome } from './outcome'
import type { SharedOrder } from './sharedOrder'
import type { UnpaidBooking } from './unpaidBooking'

interface Options {
  shared: SharedOrder
  outcome: Outcome
  unpaid: UnpaidBooking
}

/** Looks among the bookings for one whose answer got lost; one that is still to be paid ends by itself. */
async function wasPlaced({ farm_id, dinner_time, member_number }: NewBooking, isPaidAhead: boolean) {
  const found = await ask('/api/cateringOrderListV2', { current_page: 0, page_size: 10 })
  const isSame = (one: BookingRecord) =>
    isSameId(one.farm_id, farm_id) && one.dinner_time === dinner_time && one.member_number === member_number
  return found?.list?.some((one) => isSame(one) && (one.status ?? 0) < 2 && (one.pay_status || !isPaidAhead))
}

/** Gives a function that books a table with its dishes, ahead or for whoever sits there, alone or with friends. */
export function usePlacing({ shared, outcome, unpaid }: Options) {
  async function bookAndPay(wanted: NewBooking) {
    const reply = await withLoading(apiRequest('/api/cateringOrderAdd', wanted, { tell: 'never' }))
    if (reply.code !== 200) return { ...reply, isPaid: false }
    if (!reply.data?.order_id) throw unnamed()
    setStore('ownTable', { table_id: wanted.table_id, dinner_time: wanted.dinner_time })
    const isPaid = await outcome.pay(reply.data.payment)
    if (!isPaid) unpaid.keep(reply.data.order_id) // without an answer it may be paid
    return { ...reply, isPaid }
  }

  /** What has been ordered must not wait in the cart, and friends hear that the order is made. */
  async function clearUp(ordered: CateringCartLine[]) {
    const late = await shared.close(ordered)
    const ids = ordered.flatMap(({ shopping_cart_id }) => shopping_cart_id ?? [])
    if (ids.length)
      void submit('/api/ma/cateringShoppingCart/delete', { ids }, { tell: 'refusals' }).catch(console.error)
    handOverKeys.forEach(removeStore)
    if (late.length) await alert('提示', `好友后来点的还没有下单：${late.join('、')}。到店后可以用“追加服务”加上`)
  }

  return async function place(wanted: NewBooking, ordered: CateringCartLine[], isPaidAhead: boolean) {
    const reply = await outcome.sendAndPay(myBookings, () => bookAndPay(wanted))
    if (!reply) {
      if (await wasPlaced(wanted, isPaidAhead).catch(console.error)) await clearUp(ordered)
      return
    }
    const { code, data, message, isPaid } = reply
    if (code !== 200 || !data) {
      setStore(data?.errCode === 1 ? 'isUpdataRegion' : 'bookingSetArr', [])
      if (code === 403) await shared.removeDishes(data?.catering_id)
      return outcome.refused(message, ordered)
    }
    if (!isPaid) return (await unpaid.dropIfLeft()) || shared.refresh()
    outcome.isDone.value = outcome.isPlaced.value = true
    setStore('bookOrderId', data.order_id)
    await clearUp(ordered)
    outcome.finished('下单成功')
  }
}
