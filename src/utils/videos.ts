import { formatViewCount, stripHtml } from './format'
import { serverIcon } from './settings'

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
  tittle: string
  content?: string
  author: string
  author_header?: string
}
/** A video as its village knows it. */
export interface VillageVideoRecord {
  cover: string
  views_count: number
  duration?: number
  title: string
  description?: string
  village?: { name: string; first_image?: { url: string } }
}

const defaultAvatar = serverIcon('villageDefaultHeader.png')

/** `decimals` are those of the view count. */
export const videoSummary = (video: VideoRecord, isFollowed: unknown, decimals?: number): VideoSummary => ({
  cover: video.header,
  views: formatViewCount(video.view, decimals),
  duration: video.duration ?? 0,
  title: video.tittle,
  text: stripHtml(video.content),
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
