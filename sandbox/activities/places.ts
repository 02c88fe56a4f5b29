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
  /** Until when the place is kept for somebody who has yet to pay; 0 once it is theirs. */
  held_until: number
}

const of = (world: World, activity_id: number) => world.signUps.filter((one) => one.activity_id === activity_id)
const takesPlace = ({ held_until }: SignUp) => !held_until || held_until > now()

export const placesTaken = (world: World, activity_id: number) => of(world, activity_id).filter(takesPlace).length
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

export const give = (world: World, signUp: SignUp) => {
  drop(world, signUp)
  world.signUps.push(signUp)
}
export const drop = (world: World, { activity_id, user_id }: SignUp) => {
  world.signUps = world.signUps.filter((one) => one.activity_id !== activity_id || one.user_id !== user_id)
}

/** Refuses who can't have a place, besides the one that is kept for them. */
export function checkRoom(world: World, { activity_id, number }: Activity, user_id: number) {
  if (joinedBy(world, user_id, activity_id)) throw refuse(400, '您已经报过名了')
  const others = of(world, activity_id).filter((one) => one.user_id !== user_id && takesPlace(one))
  if (number && others.length >= number) throw refuse(400, '名额已经满了')
}
