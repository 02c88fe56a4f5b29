import type { Lacking } from '@/utils/api'
import { sum } from '@/utils/money'
import { askList } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    '/api/ma/catering/planList': (sent: { farm_id: string | number }) => ToldPlan[]
    /** Puts the required dishes that are missing into the caller's cart. */
    '/api/ma/catering/customer/autoGetShopCart': (sent: {
      farm_id: string | number
      table_id: number
      member_number: number
      /** In seconds. */
      dinner_time: number
      /** 0 for guests who sit at a table already, 1 for a booking. */
      type: 0 | 1
    }) => void
  }
}

/** Dishes that a restaurant wants to be ordered with a table. */
export interface MustOrderPlan {
  status: 0 | 1
  /** They are put into the cart when a seat is confirmed. */
  shopCart: 0 | 1
  /** Nobody can order without them. */
  orderCheck: 0 | 1
  region: { region_id: number }[]
  /** Whom it is for: those who book, and those who sit at a table. */
  reservation: 0 | 1
  scan: 0 | 1
  /** 0: only from `start` to `end`. */
  permanent: 0 | 1
  start: number
  end: number
  /** 1: a portion for each guest; 2: one for all. */
  type: 1 | 2
  /** 1: of each dish; 2: of all dishes together. */
  rule: 1 | 2
  catering: { catering_id: number; catering: { catering_id: number; type_id: number; name?: string } }[]
}

type Required = MustOrderPlan['catering'][number]
interface ToldPlan extends Omit<MustOrderPlan, 'region' | 'catering'> {
  region?: MustOrderPlan['region']
  /** Without `catering` once the dish is gone. */
  catering?: Lacking<Required, 'catering'>[]
}

/** Nothing when they did not arrive. */
export async function loadRequiredDishPlans(farm_id: number | string): Promise<MustOrderPlan[] | undefined> {
  const found = await askList('/api/ma/catering/planList', { farm_id })
  return found?.map(({ region = [], catering = [], ...plan }) => ({
    ...plan,
    region: region.map(({ region_id }) => ({ region_id: Number(region_id) })),
    catering: catering.flatMap(({ catering: dish }) => {
      if (!dish) return []
      const catering_id = Number(dish.catering_id)
      return { catering_id, catering: { ...dish, catering_id, type_id: Number(dish.type_id) } }
    }),
  }))
}

/** The visit that a plan is held against. */
export interface Visit {
  isScan: boolean
  /** Of the chosen table; without one the region plays no part. */
  region_id?: number
  people: number
  /** How many portions of a dish are in the cart. */
  portionsOf(catering_id: number): number
}

export function planApplies(plan: MustOrderPlan, { isScan, region_id }: Visit, cartStage = false) {
  const now = Date.now() / 1000
  return Boolean(
    plan.status &&
    (cartStage ? plan.shopCart : plan.orderCheck) &&
    (!region_id || plan.region.some((region) => region.region_id === region_id)) &&
    (isScan ? plan.scan : plan.reservation) &&
    (plan.permanent || (now >= plan.start && now <= plan.end)),
  )
}

/** The dishes of a plan of which there are too few; for those that count together, all of them. */
function missingIn({ type, rule, catering }: MustOrderPlan, { people, portionsOf }: Visit): Required[] {
  const needed = type === 1 ? people : 1
  if (rule === 1) return catering.filter(({ catering_id }) => portionsOf(catering_id) < needed)
  return sum(catering.map(({ catering_id }) => portionsOf(catering_id))) < needed ? catering : []
}

/** The dishes that a restaurant still wants to be ordered. */
export const missingDishes = (plans: MustOrderPlan[], visit: Visit) =>
  plans.filter((plan) => planApplies(plan, visit)).flatMap((plan) => missingIn(plan, visit))

/** The dishes that the plans still want, in words, such as "米饭、老鸭汤或菌菇汤". */
export const missingNames = (plans: MustOrderPlan[], visit: Visit) =>
  plans
    .map((plan) => missingDishes([plan], visit).map(({ catering }) => catering.name ?? '必选菜品'))
    .flatMap((names, i) => names.join(plans[i]!.rule === 1 ? '、' : '或') || [])
    .join('、')
