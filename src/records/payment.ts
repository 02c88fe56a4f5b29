import { computed, reactive, ref } from 'vue'
import { device, getStore, remember, topPage, usePage, type PaySignParams, type WeChatPayParams } from '@/host'
import { unnamed } from '@/utils/api'
import { yuan } from '@/utils/money'
import { useOwnFigures } from '@/utils/ownFigures'
import { loadMember, type MemberInfo } from './member'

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

interface ChoiceOptions {
  /** What is to be paid, in fen; nothing while that isn't known. */
  amount: () => number | undefined
  /** What can be chosen. By itself WeChat always, and the wallet once it is known to hold enough. */
  canPayBy?: (channel: PayChannel) => boolean
}

/** How somebody pays a sum: by WeChat, or from the wallet. */
export function usePaymentChoice({ amount, canPayBy }: ChoiceOptions) {
  const channel = ref<PayChannel>(1)
  remember('channel', channel)
  const wallet = ref<Partial<MemberInfo['wallet']>>({})
  const take = useOwnFigures()
  const balance = computed(() => wallet.value.balance)
  /** Until the balance is known, the wallet may well hold enough. */
  const covers = (sum = 0) => balance.value === undefined || balance.value >= sum
  const isCovered = computed(() => covers(amount()))
  canPayBy ??= (wanted) => wanted === 1 || (balance.value !== undefined && isCovered.value)

  return reactive({
    channel,
    covers,
    /** The wallet holds enough. */
    isCovered,
    balanceText: computed(() => {
      const known = balance.value === undefined ? '--' : yuan(balance.value)
      return `${isCovered.value ? '当前余额：' : '余额不足，剩余：'}${known}`
    }),
    /** The farm beans that go with the wallet. */
    beans: computed(() => wallet.value.balance_nd),
    canPayBy,
    selectChannel(wanted: PayChannel) {
      if (canPayBy(wanted)) channel.value = wanted
    },
    payInfo: () => buildPayInfo(channel.value === 1 ? 'WeChat' : 'Wallet'),
    loadWallet: () => take(wallet, async () => (await loadMember())?.wallet),
  })
}
export type PaymentChoice = ReturnType<typeof usePaymentChoice>
