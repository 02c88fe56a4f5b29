/*
 * Follows one activity from its last free place to its cancellation, with the buyer and the
 * newcomer competing for places and the farmer calling it off. The steps build on each other: each
 * expectation depends on the holds and payments made before it.
 */
import { expect, it } from 'vitest'
import { hero, type Hero } from '../account/people.ts'
import { visit } from '../visit.ts'

it('keeps the last place for who is paying, and gives everybody their money when the activity is called off', async () => {
  const { world, ask } = visit()
  const [activity] = world.activities
  const { activity_id, reality } = activity!
  const others = world.signUps.filter((one) => one.activity_id === activity_id).length
  const join = (as: Hero) =>
    ask('/api/joinActivity', { activity_id, reality, name: '林晓雨', mobile: '13800001001' }, as)
  const pay = ({ data }: { data: { payment: { prepayid: string } } }) =>
    ask('/payments', { prepayid: data.payment.prepayid, outcome: 'paid' })
  const taken = async (as: Hero) =>
    (await ask('/api/detailContent', { type: 4, object_id: activity_id }, as)).data.data.already

  // Leaves exactly one place: with 14 sign-ups the number becomes 15.
  activity!.number = others + 1
  await join('buyer')
  // The place held for the buyer counts for the newcomer but not for the buyer.
  expect([await taken('buyer'), await taken('newcomer')]).toEqual([others, others + 1])
  expect(await join('newcomer')).toMatchObject({ code: 400, message: '名额已经满了' })
  const other = await join('buyer') // on another phone
  const sheet = await join('buyer')
  // Ends one of the buyer's holds; the others still keep the place, so the newcomer is refused
  // again.
  await ask('/payments', { prepayid: other.data.payment.prepayid, outcome: 'cancelled' })
  expect(await join('newcomer')).toMatchObject({ code: 400, message: '名额已经满了' })
  expect(await pay(sheet)).toMatchObject({ code: 200 })

  activity!.number++
  const late = await join('newcomer')
  // These are the live wallets, so the balances are copied as numbers before they change.
  const [lin, zhou] = [hero(world, 'buyer').wallet, hero(world, 'farmer').wallet]
  const before = [lin.balance, zhou.balance]
  await ask('/api/contentDeleted', { type: 4, object_id: activity_id }, 'farmer')
  // The buyer gets one fee back and the farmer pays `others + 1` of them; the newcomer's unpaid
  // hold costs nothing.
  expect([lin.balance, zhou.balance]).toEqual([before[0]! + reality, before[1]! - (others + 1) * reality])
  const told = world.messages.filter(({ object_id, tittle }) => object_id === activity_id && tittle === '活动取消')
  expect(told).toHaveLength(others + 1)
  expect(await pay(late)).toMatchObject({ code: 400, message: '活动已经取消' })
})
