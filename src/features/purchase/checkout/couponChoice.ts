import { reactive, toRef } from 'vue'
import { wholeHolding, type CouponUserRecord, type ToldHolding } from '@/features/coupons/coupons'
import { remember } from '@/host'
import { askList } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    /** The coupons that somebody holds, checked for a purchase. */
    '/api/ma/coupon/sceneList': (sent: {
      /** Goods are bought. */
      scene_type: 1
      /** How many of each variety. */
      associate_map: { id: number; qty: number }[]
      search: { legal_use: true }
      page_size: number
    }) => { items?: ToldHolding[] }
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
    /** They have come, even if there are none. */
    isKnown: false,

    /** The `coupon` block of an order. */
    get chosen() {
      return coupons.usable.filter(({ checked }) => checked).map(({ coupon_user_id }) => ({ coupon_user_id }))
    },

    /** The list belongs to other goods, or to another number of them. */
    isOutdated: () => askedFor !== JSON.stringify(goods()),

    /** Asks again which coupons fit. The chosen ones stay chosen as long as they do; gives why others don't. */
    async load() {
      const asked = (askedFor = JSON.stringify(goods()))
      const found = await askList('/api/ma/coupon/sceneList', {
        scene_type: 1,
        associate_map: goods(),
        search: { legal_use: true },
        page_size: 999,
      })
      if (!found || asked !== askedFor) return
      const chosen = coupons.usable.filter(({ checked }) => checked)
      const lost = new Map(chosen.map(({ coupon_user_id, coupon }) => [coupon_user_id, coupon.title]))
      coupons.all = found.map(wholeHolding).map((one) => ({
        ...one,
        checked: one.validate_struct.value && lost.delete(one.coupon_user_id),
      }))
      coupons.usable = coupons.all.filter(({ validate_struct }) => validate_struct.value)
      coupons.isKnown = true
      const reasonFor = (id: number) => coupons.all.find((one) => one.coupon_user_id === id)?.validate_struct.reason
      return [...lost].map(([id, title]) => [`“${title}”不能用了`, reasonFor(id)].filter(Boolean).join('：')).join('；')
    },

    toggle(coupon: CouponUserRecord) {
      const wanted = !coupon.checked
      for (const one of coupons.usable) {
        if (!perFarm || one.farm_id === coupon.farm_id)
          one.checked = wanted && one.coupon_user_id === coupon.coupon_user_id
      }
    },

    /** Gives up the chosen ones, and gives the words for it. */
    uncheck() {
      const given = coupons.usable.filter(({ checked }) => checked)
      for (const one of given) one.checked = false
      return given.map(({ coupon }) => `“${coupon.title}”没有用上，可以重新选择`).join('；')
    },

    clear() {
      askedFor = ''
      coupons.usable = []
      coupons.all = []
      coupons.isKnown = false
    },
  })
  remember('coupons', toRef(coupons, 'usable'))
  return coupons
}
export type Coupons = ReturnType<typeof useCoupons>
