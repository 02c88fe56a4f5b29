import { currentPosition } from '@/host'
import { ask, type Lacking } from '@/utils/api'
import { metresBetween } from '@/utils/location'
import type { TradeTime } from './schedule'

declare module '@/utils/api' {
  interface Services {
    /** Nothing for a farm without a restaurant. */
    '/api/farmCatering': (sent: { farm_id: string | number }) => RestaurantRecord | null
    /** Whether the restaurant's papers are in order: 2 is yes. */
    '/api/ma/farmBusinessProfile/qualificationStatus biz_type=2': (sent: { farm_id: string | number }) => {
      status: number
    }
  }
}

/** The rules for bookings, or for guests who sit at a table already. */
export interface CateringRules {
  status: 0 | 1
  /** Either of these lets several people fill one cart. */
  together: 0 | 1
  spell: 0 | 1
  /** 1: the dishes are paid when they are ordered. */
  pay: 0 | 1
  /** How many seconds before the meal cancelling begins to cost something. */
  cancel: number
  /** What it costs then, in percent. */
  breach: number
  /** Guests are warned when they want to pay early. */
  settle?: 0 | 1
  /** Guests at a table are asked how many they are. */
  number?: 0 | 1
}

interface Restaurant {
  name: string
  image: string
  /** Phone numbers, separated by commas. */
  mobile: string
  latitude: string
  longitude: string
  address: string
  address_detail: string
  /** The restaurant is in business. */
  trade: 0 | 1
  /** A `TradeTime` as JSON. */
  trade_time: string
  /** The first and the last minute of a day, as the farm's page shows them. */
  trade_start: string
  trade_end: string
  comment: { vaule: number; count: number }
  seting_reservation: CateringRules
  seting_scan: CateringRules
}

/** What a restaurant need not have told, and what nobody has said of it. */
export const untoldOfRestaurant = {
  image: '',
  mobile: '',
  latitude: '',
  longitude: '',
  address: '',
  address_detail: '',
  trade: 0 as const,
  trade_time: '',
  comment: { vaule: 0, count: 0 },
}
const noRules: CateringRules = { status: 0, together: 0, spell: 0, pay: 0, cancel: 0, breach: 0 }
export const readRules = (rules?: Partial<CateringRules>): CateringRules => ({ ...noRules, ...rules })

/** The average score may be a text. */
type Told = Omit<Restaurant, 'comment'> & { comment: { vaule: number | string; count: number } }
type RestaurantRecord = Lacking<Told, keyof typeof untoldOfRestaurant>
export type FarmCateringSettings = Omit<Restaurant, 'trade_time'> & { farm_id: number | string; trade_time: TradeTime }

/** The schedule of a restaurant; a text that can't be read is none. */
export function readTradeTime(text: string): TradeTime {
  try {
    const { day, period } = JSON.parse(text) ?? {}
    return { day: Array.isArray(day) ? day : undefined, period: Array.isArray(period) ? period : undefined }
  } catch {
    return {}
  }
}

/** Null for a farm that has none, nothing when it did not arrive. */
export async function loadRestaurant(farm_id: number | string): Promise<FarmCateringSettings | null | undefined> {
  const found = await ask('/api/farmCatering', { farm_id }, { tell: 'always' })
  if (!found) return found
  const record = { ...untoldOfRestaurant, ...found }
  return {
    ...record,
    farm_id,
    comment: { vaule: Number(record.comment.vaule ?? 0), count: record.comment.count ?? 0 },
    trade_time: readTradeTime(record.trade_time),
    seting_reservation: readRules(record.seting_reservation),
    seting_scan: readRules(record.seting_scan),
  }
}

export const allowsTogether = (rules?: CateringRules) => Boolean(rules?.together || rules?.spell)

/** A score in words, such as "超棒"; most have none. */
export const scoreWord = (score: number) => (score >= 4.5 ? '超棒' : score >= 3 ? '推荐' : '')

/** How many have rated it: 1234 is "1.2k". */
export const reviewCount = (count: number) => (count >= 1000 ? `${(count / 1000).toFixed(1)}k` : String(count))

/** How far away a place is, such as "1.25 km" or "350 m"; nothing when the phone doesn't tell where it is. */
export async function distanceTo(place: { latitude: number | string; longitude: number | string }) {
  const here = await currentPosition().catch(() => undefined)
  const [latitude, longitude] = [Number(place.latitude), Number(place.longitude)]
  if (!here || !latitude || !longitude) return ''
  const metres = metresBetween(here, { latitude, longitude })
  return metres >= 1000 ? `${(metres / 1000).toFixed(2)} km` : `${Math.round(metres)} m`
}
