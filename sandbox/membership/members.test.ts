/*
 * Checks membership from following a farm to opening a card, rising a level, freezing and the
 * lapse of points. Requests go through ask, while the tests write straight into the world's rows
 * to set dates and counters that no request could set.
 */
import { expect, it } from 'vitest'
import { visit } from '../visit.ts'

it('makes a follower a member of level 0, and once a card is open one who pays less and gathers points', async () => {
  const { world, ask } = visit('newcomer')
  const member = async () => (await ask('/api/ma/farmMember/user/userMemberInfo', { farm_id: 203 })).data
  const open = () => ask('/api/ma/farmMember/user/openMemberCard', { farm_id: 203, birthday: '1999-01-01', sex: 0 })
  expect(await member()).toBeNull()
  expect(await open()).toMatchObject({ code: 400 })
  await ask('/api/ma/farmMember/user/followFarm', { farm_id: 203 })
  expect(await member()).toMatchObject({ level_snapshot: { level: 0 } })
  await open()
  // The second opening must change nothing: the level stays 1.
  await open()
  expect(await member()).toMatchObject({ level_snapshot: { level: 1 }, exp: null })

  await ask('/api/ma/farmMember/user/unFollowFarm', { farm_id: 203 })
  // Only the following ends; a membership with a card outlives it.
  expect(await member()).toMatchObject({ level_snapshot: { level: 1 } })
  expect(world.follows.some((one) => one.user_id === 1003 && one.type === 1)).toBe(false)
})

it('rewards an order once it is received, and raises the level when all tasks are done', async () => {
  const { world, ask, me } = visit()
  const member = world.farmMembers.find((one) => one.user_id === me.user_id && one.farm_id === 201)!
  const order = world.orders.find((one) => one.farm_id === 201 && one.status === 2)!
  // Meets every goal of level 3 beforehand, yet the level waits, since it is looked at only when
  // an order is rewarded. An active_at of 0 freezes the rights until then.
  Object.assign(member, { active_at: 0, spent: 90_000, since: 0, shop_orders: 11, restaurant_orders: 3 })
  const points = async () => (await ask('/api/ma/farmMember/user/accountInfo/201')).data.total_integrals as number
  const record = async () => (await ask('/api/ma/farmMember/user/userMemberInfo', { farm_id: 201 })).data
  expect(await record()).toMatchObject({ status: null })
  const before = await points()
  await ask('/api/ma/goodsOrder/group/confirmReceipt', { group_id: order.group_id })
  // The points follow the rate of level 3, though the same order lifts the member to 4.
  expect(await points()).toBe(before + Math.floor((order.bill.reality_price / 100) * 1.2))
  expect(member).toMatchObject({ level: 4, shop_orders: 12 })
  expect(await record()).toMatchObject({ status: 1 })
})

it('freezes the rights of who has bought nothing for 90 days, and lets points lapse after 360', async () => {
  const { world, ask, me } = visit()
  const at = (days: number, member_integrals: number) => ({
    user_id: me.user_id,
    farm_id: 201,
    remark: '',
    member_integrals,
    create_time: Date.now() / 1000 - days * 86_400,
  })
  world.points = [at(400, 100), at(380, -30), at(350, 50), at(2, -20)]
  const lines = (await ask('/api/ma/farmMember/user/transactionList/201', { page_size: 10, current_page: 0 })).data
    .items
  // The 100 lose 30 to the first spending, and the other 70 lapse 360 days after they came, 40
  // days ago. The last 20 come out of the 50, so 30 remain.
  expect(lines.map((line: { member_integrals: number }) => line.member_integrals)).toEqual([-20, -70, 50, -30, 100])
  expect((await ask('/api/ma/farmMember/user/accountInfo/201')).data).toEqual({ total_integrals: 30 })

  const member = world.farmMembers.find((one) => one.user_id === me.user_id && one.farm_id === 201)!
  const { status } = (await ask('/api/ma/farmMember/user/userMemberInfo', { farm_id: 201 })).data
  // Pushes the last purchase beyond 90 days; the status goes, the level stays.
  member.active_at -= 90 * 86_400
  const later = (await ask('/api/ma/farmMember/user/userMemberInfo', { farm_id: 201 })).data
  expect([status, later.status, later.level_snapshot.level]).toEqual([1, null, 3])
})
