import { onBeforeUnmount, ref, type Ref } from 'vue'
import { remember, removeStore, replace, toast, useOnTop, withLoading } from '@/host'
import { apiRequest, submit } from '@/utils/api'
import { loadBooking } from '../bookingRecord'
import { myBookings } from './order'

interface Options {
  /** An order is under way: whoever leaves meanwhile may still pay for it. */
  isOrdering: () => boolean
  /** Nothing more can be ordered here. */
  isDone: Ref<boolean>
}

/** A booking that was made here, and whose payment did not go through: it holds the table until it is cancelled. */
export function useUnpaidBooking({ isOrdering, isDone }: Options) {
  const isOnTop = useOnTop()
  const unpaid = ref<number>()
  remember('unpaid', unpaid)
  let isLeft = false

  /** Nobody can pay for it once this page is gone. */
  async function drop() {
    if (!unpaid.value || !(await submit('/api/cateringOrderDel', { order_id: unpaid.value }, { tell: 'refusals' })))
      return
    removeStore('ownTable')
    toast('未支付的预订已取消')
  }
  onBeforeUnmount(() => {
    isLeft = true
    if (!isOrdering()) void drop().catch(console.error)
  })

  /** Cancels it, for another one; false when it may be paid by now. One that is still unpaid ends by itself. */
  async function giveUp(order_id: number) {
    const { code, message } = await apiRequest('/api/cateringOrderDel', { order_id }, { tell: 'never' })
    if (code === 200) {
      removeStore('ownTable')
      return true
    }
    const isUnpaid = (await loadBooking(order_id).catch(console.error))?.pay_status === 0
    if (!isUnpaid && message) toast(message)
    return isUnpaid
  }

  return {
    keep: (order_id: number) => void (unpaid.value = order_id),
    /** Cancels it if its page was left while it was to be paid; true then. */
    async dropIfLeft() {
      if (isLeft) await drop()
      return isLeft
    },
    /** To be called before another booking is made, or its table changed; false when it leads elsewhere. */
    async freeTable() {
      if (unpaid.value && !(await withLoading(giveUp(unpaid.value)))) {
        isDone.value = true
        if (isOnTop()) await replace(myBookings.address)
        return false
      }
      unpaid.value = undefined
      return true
    },
  }
}
export type UnpaidBooking = ReturnType<typeof useUnpaidBooking>
