import { find, now, refuse, type World } from '../domain.ts'
import type { Activity } from './activities.ts'

declare module '../domain.ts' {
  interface World {
    signUps: SignUp[]
  }
}

export interface SignUp {
  activity_id: number
  user_id: number
  name: string
  mobile: string
  create_time: number
  /** Fen. */
  paid: number
  /** Until when the place is kept for somebody who has yet to pay; 0 once it is theirs. */
  held_until: number
}

const of = (world: World, activity_id: number) => world.signUps.filter((one) => one.activity_id === activity_id)
const takesPlace = ({ held_until }: SignUp) => !held_until || held_until > now()

/** How many can't be had any more. What is kept for the viewer while they pay is still theirs to take. */
export const placesTaken = (world: World, activity_id: number, viewer?: number) =>
  new Set(
    of(world, activity_id)
      .filter((one) => takesPlace(one) && (!one.held_until || one.user_id !== viewer))
      .map(({ user_id }) => user_id),
  ).size
export const joinedBy = (world: World, user_id: number | undefined, activity_id: number) =>
  of(world, activity_id).find((one) => one.user_id === user_id && !one.held_until)

/** Who comes; how they are called and reached is for the organizer alone. */
export const participants = (world: World, activity_id: number, isForOrganizer: boolean) =>
  of(world, activity_id)
    .filter(({ held_until }) => !held_until)
    .map(({ user_id, create_time, name, mobile }) => {
      const { header, user_name } = find(world.users, 'user_id', user_id)
      return { user_id, activity_id, create_time, user: { header, user_name, ...(isForOrganizer && { name, mobile }) } }
    })

/** Gives somebody a place, in which all end that were kept for them. */
export function givePlace(world: World, signUp: SignUp) {
  const { activity_id, user_id } = signUp
  world.signUps = world.signUps.filter((one) => one.activity_id !== activity_id || one.user_id !== user_id)
  world.signUps.push(signUp)
}

/** Keeps a place for one payment; the returned function gives it up. Somebody may be paying on another phone, too. */
export function holdPlace(world: World, signUp: SignUp) {
  world.signUps.push(signUp)
  return () => void (world.signUps = world.signUps.filter((one) => one !== signUp))
}

/** Ends all sign-ups for an activity; gives those that were sure. */
export function takeSignUps(world: World, activity_id: number) {
  const ended = of(world, activity_id)
  world.signUps = world.signUps.filter((one) => !ended.includes(one))
  return ended.filter(({ held_until }) => !held_until)
}

/** Refuses who can't have a place by now, besides the one that is kept for them. */
export function checkRoom(world: World, { activity_id }: Activity, user_id: number) {
  const { number, end_time } = find(world.activities, 'activity_id', activity_id, '活动已经取消')
  if (joinedBy(world, user_id, activity_id)) throw refuse(400, '您已经报过名了')
  if (end_time <= now()) throw refuse(400, '报名已经截止')
  if (number && placesTaken(world, activity_id, user_id) >= number) throw refuse(400, '名额已经满了')
}
