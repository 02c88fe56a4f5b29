/*
 * Keeps the dishes a restaurant wants ordered and works out what a table still lacks of them.
 * Plans are stored with names of regions and dishes, and planRecord turns these into ids and
 * records whenever a plan is read. plansFor picks the plans that hold for a table, shortOf
 * compares one of them with the portions present, and autoGetShopCart lays the difference into the
 * caller's cart.
 */
import type { MustOrderPlan } from '../../src/features/restaurant/plans.ts'
import { day, find, now, refuse, signedIn, type Domain, type World } from '../domain.ts'
import { layDish } from './dishCart.ts'
import { dishRecord } from './dishes.ts'

declare module '../domain.ts' {
  interface World {
    dishPlans: DishPlan[]
  }
}

/** Dishes that a restaurant wants to be ordered; no region means all of them. */
interface DishPlan extends Omit<MustOrderPlan, 'region' | 'catering'> {
  farm_id: number
  regions: string[]
  dishes: string[]
}

/**
 * A plan that holds at both moments, for scans and reservations alike, without an end. Seeds
 * spread it first and then override single flags.
 */
const always = {
  status: 1,
  shopCart: 1,
  orderCheck: 1,
  reservation: 1,
  scan: 1,
  permanent: 1,
  start: 0,
  end: 0,
} as const

/**
 * The last plan ended ten days ago, so plansFor passes over it while planList still returns it.
 */
function seedPlans(): DishPlan[] {
  const farm_id = 201
  return [
    { ...always, farm_id, regions: [], type: 1, rule: 1, dishes: ['柴火米饭'] },
    {
      ...always,
      farm_id,
      regions: ['包间'],
      type: 2,
      rule: 2,
      dishes: ['老鸭汤', '菌菇汤', '玉米排骨汤'],
      shopCart: 0,
    },
    { ...always, farm_id, regions: ['院坝'], type: 1, rule: 2, dishes: ['老川茶', '酸梅汤', '豆浆'], shopCart: 0 },
    { ...always, farm_id, regions: [], type: 2, rule: 1, dishes: ['泡菜拼盘'], reservation: 0 },
    {
      ...always,
      farm_id,
      regions: [],
      type: 2,
      rule: 1,
      dishes: ['红糖糍粑'],
      permanent: 0,
      start: now() - 40 * day,
      end: now() - 10 * day,
    },
  ]
}

function planRecord(world: World, { farm_id, regions, dishes, ...plan }: DishPlan): MustOrderPlan {
  // With no regions named, the record lists every region of the farm. That lets plansFor test all
  // plans in the same way, by region_id.
  const region = world.tableRegions.filter(
    (one) => one.farm_id === farm_id && (!regions.length || regions.includes(one.name)),
  )
  // Dish names are looked up within the plan's own farm, since another farm may have a dish of the
  // same name.
  const menu = world.dishes.filter((dish) => dish.farm_id === farm_id)
  return {
    ...plan,
    region: region.map(({ id: region_id }) => ({ region_id })),
    catering: dishes.map((name) => {
      const catering = dishRecord(find(menu, 'name', name))
      return { catering_id: catering.catering_id, catering }
    }),
  }
}

/** What a plan lacks when this many portions of each dish are there: how many, and of which dish. */
export function shortOf(
  { type, rule, catering }: MustOrderPlan,
  people: number,
  portions: (catering_id: number) => number,
) {
  // Type 1 asks for one portion per person, other types for one per table.
  const needed = type === 1 ? people : 1
  const there = catering.map(({ catering_id }) => ({ catering_id, number: portions(catering_id) }))
  // Under rule 1 each dish must reach the number by itself, and a surplus of one doesn't make up
  // for another. Four people with one bowl of rice lack 3.
  if (rule === 1)
    return there.flatMap(({ catering_id, number }) => (number < needed ? { catering_id, number: needed - number } : []))
  // Otherwise the dishes count together: four people with one tea and two juices lack 1, which is
  // put down to the first dish. The plan must therefore name at least one dish.
  const number = needed - there.reduce((sum, one) => sum + one.number, 0)
  return number > 0 ? [{ catering_id: there[0].catering_id, number }] : []
}

/** The plans that hold for a table, at one of the two moments at which they are looked at. */
export function plansFor(world: World, table_id: unknown, isScan: boolean, moment: 'shopCart' | 'orderCheck') {
  const { farm_id, region_id } = find(world.tables, 'table_id', table_id, '餐桌不存在')
  return world.dishPlans
    .filter(
      (plan) => plan.farm_id === farm_id && plan.status && plan[moment] && (isScan ? plan.scan : plan.reservation),
    )
    .filter(({ permanent, start, end }) => permanent || (now() >= start && now() <= end))
    .map((plan) => planRecord(world, plan))
    .filter(({ region }) => region.some((one) => one.region_id === region_id))
}

export const plans: Domain = {
  seed: () => ({ dishPlans: seedPlans() }),

  services: {
    '/api/ma/catering/planList': signedIn(({ world, body }) =>
      world.dishPlans.filter(({ farm_id }) => farm_id === Number(body.farm_id)).map((plan) => planRecord(world, plan)),
    ),

    '/api/ma/catering/customer/autoGetShopCart': signedIn(({ world, me, body }) => {
      // A missing, zero or unreadable number of guests counts as one.
      const people = Number(body.member_number) || 1
      // Adds up the caller's own lines of a dish, whatever choices they carry. The cart is read
      // anew at each call, so a later plan is measured against the cart as it stands by then.
      const portions = (catering_id: number) =>
        world.dishCart
          .filter(({ user_id, wanted }) => user_id === me.user_id && wanted.catering_id === catering_id)
          .reduce((sum, { wanted }) => sum + wanted.number, 0)
      for (const plan of plansFor(world, body.table_id, Number(body.type) === 0, 'shopCart'))
        for (const { catering_id, number } of shortOf(plan, people, portions)) {
          const { name, sku, action, surplus } = find(world.dishes, 'catering_id', catering_id)
          // A dish with sizes or other choices can't be picked for the guest, and one with too
          // little left can't be laid. The refusal names the dish and ends the loop.
          if (sku.length || action.length || surplus < number) throw refuse(400, `请自行选择${name}`)
          layDish(world, me, { catering_id, sku_id: 0, action_id: [], material_id: [], portions: {}, number })
        }
    }),
  },
}
