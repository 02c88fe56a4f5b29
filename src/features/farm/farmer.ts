import { listGoods } from '@/features/goods/goods'
import type { FarmMember } from '@/features/membership/members'
import { listPosts } from '@/records/posts'
import { listFilms } from '@/records/videos'
import { ask } from '@/utils/api'
import { usePager, type PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    '/api/getFarmUserId': (sent: { farm_id: number }) => { farmInfo?: { user_id: number } }
    '/api/farmerAllyList': (sent: PageRequest & { farm_user_id: number; farm_id: number }) => { list: FarmMember[] }
  }
}

export const loadOwner = async (farm_id: number) =>
  (await ask('/api/getFarmUserId', { farm_id }, { tell: 'always' }))?.farmInfo?.user_id

declare module '@/host/storage' {
  interface Stored {
    /** The farm that the user runs, for others that read the storage; the app's own pages ask `managedFarm`. */
    farmId: number
  }
}

/** What the farm publishes, films and sells; all of it is asked for at once. */
export function useFarmerLists(farm_id: number) {
  const posts = usePager(10, (page) => listPosts({ ...page, type: 0, cate: 0, farm_id }))
  const videos = usePager(12, (page) => listFilms({ ...page, farm_id }))
  const goods = usePager(10, (page) => listGoods(page, { farm_id }))
  if (farm_id) for (const list of [posts, videos, goods]) list.loadMore()
  return { posts, videos, goods }
}
export type FarmerLists = ReturnType<typeof useFarmerLists>
