import type { ShareInfo } from '@/utils/share'
import type { SeatForm } from './seatForm'

interface Invitation {
  farm_id: number | string
  name: string
  image: string
  roomId: string
  /** What the friends see of the seat; nothing before it is confirmed. */
  form?: SeatForm & { leiIndex: number }
}

/** These would end a value of the card's path, which travels as it is. */
const special = /[&=#?%+]/g
const escapeSign = (sign: string) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`

/** The card with which friends come to an order that all fill together. */
export function invitationCard({ farm_id, name, image, roomId, form }: Invitation): ShareInfo {
  const query = {
    farmId: farm_id,
    farmName: name.replace(special, ''),
    dataAll: JSON.stringify(form ?? {}).replace(special, escapeSign),
    isCommon: 'true',
    roomId,
    isShare: '1',
  }
  const values = Object.entries(query).map(([key, value]) => `${key}=${value}`)
  return {
    title: `【共同点餐】${name},好友邀您一起点餐~`,
    imageUrl: image,
    path: `/package1/pages/bookingBox/bookingBox?${values.join('&')}`,
  }
}
