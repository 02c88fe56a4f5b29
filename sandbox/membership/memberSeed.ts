/*
 * Makes the memberships and the buyer's points out of users, farms, follows and cards, all of
 * which must be in the world already. Followers of each farm join first, then the buyer with
 * chosen levels, and last the badges are given out. The later steps change the same row objects
 * that join has pushed.
 */
import { chance, day, now, type World } from '../domain.ts'
import { cardOf, levelGoals } from './memberCards.ts'
import type { FarmMember, PointsLine } from './members.ts'

/** Some way from one level to the next, in what counts for it. */
function record(level: number, percent: number) {
  // Both lists hold the goals in the same order, and the first three are money, days and shop
  // orders. Level 3 at 60 percent lies between 60,000 and 90,000, 30 and 45, 6 and 9: 78,000
  // spent, 39 days, 7 orders.
  const [before, after] = [levelGoals(level - 1), levelGoals(level)]
  const [spent, days, shop_orders] = before.map(([, from], i) => from + ((after[i][1] - from) * percent) / 100)
  return {
    spent: Math.round(spent),
    since: now() - Math.floor(days) * day,
    shop_orders: Math.floor(shop_orders),
    restaurant_orders: level - 1,
  }
}

/** Whoever follows a farm belongs to it; many have its card. The buyer has cards of farms that she no longer follows. */
export function seedMembers(world: World) {
  const luck = chance('members')
  const [buyer] = world.users
  const farmMembers: FarmMember[] = []

  function join(user_id: number, farm_id: number, level: number, percent = luck(90)) {
    const start = level
      ? record(level, percent)
      : { spent: 0, since: now() - (1 + luck(60)) * day, shop_orders: 0, restaurant_orders: 0 }
    // A card holder who draws 0 was last active 120 days ago, past the 90 that freeze the rights.
    // Level 0 counts from the day of joining.
    const isActive = luck(7) || !level
    const active_at = level ? now() - (isActive ? 9 : 120) * day : start.since
    farmMembers.push({ id: 61_001 + farmMembers.length, user_id, farm_id, level, active_at, is_worn: false, ...start })
  }

  for (const { farm_id, farm_user_id } of world.farms) {
    const top = cardOf(world, farm_id)?.max_level ?? 0
    const followers = world.follows.filter(({ type, object_id }) => type === 1 && object_id === farm_id)
    // Level 0 where the farm has no card or the draw is 0, otherwise 1 up to the top.
    for (const { user_id } of followers)
      if (user_id !== buyer.user_id && user_id !== farm_user_id) join(user_id, farm_id, top && luck(3) && 1 + luck(top))
  }

  const levels: Record<number, number> = { 201: 3, 205: 1 }
  const isHers = (farm_id: number) =>
    world.follows.some((one) => one.user_id === buyer.user_id && one.type === 1 && one.object_id === farm_id)
  for (const { farm_id } of world.farms)
    if (isHers(farm_id)) join(buyer.user_id, farm_id, levels[farm_id] ?? 0, 60)
    else if (farm_id > 212 && cardOf(world, farm_id))
      join(buyer.user_id, farm_id, farm_id === 216 ? 5 : 1 + (farm_id % 3))
  const hers = farmMembers.filter(({ user_id }) => user_id === buyer.user_id)
  // Overrides what join drew: of the buyer's memberships only the one at 214 is frozen.
  hers.forEach((member) => (member.active_at = now() - (member.farm_id === 214 ? 120 : 9) * day))

  // The highest badge is worn, though not by everybody.
  for (const { user_id } of world.users) {
    const own = farmMembers.filter((member) => member.user_id === user_id && member.level)
    const highest = own.sort((one, other) => other.level - one.level)[0]
    if (highest && (user_id % 3 || user_id === buyer.user_id)) highest.is_worn = true
  }
  // Has to follow the loop above, which may have put the buyer's badge on another farm.
  hers.forEach((member) => (member.is_worn = member.farm_id === 201))

  return { farmMembers, points: hers.filter(({ level }) => level).flatMap(seedPoints) }
}

const reasons: [remark: string, points: number][] = [
  ['购买农产品', 56],
  ['参加丰收节活动', 20],
  ['订单退款，扣回积分', -29],
  ['购买农产品', 118],
  ['餐厅消费', 86],
  ['兑换随手礼', -100],
]
/**
 * Goes through the reasons in turn, newest line first: level 3 gives 15 lines, from 1 to 43 days
 * ago.
 */
const seedPoints = ({ user_id, farm_id, level }: FarmMember): PointsLine[] =>
  Array.from({ length: level * 5 }, (_, i) => {
    const [remark, member_integrals] = reasons[i % reasons.length]
    return { user_id, farm_id, remark, member_integrals, create_time: now() - (i * 3 + 1) * day }
  })
