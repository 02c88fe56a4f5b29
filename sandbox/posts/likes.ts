/*
 * Keeps all likes in one list of ties, told apart by type and object_id, which the two services
 * change and other files read through likesOf() and isLiked().
 */
import { isTied, addTie, tiesTo, withoutTie, type Tie } from '../account/ties.ts'
import { find, signedIn, type Domain, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    /** Who likes what: 3 article, post or video, 4 activity, 7 comment, 9 a village's video. */
    likes: Tie[]
  }
}

export const likesOf = (world: World, type: number, object_id: number) => tiesTo(world.likes, type, object_id)

export const isLiked = (world: World, user_id: number | undefined, type: number, object_id: number) =>
  isTied(world.likes, user_id, type, object_id)

export const likes: Domain = {
  services: {
    '/api/likeAdd': signedIn(({ world, me, body }) => {
      // Only type 3 is looked up before the like is added; ids of the other types are taken as
      // they come.
      if (Number(body.type) === 3) find(world.articles, 'article_id', body.object_id)
      addTie(world.likes, me.user_id, Number(body.type), Number(body.object_id))
    }),
    '/api/likeDel': signedIn(({ world, me, body }) => {
      world.likes = withoutTie(world.likes, me.user_id, Number(body.type), Number(body.object_id))
    }),
  },
}
