import { emit } from '@/host'
import { apiRequest } from './api'

/** Follows a farm, or stops following it; true when the server agreed. */
export async function toggleFarmFollow(farm_id: number, isFollowed: boolean) {
  const { code } = await apiRequest(`/api/ma/farmMember/user/${isFollowed ? 'unFollowFarm' : 'followFarm'}`, {
    farm_id,
  })
  emit('uploadFollow', 1)
  return code === 200
}

/** The same for a person. */
export async function toggleUserFollow(user_id: number, isFollowed: boolean) {
  const { code } = await apiRequest(isFollowed ? '/api/followDel' : '/api/followAdd', { type: 6, object_id: user_id })
  return code === 200
}
