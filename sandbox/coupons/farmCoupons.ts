/*
 * Lets a farm's owner list, issue and withdraw coupons in the same `world.coupons` that buyers
 * read. The farm comes from `ownFarm` for whoever is signed in, not from the request. Names shift
 * on the way: `limit` and `quota` of a request are stored as `discount` and `limit`, and `record`
 * turns them back for the list.
 */
import { day, find, newId, now, onePage, refuse, signedIn, type Domain } from '../domain.ts'
import { ownFarm } from '../farm/farms.ts'
import type { Coupon } from './coupons.ts'

/** The farm's own coupons in the words of its back office, where the discount is the limit. */
const record = ({ coupon_id, type, discount, limit_type, limit, total, validity_start, end_time }: Coupon) => ({
  coupon_id,
  type,
  limit: discount,
  quota: limit_type === 2 ? limit : 0,
  total,
  create_time: validity_start,
  end: end_time,
})

/** What a farm's owner does with its coupons. */
export const farmCoupons: Domain = {
  services: {
    '/api/farmCoupon': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      const isOver = ({ end_time }: Coupon) => end_time < now()
      const mine = world.coupons.filter((coupon) => coupon.farm_id === farm_id && !coupon.is_withdrawn)
      // Type 2 asks for those that have ended, anything else for those still running; one that
      // ends this very second still runs.
      const wanted = mine.filter((coupon) => isOver(coupon) === (Number(body.type) === 2))
      return { list: onePage(wanted.reverse(), body).map(record) }
    }),
    '/api/couponAdd': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      const type = ([1, 2, 3] as const).find((kind) => kind === Number(body.type))
      const [discount, limit, total, end] = [body.limit, body.quota, body.total, body.end].map(Number)
      if (!type) throw refuse(400, '请选择优惠券类型')
      // `isInteger` is false for NaN, so a missing amount is refused too. A quota of 0 passes and
      // makes the coupon good for any amount.
      if (![discount, limit, total].every(Number.isInteger) || discount <= 0 || total <= 0)
        throw refuse(400, '请填写正确的金额和数量')
      if (end <= now()) throw refuse(400, '截止时间已过')
      // `validity_time` is rounded up to whole days: an end in 36 hours gives 2 days, and
      // `validity_end` still cuts a copy off at the true end.
      world.coupons.push({
        coupon_id: newId(world),
        farm_id,
        type,
        title: ['满减优惠券', '无门槛优惠券', '签约优惠券'][type - 1],
        discount,
        limit_type: limit ? 2 : 1,
        limit,
        scope: 1,
        goods_ids: [],
        validity_start: now(),
        validity_end: end,
        validity_time: Math.ceil((end - now()) / day) * day,
        total,
        stock: total,
        end_time: end,
        is_withdrawn: false,
      })
    }),
    '/api/couponDel': signedIn(({ world, me, body }) => {
      const coupon = find(world.coupons, 'coupon_id', body.coupon_id)
      if (coupon.farm_id !== ownFarm(world, me)) throw refuse(403, '只能删除自己农场的优惠券')
      coupon.is_withdrawn = true
    }),
  },
}
