import { tellAll, withLoading } from '@/host'
import { noRegion, type RegionNode, type RegionPath } from '@/records/regions'
import { submit } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import { askList } from '@/utils/pager'
import { sendOnce, unlessFound } from '@/utils/sendOnce'
import { isPhone } from '@/utils/validate'
import type { AddressRecord, Coordinate, SavedAddress } from './addresses'

/** An address while it is being written. */
export interface AddressForm {
  name: string
  mobile: string
  region: RegionPath
  /** Street, number and door. */
  address: string
  default: 0 | 1
  /** Where region and address lie; empty as soon as one of them was changed by hand. */
  coordinate: Coordinate
  /** The user has shown the place on the map: it stays, however the address is worded. */
  isPlaced?: boolean
}

export const emptyForm = (): AddressForm => ({
  name: '',
  mobile: '',
  region: noRegion,
  address: '',
  default: 0,
  coordinate: [],
})

export function formOf(record: AddressRecord): AddressForm {
  const { name, mobile, address, coordinate, district_id, street_id } = record
  const hasStreet = street_id > 0 && street_id !== district_id
  const levels = hasStreet ? 4 : district_id > 0 ? 3 : 2
  const ids = [record.province_id, record.city_id, district_id, street_id].slice(0, levels)
  const names = [record.province, record.city, record.district, record.street].slice(0, levels)
  const region = { path: ids.join('-'), names }
  return { name, mobile, region, address, default: record.default, coordinate: coordinate ?? [] }
}

export const regionOf = (nodes: RegionNode[]): RegionPath => ({
  path: nodes.at(-1)?.value ?? '',
  names: nodes.map(({ text }) => text),
})

/** What the server is sent: a level that the region does not have is left out. */
export function toSave({ region, name, address, isPlaced: _, ...form }: AddressForm): SavedAddress {
  const [province_id = '', city_id = '', district_id, street_id] = region.path.split('-')
  return { ...form, province_id, city_id, district_id, street_id, name: name.trim(), address: address.trim() }
}

/** What is missing in an address, or written wrongly. */
export function wrongFields({ name, mobile, region, address }: AddressForm) {
  const fine = { name: name.trim(), mobile: isPhone(mobile), region: region.path, address: address.trim() }
  return (Object.keys(fine) as (keyof typeof fine)[]).filter((field) => !fine[field])
}

/** Why an address can't be saved yet; `levels` says how exactly its region must be known. */
export function faultOf(form: AddressForm, levels: number) {
  if (wrongFields(form).length) return '填写信息错误!'
  if (form.region.names.length < levels) return '请完整选择地址'
}

/** Whether the book holds an address like this one. */
async function isListed({ name, mobile, address, district_id = '0' }: SavedAddress) {
  const found = await askList('/api/addressList')
  const isSame = (one: AddressRecord) =>
    one.name === name &&
    one.mobile === mobile &&
    one.address === address &&
    String(one.district_id) === String(district_id)
  return found?.some(isSame)
}

const book = { name: '地址', records: '收货地址', address: '/package2/pages/edit/edit' } as const

/** Saves the address of the form on screen, and tells all lists; true once that is done. */
export function keepAddress(address: SavedAddress) {
  const save = () => submit('/api/addressAdd', address)
  const add = () => save().catch(unlessFound(() => isListed(address)))
  const tell = () => tellAll('addAddress', 1) // without an answer, too
  return withLoading(address.address_id ? save() : sendOnce(book, add)).finally(tell)
}

/** One of the user's addresses, to be changed; nothing when it is gone. */
export async function loadForm(id: number) {
  const found = (await askList('/api/addressList', {}, { tell: 'always' }))?.find(({ address_id }) =>
    isSameId(address_id, id),
  )
  return found && formOf(found)
}
