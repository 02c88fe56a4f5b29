/*
 * Builds the mixed lists that the app shows: written articles, recommendations and banners.
 * Recommendations split the latest videos in two and deal cards from five rows in turn; the whole
 * sequence is built anew for a request before its page is cut out. Videos carry `postion`, their
 * index in videoFeed, and banners use the same numbering.
 */
import { activityRecord, publicActivities } from '../activities/activities.ts'
import { onePage, type Domain, type User, type World } from '../domain.ts'
import { farmProfile } from '../farm/farms.ts'
import {
  articleRecord,
  articlesFor,
  isFilm,
  isWritten,
  newestFirst,
  toldArticle,
  type Article,
  type Film,
} from './articles.ts'
import { seedContent } from './contentSeed.ts'
import { isArticle, videoFeed, villageVideoRecord } from './videos.ts'

declare module '../domain.ts' {
  interface World {
    banners: Banner[]
    /** The version of the app that a store is reviewing: it then shows less. */
    reviewed_version: string
  }
}

export interface Banner {
  banner_id: number
  /** 1 and 2 recommendations, 3 travel, 4 more farms, 5 more goods, 6 villages. */
  position: number
  cate_id: number
  name: string
  address: string
  url: string
  /** Where it leads: 1 farm, 2 project, 3 article, 4 activity, 5 goods. */
  type: number
  type_id: number
  /** Shows this video in place of the picture. */
  article_id?: number
}

/** Whether something belongs to the farm, or the author, that a request names. */
const isOf =
  ({ farm_id, create_id }: { farm_id?: unknown; create_id?: unknown }) =>
  (row: { farm_id?: number; create_id?: number }) =>
    (!farm_id || row.farm_id === Number(farm_id)) && (!create_id || row.create_id === Number(create_id))

/**
 * Adding the type in millions keeps the ids of different kinds apart: farm 42 becomes 1000042 and
 * article 42 becomes 3000042. This holds while ids stay below a million.
 */
const card = <Type extends number, Thing>(type: Type, id: number, object: Thing) => ({
  recommend_id: type * 1_000_000 + id,
  type,
  object,
})

/** What the first page recommends: every kind of card in turn, as long as there are some. */
function recommendations(world: World, me?: User) {
  // The slice starts at 0, so an index in it is also the index in the whole feed.
  const latest = videoFeed(world).slice(0, 30)
  const videos = latest.map((video, postion) =>
    isArticle(video)
      ? card(3, video.article_id, { ...articleRecord(world, video, me), postion })
      : card(5, video.id, { ...villageVideoRecord(world, video, me), postion }),
  )
  const texts = articlesFor(world, me).filter((article) => !isFilm(article))
  // An odd number gives the first half one more: 5 videos split into 3 and 2, so the first round
  // shows videos 0 and 3.
  const half = Math.ceil(videos.length / 2)
  const kinds = [
    videos.slice(0, half),
    texts.map((text) => card(3, text.article_id, articleRecord(world, text, me))),
    world.farms.map((farm) => card(1, farm.farm_id, farmProfile(world, farm, me?.user_id))),
    videos.slice(half),
    publicActivities(world).map((activity) => card(4, activity.activity_id, activityRecord(activity))),
  ]
  // The longest row sets the number of rounds; a shorter one yields undefined once it is used up,
  // which the filter drops after flattening.
  const rounds = Math.max(...kinds.map((kind) => kind.length))
  return Array.from({ length: rounds }, (_, i) => kinds.map((kind) => kind[i]))
    .flat()
    .filter((one) => one !== undefined)
}

export const content: Domain = {
  seed: seedContent,

  services: {
    '/api/getVersion': ({ world }) => ({ version: world.reviewed_version }),

    '/api/bodyContent cate_id=1': ({ world, me, body }) => {
      // Articles of cate_id 6 appear only when an author is asked for. Only then is the list
      // sorted by time, too; otherwise it keeps the order of world.articles.
      const isWanted = (article: Article) => isWritten(article) && (body.create_id || article.cate_id !== 6)
      const texts = articlesFor(world, me, body.create_id).filter(isWanted).filter(isOf(body))
      if (body.create_id) texts.sort(newestFirst)
      return { list: onePage(texts, body).map((text) => toldArticle(world, text, me)) }
    },
    '/api/recommend': ({ world, me, body }) => {
      const list = onePage(recommendations(world, me), body)
      // Cards whose object has no article_id add an empty list, which flatMap drops; the last id
      // left on this page is returned.
      const ids = list.flatMap(({ object }) => ('article_id' in object ? object.article_id : []))
      return { list, article_id: ids.at(-1) ?? '' }
    },

    '/api/banner': ({ world, body }) => {
      const feed = videoFeed(world)
      const list = world.banners
        .filter(({ position }) => position === Number(body.position))
        .map(({ article_id, ...banner }) => {
          // Without a match the index is -1 and feed[-1] is undefined, so the banner gets an empty
          // article_id as its detail. The cast to Film below rests on isArticle having accepted
          // the entry.
          const postion = feed.findIndex((video) => isArticle(video) && video.article_id === article_id)
          const film = feed[postion] as Film | undefined
          const detail = film && {
            article_id,
            video: film.video,
            poster: film.header,
            width: film.width,
            height: film.height,
            postion,
          }
          return { ...banner, detail: detail ?? { article_id: '' as const } }
        })
      return { list }
    },
  },
}
