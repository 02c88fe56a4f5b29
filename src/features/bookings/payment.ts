/*
 * Holds the chosen way to pay and the wallet's balance, and derives from them what can be chosen
 * and shown. The wallet becomes selectable only after `loadBalance` has brought a sufficient
 * balance.
 */
import { computed, reactive, ref } from 'vue'
import { remember } from '@/host'
import { loadMember } from '@/records/member'
import type { PayChannel, PaymentChoice } from '@/records/payment'
import { yuan } from '@/utils/money'
import { useOwnFigures } from '@/utils/ownFigures'

/** How a guest pays a sum, in fen: by WeChat, or from the wallet if it holds enough. */
export function usePaymentChoice(amount: () => number) {
  const channel = ref<PayChannel>(1)
  remember('channel', channel)
  const balance = ref<number>()
  const take = useOwnFigures()
  // An unknown balance counts as covered, so that the text doesn't claim a shortage before
  // loading; `canPayBy` still refuses the wallet then. For a sum of 2000, a balance of 2000 covers
  // it and 1999 doesn't.
  const isCovered = computed(() => balance.value === undefined || balance.value >= amount())
  const canPayBy = (wanted: PayChannel) => wanted === 1 || (balance.value !== undefined && isCovered.value)

  const choice: PaymentChoice & { pay_type: 'WeChat' | 'Wallet'; loadBalance(): Promise<void> } = reactive({
    channel,
    isCovered,
    balanceText: computed(
      () =>
        `${isCovered.value ? '当前余额：' : '余额不足，剩余：'}${balance.value === undefined ? '--' : yuan(balance.value)}`,
    ),
    canPayBy,
    selectChannel(wanted: PayChannel) {
      if (canPayBy(wanted)) channel.value = wanted
    },
    pay_type: computed(() => (channel.value === 1 ? 'WeChat' : 'Wallet')),
    loadBalance: () => take(balance, async () => (await loadMember())?.wallet.balance),
  })
  return choice
}
