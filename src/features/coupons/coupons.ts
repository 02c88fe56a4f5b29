import type { ListedGoods } from '@/features/goods/goods'
import { ask, type Lacking } from '@/utils/api'
import { formatTime } from '@/utils/format'
import { isSameId } from '@/utils/ids'
import { askList, type PageRequest } from '@/utils/pager'
import { recordIn } from '@/utils/record'

// Money is in fen, times are in seconds.

/** The server's verdict on using a coupon, or on receiving it. */
interface CouponValidation {
  value: boolean
  reason: string
  /** 1 no longer valid, 3 held already, 4 the farm must be followed first. */
  reject_type?: number
}

/** A coupon as its farm issues it. */
export interface CouponRecord {
  coupon_id: number
  title: string
  discount: number
  /** What the goods must cost at least, for limit_type 2. */
  limit: number
  /** 1 without a threshold, 2 with one. */
  limit_type: 1 | 2
  /** 1 everything the farm sells, 2 some goods. */
  scope: number
  coupon_scope_text: string
  validity_start: number
  validity_end: number
  /** How long it lasts once received. */
  validity_time: number
  total: number
  stock: number
  end_time: number
  farm: { farm_id: number; name: string; header: string }
  /** Those that the user holds of it. */
  coupon_user: Pick<CouponUserRecord, 'start_time' | 'end_time'>[]
  validate_struct: CouponValidation
}

/** A coupon that somebody holds. */
export interface CouponUserRecord {
  coupon_user_id: number
  farm_id: number
  start_time: number
  end_time: number
  coupon: CouponRecord
  validate_struct: CouponValidation
  user?: { header: string; user_name: string }
  /** Chosen for the order. */
  checked?: boolean
}

const untold = {
  farm: { farm_id: 0, name: '', header: '' },
  coupon_user: [],
  validate_struct: { value: false, reason: '' },
}
export type ToldCoupon = Lacking<CouponRecord, keyof typeof untold>
export type ToldHolding = Lacking<Omit<CouponUserRecord, 'coupon'>, 'validate_struct'> & { coupon: ToldCoupon }

/** A coupon with what its server has left out: without a verdict there is no using it. */
export const wholeCoupon = (coupon: ToldCoupon): CouponRecord => ({ ...untold, ...coupon })
export const wholeHolding = ({ coupon, ...held }: ToldHolding): CouponUserRecord => ({
  validate_struct: untold.validate_struct,
  ...held,
  coupon: wholeCoupon(coupon),
})

declare module '@/utils/api' {
  interface Services {
    '/api/ma/goods/coupon/getMaxCoupon': (sent: { goods_ids: number[] }) => { goods_id: number; coupon: CouponRecord }[]
    /** Those that the user holds. */
    '/api/ma/coupon/list': (sent: PageRequest & { search: Held }) => CouponPage
    '/api/ma/coupon/receiveHistory/:coupon': (sent: PageRequest & { coupon: string }) => CouponPage
  }
}

/** Such as "2024.03.09-2024.04.09". */
export const validityText = (start: number, end: number) => `${formatTime(start, 'Y.M.D')}-${formatTime(end, 'Y.M.D')}`

/** Tells cards of goods their best coupons. Without an answer they stand as they are. */
export async function addBestCoupons(goods: ListedGoods[]) {
  if (!goods.length) return
  const goods_ids = goods.map(({ goods_id }) => goods_id)
  const best = await ask('/api/ma/goods/coupon/getMaxCoupon', { goods_ids }).catch(() => undefined)
  for (const { goods_id, coupon } of best ?? []) {
    const one = goods.find((card) => isSameId(card.goods_id, goods_id))
    if (one) one.maxCoupon = coupon
  }
}

interface CouponPage {
  items?: ToldHolding[]
  pageInfo?: { total: number }
}

/** Which of the user's coupons: those of use, those that were used (status 2), or those that ended before. */
export type Held = { legal_use: true } | { status: 2 } | { expired_unused: true }

/** The user's coupons, with how many there are in all; nothing when the server refused. */
export async function loadHeldCoupons(search: Held, page: PageRequest) {
  const found = recordIn(await ask('/api/ma/coupon/list', { ...page, search }))
  return found && { coupons: (found.items ?? []).map(wholeHolding), total: found.pageInfo?.total ?? 0 }
}

/** Who has received a coupon, the last one first. */
export const loadReceivers = (coupon: string, page: PageRequest) =>
  askList('/api/ma/coupon/receiveHistory/:coupon', { ...page, coupon })

/** The farm's page, on its shop. */
export const shopOf = (farm_id: number) => ['/package3/pages/farm/farm', { id: farm_id, open: 1 }] as const
