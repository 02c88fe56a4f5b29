import { ask } from './api'

declare module './api' {
  interface Answers {
    /** The first is the farm. */
    '/api/farm': { list?: FarmProfile[] }
  }
}

/** A farm as its own page shows it. */
export interface FarmProfile {
  farm_id: number
  /** The owner. */
  farm_user_id: number
  name: string
  header: string
  /** The cover. */
  image: string
  tips: string
  /** How many follow it. */
  follow: number
  /** The viewer follows it. */
  is_fans: boolean | number
}

/** Where a farm is, and when it receives guests; empty where it has not told. */
export interface FarmOpening {
  longitude: number | string
  latitude: number | string
  /** Times of day, such as "09:30". */
  open_start: string
  open_end: string
  /** Its restaurant takes bookings. */
  catering: 0 | 1
  is_open: 0 | 1
}

export const loadFarm = async (farm_id: number) => (await ask('/api/farm', { farm_id }))?.list?.[0]
