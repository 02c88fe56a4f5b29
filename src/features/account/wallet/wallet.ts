import { ref } from 'vue'
import type { PaySignParams } from '@/host'
import { loadMember, type MemberInfo } from '@/records/member'
import type { Lacking } from '@/utils/api'
import { plainYuan } from '@/utils/money'
import { useOwnFigures } from '@/utils/ownFigures'
import { askList, usePager, type PageRequest } from '@/utils/pager'

/** Beans to buy, and their price in fen. */
export interface RechargePlan {
  plan_id: number
  beans: number
  amount: number
}

/** A row of the wallet's history: in fen, or in beans. */
export interface WalletChange {
  title: string
  change_numer: number
  /** What was in the wallet afterwards. */
  after: number
  create_time: number
}

declare module '@/utils/api' {
  interface Services {
    '/api/planList': () => { list: RechargePlan[] }
    '/api/walletList': (sent: PageRequest & { change_type: 1 | 2 }) => {
      list?: Lacking<WalletChange, keyof typeof nothing>[]
    }
    '/api/getPayment': (sent: { type: 1; plan_id: number; beans: number; payment: number; openid: string }) => {
      payment: PaySignParams
    }
  }
}

const nothing = { change_numer: 0, after: 0 }

const money = 1
const beans = 2

/** What a page of the wallet shows: what is in it, the plans, and the history, which loads it all anew when it starts anew. */
function useWallet(change_type: typeof money | typeof beans, page_size: number) {
  /** Missing until it is known. */
  const wallet = ref<MemberInfo['wallet']>()
  const plans = ref<RechargePlan[]>()

  const take = useOwnFigures()
  const loadWallet = () => take(wallet, async () => (await loadMember())?.wallet)
  async function loadPlans() {
    try {
      plans.value = await askList('/api/planList')
    } finally {
      plans.value ??= []
    }
  }
  const history = usePager(page_size, async (page): Promise<WalletChange[] | undefined> => {
    if (!page.current_page) loadWallet()
    if (!plans.value?.length) loadPlans()
    const changes = await askList('/api/walletList', { ...page, change_type })
    return changes?.map((change) => ({ ...nothing, ...change }))
  })

  return { wallet, plans, history }
}
export const useMoney = () => useWallet(money, 30)
export const useBeans = () => useWallet(beans, 10)

/** 1234567 beans are "1,234,567", but 1234 stay "1234". */
export function formatBeanCount(count?: number | null) {
  const text = String(count ?? 0)
  return text.length > 4 ? text.replace(/\B(?=(\d{3})+$)/g, ',') : text
}

export const signedBeans = (change: number) => (change >= 0 ? `+${Number(change)}` : String(change))
export const signedYuan = (fen: number) => (fen < 0 ? '' : '+') + plainYuan(fen)
