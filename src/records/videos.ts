import { open } from '@/host'
import type { Lacking } from '@/utils/api'
import { formatViewCount } from '@/utils/format'
import { askList, type PageRequest } from '@/utils/pager'
import { serverIcon } from '@/utils/settings'
import { plainText } from './posts'

/** What the card of a video says. */
export interface VideoSummary {
  cover: string
  /** How often it was seen, as written on the card. */
  views: string
  /** Seconds; without it no length is shown. */
  duration?: number | string
  title: string
  text?: string
  /** Stands in place of the avatar for an author or village that the viewer follows. */
  mark?: '已关注' | '已订阅'
  avatar: string
  author: string
}

/** A video as the feed of all videos knows it. */
export interface VideoRecord {
  header: string
  view: number
  duration?: number
  width?: number
  height?: number
  tittle: string
  content?: string
  author: string
  author_header?: string
}
/** A video as its village knows it. */
export interface VillageVideoRecord {
  id?: number
  cover: string
  views_count: number
  duration?: number
  title: string
  description?: string
  village?: { name: string; first_image?: { url: string } }
}

/** A video that can be played, of a farm, a person, or with `videoType` 2 of a village. */
export interface Film extends VideoRecord, Keyed {
  article_id?: number
  /** The cover, where a village lists its videos. */
  image?: string
  videoType?: number
  video: string
  width?: number
  height?: number
  /** The author, or the village. */
  create_id: number
  farm_id?: number
  farm_info?: { name: string; header?: string } | null
  village?: { manifesto?: string }
  /** 0 while it is under review. */
  status: number
  create_time: number
  like: number
  is_like: number | boolean
  /** How many have it in their collection. */
  follow: number
  is_follow: number | boolean
  comment: number
  share: number
  /** The viewer follows the farm, or subscribes to the village. */
  is_fans?: number | boolean
  is_follow_farm?: number | boolean
}

interface Keyed {
  article_id?: number | ''
  /** Villages' videos have an id of their own instead. */
  id?: number
}
/** A video's name in the whole app; no service knows that of a village's. */
export const keyOf = ({ article_id, id }: Keyed) => article_id || (id ? `xiangcun${id}` : undefined)

/**
 * Plays a video, and goes on with the others of its list: all, or those of a farm or a village. `index` is its place
 * there; it is found by its key, as others may have come before it since the list was read.
 */
export const openVideo = (video: Keyed, index?: number, whose: { id?: number | string; villageId?: string } = {}) =>
  open('/package1/pages/videoApp/videoApp', { ...whose, index, film: keyOf(video) })

declare module '@/utils/api' {
  interface Services {
    /** All videos, or those of a farm or an author, the newest first: cards tell a video by its place here, and its key. */
    '/api/bodyContent cate_id=2': (sent: PageRequest & { farm_id?: string | number; create_id?: string | number }) => {
      list?: ToldFilm[]
    }
    '/api/ma/village/videoList': (sent: PageRequest & { village_id: string }) => ToldFilm[]
  }
}

/** What their services may leave out. */
const untold = {
  header: '',
  tittle: '',
  author: '',
  view: 0,
  like: 0,
  is_like: 0,
  follow: 0,
  is_follow: 0,
  comment: 0,
  share: 0,
}
type ToldFilm = Lacking<Film, keyof typeof untold>
const readFilm = (told: ToldFilm): Film => ({ ...untold, ...told })

/** The videos of everybody, or those of a farm or an author. */
export const listFilms = async (which: PageRequest & { farm_id?: number | string; create_id?: number | string }) =>
  (await askList('/api/bodyContent cate_id=2', which))?.map(readFilm)

export const listVillageFilms = async (which: PageRequest & { village_id: string }) =>
  (await askList('/api/ma/village/videoList', which))?.map(readFilm)

const defaultAvatar = serverIcon('villageDefaultHeader.png')

/** `decimals` are those of the view count. */
export const videoSummary = (video: VideoRecord, isFollowed: unknown, decimals?: number): VideoSummary => ({
  cover: video.header,
  views: formatViewCount(video.view, decimals),
  duration: video.duration ?? 0,
  title: video.tittle,
  text: plainText(video.content),
  mark: isFollowed ? '已关注' : undefined,
  avatar: video.author_header || defaultAvatar,
  author: video.author,
})

export const villageVideoSummary = (
  video: VillageVideoRecord,
  isSubscribed: unknown,
  decimals?: number,
): VideoSummary => ({
  cover: video.cover,
  views: formatViewCount(video.views_count, decimals),
  duration: video.duration ?? 0,
  title: video.title,
  text: video.description,
  mark: isSubscribed ? '已订阅' : undefined,
  avatar: video.village?.first_image?.url || defaultAvatar,
  author: video.village?.name ?? '',
})
