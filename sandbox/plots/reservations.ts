import { now, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    reservations: Reservation[]
  }
}

/** Plots and shares, by their ids, that are kept while somebody pays. */
interface Reservation {
  user_id: number
  ids: number[]
  until: number
}

const timeToPay = 5 * 60

export function reserve(world: World, user_id: number, ids: number[]) {
  free(world, user_id)
  world.reservations.push({ user_id, ids, until: now() + timeToPay })
}

export function free(world: World, user_id: number) {
  world.reservations = world.reservations.filter((one) => one.user_id !== user_id && one.until > now())
}

/** By how many people, besides somebody, one of them is being paid for right now. */
export const payersOf = (world: World, ids: number[], user_id?: number) =>
  world.reservations.filter(
    (one) => one.user_id !== user_id && one.until > now() && one.ids.some((id) => ids.includes(id)),
  ).length
