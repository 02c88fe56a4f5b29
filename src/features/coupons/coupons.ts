import type { CouponUserRecord } from '@/features/purchase/coupons'
import { apiRequest } from '@/utils/api'
import type { PageRequest } from '@/utils/pager'

interface CouponPage {
  items: CouponUserRecord[]
  pageInfo: { total: number }
}

/** Which of the user's coupons: those of use, those that were used (status 2), or those that ended before. */
export type Held = { legal_use: true } | { status: 2 } | { expired_unused: true }

/** The user's coupons, with how many there are in all; nothing when the server refused. */
export async function loadHeldCoupons(search: Held, page: PageRequest) {
  const { code, data } = await apiRequest<CouponPage>('/api/ma/coupon/list', { ...page, search })
  return code === 200 ? { coupons: data.items, total: data.pageInfo.total } : undefined
}

/** Who has received a coupon, the last one first. */
export async function loadReceivers(coupon_id: string, page: PageRequest) {
  const { code, data } = await apiRequest<CouponPage>(`/api/ma/coupon/receiveHistory/${coupon_id}`, page)
  return code === 200 ? data.items : undefined
}

/** The farm's page, on its shop. */
export const shopOf = (farm_id: number) => ['/package3/pages/farm/farm', { id: farm_id, open: 1 }] as const
