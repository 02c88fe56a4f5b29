import { refuse, type BodyOf } from '../domain.ts'
import { regionName } from '../places/regions.ts'

/** Who receives goods, or sends them back, and where. */
export interface Recipient {
  recipient_name: string
  recipient_mobile: string
  /** From the province down. */
  region_ids: number[]
  address_detail: string
}

/** The regions of an address as people read them, joined by "-". */
export const regionText = ({ region_ids }: Pick<Recipient, 'region_ids'>) => region_ids.map(regionName).join('-')

export function readRecipient(
  order: Omit<BodyOf<'/api/ma/goodsOrder/group/modifyAddress'>, 'group_id' | 'coordinate'>,
): Recipient {
  const levels = (order.address ?? []).map(Number).filter(Boolean)
  const region_ids = [...new Set<number>(levels)] // the last may stand for a level that there isn't
  const { recipient_name, recipient_mobile, address_detail } = order
  if (!/^1[3-9]\d{9}$/.test(recipient_mobile)) throw refuse(400, '请输入正确的手机号')
  if (!address_detail || !region_ids.length || !region_ids.every(regionName)) throw refuse(400, '请填写收货地址')
  const region = region_ids.slice(0, 3).map(regionName).join('') // stands in the address of a point of pick-up, too
  const detail = String(address_detail).replace(region, '')
  return { recipient_name: String(recipient_name), recipient_mobile, region_ids, address_detail: detail }
}
