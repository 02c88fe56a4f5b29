import { apiRequest } from '@/utils/api'
import { mapRequest } from '@/utils/map'
import type { PageRequest } from '@/utils/pager'

/** Where a farm's goods can be fetched. */
export interface PickupPoint {
  repository_id: number
  title: string
  address: string
  /** The regions that the address lies in. */
  address_text: string
  /** From the buyer, in metres. */
  distance: number
  coordinate_point: { lat: number; lng: number }
}

interface Search {
  lon: number
  lat: number
  search?: string
}

/** One page of a farm's points, the nearest first. */
export async function loadPoints(farm: string, request: PageRequest & Search) {
  const path = `/api/ma/goods/user/selfPickupList/${encodeURIComponent(farm)}` as const
  const { code, data } = await apiRequest<{ items: PickupPoint[] }>(path, request)
  return code === 200 ? data.items : undefined
}

/** What the map service calls a position. */
export async function placeNameAt(lon: number, lat: number) {
  const params = { postStr: JSON.stringify({ lon, lat }), type: 'geocode' }
  const { data } = await mapRequest<{ result?: { addressComponent?: { poi?: string } } }>('/geocoder', params)
  return data?.result?.addressComponent?.poi ?? ''
}

/** 1250 metres are "1.25km". */
export const distanceText = (metres: number) =>
  metres > 1000 ? `${(metres / 1000).toFixed(2)}km` : `${Math.round(metres)}m`
