import { ask, type Lacking } from '@/utils/api'

declare module '@/utils/api' {
  interface Services {
    /** The first is the farm. */
    '/api/farm': (sent: { farm_id: number }) => { list?: Lacking<FarmProfile, keyof typeof untold>[] }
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

/** What a farm need not have told. */
const untold = { header: '', image: '', tips: '', follow: 0, is_fans: 0 }

export async function loadFarm(farm_id: number): Promise<FarmProfile | undefined> {
  const [farm] = (await ask('/api/farm', { farm_id }, { tell: 'always' }))?.list ?? []
  return farm && { ...untold, ...farm }
}
