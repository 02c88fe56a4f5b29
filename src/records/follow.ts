import { tellAll } from '@/host'
import { submit } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import type { MarkedType } from './likes'

declare module '@/utils/api' {
  interface Services {
    '/api/ma/farmMember/user/followFarm': (sent: { farm_id: number }) => void
    '/api/ma/farmMember/user/unFollowFarm': (sent: { farm_id: number }) => void
    /** Follows a person (6), or puts something into the collection. */
    '/api/followAdd': (sent: { type: MarkedType | 6; object_id: number }) => void
    '/api/followDel': (sent: { type: MarkedType | 6; object_id: number }) => void
  }
}

/** Who is followed: a farm when `farm_id` is set, else the person. */
export interface Followed {
  farm_id?: number | ''
  user_id?: number
}

/** Whether both are the same farm, or the same person: whoever follows a farm does not follow its owner, nor the other way round. */
export const isSameFollowed = (one: Followed, other: Followed) =>
  one.farm_id || other.farm_id ? isSameId(one.farm_id, other.farm_id) : isSameId(one.user_id, other.user_id)

const askFor = ({ farm_id, user_id }: Followed, wanted: boolean) =>
  farm_id
    ? submit(`/api/ma/farmMember/user/${wanted ? 'followFarm' : 'unFollowFarm'}`, { farm_id })
    : submit(wanted ? '/api/followAdd' : '/api/followDel', { type: 6, object_id: user_id! })

/** Follows a farm or a person, or stops it; true when the server agreed. Every page that shows them then hears of it. */
export async function follow(whom: Followed, wanted = true) {
  const agreed = await askFor(whom, wanted)
  const { farm_id } = whom
  const value = wanted ? 1 : 0
  if (farm_id) tellAll('uploadFollow', 1)
  if (!agreed) return false
  if (farm_id) tellAll('upFarmFollow', { id: farm_id, isBo: value })
  tellAll('essayUpdataItem', { name: 'is_fans', value, ...whom })
  return true
}
