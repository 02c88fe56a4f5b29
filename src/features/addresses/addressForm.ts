import { emit, withLoading } from '@/host'
import { ask } from '@/utils/api'
import { listIn } from '@/utils/pager'
import { noRegion, type RegionNode, type RegionPath } from '@/utils/regions'
import { lookAfter } from '@/utils/sendOnce'
import { isPhone } from '@/utils/validate'
import { saveAddress, type AddressRecord, type Coordinate, type SavedAddress } from './addresses'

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
export function toSave({ region, name, address, ...form }: AddressForm): SavedAddress {
  const [province_id, city_id, district_id, street_id] = region.path.split('-')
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
async function isListed({ name, mobile, address, district_id = 0 }: SavedAddress) {
  const found = listIn(await ask('/api/addressList', {}, { quiet: true }), 'list')
  const isSame = (one: AddressRecord) =>
    one.name === name &&
    one.mobile === mobile &&
    one.address === address &&
    String(one.district_id) === String(district_id)
  return Boolean(found?.some(isSame))
}

/** A new address may have arrived, though nobody could look yet. */
let mayBeThere = false

/** Saves an address, and tells all lists. True once that is done, also for a new one of which only the answer got lost. */
export async function keepAddress(address: SavedAddress) {
  const isNew = !address.address_id
  let isThere = isNew && mayBeThere && (await withLoading(isListed(address)))
  mayBeThere = false
  const isSaved =
    isThere ||
    (await saveAddress(address, async (mayBeDone) => {
      if (!mayBeDone || !isNew) return
      const found = await lookAfter(() => isListed(address)).catch(() => undefined)
      mayBeThere = found === undefined
      isThere = Boolean(found)
    }))
  emit('addAddress', 1)
  return isSaved || isThere
}

/** One of the user's addresses, to be changed; nothing when it is gone. */
export async function loadForm(id: number) {
  const found = (await ask('/api/addressList'))?.list.find(({ address_id }) => address_id === id)
  return found && formOf(found)
}
