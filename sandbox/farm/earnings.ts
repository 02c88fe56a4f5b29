import { changeWallet } from '../account/wallet.ts'
import { find, now, type Domain, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    /** What farms were paid, and what they paid back, the oldest first. */
    earnings: Earning[]
  }
}

export type EarningSource = 'goods' | 'restaurant' | 'plots' | 'activities' | 'investments'

export interface Earning {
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

export const earnings: Domain = { seed: () => ({ earnings: [] }) }
