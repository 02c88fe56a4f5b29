/*
 * Follows a coupon through the services themselves: a farmer issues it, a buyer finds, takes and
 * holds it, and the farm takes it back. `market` gives each test a sandbox of its own with the
 * clock stopped at noon, issues the given coupons and returns shortcuts to what is offered and
 * what is held.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { hero } from '../account/people.ts'
import { day, startOfDay } from '../domain.ts'
import { visit } from '../visit.ts'

const farmer = 'farmer'
/**
 * Months count from 0 here, so this is the 10th of May. Midnight UTC is 8:00 in China on that same
 * day, and `startOfDay` goes back to China's midnight.
 */
const noon = startOfDay(Date.UTC(2027, 4, 10) / 1000) + 12 * 3600

/** A buyer of a farm whose owner issues coupons. */
async function market(...issued: object[]) {
  // Only `Date` stands still; real timers keep running, so awaited requests can finish.
  vi.useFakeTimers({ toFake: ['Date'], now: noon * 1000 })
  onTestFinished(() => void vi.useRealTimers())
  const sandbox = visit()
  const { world, ask } = sandbox
  // Without the seeded coupons the tests can expect exact lists.
  world.coupons = []
  world.couponUsers = []
  for (const ticket of issued) {
    const { code } = await ask('/api/couponAdd', { limit: 500, quota: 100, total: 3, type: 1, ...ticket }, farmer)
    expect(code).toBe(200)
  }
  const offers = async () =>
    (await ask('/api/ma/coupon/receiveList', { current_page: 0, search: { farm_id: 201 } })).data.list.items
  const held = async (search: object) => (await ask('/api/ma/coupon/list', { search })).data.items
  return { ...sandbox, offers, held }
}

it('keeps a coupon as its farm has issued it, and those for plots from buyers of goods', async () => {
  const nextYear = noon + 365 * day
  const { world, ask, offers, held } = await market({ end: nextYear }, { type: 3, end: nextYear })
  const { list } = (await ask('/api/farmCoupon', { type: 1 }, farmer)).data
  expect(list).toMatchObject([
    { type: 3, end: nextYear },
    { type: 1, end: nextYear },
  ])

  const [offer, ...others] = await offers()
  expect([offer, others]).toMatchObject([{ discount: 500, validity_time: 365 * day }, []])
  const { goods_id } = world.goods.find(({ farm_id, status }) => farm_id === 201 && status)!
  const { data: best } = await ask('/api/ma/goods/coupon/getMaxCoupon', { goods_ids: [goods_id] })
  expect(best).toMatchObject([{ coupon: { coupon_id: offer.coupon_id } }])

  // The first in the list is the coupon for plots, which `receive` doesn't find.
  expect((await ask(`/api/ma/coupon/receive/${list[0].coupon_id}`)).code).toBe(400)
  expect((await ask(`/api/ma/coupon/receive/${offer.coupon_id}`)).code).toBe(200)
  // The end of the last day would fall after noon, when the coupon itself ends, so the earlier
  // time wins.
  expect(await held({ legal_use: true })).toMatchObject([{ end_time: nextYear }])
})

it('lets a coupon live to the end of its last day, and ends it when its farm takes it back', async () => {
  const { world, ask, offers, held } = await market({ end: noon + 60 * day })
  world.coupons[0].validity_time = 7 * day
  const [{ coupon_id }] = await offers()
  await ask(`/api/ma/coupon/receive/${coupon_id}`)
  const [{ end_time }] = await held({ legal_use: true })
  // Day 0 is today, so seven days more end with the last second before day 8 begins.
  expect(end_time).toBe(startOfDay(noon) + 8 * day - 1)

  await ask('/api/couponDel', { coupon_id }, farmer)
  expect(await held({ legal_use: true })).toEqual([])
  expect(await held({ expired_unused: true })).toMatchObject([{ coupon: { coupon_id } }])
  // Taking a coupon back leaves the buyer's copy as it was, still unused.
  expect(world.couponUsers).toMatchObject([{ user_id: hero(world, 'buyer').user_id, status: 1 }])
})
