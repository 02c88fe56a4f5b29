import type { Position } from '@/host'
import {
  MapServiceClient,
  type AddressComponent,
  type MapMarker,
  type PlaceSuggestion,
  type PositionAddress,
} from '@/utils/map'

/** The place that was chosen on the map. One that nobody could name has no address and no callout. */
export interface PickedPlace extends MapMarker {
  address_component?: AddressComponent
  /** The whole address, from the province down. */
  body_content?: string
}

declare module '@/host/storage' {
  interface Stored {
    /** For the page that opened the map; it takes the place when it shows again. */
    addressInfo: PickedPlace
  }
}
declare module '@/host/events' {
  interface Events {
    getAddressInfo: PickedPlace
  }
}

export const mapService = new MapServiceClient()

const pin = { id: 1, width: 30, height: 30, iconPath: '/static/icon/dingwei.png' }
/** Its look belongs to the record that other pages get; the map writes darker, to be read in the sun. */
const callout = (content: string) => ({
  content,
  color: '#ffffff',
  fontSize: 15,
  borderRadius: 15,
  padding: '10',
  bgColor: '#fea738',
  display: 'ALWAYS' as const,
})

/** The heart of the capital, until the phone knows better. */
export const startPlace: PickedPlace = { ...pin, latitude: 39.909, longitude: 116.39742 }

export const placeAt = (
  { latitude, longitude }: Position,
  { address_component, formatted_addresses }: PositionAddress,
): PickedPlace => ({
  ...pin,
  latitude,
  longitude,
  address_component,
  body_content: formatted_addresses.standard_address,
  callout: callout(formatted_addresses.recommend),
})

export const suggestedPlace = ({
  title,
  address,
  location,
  adcode,
  province,
  city,
  district,
}: PlaceSuggestion): PickedPlace => ({
  ...pin,
  latitude: location.lat,
  longitude: location.lng,
  address_component: { adcode, province, city, district },
  body_content: address,
  callout: callout(title),
})
