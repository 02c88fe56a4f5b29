/*
 * Tells which badge a person wears and whether it shows outside the farms' chat rooms. A badge is
 * no record of its own: it is a row of farmMembers with is_worn set, so changing badges means
 * changing those rows. Hiding is kept apart in hiddenBadges, so a hidden badge stays worn and
 * comes back as it was.
 */
import { find, onePage, refuse, signedIn, sparse, type Domain, type World } from '../domain.ts'
import { cardOf } from './memberCards.ts'
import { isActive, levelRecord, memberRecord, tasksOf } from './members.ts'

declare module '../domain.ts' {
  interface World {
    /** Who keeps the worn badge to the farms' chat rooms. */
    hiddenBadges: Set<number>
  }
}

/** The badge that somebody wears beside the name. */
export function wornBadge(world: World, user_id: number) {
  // Takes the first worn row, which relies on a person wearing no more than one. A frozen
  // membership still gives its badge; only the status differs.
  const member = world.farmMembers.find((one) => one.user_id === user_id && one.is_worn)
  if (!member) return null
  const level_snapshot = levelRecord(cardOf(world, member.farm_id), member.level)
  const status = Number(isActive(member))
  return sparse({ id: member.id, status, level_snapshot, level_info: level_snapshot }, 'status')
}

export const showsBadge = ({ hiddenBadges }: World, user_id: number) => !hiddenBadges.has(user_id)

/**
 * The filter makes a new array, so sorting by level leaves world.farmMembers in order, but the
 * rows in it are the world's own.
 */
const badgesOf = ({ farmMembers }: World, user_id: unknown) =>
  farmMembers.filter((member) => member.user_id === Number(user_id)).sort((one, other) => other.level - one.level)

export const badges: Domain = {
  seed: () => ({ hiddenBadges: new Set() }),

  services: {
    '/api/ma/farmMember/user/getUserFarmFoMemberList': signedIn(({ world, me, body }) => ({
      items: onePage(badgesOf(world, me.user_id), body).map((member) => {
        const { farm_id, name, header } = find(world.farms, 'farm_id', member.farm_id)
        return {
          ...memberRecord(world, member),
          farm: { farm_id, name, header },
          user_tasks: tasksOf(world, member),
        }
      }),
    })),
    '/api/ma/farmMember/user/setUserBadge/:id': signedIn(({ world, me, params }) => {
      // Looking only among the person's own rows keeps other people's badges out of reach.
      const own = badgesOf(world, me.user_id)
      const wanted = find(own, 'id', params.id, '您还没有这枚徽章')
      if (!wanted.level) throw refuse(400, '0级徽章只能在农场聊天室佩戴，开通会员卡后就能戴出去了')
      // Sets every own row, not just the wanted one: this keeps the badge single.
      for (const member of own) member.is_worn = member === wanted
    }),
    '/api/ma/farmMember/user/BadgeDisplayConfig': signedIn(({ world, me }) => ({
      is_discover_show_badge: Number(showsBadge(world, me.user_id)),
    })),
    '/api/ma/farmMember/user/setBadgeDisplayConfig': signedIn(({ world, me, body }) => {
      // A missing value turns into NaN and hides the badge, just as 0 does.
      if (Number(body.value)) world.hiddenBadges.delete(me.user_id)
      else world.hiddenBadges.add(me.user_id)
    }),
    '/api/ma/farmMember/user/query/badgesList': ({ world, body }) => ({
      items: onePage(badgesOf(world, body.other_user_id), body).map((member) => memberRecord(world, member)),
    }),
    '/api/ma/farmMember/user/query/boundBadgesList': ({ world, body }) =>
      (body.user_ids as number[]).flatMap((user_id) => {
        // People without a worn badge are left out, so the list may be shorter than user_ids.
        const bound_badges_member = wornBadge(world, Number(user_id))
        return bound_badges_member ? [{ user_id, bound_badges_member }] : []
      }),
    '/api/ma/farmMember/user/getSpecificUserMemberInfo': ({ world, body }) => {
      const user_id = Number(body.other_user_id)
      return {
        is_discover_show_badge: showsBadge(world, user_id),
        bound_badges_member: wornBadge(world, user_id),
      }
    },
  },
}
