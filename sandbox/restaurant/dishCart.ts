/*
 * Keeps the dishes that people have put into their restaurant carts, all in one list for all users
 * and restaurants. A line holds only ids and a number, never a price; name, price and stock are
 * looked up whenever the cart is listed. What comes in passes through `readWanted`, which refuses
 * what can't be had and brings the choices into one form, so that equal wishes can be recognised
 * and laid together.
 */
import type { LineRecord } from '../../src/features/restaurant/lines.ts'
import { find, newId, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { comboGroups, dishRecord, isSameWanted, priceWanted, readWanted, type Wanted } from './dishes.ts'

/**
 * One flat list, so whatever reads or changes it has to compare `user_id` itself.
 */
declare module '../domain.ts' {
  interface World {
    dishCart: DishCartLine[]
  }
}

interface DishCartLine {
  shopping_cart_id: number
  user_id: number
  farm_id: number
  wanted: Wanted
}

/** What somebody has in the cart of one restaurant. */
const cartOf = (world: World, me: User, farm_id: unknown) =>
  world.dishCart.filter((line) => line.user_id === me.user_id && line.farm_id === Number(farm_id))

/** A line as carts show it, at today's price; one that can't be had any more is left out. */
function lineRecord(world: World, wanted: Wanted): LineRecord | undefined {
  try {
    // `price` is for one portion, and `number` stands beside it in the record. Dish and choices
    // are read anew, so a changed price shows at once.
    const { dish, price, sku, action, material, groups } = priceWanted(world, wanted)
    return {
      catering_id: dish.catering_id,
      number: wanted.number,
      total: price,
      sku_id: wanted.sku_id,
      sku,
      action,
      material: material.map((one) => ({ ...one, number: wanted.number })),
      thali_json: groups.length ? JSON.stringify(comboGroups(world, dish, wanted.portions)) : '',
      catering: dishRecord(dish),
    }
  } catch {
    // The line is only hidden: it stays in `world.dishCart` and shows again once the dish can be
    // had.
    return undefined
  }
}

/** Puts a dish into somebody's cart, to those of the same kind that lie there already. */
export function layDish(world: World, me: User, wanted: Wanted) {
  const { farm_id } = find(world.dishes, 'catering_id', wanted.catering_id)
  const known = cartOf(world, me, farm_id).find((line) => isSameWanted(line.wanted, wanted))
  // The `wanted` object itself is kept and its `number` is changed later, so the caller should not
  // go on using it for something else.
  if (!known) return void world.dishCart.push({ shopping_cart_id: newId(world), user_id: me.user_id, farm_id, wanted })
  const number = known.wanted.number + wanted.number
  // Tries the sum before writing it: with 2 in the cart and 3 more wanted, 5 must be in stock, and
  // a refusal leaves the 2 as they were.
  priceWanted(world, { ...wanted, number })
  known.wanted.number = number
}

export const dishCart: Domain = {
  seed: () => ({ dishCart: [] }),

  services: {
    '/api/ma/cateringShoppingCart/list': signedIn(({ world, me, body }) =>
      cartOf(world, me, body.farm_id).flatMap(({ shopping_cart_id, wanted }) => {
        const record = lineRecord(world, wanted)
        return record ? { ...record, shopping_cart_id } : []
      }),
    ),
    '/api/ma/cateringShoppingCart/create': signedIn(({ world, me, body }) =>
      layDish(world, me, readWanted(world, body)),
    ),

    '/api/ma/cateringShoppingCart/update': signedIn(({ world, me, body }) => {
      const mine = world.dishCart.filter(({ user_id }) => user_id === me.user_id)
      const line = find(mine, 'shopping_cart_id', body.id, '购物车里没有这道菜了')
      const wanted = readWanted(world, body)
      // Sizes, options and number may change but not the dish, because the line's `farm_id` was
      // taken from it.
      if (wanted.catering_id !== line.wanted.catering_id) throw refuse(400, '菜品信息有误')
      line.wanted = wanted
    }),

    '/api/ma/cateringShoppingCart/delete': signedIn(({ world, me, body }) => {
      const ids = (body.ids ?? []).map(Number)
      // Lines of other users stay even if their ids are given. The list is replaced and not
      // changed in place, so a reference taken earlier goes stale.
      world.dishCart = world.dishCart.filter(
        ({ user_id, shopping_cart_id }) => user_id !== me.user_id || !ids.includes(shopping_cart_id),
      )
    }),
  },
}
