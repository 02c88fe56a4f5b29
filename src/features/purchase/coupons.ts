import { reactive } from 'vue'
import { apiRequest } from '@/utils/api'
import { formatTime } from '@/utils/format'
import type { ListedGoods } from './goods'

// Money is in fen, times are in seconds.

/** The server's verdict on using a coupon, or on receiving it. */
export interface CouponValidation {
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
  limit_type: number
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
  coupon_user: unknown[]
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

/** Such as "2024.03.09-2024.04.09". */
export const validityText = (start: number, end: number) => `${formatTime(start, 'Y.M.D')}-${formatTime(end, 'Y.M.D')}`

/** Tells cards of goods their best coupons. Without an answer they stand as they are. */
export async function addBestCoupons(goods: ListedGoods[]) {
  if (!goods.length) return
  const goods_ids = goods.map(({ goods_id }) => goods_id)
  const best = apiRequest<{ goods_id: number; coupon: CouponRecord }[]>('/api/ma/goods/coupon/getMaxCoupon', {
    goods_ids,
  })
  const { code, data } = await best.catch(() => ({ code: 0, data: [] }))
  if (code !== 200) return
  for (const { goods_id, coupon } of data) {
    const one = goods.find((card) => card.goods_id === goods_id)
    if (one) one.maxCoupon = coupon
  }
}

interface Options {
  /** What is being bought. */
  goods: () => { id: number; qty: number }[]
  /** One coupon for each farm, instead of one in all. */
  perFarm?: boolean
}

/** The coupons that fit what is being bought, and the choice among them. */
export function useCoupons({ goods, perFarm = false }: Options) {
  let askedFor = ''
  const coupons = reactive({
    all: [] as CouponUserRecord[],
    usable: [] as CouponUserRecord[],

    /** The `coupon` block of an order. */
    get chosen() {
      return coupons.usable.filter(({ checked }) => checked).map(({ coupon_user_id }) => ({ coupon_user_id }))
    },

    /** The list belongs to other goods, or to another number of them. */
    isOutdated: () => askedFor !== JSON.stringify(goods()),

    /** Asks again which coupons fit; the chosen ones stay chosen as long as they do. */
    async load() {
      const asked = (askedFor = JSON.stringify(goods()))
      const { code, data } = await apiRequest<{ items: CouponUserRecord[] }>('/api/ma/coupon/sceneList', {
        scene_type: 1,
        associate_map: goods(),
        search: { legal_use: true },
        page_size: 999,
      })
      if (code !== 200 || asked !== askedFor) return
      const chosen = new Set(coupons.chosen.map(({ coupon_user_id }) => coupon_user_id))
      coupons.all = data.items.map((one) => ({
        ...one,
        checked: one.validate_struct.value && chosen.has(one.coupon_user_id),
      }))
      coupons.usable = coupons.all.filter(({ validate_struct }) => validate_struct.value)
    },

    toggle(coupon: CouponUserRecord) {
      const wanted = !coupon.checked
      for (const one of coupons.usable) {
        if (!perFarm || one.farm_id === coupon.farm_id)
          one.checked = wanted && one.coupon_user_id === coupon.coupon_user_id
      }
    },

    uncheck() {
      for (const one of coupons.usable) one.checked = false
    },

    clear() {
      askedFor = ''
      coupons.usable = []
      coupons.all = []
    },
  })
  return coupons
}
export type Coupons = ReturnType<typeof useCoupons>
