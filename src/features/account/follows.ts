import { ask } from '@/utils/api'
import type { PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Answers {
    '/api/farmerFollowList': { list: Account[] }
    '/api/farmerFansList': { list: Account[] }
    '/api/ma/farmMember/user/query/boundBadgesList': Badge[]
  }
}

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
  const address = list === 'follows' ? '/api/farmerFollowList' : '/api/farmerFansList'
  return (await ask(address, { ...page, farm_user_id }, { quiet: true }))?.list
}

/** The badges that these accounts wear, from the first level on. */
export async function loadBadges(accounts: Account[]) {
  const user_ids = accounts.map(({ user_id }) => user_id).filter(Boolean)
  if (!user_ids.length) return []
  const badges = await ask('/api/ma/farmMember/user/query/boundBadgesList', { user_ids }, { quiet: true })
  return (badges ?? []).filter(({ bound_badges_member }) => bound_badges_member.level_snapshot?.level)
}

export function followLabel({ is_fans, is_fans_to_me }: Account) {
  if (!is_fans) return '关注'
  return is_fans_to_me ? '互相关注' : '取消关注'
}
