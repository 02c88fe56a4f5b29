import { now } from '../domain.ts'

/** Somebody follows, keeps or likes something. */
export interface Tie {
  user_id: number
  /** What it is: see `follows` and `likes`. */
  type: number
  object_id: number
  /** Missing for the oldest. */
  create_time?: number
}

const ties = (type: number, object_id: number) => (one: Tie) => one.type === type && one.object_id === object_id

export const isTied = (all: Tie[], user_id: number | undefined, type: number, object_id: number) =>
  all.some((one) => one.user_id === user_id && ties(type, object_id)(one))

export const tiesTo = (all: Tie[], type: number, object_id: number) => all.filter(ties(type, object_id))

/** Twice is once. */
export function addTie(all: Tie[], user_id: number, type: number, object_id: number) {
  if (!isTied(all, user_id, type, object_id)) all.push({ user_id, type, object_id, create_time: now() })
}

export const withoutTie = (all: Tie[], user_id: number, type: number, object_id: number) =>
  all.filter((one) => one.user_id !== user_id || !ties(type, object_id)(one))
