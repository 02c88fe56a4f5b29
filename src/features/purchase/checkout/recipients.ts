import type { AddressRecord } from '@/features/addresses/addresses'
import type { Position } from '@/host'
import { findRegion } from '@/records/regions'
import { MapServiceClient } from '@/utils/map'
import type { Purchase } from '../quote'

type RegionIds = Pick<AddressRecord, 'province_id' | 'city_id' | 'district_id' | 'street_id'>
type Recipient = Pick<
  Purchase['goods_order'],
  'address' | 'address_detail' | 'recipient_name' | 'recipient_mobile' | 'coordinate'
>

export const regionIds = ({ province_id, city_id, district_id, street_id }: RegionIds) =>
  [province_id, city_id, district_id, street_id].filter(Number)

/** An address as quotes and orders carry it. */
export const recipientOf = (to: AddressRecord): Recipient => ({
  address: to.province_id ? regionIds(to) : [1, 2, 3], // a price is told for an unknown region too
  address_detail: to.address,
  recipient_name: to.name,
  recipient_mobile: to.mobile,
  coordinate: to.coordinate,
})

/** Lets people without an address see prices; nothing is ever sent there. */
export const anyAddress: AddressRecord = {
  address_id: 0,
  name: '默认用户',
  mobile: '13800000000',
  default: 1,
  province: '北京市',
  city: '北京市',
  district: '东城区',
  street: '天安门广场',
  province_id: 0,
  city_id: 0,
  district_id: 0,
  street_id: 0,
  address: '北京市东城区天安门广场',
  coordinate: [116.397128, 39.916527],
}

/** Lets people without an address see prices for where the phone is; nothing when the map doesn't know the place. */
export async function addressAt(position: Position): Promise<AddressRecord | undefined> {
  const found = await new MapServiceClient().reverseGeocoder(position).catch(() => undefined)
  if (!found) return
  const { province, city, district, street = '' } = found.address_component
  const regions = await findRegion(found.address_component)
  const [province_id = 0, city_id = 0, district_id = 0] = regions?.path.split('-').map(Number) ?? []
  return {
    ...anyAddress,
    province,
    city,
    district,
    street,
    province_id,
    city_id,
    district_id,
    address: found.formatted_addresses.standard_address,
    coordinate: [found.location.lng, found.location.lat],
  }
}
