import { request, toast, type Position, type RequestError } from '@/host'
import { settings } from './settings'

/** A mark on a map, with a word in a bubble over it. */
export interface MapMarker extends Position {
  id: number
  iconPath: string
  width: number
  height: number
  callout?: { content: string }
}

/** The regions that a place lies in; the finer ones are often missing. */
export interface AddressComponent {
  province: string
  city: string
  district: string
  street?: string
  adcode?: string
}

export interface PlaceSuggestion extends AddressComponent {
  id: string
  title: string
  address: string
  location: { lat: number; lng: number }
}

/** What lies at a position. */
export interface PositionAddress {
  location: { lat: number; lng: number }
  address_component: AddressComponent
  formatted_addresses: { standard_address: string; recommend: string }
}

/** Where an address lies. */
interface AddressPosition {
  location: { lat: number; lng: number }
  address_components: AddressComponent
}

interface MapReply {
  status: number
  message: string
}

const urlOf = (path: `/${string}`) => `${settings.MAP_SERVICE_URL}/ws${path}`

/** Asks the map service something else; the caller reads the whole reply. */
const mapRequest = <Body>(path: `/${string}`, params: Record<string, string>) =>
  request<Body>(urlOf(path), { data: { ...params, key: settings.MAP_KEY } }).catch((error: RequestError) => {
    console.error(path, error.errMsg)
    if (error.errMsg === 'request:fail timeout') toast('请求超时!', { mask: true })
    throw error
  })

/** What people call the place at a position. */
export async function placeNameAt({ longitude: lon, latitude: lat }: Position) {
  const params = { postStr: JSON.stringify({ lon, lat }), type: 'geocode' }
  const { data } = await mapRequest<{ result?: { addressComponent?: { poi?: string } } }>('/geocoder', params)
  return data?.result?.addressComponent?.poi ?? ''
}

/** The map service finds places by name, names positions, and places addresses. A call fails when it finds no answer. */
export class MapServiceClient {
  constructor(private readonly key = settings.MAP_KEY) {}

  /** Places whose name fits the keyword, those near `location` first. */
  async getSuggestion({ keyword, location }: { keyword: string; location: Position }) {
    const near = `${location.latitude},${location.longitude}`
    return (await this.ask<{ data: PlaceSuggestion[] }>('/place/v1/suggestion', { keyword, location: near })).data
  }

  async reverseGeocoder({ latitude, longitude }: Position) {
    return (await this.ask<{ result: PositionAddress }>('/geocoder/v1/', { location: `${latitude},${longitude}` }))
      .result
  }

  async geocoder(address: string) {
    return (await this.ask<{ result: AddressPosition }>('/geocoder/v1/', { address })).result
  }

  private async ask<Answer>(path: `/${string}`, data: Record<string, string>) {
    const reply = await request<Answer & MapReply>(urlOf(path), { data: { ...data, key: this.key } })
    if (reply.data.status !== 0) throw new Error(`map service: ${reply.data.status ?? reply.statusCode}`)
    return reply.data
  }
}
