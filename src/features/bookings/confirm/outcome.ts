import { ref } from 'vue'
import type { CateringCartLine } from '@/features/restaurant/lines'
import { leavePages, remember, switchTab, tellAll, toast, toastThen, type WeChatPayParams } from '@/host'
import { usePay, type PaymentChoice } from '@/records/payment'
import { sendOnce, type Deed } from '@/utils/sendOnce'

/** What becomes of an order on the page that sends it: it is paid for or not, refused, or done. */
export function useOutcome(payment: PaymentChoice) {
  /** Nothing more can be ordered here. */
  const isDone = ref(false)
  const isPlaced = ref(false)
  remember('isPlaced', isPlaced) // so that the page comes back, to tell it

  const { mayPay, wechatPay } = usePay()
  /** Pays what the server wants to have now; true where it wants nothing. */
  async function pay(params?: WeChatPayParams | never[]) {
    if (!params || Array.isArray(params) || payment.channel !== 1) return true
    const isPaid = (await wechatPay(params)) === 1
    if (!isPaid) toast('支付失败', { icon: 'error' })
    return isPaid
  }

  /**
   * Sends and pays for an order; nothing when no answer came. A phone may close the app while WeChat is open, so it is under
   * way until it is paid; if it isn't, all stays here.
   */
  async function sendAndPay<Reply extends { isPaid: boolean }>(deed: Deed, send: () => Promise<Reply>) {
    const reply = await sendOnce({ ...deed, replacesPage: true }, send, ({ isPaid }) => isPaid)
    if (!reply) isDone.value = true
    return reply
  }

  /** Says what the server has against the order, and leads back to where it can be changed. */
  function refused(message: string, lines: CateringCartLine[], pages = 1) {
    isDone.value = true
    const type_ids = lines.map(({ catering }) => catering.type_id)
    tellAll('updataDishBookList', type_ids)
    toastThen(message || '没有下单成功，请重新选择', () => leavePages(pages))
  }

  function finished(message: string) {
    isDone.value = isPlaced.value = true
    toastThen(message, () => switchTab('/pages/mine/mine'), { icon: 'success' })
  }

  return { isDone, isPlaced, mayPay, pay, sendAndPay, refused, finished }
}
export type Outcome = ReturnType<typeof useOutcome>
