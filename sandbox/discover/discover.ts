/*
 * Tells people which of the farms and persons they follow have written something new, and gives
 * them figures about their own posts. It rests on `world.looks`: `endNews` notes when somebody
 * looked at an author, and `hasNews` compares that time with the author's articles. So `un_view`
 * is 1 until the next look and 0 after it, until a later article appears.
 */
import { followersOf } from '../account/follows.ts'
import { personRecord } from '../account/people.ts'
import type { Tie } from '../account/ties.ts'
import { day, find, now, onePage, signedIn, type Domain, type User, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    /** When somebody last looked at what a followed farm (1) or person (6) has written. */
    looks: Required<Tie>[]
  }
}

const lastLook = (world: World, { user_id, type, object_id }: Tie) =>
  world.looks.find((look) => look.user_id === user_id && look.type === type && look.object_id === object_id)

/** Whoever asks for one author's posts has seen what is new there. */
export function endNews(world: World, me: User, { farm_id, create_id }: { farm_id?: unknown; create_id?: unknown }) {
  // The farm wins when both ids are given. Without a usable id nothing is noted.
  const object_id = Number(farm_id || create_id)
  if (!object_id) return
  const look = { user_id: me.user_id, type: farm_id ? 1 : 6, object_id, create_time: now() }
  const known = lastLook(world, look)
  // Changing the known look keeps one for each person and author, which `lastLook` counts on,
  // since it takes the first that matches.
  if (known) known.create_time = look.create_time
  else world.looks.push(look)
}

function hasNews(world: World, tie: Tie) {
  // Whoever has never looked sees the last six days as new. The comparison below is strict, so an
  // article from the very second of the look is not news.
  const since = lastLook(world, tie)?.create_time ?? now() - 6 * day
  const field = tie.type === 1 ? 'farm_id' : 'create_id'
  return world.articles.some((article) => article[field] === tie.object_id && article.create_time > since)
}

function followedAuthor(world: World, tie: Tie) {
  const { type, object_id } = tie
  const un_view = Number(hasNews(world, tie))
  // `un_view` is 0 or 1, not a number of articles. An author whose record is gone makes `find`
  // refuse the whole list.
  if (type === 6) return { type, object_id, ...personRecord(find(world.users, 'user_id', object_id)), un_view }
  const { farm_user_id, header, name } = find(world.farms, 'farm_id', object_id)
  return { type, object_id, user_id: farm_user_id, farm_header: header, farm_name: name, un_view }
}

export const discover: Domain = {
  seed: () => ({ looks: [] }),

  services: {
    '/api/noticer': signedIn(({ world, me, body }) => {
      // Ties of other types, such as collected goods, share this array and must stay out.
      const followed = world.follows.filter(({ user_id, type }) => user_id === me.user_id && [1, 6].includes(type))
      const authors = followed.map((tie) => followedAuthor(world, tie))
      return {
        list: onePage(
          authors.sort((one, other) => other.un_view - one.un_view),
          body,
        ),
      }
    }),
    '/api/tipss': signedIn(({ world, me }) => {
      // A tie without a time counts as made at 0, so it is never among the new ones of the last 24
      // hours.
      const friends = followersOf(world, 6, me.user_id)
      return {
        view_count: world.articles.reduce((sum, { create_id, view }) => sum + (create_id === me.user_id ? view : 0), 0),
        viewer_count: friends.length * 3,
        viewer_new: friends.filter(({ create_time = 0 }) => create_time > now() - day).length,
        user_info: personRecord(me),
      }
    }),
    '/api/lasTrend': ({ world }) => ({
      list: world.articles
        .filter(({ cate_id }) => cate_id === 5)
        .slice(0, 6)
        .map(({ create_id, tittle }) => ({
          string: `${find(world.users, 'user_id', create_id).user_name}发布了《${tittle}》`,
        })),
    }),
  },
}
