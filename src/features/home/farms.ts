/*
 * Loads pages of farms, either from the general feed or from those that the user follows, and
 * types both answers. Both loaders hand the page request to askList.
 */
import type { FarmOpening } from '@/records/farms'
import { askList, type PageRequest } from '@/utils/pager'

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

/**
 * The parameter belongs to the key because one address serves several kinds of rows: with
 * cate_id=3 it answers with activities.
 */
declare module '@/utils/api' {
  interface Services {
    '/api/bodyContent cate_id=4': (sent: PageRequest & { farm_id?: number | string; create_id?: number }) => {
      list?: (Farm & FarmOpening)[]
    }
    '/api/followList type=1': (sent: PageRequest) => { list: FollowedFarm[] }
  }
}

export const loadFarms = (page: PageRequest & { farm_id?: number }) => askList('/api/bodyContent cate_id=4', page)

export const loadFollowedFarms = (page: PageRequest) => askList('/api/followList type=1', page)
