/*
 * Offers coupons to buyers, hands out copies and works out what a copy saves on a purchase. A
 * `Coupon` is the farm's offer, a `CouponUser` one person's copy with its own times and status;
 * the rest is read from the offer at each call, so a withdrawal reaches copies already taken.
 * `validate` decides who may take a coupon, `isValid` whether a copy is usable, and `tryCoupon`
 * what it takes off given lines. Neither `tryCoupon` nor `chosenCoupon` changes the copy.
 */
import { isFollowed } from '../account/follows.ts'
import { personRecord } from '../account/people.ts'
import {
  day,
  find,
  newId,
  now,
  onePage,
  refuse,
  signedIn,
  startOfDay,
  type Domain,
  type User,
  type World,
} from '../domain.ts'
import { memberLevel } from '../membership/members.ts'
import { billLine, goodsCost, type LineBill } from '../purchase/bill.ts'
import { seedCoupons } from './couponSeed.ts'

declare module '../domain.ts' {
  interface World {
    coupons: Coupon[]
    couponUsers: CouponUser[]
  }
}

/** Some money off, as a farm offers it. */
export interface Coupon {
  coupon_id: number
  farm_id: number
  /** 1 from `limit` on, 2 for any amount, 3 for plots: that one stands only in the farm's own list. */
  type: 1 | 2 | 3
  title: string
  /** Fen. */
  discount: number
  /** 1 for any amount, 2 from `limit` on. */
  limit_type: 1 | 2
  /**
   * Fen; it counts only with a `limit_type` of 2.
   */
  limit: number
  /** 1 for all goods of the farm, 2 only for these. */
  scope: 1 | 2
  /**
   * Read only with a `scope` of 2, and empty otherwise.
   */
  goods_ids: number[]
  validity_start: number
  validity_end: number
  /** Seconds that it can be used once somebody has it, in whole days; never after `validity_end`. */
  validity_time: number
  total: number
  /**
   * Falls by one with each copy taken, while `total` stays as issued.
   */
  stock: number
  /** Until when it is given out. */
  end_time: number
  /** The farm has taken it back; those that people hold are lost too. */
  is_withdrawn: boolean
}

/** A coupon that somebody has. */
export interface CouponUser {
  coupon_user_id: number
  coupon_id: number
  user_id: number
  start_time: number
  end_time: number
  /** 1 unused, 2 used. */
  status: 1 | 2
}

/**
 * Throws when the coupon has no record, so coupons that people hold must stay in `world.coupons`;
 * that is why withdrawal is a flag.
 */
const couponOf = (world: World, { coupon_id }: CouponUser) => find(world.coupons, 'coupon_id', coupon_id)
/**
 * Nobody signed in means an undefined id, which matches no copy, so the result is empty.
 */
const heldBy = (world: World, me: User | undefined) =>
  world.couponUsers.filter(({ user_id }) => user_id === me?.user_id)
/**
 * Both the first and the last second count. Validity is worked out at each call and stored
 * nowhere.
 */
const isValid = (world: World, held: CouponUser) =>
  held.status === 1 && held.start_time <= now() && now() <= held.end_time && !couponOf(world, held).is_withdrawn
/** What buyers of goods can find. */
const forGoods = ({ coupons }: World) => coupons.filter(({ type }) => type !== 3)

/**
 * The farm is compared first, so goods of another farm don't fit even if `goods_ids` names them.
 * Unknown goods refuse the request.
 */
const covers = (world: World, { farm_id, scope, goods_ids }: Coupon, goods_id: number) =>
  find(world.goods, 'goods_id', goods_id).farm_id === farm_id && (scope === 1 || goods_ids.includes(goods_id))

/** The coupon of a farm among those that somebody wants to use. */
export function chosenCoupon(world: World, me: User, farm_id: number, chosen: { coupon_user_id: unknown }[] = []) {
  // Searching only the person's own copies refuses somebody else's id. All chosen ids are looked
  // up before the farm is considered, so one unknown id refuses the call whatever farm it was
  // meant for.
  const held = chosen.map((one) => find(heldBy(world, me), 'coupon_user_id', one.coupon_user_id, '没有这张优惠券'))
  const fitting = held.filter((one) => couponOf(world, one).farm_id === farm_id)
  if (fitting.length > 1) throw refuse(400, '同一农场每单只能用一张优惠券')
  return fitting[0] as CouponUser | undefined
}

/** What a coupon takes off these lines; a reason says why it can't be used. */
export function tryCoupon(world: World, held: CouponUser, lines: (LineBill & { goods_id: number })[]) {
  const coupon = couponOf(world, held)
  const not = (reason: string) => ({ off: 0, reason })
  // Used and withdrawn copies would fail `isValid` as well; asking first gives them their own
  // reason instead of the one about dates.
  if (held.status === 2) return not('已使用')
  if (coupon.is_withdrawn) return not('该优惠券已失效')
  if (!isValid(world, held)) return not('不在有效期内')
  const covered = lines.filter(({ goods_id }) => covers(world, coupon, goods_id))
  if (!covered.length) return not('所选商品不能使用此券')
  const cost = goodsCost(covered)
  // Only the covered lines count towards the limit: with a limit of 10000 and 8550 covered, 1450
  // is missing and the reason says 14.50.
  const missing = coupon.limit_type === 2 ? coupon.limit - cost : 0
  if (missing > 0) return not(`还差${(missing / 100).toFixed(2)}元可用`)
  // Never more than the covered lines cost: 500 off goods for 300 takes 300.
  return { off: Math.min(coupon.discount, cost), reason: '' }
}

/** Whether somebody can have a coupon now. */
function validate(world: World, me: User | undefined, { coupon_id, farm_id, is_withdrawn }: Coupon) {
  const not = (reject_type: number, reason: string) => ({ value: false, reject_type, reason })
  if (is_withdrawn) return not(1, '该优惠券已失效')
  // Only a valid copy stands in the way, so a coupon can be taken again once the earlier copy is
  // used or has run out.
  if (heldBy(world, me).some((one) => one.coupon_id === coupon_id && isValid(world, one))) return not(3, '您已领取过')
  // Without a signed-in person there is nobody whose following could be checked, so this step is
  // passed over.
  if (me && !isFollowed(world, me.user_id, 1, farm_id)) return not(4, '请先关注农场')
  return { value: true, reject_type: 0, reason: '' }
}

function couponRecord(world: World, me: User | undefined, coupon: Coupon) {
  const { farm_id, name, header } = find(world.farms, 'farm_id', coupon.farm_id)
  // A day begun counts in full: 36 hours before the end this is 2, and a `validity_time` of 7 days
  // is shown as 2 days. After the end it is shown as 0.
  const daysLeft = Math.ceil((coupon.validity_end - now()) / day)
  return {
    ...coupon,
    validity_time: Math.min(coupon.validity_time, Math.max(0, daysLeft) * day),
    farm: { farm_id, name, header },
    coupon_scope_text: name,
    coupon_user: heldBy(world, me).filter((one) => one.coupon_id === coupon.coupon_id && isValid(world, one)),
    validate_struct: validate(world, me, coupon),
  }
}

/** A coupon in somebody's pocket, with a time of its own. */
export function holdingRecord(world: World, held: CouponUser) {
  // Passing nobody keeps `coupon_user` empty and skips the question of following; the outer
  // `validate_struct` speaks of this copy instead.
  const coupon = couponRecord(world, undefined, couponOf(world, held))
  return {
    ...held,
    farm_id: coupon.farm_id,
    coupon,
    validate_struct: { value: isValid(world, held), reason: '', reject_type: 0 },
  }
}

const isOffered = ({ is_withdrawn, stock, end_time }: Coupon) => !is_withdrawn && stock > 0 && now() <= end_time

/** The lines that somebody thinks of buying, with today's prices. */
const readLines = (world: World, me: User, wanted: { id: unknown; qty: unknown }[] = []) =>
  wanted.map(({ id, qty }) => {
    const sku = find(world.skus, 'goods_sku_id', id)
    const { goods_id, farm_id } = find(world.goods, 'goods_id', sku.goods_id)
    // A quantity that is missing, 0 or no number counts as 1. Membership is looked up for the farm
    // of each line, since lines may come from several.
    return { goods_id, ...billLine(sku, Number(qty) || 1, !!memberLevel(world, me.user_id, farm_id)) }
  })

const page = <Row>(rows: Row[], body: object) => ({ items: onePage(rows, body), pageInfo: { total: rows.length } })

export const coupons: Domain = {
  seed: seedCoupons,

  services: {
    '/api/ma/coupon/receiveList': ({ world, me, body }) => {
      const { farm_id, goods_ids, available } = body.search ?? {}
      if (farm_id && body.current_page === undefined) throw refuse(400, '缺少页码')
      // The last filter needs `coupon_user`, so it has to follow `couponRecord`. A coupon of which
      // the asker holds a valid copy stays listed even when it is sold out or no longer given out.
      const found = forGoods(world)
        .filter((coupon) => !farm_id || coupon.farm_id === Number(farm_id))
        .filter((coupon) => !goods_ids || goods_ids.some((id: unknown) => covers(world, coupon, Number(id))))
        .map((coupon) => couponRecord(world, me, coupon))
        .filter((coupon) => (available ? isOffered(coupon) : now() <= coupon.end_time) || coupon.coupon_user.length)
      return { list: page(found, body) }
    },
    '/api/ma/coupon/receiveDetail/:coupon': ({ world, me, params }) =>
      couponRecord(world, me, find(forGoods(world), 'coupon_id', params.coupon)),
    '/api/ma/coupon/receiveHistory/:coupon': ({ world, params, body }) => {
      const held = world.couponUsers.filter(({ coupon_id }) => coupon_id === Number(params.coupon))
      // `filter` has made a new array, so reversing it leaves the world's order alone. People are
      // looked up only for the page that is sent.
      const { items, pageInfo } = page(held.reverse(), body)
      const withUser = (one: CouponUser) => ({
        ...holdingRecord(world, one),
        user: personRecord(find(world.users, 'user_id', one.user_id)),
      })
      return { items: items.map(withUser), pageInfo }
    },

    '/api/ma/coupon/receive/:coupon': signedIn(({ world, me, params }) => {
      const coupon = find(forGoods(world), 'coupon_id', params.coupon)
      // All refusals come before the stock falls and the copy is stored, so a refused request
      // changes nothing. `validate` doesn't look at stock or `end_time`, hence the two checks
      // after it.
      const { value, reason } = validate(world, me, coupon)
      if (!value) throw refuse(400, reason)
      if (coupon.stock <= 0) throw refuse(400, '优惠劵已被领完')
      if (now() > coupon.end_time) throw refuse(400, '该优惠券已过期')
      coupon.stock--
      world.couponUsers.push({
        coupon_user_id: newId(world),
        coupon_id: coupon.coupon_id,
        user_id: me.user_id,
        start_time: now(),
        end_time: Math.min(startOfDay(now() + coupon.validity_time) + day - 1, coupon.validity_end),
        status: 1,
      })
    }),

    '/api/ma/coupon/list': signedIn(({ world, me, body }) => {
      const { legal_use, status, expired_unused } = body.search ?? {}
      // The conditions add up, and one that isn't sent lets everything pass. `expired_unused` also
      // finds unused copies whose coupon was withdrawn.
      const found = heldBy(world, me).filter(
        (one) =>
          (!legal_use || isValid(world, one)) &&
          (!status || one.status === Number(status)) &&
          (!expired_unused || (one.status === 1 && !isValid(world, one))),
      )
      const { items, pageInfo } = page(found.reverse(), body)
      return { items: items.map((one) => holdingRecord(world, one)), pageInfo }
    }),

    '/api/ma/coupon/sceneList': signedIn(({ world, me, body }) => {
      const lines = readLines(world, me, body.associate_map)
      // Valid copies that don't fit these lines stay in the list with their reason; saving 0, they
      // sort behind those that take something off.
      const found = heldBy(world, me)
        .filter((one) => isValid(world, one))
        .map((one) => ({ one, ...tryCoupon(world, one, lines) }))
        .sort((one, other) => other.off - one.off)
      const { items, pageInfo } = page(found, body)
      const withReason = ({ one, reason }: (typeof found)[number]) => ({
        ...holdingRecord(world, one),
        validate_struct: { value: !reason, reason, reject_type: 0 },
      })
      return { items: items.map(withReason), pageInfo }
    }),

    '/api/ma/goods/coupon/getMaxCoupon': ({ world, me, body }) =>
      (body.goods_ids ?? []).flatMap((id: unknown) => {
        const goods_id = Number(id)
        // Compares the face value alone: 2000 off from 12000 on goes before 1000 off from 4000 on,
        // whatever the goods cost.
        const [best] = forGoods(world)
          .filter((coupon) => isOffered(coupon) && covers(world, coupon, goods_id))
          .sort((one, other) => other.discount - one.discount)
        // An empty array vanishes in `flatMap`, so goods without a coupon get no entry.
        return best ? { goods_id, coupon: couponRecord(world, me, best) } : []
      }),
  },
}
