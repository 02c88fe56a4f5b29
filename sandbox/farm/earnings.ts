import { changeWallet } from '../account/wallet.ts'
import { find, now, type Domain, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    /** What farms were paid, and what they paid back, the oldest first. */
    earnings: Earning[]
  }
}

export type EarningSource = 'goods' | 'restaurant' | 'plots' | 'activities' | 'investments'

interface Earning {
  farm_id: number
  source: EarningSource
  /** Fen; below 0 for what was paid back. */
  money: number
  create_time: number
}

/**
 * Pays a farm for what somebody bought there, into its owner's wallet; a sum below 0 takes back what is refunded, even
 * where it has been withdrawn already. Every payment to a farm goes this way, so that wallet, record and figures agree.
 */
export function payFarm(world: World, farm_id: number, source: EarningSource, money: number, title: string) {
  if (!money) return
  const { farm_user_id } = find(world.farms, 'farm_id', farm_id)
  changeWallet(world, find(world.users, 'user_id', farm_user_id), title, { money, mayOwe: true })
  world.earnings.push({ farm_id, source, money, create_time: now() })
}

const sources: Record<string, EarningSource> = {
  商品销售: 'goods',
  餐厅订单: 'restaurant',
  云耕签约: 'plots',
  活动报名: 'activities',
}

export const earnings: Domain = {
  seed: ({ farms, walletChanges }) => ({
    earnings: walletChanges.flatMap(({ user_id, title, change_numer: money, create_time }) => {
      const farm = farms.find(({ farm_user_id }) => farm_user_id === user_id)
      return farm && sources[title] ? { farm_id: farm.farm_id, source: sources[title], money, create_time } : []
    }),
  }),
}
