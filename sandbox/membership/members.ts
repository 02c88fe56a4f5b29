/*
 * Keeps the memberships of people at farms, with their levels, tasks and points. Following creates
 * a row of level 0, opening a card lifts it to 1, and each rewarded order then adds to its
 * counters, writes a points line and may raise the level by one. Tasks, progress and frozen rights
 * are worked out from the row on each request. The same goes for lapsed points: world.points holds
 * only what was gained or taken, and the lapses are put in while reading.
 */
import { follow, unfollow } from '../account/follows.ts'
import { personRecord } from '../account/people.ts'
import { day, find, newId, now, onePage, refuse, signedIn, sparse, type Domain, type World } from '../domain.ts'
import { cardOf, levelGoals, type MemberCard } from './memberCards.ts'
import { seedMembers } from './memberSeed.ts'

declare module '../domain.ts' {
  interface World {
    farmMembers: FarmMember[]
    points: PointsLine[]
  }
}

/** Somebody who follows a farm, or has its card: the card stays when the following ends. */
export interface FarmMember {
  id: number
  user_id: number
  farm_id: number
  /** 0 without a card. */
  level: number
  /** When something was last bought, or the farm joined: the rights are frozen after 90 days. */
  active_at: number
  /** The badge that the person wears beside the name. */
  is_worn: boolean
  /**
   * In seconds. Opening a card sets it anew, so the days of following before that don't count
   * towards the tasks.
   */
  since: number
  /** Fen, and finished orders, since the card was opened. */
  spent: number
  /**
   * rewardMember puts this name and the next together from the kind of order, so they must keep
   * the ending _orders.
   */
  shop_orders: number
  restaurant_orders: number
}

/** Whether the member's rights count. */
export const isActive = ({ active_at }: FarmMember) => now() - active_at <= 90 * day

export interface PointsLine {
  user_id: number
  farm_id: number
  remark: string
  /**
   * Above 0 for a gain, below 0 for points taken.
   */
  member_integrals: number
  create_time: number
}

/**
 * Turns both ids into numbers, as those from a request may be text. There should be one row for a
 * person and a farm, since only the first is found.
 */
const memberOf = ({ farmMembers }: World, user_id: unknown, farm_id: unknown) =>
  farmMembers.find((one) => one.user_id === Number(user_id) && one.farm_id === Number(farm_id))

/** The level that counts when the person buys at the farm; none for people without a card, or whose rights are frozen. */
export function memberLevel(world: World, user_id: number, farm_id: number) {
  const member = memberOf(world, user_id, farm_id)
  return member && isActive(member) ? member.level || undefined : undefined
}

/** Following makes a member of level 0. */
function joinFarm(world: World, user_id: number, farm_id: number) {
  // Following comes before the check, so a card holder who had left follows again and keeps the
  // old row with its level.
  follow(world, user_id, 1, farm_id)
  if (memberOf(world, user_id, farm_id)) return
  const fresh = { level: 0, active_at: now(), is_worn: false, spent: 0, shop_orders: 0, restaurant_orders: 0 } as const
  world.farmMembers.push({ id: newId(world), user_id, farm_id, since: now(), ...fresh })
}

function leaveFarm(world: World, user_id: number, farm_id: number) {
  unfollow(world, user_id, 1, farm_id)
  const member = memberOf(world, user_id, farm_id)
  // Only a row without a card goes. The list is replaced, not changed in place, so don't hold on
  // to the old array.
  if (member?.level === 0) world.farmMembers = world.farmMembers.filter((one) => one !== member)
}

/** The member's tasks; those of the last step stay when everything has been reached. */
export function tasksOf(world: World, member: FarmMember) {
  if (!member.level) return []
  // A level above 0 is taken to mean that the farm has a card; openMemberCard refuses to open one
  // elsewhere.
  const { max_level } = cardOf(world, member.farm_id)!
  // Keyed by the task types that levelGoals gives out.
  const reached: Record<number, number> = {
    3: member.spent,
    4: Math.floor((now() - member.since) / day),
    5: member.shop_orders,
    6: member.restaurant_orders,
    7: member.shop_orders + member.restaurant_orders,
  }
  const hasRestaurant = world.restaurants.some(({ farm_id }) => farm_id === member.farm_id)
  // Without a restaurant, task 6 could never be done and would block every rise. At the top level
  // the goals are those of the level below: 5 of 5 shows the goals of 4.
  const wanted = levelGoals(Math.min(member.level, max_level - 1)).filter(([type]) => type !== 6 || hasRestaurant)
  return wanted.map(([type, number, exp]) => ({
    type,
    exp_type: type === 3 ? 'money' : 'number',
    current_number: reached[type],
    number,
    exp,
  }))
}

function progress(world: World, member: FarmMember) {
  const tasks = tasksOf(world, member)
  // Each task counts at most in full, so plenty of one can't make up for another. At level 1
  // without a restaurant, 15,000 fen, no days and one shop order give 40 + 0 + 20 + 10 = 70 of
  // 200.
  const part = tasks.map(({ exp, current_number, number }) => exp * Math.min(1, current_number / number))
  const sum = (numbers: number[]) => numbers.reduce((total, one) => total + one, 0)
  return { exp: Math.round(sum(part) * 10) / 10, totalExp: sum(tasks.map(({ exp }) => exp)) }
}

/**
 * Points for each yuan, by level. A card with more than five levels would need more rates here, or
 * the points become NaN.
 */
const pointRates = [0, 1, 1.1, 1.2, 1.3, 1.4]

/** A finished order brings a member points and experience, wakes a badge that had gone out, and may raise the level. */
export function rewardMember(
  world: World,
  user_id: number,
  farm_id: number,
  kind: 'shop' | 'restaurant',
  money: number,
) {
  const member = memberOf(world, user_id, farm_id)
  if (!member) return
  // Stands before the level check because a purchase also keeps a member without a card active.
  member.active_at = now()
  if (!member.level) return
  member.spent += money
  member[`${kind}_orders`]++
  // Uses the level before any rise, and drops fractions: 4550 fen at level 3 make 45.5 * 1.2 =
  // 54.6, so 54 points.
  const member_integrals = Math.floor((money / 100) * pointRates[member.level])
  const remark = kind === 'shop' ? '购买农产品' : '餐厅消费'
  world.points.push({ user_id, farm_id, remark, member_integrals, create_time: now() })
  const { max_level } = cardOf(world, farm_id)!
  // Runs after the counters have grown, so this order counts towards the rise. The counters aren't
  // reset, as the goals are totals since the card was opened. The check against max_level is
  // needed because at the top the tasks stay fulfilled.
  if (member.level < max_level && tasksOf(world, member).every((task) => task.current_number >= task.number))
    member.level++
}

/** A refund takes its points back, even where they have been spent. */
export function takeBackPoints(world: World, user_id: number, farm_id: number, money: number) {
  const member = memberOf(world, user_id, farm_id)
  if (!member?.level) return
  // Rounds before the sign is turned, so that 54.6 takes back 54, as many as were given at that
  // level; rounding afterwards would take 55.
  const member_integrals = -Math.floor((money / 100) * pointRates[member.level])
  world.points.push({ user_id, farm_id, remark: '订单退款，扣回积分', member_integrals, create_time: now() })
}

/**
 * Works without a card too, with the usual name for level 0. Colours are there for levels 0 to 5.
 */
export const levelRecord = (card: MemberCard | undefined, level: number) => ({
  level,
  name: card?.level_names[level] ?? '预备役',
  text_color: ['#262626', '#0b7a3b', '#0a7578', '#3550c8', '#b3262f', '#a34a00'][level],
})

export function memberRecord(world: World, member: FarmMember) {
  const card = cardOf(world, member.farm_id)
  const record = {
    id: member.id,
    user_id: member.user_id,
    farm_id: member.farm_id,
    status: Number(isActive(member)),
    level: member.level,
    level_snapshot: levelRecord(card, member.level),
    ...progress(world, member),
    max_level: card?.max_level ?? 0,
    discount_rate: card?.discount_rate ?? 0,
    user: personRecord(find(world.users, 'user_id', member.user_id)),
  }
  // The fields named here may be 0; the tests expect a status or exp of 0 to arrive as null.
  return sparse(record, 'status', 'level', 'exp', 'totalExp', 'max_level', 'discount_rate')
}

/** Points that nobody has spent for 360 days lapse; whatever takes points takes the oldest. */
function withLapsed(lines: PointsLine[]) {
  const shown: PointsLine[] = []
  // What is left of each gain, oldest first, and below it what was taken but not yet covered by
  // any gain.
  let gains: PointsLine[] = []
  let owed = 0
  function lapse(until: number) {
    // A gain is over at the very second when its 360 days are full.
    const isOver = ({ create_time }: PointsLine) => create_time + 360 * day <= until
    for (const gain of gains.filter(isOver))
      shown.push({
        ...gain,
        remark: '积分过期',
        member_integrals: -gain.member_integrals,
        create_time: gain.create_time + 360 * day,
      })
    gains = gains.filter((gain) => !isOver(gain))
  }
  // Sorts a copy, since the walk needs the lines oldest first and the caller's list should keep
  // its order.
  for (const line of [...lines].sort((one, other) => one.create_time - other.create_time)) {
    // Comes before the line is counted, so points already over can't pay for a later spending.
    lapse(line.create_time)
    shown.push(line)
    // Copies the gain, because its amount shrinks below while the shown line must keep the full
    // sum.
    if (line.member_integrals > 0) gains.push({ ...line })
    else owed -= line.member_integrals
    // Takes from the oldest gains until nothing is owed or none are left; the rest waits for the
    // next gain. After 100 gained and 130 taken, 30 stay owed, and a later gain of 50 leaves 20.
    while (owed && gains.length) {
      const taken = Math.min(owed, gains[0].member_integrals)
      owed -= taken
      gains[0].member_integrals -= taken
      if (!gains[0].member_integrals) gains.shift()
    }
  }
  // Catches the gains that ran out after the last line; then the list is turned newest first.
  lapse(now())
  return shown.reverse()
}

/**
 * Lapses are negative lines of their own, so the plain sum over withLapsed is the balance.
 */
const sumOf = (lines: PointsLine[]) => lines.reduce((sum, line) => sum + line.member_integrals, 0)
const pointsOf = (world: World, user_id: number, farm_id: unknown) =>
  withLapsed(world.points.filter((line) => line.user_id === user_id && line.farm_id === Number(farm_id)))

export const members: Domain = {
  seed: seedMembers,

  services: {
    '/api/ma/farmMember/user/followFarm': signedIn(({ world, me, body }) =>
      joinFarm(world, me.user_id, find(world.farms, 'farm_id', body.farm_id).farm_id),
    ),
    '/api/ma/farmMember/user/unFollowFarm': signedIn(({ world, me, body }) =>
      leaveFarm(world, me.user_id, Number(body.farm_id)),
    ),
    '/api/ma/farmMember/user/userMemberInfo': signedIn(({ world, me, body }) => {
      const member = memberOf(world, me.user_id, body.farm_id)
      return member ? memberRecord(world, member) : null
    }),
    '/api/ma/farmMember/user/query/memberInfo/:user': ({ world, params, body }) => {
      const member = memberOf(world, params.user, body.farm_id)
      return member ? memberRecord(world, member) : {}
    },
    '/api/ma/farmMember/user/query/memberInfoList/:farm': ({ world, params, body }) =>
      (body.user_ids as unknown[]).flatMap((user_id) => {
        const member = memberOf(world, user_id, params.farm)
        if (!member) return []
        const record = memberRecord(world, member)
        return [{ ...record, level_info: record.level_snapshot }]
      }),
    '/api/ma/farmMember/user/query/memberList': ({ world, body }) => {
      // The farm may be named inside search or beside it; the one inside goes first.
      const { farm_id = body.farm_id, user_name = '', level, order_by } = body.search ?? {}
      const weight = (member: FarmMember) => (order_by === 'total_order_money' ? member.spent : member.level)
      // A level of 0 is a real filter, and only null or undefined lets all levels through. The
      // name is checked on the finished records, and pages are cut last so that they count only
      // what matched.
      const found = world.farmMembers
        .filter((member) => member.farm_id === Number(farm_id) && (level == null || member.level === Number(level)))
        .sort((one, other) => weight(other) - weight(one))
        .map((member) => memberRecord(world, member))
        .filter(({ user }) => user.user_name.includes(user_name))
      return { items: onePage(found, body) }
    },
    '/api/ma/farmMember/user/getMemberTasksList': signedIn(({ world, me, body }) => {
      const member = memberOf(world, me.user_id, body.farm_id)
      const tasks = member ? tasksOf(world, member) : []
      return { items: tasks.map((task) => sparse(task, 'current_number')) }
    }),
    '/api/ma/farmMember/user/openMemberCard': signedIn(({ world, me, body }) => {
      const member = memberOf(world, me.user_id, body.farm_id)
      if (!member) throw refuse(400, '请先关注农场')
      if (!cardOf(world, member.farm_id)) throw refuse(400, '农场还没有开通会员卡')
      if (!/^\d{4}-\d\d-\d\d$/.test(body.birthday)) throw refuse(400, '请选择生日')
      // Only the numbers 0 and 1 pass; the text "1" is refused.
      if (![0, 1].includes(body.sex)) throw refuse(400, '请选择性别')
      // Opening again ends quietly here, or it would throw a higher level back to 1 and start the
      // days afresh.
      if (member.level) return
      Object.assign(member, { level: 1, since: now(), active_at: now() })
    }),
    '/api/ma/farmMember/user/accountInfo/:farm': signedIn(({ world, me, params }) => ({
      total_integrals: sumOf(pointsOf(world, me.user_id, params.farm)) || undefined,
    })),
    '/api/ma/farmMember/user/transactionList/:farm': signedIn(({ world, me, params, body }) => ({
      items: onePage(pointsOf(world, me.user_id, params.farm), body),
    })),
  },
}
