import { emit } from '@/host'
import { submit } from './api'

declare module './api' {
  interface Answers {
    '/api/ma/farmMember/user/followFarm': void
    '/api/ma/farmMember/user/unFollowFarm': void
    '/api/followAdd': void
    '/api/followDel': void
  }
}

/** Follows a farm, or stops following it; true when the server agreed. */
export async function toggleFarmFollow(farm_id: number, isFollowed: boolean) {
  const address = isFollowed ? '/api/ma/farmMember/user/unFollowFarm' : '/api/ma/farmMember/user/followFarm'
  const agreed = await submit(address, { farm_id })
  emit('uploadFollow', 1)
  return agreed
}

/** The same for a person. */
export const toggleUserFollow = (user_id: number, isFollowed: boolean) =>
  submit(isFollowed ? '/api/followDel' : '/api/followAdd', { type: 6, object_id: user_id })
