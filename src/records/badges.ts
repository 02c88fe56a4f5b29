import { ask } from '@/utils/api'

declare module '@/utils/api' {
  interface Services {
    '/api/ma/farmMember/user/query/boundBadgesList': (sent: { user_ids: number[] }) => Wearer[]
    '/api/ma/farmMember/user/getSpecificUserMemberInfo': (sent: { other_user_id: number }) => {
      /** The person shows the badge beside the name, where people discover each other. */
      is_discover_show_badge: boolean | number
      bound_badges_member: WornBadge | null
    } | null
  }
}

/** Somebody's level at a farm. */
export interface MemberLevel {
  /** 0 follows the farm, 1 to 5 has its card. */
  level: number
  name: string
  /** Of what the member says in the farm's chat. */
  text_color?: string
}

/** The farm membership whose level somebody wears beside the name; `BadgeLv` takes it as its `member`. */
export interface WornBadge {
  /** 0, or missing, while the member's rights are frozen. */
  status?: number
  level_snapshot?: MemberLevel
  /** What the farm calls the level today; it goes before the snapshot. */
  level_info?: MemberLevel
}

interface Wearer {
  user_id: number
  bound_badges_member: WornBadge | null
}

const asToday = ({ status, level_info, level_snapshot }: WornBadge) => ({
  status,
  level_snapshot: level_info ?? level_snapshot,
})

/** The badges that these people wear, from the first level on. */
export async function loadWornBadges(user_ids: number[]) {
  const wanted = user_ids.filter(Boolean)
  const found = wanted.length ? await ask('/api/ma/farmMember/user/query/boundBadgesList', { user_ids: wanted }) : []
  const worn = new Map<number, WornBadge>()
  for (const { user_id, bound_badges_member } of found ?? []) {
    const badge = bound_badges_member && asToday(bound_badges_member)
    if (badge?.level_snapshot?.level) worn.set(Number(user_id), badge)
  }
  return worn
}

/** The badge that somebody shows to everybody: null for none, nothing when it did not arrive. */
export async function loadShownBadge(other_user_id: number) {
  const found = await ask('/api/ma/farmMember/user/getSpecificUserMemberInfo', { other_user_id })
  if (found === undefined) return
  const worn = found?.is_discover_show_badge ? found.bound_badges_member : null
  const badge = worn && asToday(worn)
  return badge?.level_snapshot ? badge : null
}
