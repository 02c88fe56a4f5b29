import { ask } from '@/utils/api'
import { formatDateTimeShort } from '@/utils/format'
import type { PageRequest } from '@/utils/pager'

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
  /** Places that are left; 0 means no limit. */
  number: number
}

declare module '@/utils/api' {
  interface Answers {
    '/api/bodyContent cate_id=3': { list?: TravelActivity[] }
  }
}

export const loadActivities = async (page: PageRequest, search: { farm_id?: number; sort?: number } = {}) =>
  (await ask('/api/bodyContent cate_id=3', { ...page, ...search }, { quiet: true }))?.list

export const activityTime = ({ begin_time, stop_time }: TravelActivity) =>
  [begin_time, stop_time].filter(Boolean).map(formatDateTimeShort).join(' - ')
export const activityPlace = ({ area_string, address }: TravelActivity) =>
  (area_string ?? '').replaceAll(',', '') + (address ?? '')
