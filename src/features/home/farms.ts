import type { FarmOpening } from '@/records/farms'
import { ask } from '@/utils/api'
import { listIn, type PageRequest } from '@/utils/pager'

interface FarmMarks {
  farm_id: number
  header: string
  name: string
  activity?: { all?: number }
}
export interface Farm extends FarmMarks {
  image: string
  tips?: string
}
interface FollowedFarm extends Farm {
  follow_id: number
  /** 1 when there is something new. */
  view?: number
  preferential?: number
}

declare module '@/utils/api' {
  interface Answers {
    '/api/bodyContent cate_id=4': { list?: (Farm & FarmOpening)[] }
    '/api/followList type=1': { list: FollowedFarm[] }
  }
}

export const loadFarms = async (page: PageRequest & { farm_id?: number }) =>
  listIn(await ask('/api/bodyContent cate_id=4', page, { quiet: true }), 'list')

export const loadFollowedFarms = async (page: PageRequest) =>
  listIn(await ask('/api/followList type=1', page, { quiet: true }), 'list')
