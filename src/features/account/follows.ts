import { apiRequest } from '@/utils/api'
import type { PageRequest } from '@/utils/pager'

/** A followed or following account: a user, or a farm when `farm_id` is set. */
export interface Account {
  user_id: number
  farm_id: number | ''
  header: string
  user_name: string
  info: string
  /** The viewer follows this account. */
  is_fans: boolean
  /** This account follows the viewer. */
  is_fans_to_me: boolean
}

/** The farm membership whose level somebody wears beside the name. */
export interface Badge {
  user_id: number
  bound_badges_member: { status?: number; level_snapshot?: { level: number; name: string } }
}

export async function loadAccounts(list: 'follows' | 'fans', farm_user_id: number, page: PageRequest) {
  const path = list === 'follows' ? '/api/farmerFollowList' : '/api/farmerFansList'
  const { code, data } = await apiRequest<{ list: Account[] }>(path, { ...page, farm_user_id })
  return code === 200 ? data.list : undefined
}

export async function loadBadges(accounts: Account[]) {
  const user_ids = accounts.map(({ user_id }) => user_id).filter(Boolean)
  if (!user_ids.length) return []
  const { code, data } = await apiRequest<Badge[]>('/api/ma/farmMember/user/query/boundBadgesList', { user_ids })
  return (code === 200 && data) || []
}

/** What `BadgeLv` shows for somebody; nothing below the first level. */
export function badgeLook({ bound_badges_member: { status, level_snapshot } }: Badge) {
  return level_snapshot?.level
    ? { lv: level_snapshot.level, name: level_snapshot.name || '预备役', isActLv: status ?? 1 }
    : undefined
}

export function followLabel({ is_fans, is_fans_to_me }: Account) {
  if (!is_fans) return '关注'
  return is_fans_to_me ? '互相关注' : '取消关注'
}
