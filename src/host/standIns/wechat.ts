/*
 * Stands in for WeChat with screens and dialogs inside the browser. `pay` lets the payment sheet
 * report to a payment service and rejects unless the sheet answers true; `shareToChat` prefers the
 * browser's own sharing and falls back to a sheet that shows the card.
 */
import type { MiniProgram, MiniProgramCard, PaySignParams, WeChatPayParams } from '../device'
import { DeviceError } from '../deviceError'
import { alert } from '../dialogs'
import { request } from '../network'
import { hostSettings } from '../system'
import { showStandIn } from './show'

interface PaymentReply {
  code: number
  message: string
  data?: { amount: number; title: string; outcome?: string }
}

/** Plays the payment sheet, with a payment service behind it. */
export async function pay(params: WeChatPayParams | PaySignParams) {
  // Web-style parameters carry the order in `package`: "prepay_id=abc" gives "abc".
  const prepayid = 'prepayid' in params ? params.prepayid : params.package?.replace('prepay_id=', '')
  if (!prepayid) throw new DeviceError('requestPayment:fail no order')
  const payments = hostSettings.paymentUrl
  // A failed request becomes undefined instead of rejecting, so callers treat it like a reply
  // without code 200.
  const ask = (url: string, options: object) =>
    request<PaymentReply>(url, options).then(
      ({ data }) => data,
      () => undefined,
    )
  const readOrder = async () => (await ask(`${payments}/${encodeURIComponent(prepayid)}`, { timeout: 10_000 }))?.data
  const tell = (outcome: 'paid' | 'cancelled', timeout?: number) =>
    ask(payments, { method: 'POST', data: { prepayid, outcome }, timeout })
  // Settles doubtful replies. A cancellation answered with 200 gives false at once; otherwise the
  // sheet's answer is true only if the order turns out to be paid.
  const isPaid = async () => (await readOrder())?.outcome === 'paid'
  const paid = await showStandIn<boolean>(() => import('./PaymentSheet.vue'), {
    order: readOrder(),
    // Gives nothing on success and the service's message on refusal; without a message it throws.
    async pay() {
      const reply = await tell('paid')
      if (reply?.code === 200 || (await isPaid())) return // only the answer was lost
      if (!reply?.message) throw new DeviceError('支付没有完成，请再试一次')
      return reply.message
    },
    /** Nobody waits long to leave. */
    cancel: async () => (await tell('cancelled', 5000))?.code !== 200 && isPaid(),
  })
  if (!paid) throw new DeviceError('requestPayment:fail cancel')
}

/** Browsers that can share send the page's address; the others show the card as a chat would. */
export async function shareToChat(card: MiniProgramCard) {
  const { title, miniProgram } = card
  // Only the fragment of the current address changes, so the link opens this app at the card's
  // path.
  const link = { title, text: title, url: new URL(`#${miniProgram.path}`, location.href).href }
  // Nobody taps the system's sheet in a test.
  if (!navigator.webdriver && navigator.canShare?.(link))
    return navigator.share(link).catch(({ message }) => {
      throw new DeviceError(`share:fail ${message}`)
    })
  if (!(await showStandIn<boolean>(() => import('./ShareSheet.vue'), { card })))
    throw new DeviceError('share:fail cancel')
}

export const launchMiniProgram = ({ path }: MiniProgram) => alert('打开微信小程序（模拟）', path)

export const openServiceChat = () => alert('微信客服（模拟）', '手机上会在这里打开和平台客服的对话')
