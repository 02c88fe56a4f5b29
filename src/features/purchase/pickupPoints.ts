import { askList, type PageRequest } from '@/utils/pager'

/** Where a farm's goods can be fetched. */
export interface PickupPoint {
  repository_id: number
  title: string
  address: string
  /** The regions that the address lies in. */
  address_text: string
  province_id: number
  city_id: number
  district_id: number
  street_id: number
  /** From the buyer, in metres. */
  distance?: number
  coordinate_point: { lat: number; lng: number }
}

interface Search extends Partial<PageRequest> {
  lon: number
  lat: number
  search?: string
}

declare module '@/utils/api' {
  interface Services {
    '/api/ma/goods/user/selfPickupList/:farm': (sent: Search & { farm: string | number }) => { items: PickupPoint[] }
  }
}

/** A farm's points, or one page of them, the nearest first. */
export const loadPickupPoints = (farm: number | string, search: Search) =>
  askList('/api/ma/goods/user/selfPickupList/:farm', { farm, ...search })

/** 1250 metres are "1.25km". */
export const distanceText = (metres: number) =>
  metres > 1000 ? `${(metres / 1000).toFixed(2)}km` : `${Math.round(metres)}m`

/** A distance where there is little room: "1.3km", "12km", "99km+". */
export function shortDistance(metres: number) {
  if (metres > 99_000) return '99km+'
  if (metres > 9900) return `${Math.round(metres / 1000)}km`
  return metres > 1000 ? `${(metres / 1000).toFixed(1)}km` : `${Math.round(metres)}m`
}
