import { computed, reactive, ref } from 'vue'
import {
  confirm,
  device,
  getStore,
  remember,
  setStore,
  tellAll,
  type PaySignParams,
  useOnTop,
  type WeChatPayParams,
} from '@/host'
import { unnamed } from '@/utils/api'
import { isSameId } from '@/utils/ids'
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

/** Pays as `wechatPay` does, with what the server has signed in the form of web pages. */
const webPay = ({ appId, timeStamp, nonceStr, package: order, signType, paySign }: PaySignParams) =>
  outcome(device.pay({ appId, timeStamp: String(timeStamp), nonceStr, package: order, signType, paySign }))

/** What somebody pays: how much, in fen, and for what, such as "goods 12". */
interface Bill {
  amount: number
  things: string[]
  /** Where it was ordered before, and left unpaid: the id of that order. */
  order?: number
}

declare module '@/host/storage' {
  interface Stored {
    /** What WeChat has taken in the last minutes, or may have; `at` in ms. */
    payments: (Bill & { at: number })[]
  }
}

/** Servers hear of a payment some seconds later, and until then show what was bought as unpaid. In ms. */
const [longest, looks] = [5 * 60_000, [3000, 10_000, 30_000]]
const isTyping = () =>
  document.activeElement?.matches('textarea, input:not([type=radio], [type=checkbox]), [contenteditable]')

const lately = (time = longest) => (getStore('payments') || []).filter(({ at }) => Date.now() - at < time)

/** Has the page on screen read anew what a server may know by then; not while that would disturb somebody who types. */
function lookAgain() {
  for (const time of looks) setTimeout(() => document.hidden || isTyping() || tellAll('paidBefore'), time)
}

if (lately().length) lookAgain() // the phone has closed the app, perhaps while WeChat was open

/** Whether a server may still hear that something was paid; after the last look it is taken to be unpaid. */
export const isOnItsWay = (thing: string) => lately(looks.at(-1)! - 500).some(({ things }) => things.includes(thing))

/**
 * Whether that payment may have been for this bill: the same order or sum, or some of the same things, as what was
 * ordered at several farms makes a row for each, and whichever is paid pays all.
 */
const holds = (paid: Bill, { amount, things, order }: Bill) =>
  paid.amount === amount ||
  isSameId(paid.order, order) ||
  (amount < paid.amount && things.length < paid.things.length && things.every((thing) => paid.things.includes(thing)))

/**
 * Pays on the page whose setup asks for this. Nothing is sent, and the wallet pays nothing either, before `mayPay` has
 * agreed: it asks whoever has just paid the same by WeChat.
 *
 * `wechatPay` and `webPay` give 0 when the page was left meanwhile, since no payment opens over another one. An answer that
 * names no payment counts as lost. `order` tells the order that is paid where it was left unpaid before.
 */
export function usePay(order?: () => number) {
  const isOnTop = useOnTop()
  let bill: Bill = { amount: 0, things: [] }

  async function mayPay(amount: number, ...things: string[]) {
    bill = { amount, things, order: order?.() }
    const paid = amount && lately().find((one) => holds(one, bill))
    if (!paid) return true
    const question = `刚用微信付过￥${yuan(paid.amount)}，对方可能还没收到消息。要再付一次吗？`
    return confirm('提示', question, '再付一次', '先不付')
  }

  const unlessLeft =
    <Signed>(pay: (signed: Signed) => Promise<1 | 2>) =>
    async (signed: Signed | null | undefined) => {
      if (!signed) throw unnamed()
      if (!isOnTop()) return 0
      const at = Date.now()
      setStore('payments', [...lately(), { ...bill, at }])
      const result = await pay(signed)
      const others = lately().filter((one) => one.at !== at)
      setStore('payments', result === 1 ? [...others, { ...bill, at: Date.now() }] : others)
      if (result === 1) lookAgain()
      return result
    }
  return { mayPay, wechatPay: unlessLeft(wechatPay), webPay: unlessLeft(webPay) }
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
    beansOwned: computed(() => wallet.value.balance_nd),
    canPayBy,
    selectChannel(wanted: PayChannel) {
      if (canPayBy(wanted)) channel.value = wanted
    },
    payInfo: () => buildPayInfo(channel.value === 1 ? 'WeChat' : 'Wallet'),
    loadWallet: () => take(wallet, async () => (await loadMember())?.wallet),
  })
}
export type PaymentChoice = ReturnType<typeof usePaymentChoice>
