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

/** Keeps them for one payment; the returned function frees them. Somebody may be paying on another phone, too. */
export function reserve(world: World, user_id: number, ids: number[]) {
  const reservation = { user_id, ids, until: now() + timeToPay }
  world.reservations = [...world.reservations.filter(({ until }) => until > now()), reservation]
  return () => void (world.reservations = world.reservations.filter((one) => one !== reservation))
}

/** By how many people, besides somebody, one of them is being paid for right now. */
export const payersOf = (world: World, ids: number[], user_id?: number) =>
  new Set(
    world.reservations
      .filter((one) => one.user_id !== user_id && one.until > now() && one.ids.some((id) => ids.includes(id)))
      .map((one) => one.user_id),
  ).size
