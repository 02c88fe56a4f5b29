import { ask, type Lacking } from '@/utils/api'
import { formatDateTimeShort } from '@/utils/format'
import { listIn, type PageRequest } from '@/utils/pager'

export interface TravelActivity {
  activity_id: number
  header: string
  tittle: string
  /** Fen; 0 is free. */
  reality: number
  /** HTML, and the same in plain words. */
  content?: string
  content_body?: string
  play_type?: string
  begin_time: number
  stop_time?: number | ''
  /** Names of regions with commas between them. */
  area_string?: string
  address?: string
  /** How many people it has room for, 0 without a limit, and how many have signed up. */
  number: number
  already?: number
}

declare module '@/utils/api' {
  interface Services {
    '/api/bodyContent cate_id=3': (sent: PageRequest & { farm_id?: number; sort?: number; create_id?: number }) => {
      list?: Lacking<TravelActivity, keyof typeof untold>[]
    }
  }
}

const untold = { header: '', tittle: '', reality: 0, number: 0 }

export async function loadActivities(page: PageRequest, search: { farm_id?: number; sort?: number } = {}) {
  const found = await ask('/api/bodyContent cate_id=3', { ...page, ...search })
  return listIn(found, 'list')?.map((activity): TravelActivity => ({ ...untold, ...activity }))
}

export const placesLeft = ({ number, already = 0 }: Pick<TravelActivity, 'number' | 'already'>) =>
  number ? `${Math.max(0, number - already)}人` : '无限制'

export const activityTime = ({ begin_time, stop_time }: TravelActivity) =>
  [begin_time, stop_time].filter(Boolean).map(formatDateTimeShort).join(' - ')
export const activityPlace = ({ area_string, address }: TravelActivity) =>
  (area_string ?? '').replaceAll(',', '') + (address ?? '')
