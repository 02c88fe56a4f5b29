import { alert } from './dialogs'
import { device, DeviceError } from './device'
import { request } from './network'
import { showStandIn } from './standIns/show'
import { hostSettings, systemInfo } from './system'

/** What the server signs for a payment in the app. */
export interface WeChatPayParams {
  appid: string
  noncestr: string
  package: string
  partnerid: string
  prepayid: string
  timestamp: string | number
  sign: string
}
/** The same in the form of web pages, with the order's number in `package`. */
export interface PaySignParams {
  appId: string
  timeStamp: string
  nonceStr: string
  package: string
  signType: string
  paySign: string
}
interface PaymentReply {
  code: number
  message: string
  data?: { amount: number; title: string; outcome?: string }
}

/** Opens the payment sheet; fails when the user cancels or the payment does not go through. */
export async function pay(params: WeChatPayParams | PaySignParams) {
  const prepayid = 'prepayid' in params ? params.prepayid : params.package?.replace('prepay_id=', '')
  if (!prepayid) throw new DeviceError('requestPayment:fail no order')
  const payments = hostSettings.paymentUrl
  const ask = (url: string, options: object) =>
    request<PaymentReply>(url, options).then(
      ({ data }) => data,
      () => undefined,
    )
  const readOrder = async () => (await ask(`${payments}/${encodeURIComponent(prepayid)}`, { timeout: 10_000 }))?.data
  const tell = (outcome: 'paid' | 'cancelled', timeout?: number) =>
    ask(payments, { method: 'POST', data: { prepayid, outcome }, timeout })
  const isPaid = async () => (await readOrder())?.outcome === 'paid'
  const paid = await showStandIn<boolean>(() => import('./standIns/PaymentSheet.vue'), {
    order: readOrder(),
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

/** A card in a chat that opens a page of the mini program. */
export interface MiniProgramCard {
  title: string
  imageUrl: string
  /** Type 0 is the released version; `webUrl` opens where the mini program can't. */
  miniProgram: { id: string; path: string; type: 0; webUrl: string }
}

/** Lets the user send a card to a chat; fails when they don't. */
export async function shareToChat(card: MiniProgramCard) {
  const sent = await showStandIn<boolean>(() => import('./standIns/ShareSheet.vue'), { card })
  if (!sent) throw new DeviceError('share:fail cancel')
  return { errMsg: 'share:ok' }
}

export const isWeChatInstalled = () =>
  device.isInstalled(systemInfo().platform === 'android' ? 'com.tencent.mm' : 'weixin://')

/** Type 0 is the released version. */
export async function launchMiniProgram(program: { id: string; path: string; type: 0 }) {
  if (!(await isWeChatInstalled())) throw new DeviceError('未找到微信分享服务')
  await alert('打开微信小程序（模拟）', program.path)
}

/** Opens the conversation with the customer service in WeChat. */
export const openServiceChat = () => alert('微信客服（模拟）', '手机上会在这里打开和平台客服的对话')
