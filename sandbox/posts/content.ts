import { followersOf, isFollowed } from '../account/follows.ts'
import { find, onePage, signedIn, type Domain, type User, type World } from '../domain.ts'
import { farmProfile } from '../farm/farms.ts'
import { regionName } from '../places/regions.ts'
import { subscribes, type VillageVideo } from '../villages/villages.ts'
import { seedContent } from './contentSeed.ts'

declare module '../domain.ts' {
  interface World {
    articles: Article[]
    activities: Activity[]
    comments: Comment[]
    banners: Banner[]
    /** The version of the app that a store is reviewing: it then shows less. */
    reviewed_version: string
  }
}

/** Something that somebody has written or filmed. */
export interface Article {
  article_id: number
  /** 1 article, 2 video, 5 post. */
  cate_id: number
  /** The author, and the author's farm or 0. */
  create_id: number
  farm_id: number
  tittle: string
  content: string
  header: string
  /** Addresses joined by commas. */
  image: string
  address: string
  view: number
  like: number
  share_count: number
  create_time: number
  /** 0 while it is under review. */
  status: number
  /** Of a video; its length is in seconds. */
  video?: string
  duration?: number
  width?: number
  height?: number
}

export interface Activity {
  activity_id: number
  farm_id: number
  tittle: string
  header: string
  content: string
  content_body: string
  play_type: string
  /** Fen for each person; 0 is free. */
  reality: number
  /** Places; 0 means as many as come. */
  number: number
  begin_time: number
  /** 0 for an activity of one day. */
  stop_time: number
  district_id: number
  address: string
  is_excellent: 0 | 1
  is_star: 0 | 1
}

export interface Comment {
  comment_id: number
  /** 3 article or video, 4 activity. */
  type: number
  object_id: number
  user_id: number
  content: string
  create_time: number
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

const isArticle = (video: Article | VillageVideo): video is Article => 'article_id' in video

/** All videos of farms and villages in one order, the newest first: a card tells its video by the place in it. */
export const videoFeed = (world: World) =>
  [...world.articles.filter(({ cate_id, status }) => cate_id === 2 && status), ...world.villageVideos].sort(
    (one, other) => other.create_time - one.create_time,
  )

export function articleRecord(world: World, article: Article, me?: User) {
  const { user_name, header } = find(world.users, 'user_id', article.create_id)
  const farm = world.farms.find(({ farm_id }) => farm_id === article.farm_id)
  const follows = farm ? [1, farm.farm_id] : [6, article.create_id]
  return {
    ...article,
    author: farm?.name ?? user_name,
    author_header: farm?.header ?? header,
    farm_info: farm && { farm_id: farm.farm_id, name: farm.name, header: farm.header },
    is_fans: Number(isFollowed(world, me?.user_id, follows[0], follows[1])),
    follow: followersOf(world, 3, article.article_id).length,
    has_follow: Number(isFollowed(world, me?.user_id, 3, article.article_id)),
    comment: world.comments.filter(({ type, object_id }) => type === 3 && object_id === article.article_id).length,
    is_hot: Number(article.view > 20_000),
    hot_like: Number(article.like > 900),
    hot_view: Number(article.view > 10_000),
  }
}

/** A village's video in the words of the video feed. */
export function villageVideoRecord(world: World, video: VillageVideo, me?: User) {
  const village = find(world.villages, 'id', video.village_id)
  const is_follow_village = Number(subscribes(world, me?.user_id, village.id))
  return {
    ...video,
    videoType: 2,
    create_id: village.id,
    tittle: video.title,
    content: video.description,
    header: video.cover,
    view: video.views_count,
    author: village.name,
    author_header: village.first_image.url,
    is_follow_village,
    is_follow_farm: is_follow_village,
    status: 1,
    village: { id: village.id, name: village.name, first_image: village.first_image, manifesto: village.manifesto },
  }
}

export function activityRecord({ district_id, ...activity }: Activity) {
  const regions = [district_id - (district_id % 10_000), district_id - (district_id % 100), district_id]
  return { ...activity, area_string: [...new Set(regions.map(regionName))].join(',') }
}

const farmMarks = (world: World, farm_id: number) => ({
  activity: { all: world.activities.filter((activity) => activity.farm_id === farm_id).length },
})

/** What the first page recommends: every kind of card in turn, as long as there are some. */
function recommendations(world: World, me?: User) {
  const feed = videoFeed(world)
  const videos = feed.map((video, postion) =>
    isArticle(video)
      ? { type: 3, id: video.article_id, object: { ...articleRecord(world, video, me), postion } }
      : { type: 5, id: video.id, object: { ...villageVideoRecord(world, video, me), postion } },
  )
  const texts = world.articles.filter(({ cate_id }) => cate_id !== 2)
  const half = Math.ceil(videos.length / 2)
  const kinds = [
    videos.slice(0, half),
    texts.map((text) => ({ type: 3, id: text.article_id, object: articleRecord(world, text, me) })),
    world.farms.map((farm) => ({ type: 1, id: farm.farm_id, object: farmProfile(world, farm, me?.user_id) })),
    videos.slice(half),
    world.activities.map((activity) => ({ type: 4, id: activity.activity_id, object: activityRecord(activity) })),
  ]
  const rounds = Math.max(...kinds.map((kind) => kind.length))
  return Array.from({ length: rounds }, (_, i) => kinds.map((kind) => kind[i]))
    .flat()
    .filter((card) => card !== undefined)
    .map(({ type, id, object }) => ({ recommend_id: type * 1_000_000 + id, type, object }))
}

export const content: Domain = {
  seed: seedContent,

  services: {
    '/api/getVersion': ({ world }) => ({ version: world.reviewed_version }),

    '/api/bodyContent': ({ world, me, body }) => {
      const isOf = (row: { farm_id?: number; create_id?: number }) =>
        (!body.farm_id || row.farm_id === Number(body.farm_id)) &&
        (!body.create_id || row.create_id === Number(body.create_id))
      const rows: Record<number, () => unknown[]> = {
        1: () => world.articles.filter(({ cate_id }) => cate_id === 1).map((text) => articleRecord(world, text, me)),
        2: () =>
          videoFeed(world)
            .map((video) => (isArticle(video) ? articleRecord(world, video, me) : villageVideoRecord(world, video, me)))
            .filter(isOf),
        3: () => world.activities.filter(isOf).map(activityRecord),
        4: () =>
          world.farms.map((farm) => ({
            ...farmProfile(world, farm, me?.user_id),
            ...farmMarks(world, farm.farm_id),
          })),
      }
      return { list: onePage(rows[Number(body.cate_id)]?.() ?? [], body) }
    },

    '/api/recommend': ({ world, me, body }) => {
      const list = onePage(recommendations(world, me), body)
      const ids = list.flatMap(({ object }) => ('article_id' in object ? object.article_id : []))
      return { list, article_id: ids.at(-1) ?? '' }
    },

    '/api/banner': ({ world, body }) => {
      const feed = videoFeed(world)
      const list = world.banners
        .filter(({ position }) => position === Number(body.position))
        .map(({ article_id, ...banner }) => {
          const postion = feed.findIndex((video) => isArticle(video) && video.article_id === article_id)
          const film = feed[postion] as Article | undefined
          const detail = film && {
            article_id,
            video: film.video,
            poster: film.header,
            width: film.width,
            height: film.height,
            postion,
          }
          return { ...banner, detail: detail ?? { article_id: '' } }
        })
      return { list }
    },

    '/api/commentList': ({ world, body }) => {
      const about = world.comments.filter(
        ({ type, object_id }) => type === Number(body.type) && object_id === Number(body.object_id),
      )
      const list = onePage(about, body).map((comment) => {
        const { user_name, header } = find(world.users, 'user_id', comment.user_id)
        return { ...comment, author: user_name, author_header: header }
      })
      return { list, count: about.length }
    },

    '/api/followList': signedIn(({ world, me, body }) => {
      if (Number(body.type) !== 1) return { list: [], count: 0 }
      const farms = world.farms.filter(({ farm_id }) => isFollowed(world, me.user_id, 1, farm_id))
      const list = onePage(farms, body).map(({ farm_id, name, header }) => ({
        follow_id: me.user_id * 1000 + farm_id,
        farm_id,
        name,
        header,
        view: farm_id % 2,
        preferential: Number(farm_id % 3 === 0),
        ...farmMarks(world, farm_id),
      }))
      return { list, count: farms.length }
    }),
  },
}
