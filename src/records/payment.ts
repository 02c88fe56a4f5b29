import { device, getStore, topPage, usePage, type PaySignParams, type WeChatPayParams } from '@/host'
import { unnamed } from '@/utils/api'

/** How an order is paid, as every request that creates one says it. */
export interface PayInfo {
  pay_type: 'WeChat' | 'Wallet'
  pay_params: {
    trade_type: string
    openid?: string
    wallet_type?: 1
    wallet_change_type?: 1
  }
}

export function buildPayInfo(pay_type: PayInfo['pay_type'] = 'WeChat', trade_type = 'APP'): PayInfo {
  const pay_params: PayInfo['pay_params'] = { trade_type: trade_type || 'APP' }
  if (pay_type !== 'WeChat') Object.assign(pay_params, { wallet_type: 1, wallet_change_type: 1 })
  else if (trade_type === 'JSAPI') pay_params.openid = getStore('openid') || ''
  return { pay_type, pay_params }
}

const outcome = (payment: Promise<void>) =>
  payment.then(
    () => 1 as const,
    () => 2 as const,
  )

/** Pays with what the server has signed: 1 when paid, 2 when that failed or the user cancelled. */
export const wechatPay = ({ appid, noncestr, package: kind, partnerid, prepayid, timestamp, sign }: WeChatPayParams) =>
  outcome(device.pay({ appid, noncestr, package: kind, partnerid, prepayid, timestamp, sign }))

/** The same with what the server signs in the form of web pages. */
const webPay = ({ appId, timeStamp, nonceStr, package: order, signType, paySign }: PaySignParams) =>
  outcome(device.pay({ appId, timeStamp: String(timeStamp), nonceStr, package: order, signType, paySign }))

/**
 * Pays on the page whose setup asks for this; 0 when it was left meanwhile, since no payment opens over another one. An
 * answer that names no payment counts as lost.
 */
export function usePay() {
  const page = usePage()
  const unlessLeft =
    <Signed>(pay: (signed: Signed) => Promise<1 | 2>) =>
    async (signed: Signed | null | undefined) => {
      if (!signed) throw unnamed()
      return topPage.value === page ? pay(signed) : 0
    }
  return { wechatPay: unlessLeft(wechatPay), webPay: unlessLeft(webPay) }
}

/** 1: WeChat, 3: the wallet. */
export type PayChannel = 1 | 3

/** What people see while they choose how to pay. */
export interface PaymentChoice {
  channel: PayChannel
  /** The wallet holds enough. */
  isCovered: boolean
  balanceText: string
  canPayBy(channel: PayChannel): boolean
  selectChannel(channel: PayChannel): void
}
