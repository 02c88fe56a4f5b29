import { listGoods } from '@/features/goods/goods'
import type { FarmMember } from '@/features/membership/members'
import { ask } from '@/utils/api'
import { usePager } from '@/utils/pager'

declare module '@/utils/api' {
  interface Answers {
    '/api/getFarmUserId': { farmInfo?: { user_id: number } }
    '/api/farmerInfo': FarmerSummary
    '/api/farmerAllyList': { list: FarmMember[] }
  }
}

/** The farmer behind a farm; asked for a person alone, it tells of the person. */
interface FarmerSummary {
  /** When the farm was founded. */
  create_time: number
  /** How many follow the farm, and like what it publishes. */
  follow_count: number
  like_count: number
  /** The viewer follows the farm. */
  is_fans: boolean | number
  farm_header: string
  farm_name: string

  /** How many people follow the person, whom the person follows, and what the person has published. */
  follow_count_other_to_object: number
  follow_count_object_to_other: number
  works_count: number
  /** The person's public number. */
  farmer_fans_id: number
  /** The viewer follows the person. */
  is_follow_object: boolean | number
  info?: { user_id: number; header: string; user_name: string; info: string; birthday: string; sex: 0 | 1 | '' }
}

export const loadOwner = async (farm_id: number) => (await ask('/api/getFarmUserId', { farm_id }))?.farmInfo?.user_id

declare module '@/host/storage' {
  interface Stored {
    /** The farm that the user runs, for others that read the storage; the app's own pages ask `managedFarm`. */
    farmId: number
  }
}

/** What the farm publishes, films and sells; all of it is asked for at once. */
export function useFarmerLists(farm_id: number) {
  const quiet = { quiet: true }
  const posts = usePager(10, 'list', (page) => ask('/api/artList', { ...page, farm_id, type: 0, cate: 0 }, quiet))
  const videos = usePager(12, 'list', (page) => ask('/api/bodyContent cate_id=2', { ...page, farm_id }, quiet))
  const goods = usePager(10, (page) => listGoods(page, { farm_id }))
  if (farm_id) for (const list of [posts, videos, goods]) list.loadMore()
  return { posts, videos, goods }
}
export type FarmerLists = ReturnType<typeof useFarmerLists>
