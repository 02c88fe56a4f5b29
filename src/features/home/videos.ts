import type { VideoSummary } from '@/components/VideoCard.vue'
import { apiRequest } from '@/utils/api'
import { formatViewCount, stripHtml } from '@/utils/format'
import { isSameId } from '@/utils/ids'
import type { PageRequest } from '@/utils/pager'
import { serverIcon } from '@/utils/settings'

/** A video of the feed of all videos; a village's own has `videoType` 2. */
export interface FeedItem {
  tittle: string
  content?: string
  header: string
  video: string
  duration?: number
  view: number
  author: string
  author_header?: string
  create_id: number
  farm_id?: number
  is_fans?: boolean | number
  videoType?: number
  is_follow_village?: boolean | number
}

export async function loadVideos(page: PageRequest) {
  const { data } = await apiRequest<{ list?: FeedItem[] } | null>('/api/bodyContent', { ...page, cate_id: 2 })
  return data?.list
}

export function summary(item: FeedItem, hasDuration: boolean): VideoSummary {
  const isVillage = item.videoType === 2
  return {
    cover: item.header,
    views: formatViewCount(item.view),
    duration: hasDuration ? (item.duration ?? 0) : undefined,
    title: item.tittle,
    text: stripHtml(item.content),
    mark: isVillage ? (item.is_follow_village ? '已订阅' : undefined) : item.is_fans ? '已关注' : undefined,
    avatar: item.author_header || serverIcon('villageDefaultHeader.png'),
    author: item.author,
  }
}

interface Change {
  name: string
  value: number
  user_id?: number
  farm_id?: number | ''
}

/** Takes over a follow that another page has changed: a farm's or author's, or a subscription to a village. */
export function takeOver(items: FeedItem[], { name, value, user_id, farm_id }: Change) {
  for (const item of items) {
    const isVillage = item.videoType === 2
    if (name === 'is_follow_farm' && isVillage && isSameId(user_id, item.create_id)) item.is_follow_village = value
    if (name === 'is_fans' && !isVillage && (isSameId(user_id, item.create_id) || isSameId(farm_id, item.farm_id)))
      item.is_fans = value
  }
}
