/*
 * Fetches badges page by page, the viewer's own or those of another user. The own ones are filled
 * up on the way, so that each has a farm and a list of tasks to show. The service types declared
 * here merge into those of the api module.
 */
import { ask, type Lacking } from '@/utils/api'
import { askList, listIn, type PageRequest } from '@/utils/pager'
import { readTasks, type FarmMember, type ToldTask } from './members'

declare module '@/utils/api' {
  interface Services {
    '/api/ma/farmMember/user/getUserFarmFoMemberList': (sent: PageRequest) => {
      items?: (Omit<Lacking<OwnBadge, 'farm'>, 'user_tasks'> & { user_tasks?: ToldTask[] })[]
    }
    '/api/ma/farmMember/user/setUserBadge/:id': (sent: { id: number }) => void
    '/api/ma/farmMember/user/BadgeDisplayConfig': () => { is_discover_show_badge: number }
    '/api/ma/farmMember/user/setBadgeDisplayConfig': (sent: { key: 'is_discover_show_badge'; value: 0 | 1 }) => void
    '/api/ma/farmMember/user/query/badgesList': (sent: PageRequest & { other_user_id: number }) => {
      items: FarmMember[]
    }
  }
}

/** One of the viewer's own memberships, as a badge to wear. */
export type OwnBadge = FarmMember & Required<Pick<FarmMember, 'id' | 'farm' | 'user_tasks'>>

/**
 * A badge with farm_id 7 but no farm gets a farm with that id and an empty name and header;
 * whatever a sent farm holds goes over these defaults. An undefined list is passed on as
 * undefined, not as an empty one.
 */
export async function listOwnBadges(page: PageRequest) {
  const found = await ask('/api/ma/farmMember/user/getUserFarmFoMemberList', page)
  return listIn(found, 'items')?.map((badge): OwnBadge => {
    const farm = { farm_id: badge.farm_id ?? 0, name: '', header: '' }
    return { ...badge, user_tasks: readTasks(badge.user_tasks ?? []), farm: { ...farm, ...badge.farm } }
  })
}

export const listBadges = (other_user_id: number, page: PageRequest) =>
  askList('/api/ma/farmMember/user/query/badgesList', { ...page, other_user_id })
