import { expect, it } from 'vitest'
import { visit } from '../visit.ts'

it('makes a follower a member of level 0, and once a card is open one who pays less and gathers points', async () => {
  const { world, ask } = visit('newcomer')
  const member = async () => (await ask('/api/ma/farmMember/user/userMemberInfo', { farm_id: 203 })).data
  const open = () => ask('/api/ma/farmMember/user/openMemberCard', { farm_id: 203, birthday: '1999-01-01' })
  expect(await member()).toBeNull()
  expect(await open()).toMatchObject({ code: 400 })
  await ask('/api/ma/farmMember/user/followFarm', { farm_id: 203 })
  expect(await member()).toMatchObject({ level_snapshot: { level: 0 } })
  await open()
  await open()
  expect(await member()).toMatchObject({ level_snapshot: { level: 1 }, exp: 0 })

  await ask('/api/ma/farmMember/user/unFollowFarm', { farm_id: 203 })
  expect(await member()).toMatchObject({ level_snapshot: { level: 1 } })
  expect(world.follows.some((one) => one.user_id === 1003 && one.type === 1)).toBe(false)
})

it('rewards an order once it is received, and raises the level when all tasks are done', async () => {
  const { world, ask, me } = visit()
  const member = world.farmMembers.find((one) => one.user_id === me.user_id && one.farm_id === 201)!
  const order = world.orders.find((one) => one.farm_id === 201 && one.status === 2)!
  Object.assign(member, { status: 0, spent: 90_000, since: 0, shop_orders: 11, restaurant_orders: 3 })
  const points = async () => (await ask('/api/ma/farmMember/user/accountInfo/201')).data.total_integrals as number
  const before = await points()
  await ask('/api/ma/goodsOrder/group/confirmReceipt', { group_id: order.group_id })
  expect(await points()).toBe(before + Math.floor((order.bill.reality_price / 100) * 1.2))
  expect(member).toMatchObject({ status: 1, level: 4, shop_orders: 12 })
})
