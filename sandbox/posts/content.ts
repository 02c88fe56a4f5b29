import { followersOf, isFollowed } from '../account/follows.ts'
import { find, onePage, type Domain, type User, type World } from '../domain.ts'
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

type Film = Article & Required<Pick<Article, 'video' | 'duration' | 'width' | 'height'>>

const isFilm = (article: Article): article is Film => article.cate_id === 2
const isArticle = (video: Film | VillageVideo): video is Film => 'article_id' in video

/** All videos of farms and villages in one order, the newest first: a card tells its video by the place in it. */
export const videoFeed = (world: World) =>
  [...world.articles.filter(isFilm).filter(({ status }) => status), ...world.villageVideos].sort(
    (one, other) => other.create_time - one.create_time,
  )

export function articleRecord<Kind extends Article>(world: World, article: Kind, me?: User) {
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

/** Whether something belongs to the farm, or the author, that a request names. */
const isOf =
  ({ farm_id, create_id }: { farm_id?: unknown; create_id?: unknown }) =>
  (row: { farm_id?: number; create_id?: number }) =>
    (!farm_id || row.farm_id === Number(farm_id)) && (!create_id || row.create_id === Number(create_id))

const card = <Type extends number, Thing>(type: Type, id: number, object: Thing) => ({
  recommend_id: type * 1_000_000 + id,
  type,
  object,
})

/** What the first page recommends: every kind of card in turn, as long as there are some. */
function recommendations(world: World, me?: User) {
  const feed = videoFeed(world)
  const videos = feed.map((video, postion) =>
    isArticle(video)
      ? card(3, video.article_id, { ...articleRecord(world, video, me), postion })
      : card(5, video.id, { ...villageVideoRecord(world, video, me), postion }),
  )
  const texts = world.articles.filter(({ cate_id }) => cate_id !== 2)
  const half = Math.ceil(videos.length / 2)
  const kinds = [
    videos.slice(0, half),
    texts.map((text) => card(3, text.article_id, articleRecord(world, text, me))),
    world.farms.map((farm) => card(1, farm.farm_id, farmProfile(world, farm, me?.user_id))),
    videos.slice(half),
    world.activities.map((activity) => card(4, activity.activity_id, activityRecord(activity))),
  ]
  const rounds = Math.max(...kinds.map((kind) => kind.length))
  return Array.from({ length: rounds }, (_, i) => kinds.map((kind) => kind[i]))
    .flat()
    .filter((one) => one !== undefined)
}

export const content: Domain = {
  seed: seedContent,

  services: {
    '/api/getVersion': ({ world }) => ({ version: world.reviewed_version }),

    '/api/bodyContent cate_id=2': ({ world, me, body }) => {
      const videos = videoFeed(world).map((video) =>
        isArticle(video) ? articleRecord(world, video, me) : villageVideoRecord(world, video, me),
      )
      return { list: onePage(videos.filter(isOf(body)), body) }
    },
    '/api/bodyContent cate_id=3': ({ world, body }) => ({
      list: onePage(world.activities.filter(isOf(body)), body).map(activityRecord),
    }),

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

    '/api/commentList type=3': ({ world, body }) => {
      const about = world.comments.filter(({ type, object_id }) => type === 3 && object_id === Number(body.object_id))
      const list = onePage(about, body).map((comment) => {
        const { user_name, header } = find(world.users, 'user_id', comment.user_id)
        return { ...comment, author: user_name, author_header: header }
      })
      return { list, count: about.length }
    },
  },
}
