import { apiRequest } from '@/utils/api'
import { knownFarm } from '@/utils/managedFarm'
import type { PageRequest } from '@/utils/pager'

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
export interface FollowedFarm extends FarmMarks {
  follow_id: number
  /** 1 when there is something new. */
  view?: number
  preferential?: number
}

export async function loadFarms(page: PageRequest) {
  const { data } = await apiRequest<{ list?: Farm[] } | null>('/api/bodyContent', {
    ...page,
    cate_id: 4,
    farm_id: knownFarm(),
  })
  return data?.list
}

export async function loadFollowedFarms(page: PageRequest) {
  const { code, data } = await apiRequest<{ list: FollowedFarm[] }>('/api/followList', { ...page, type: 1 })
  return code === 200 ? data.list : undefined
}
