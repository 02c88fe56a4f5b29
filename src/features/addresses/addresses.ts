import { open, removeStore, setStore, tellAll } from '@/host'
import { change } from '@/utils/api'
import { askList, type PageRequest } from '@/utils/pager'

/** One delivery address of the user. */
export interface AddressRecord {
  address_id: number
  name: string
  mobile: string
  province: string
  city: string
  district: string
  /** Empty where the address has no street level. */
  street: string
  province_id: number
  city_id: number
  /** 0 where the address ends at the city. */
  district_id: number
  /** Equal to `district_id`, or 0, where there is no street level. */
  street_id: number
  /** Street, number and door. */
  address: string
  default: 0 | 1
  /** Empty for an address from the time before places were kept. */
  coordinate: Coordinate
  /** Whether the goods that were asked about can be delivered there. */
  goods_rule_validate?: boolean
}
export type Coordinate = [lng: number, lat: number] | []

/** What the address chooser does with a tapped address: 1 leaves it under `address`, 2 and 3 under `orderedit`, 4 under `chooseAddress`. */
export type ChooserMode = 1 | 2 | 3 | 4

declare module '@/utils/api' {
  interface Services {
    '/api/addressList': () => { list: AddressRecord[] }
    /** The user's addresses, checked for some goods. */
    '/api/ma/goodsOrder/recipientAddress': (
      sent: Partial<PageRequest> & { goods_ids: (string | number)[] },
    ) => AddressRecord[]
    '/api/addressAdd': (sent: SavedAddress) => void
    '/api/addressDel': (sent: { address_id: number }) => void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** The address to deliver to; the page that opened the chooser takes it when it shows again. */
    address: AddressRecord
    /** The new address for an order. */
    orderedit: AddressRecord
    /** Where goods that go back come from. */
    chooseAddress: AddressRecord
  }
}
declare module '@/host/events' {
  interface Events {
    chooseAddress: AddressRecord
    /** An address was added or changed. */
    addAddress: 1
  }
}

/** Goods can only be sent to a place on the map that their farms deliver to. */
export const isUsable = ({ coordinate, goods_rule_validate }: AddressRecord) =>
  coordinate?.length > 0 && goods_rule_validate === true

/** The whole address, from the province down to the door. */
export const addressText = ({ province, city, district, street, address }: AddressRecord) =>
  [province, city, district, street, address].join('')

/** The user's addresses, in the server's order, checked for these goods; nothing when the server refused. */
export const loadAddresses = (goods_ids: (number | string)[] = [], page: Partial<PageRequest> = {}) =>
  askList('/api/ma/goodsOrder/recipientAddress', { ...page, goods_ids })

const choices = { 1: 'address', 2: 'orderedit', 3: 'orderedit', 4: 'chooseAddress' } as const
/** What the address chooser leaves for the page that has opened it. */
export function leaveChoice(mode: ChooserMode, address: AddressRecord) {
  setStore(choices[mode], address)
  if (mode === 4) tellAll('chooseAddress', address)
}

/** Opens the address chooser; what an earlier visit has left is no choice for now. */
export function openAddressChooser(mode: ChooserMode, goods_ids: number[] = []) {
  removeStore(choices[mode])
  return open('/package2/pages/edit/edit', { pay: mode, goodsArr: goods_ids.join(',') || undefined })
}

/** What the server keeps of an address: with an `address_id` it changes that one, without it adds one. */
export interface SavedAddress {
  address_id?: number
  province_id: string
  city_id: string
  /** Missing where the region ends above; the short form has an empty text for the street then. */
  district_id?: string
  street_id?: string
  address: string
  name: string
  mobile: string
  default: 0 | 1
  /** The short form doesn't know it. */
  coordinate?: Coordinate
}
export const saveAddress = (address: SavedAddress, reload: (mayBeDone: boolean) => unknown) =>
  change('/api/addressAdd', address, reload)
export const deleteAddress = (address_id: number, reload: () => unknown) =>
  change('/api/addressDel', { address_id }, reload)
