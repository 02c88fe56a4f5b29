import { toast } from '@/host'
import { ask, change } from '@/utils/api'
import { plainYuan } from '@/utils/money'
import type { PageRequest } from '@/utils/pager'
import { recordIn } from '@/utils/record'
import { wholeCoupon, type CouponRecord, type ToldCoupon } from './coupons'

// Coupons that farms give out, for whoever wants one.

declare module '@/utils/api' {
  interface Services {
    '/api/ma/coupon/receiveList': (sent: Partial<PageRequest> & { search: Search }) => {
      list?: { items?: ToldCoupon[] }
    }
    '/api/ma/coupon/receiveDetail/:coupon': (sent: { coupon: string }) => ToldCoupon
    '/api/ma/coupon/receive/:coupon': (sent: { coupon: number }) => void
  }
}

interface Search {
  goods_ids?: string[]
  farm_id?: number
  /** Only what can still be received, or is held already. */
  available?: true
}

/** The coupons that fit, each with the server's verdict on receiving it; nothing when the server refused. */
export async function loadOffers(search: Search, page: Partial<PageRequest> = {}) {
  const wanted = { page_size: 999, ...page, search }
  const found = recordIn(await ask('/api/ma/coupon/receiveList', wanted))
  return found && (found.list?.items ?? []).map(wholeCoupon)
}

export async function loadOffer(coupon: string) {
  const found = await ask('/api/ma/coupon/receiveDetail/:coupon', { coupon }, { tell: 'always' })
  return found && wholeCoupon(found)
}

/** Such as "满100元优惠15元". */
export const offerText = ({ limit_type, limit, discount }: CouponRecord) =>
  `${limit_type === 2 ? `满${plainYuan(limit)}元` : ''}优惠${plainYuan(discount)}元`

/** `follow`: the farm must be followed first; `closed`: there is no having it, for the reason that the server gives. */
export function offerState({ validate_struct, coupon_user }: CouponRecord) {
  const { value, reject_type } = validate_struct
  if (value) return 'open'
  if (reject_type === 4) return 'follow'
  return reject_type === 3 || coupon_user?.length ? 'held' : 'closed'
}

/** How `StoreCoupon` shows an offer. */
export function offerLook(coupon: CouponRecord) {
  const state = offerState(coupon)
  if (state === 'held') return { btnText: '立即使用', useNumber: 1 }
  const isLapsed = state === 'closed' && coupon.validate_struct.reject_type === 1
  return { btnText: '立即领取', useNumber: isLapsed ? 3 : 0, isRed: state !== 'closed' }
}

function obstacle(coupon: CouponRecord) {
  const { reject_type, reason } = coupon.validate_struct
  const state = offerState(coupon)
  if (state === 'follow') return '请先关注农场'
  if (coupon.stock <= 0) return '优惠劵已被领完'
  if (coupon.end_time * 1000 < Date.now()) return '该优惠券已过期'
  if (state === 'open') return ''
  return reject_type === 1 ? '该优惠券已失效' : reason || '该优惠券暂时不能领取'
}

/** Takes the coupon, or says why that is not possible; true when the user has it now. See `change` for `reload`. */
export async function receiveCoupon(coupon: CouponRecord, reload: () => unknown) {
  const reason = obstacle(coupon)
  if (reason) toast(reason, { mask: true })
  if (reason) return false
  return change('/api/ma/coupon/receive/:coupon', { coupon: coupon.coupon_id }, reload)
}
