/*
 * Keeps who follows what as ties in one list of the world, and answers the follows and fans pages
 * from it. A tie joins a user to an object by type and id; the helpers for ties look up, add and
 * remove them. For a page, `account` turns the object of a tie into a row, with flags that depend
 * on who is looking.
 */
import { chance, find, onePage, signedIn, type Domain, type World } from '../domain.ts'
import { personRecord } from './people.ts'
import { isTied, addTie, tiesTo, withoutTie, type Tie } from './ties.ts'

declare module '../domain.ts' {
  interface World {
    /**
     * Who follows a person or a farm, or keeps something in the own collection: 1 farm, 2 project, 3 article, post or
     * video, 4 activity, 5 goods, 6 person, 8 village, 9 a village's video.
     */
    follows: Tie[]
  }
}

export const isFollowed = (world: World, user_id: number | undefined, type: number, object_id: number) =>
  isTied(world.follows, user_id, type, object_id)

export const followersOf = (world: World, type: number, object_id: number) => tiesTo(world.follows, type, object_id)

export const follow = (world: World, user_id: number, type: number, object_id: number) =>
  addTie(world.follows, user_id, type, object_id)

/**
 * Replaces the world's list with the one that `withoutTie` returns, so read `world.follows` afresh
 * afterwards.
 */
export function unfollow(world: World, user_id: number, type: number, object_id: number) {
  world.follows = withoutTie(world.follows, user_id, type, object_id)
}

/** A row of the follows and fans lists: a person, or a farm, which has no user id. */
function account(world: World, viewer: number | undefined, { type, object_id }: Pick<Tie, 'type' | 'object_id'>) {
  const is_fans = isFollowed(world, viewer, type, object_id)
  if (type === 1) {
    const { farm_id, name, header, tips } = find(world.farms, 'farm_id', object_id)
    return { user_id: 0, farm_id, user_name: name, header, info: tips, is_fans, is_fans_to_me: false }
  }
  // Looks up the tie the other way round: whether this person follows the viewer. Without a
  // sign-in there is nobody to follow, so it is false.
  const is_fans_to_me = viewer !== undefined && isFollowed(world, object_id, 6, viewer)
  return { ...personRecord(find(world.users, 'user_id', object_id)), farm_id: '' as const, is_fans, is_fans_to_me }
}

export const follows: Domain = {
  seed({ users, farms }) {
    const [buyer, farmer] = users.map(({ user_id }) => user_id)
    const person = (user_id: number, object_id: number) => ({ user_id, type: 6, object_id })
    // Decides the chance follows of farms. Apart from chance, user 1004 follows every farm, and
    // farm 201 has all later users whose id is not divisible by 4. The buyer's follows and fans
    // overlap at places 12 to 20 of the users, which gives nine mutual follows.
    const luck = chance('follows')
    return {
      follows: [
        person(buyer, farmer),
        ...farms.slice(0, 5).map(({ farm_id }) => ({ user_id: buyer, type: 1, object_id: farm_id })),
        ...users.slice(3, 21).map(({ user_id }) => person(buyer, user_id)),
        ...users.slice(12, 36).map(({ user_id }) => person(user_id, buyer)),
        ...users.slice(3).map(({ user_id }) => person(user_id, farmer)),
        ...users
          .slice(3)
          .flatMap(({ user_id }) =>
            farms
              .filter(({ farm_id }) => luck(3) === 0 || (farm_id === 201 && user_id % 4) || user_id === 1004)
              .map(({ farm_id }) => ({ user_id, type: 1, object_id: farm_id })),
          ),
      ],
    }
  },

  services: {
    '/api/farmerFollowList': ({ world, me, body }) => {
      // Keeps farms and persons only, and does so before paging, so that other ties take up no
      // room on a page.
      const followed = world.follows.filter(
        ({ user_id, type }) => user_id === Number(body.farm_user_id) && [1, 6].includes(type),
      )
      return { list: onePage(followed, body).map((one) => account(world, me?.user_id, one)) }
    },
    '/api/farmerFansList': ({ world, me, body }) => {
      // Here the users of the ties are wanted, not their objects, so each fan is passed to
      // `account` as a person of type 6.
      const fans = followersOf(world, 6, Number(body.farm_user_id))
      return {
        list: onePage(fans, body).map(({ user_id }) => account(world, me?.user_id, { type: 6, object_id: user_id })),
      }
    },
    '/api/followAdd': signedIn(({ world, me, body }) =>
      follow(world, me.user_id, Number(body.type), Number(body.object_id)),
    ),
    '/api/followDel': signedIn(({ world, me, body }) =>
      unfollow(world, me.user_id, Number(body.type), Number(body.object_id)),
    ),
    '/api/joinFarmer': signedIn(({ world, me, body }) => follow(world, me.user_id, 6, Number(body.farm_user_id))),
    '/api/farmerFanDel': signedIn(({ world, me, body }) => unfollow(world, me.user_id, 6, Number(body.farm_user_id))),
  },
}
