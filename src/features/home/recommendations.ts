import type { VideoSummary } from '@/components/VideoCard.vue'
import { apiRequest } from '@/utils/api'
import { formatViewCount, stripHtml } from '@/utils/format'
import type { PageRequest } from '@/utils/pager'
import { serverIcon } from '@/utils/settings'

export interface RecommendedFarm {
  farm_id: number
  image: string
  header: string
  name: string
  is_fans?: boolean | number
  follow: number
}
export interface RecommendedText {
  article_id: number
  /** 1 article, 5 post, 6 article; anything else is a video. */
  cate_id: number
  header: string
  tittle: string
  content?: string
  view: number
  address?: string
  is_hot?: number
  hot_like?: number
  hot_view?: number
}
interface RecommendedVideo extends RecommendedText {
  duration?: number
  postion: number
  author: string
  author_header?: string
  is_fans?: boolean | number
}
interface RecommendedVillageVideo {
  cover: string
  title: string
  description?: string
  duration?: number
  views_count: number
  postion: number
  is_follow_village?: boolean | number
  village: { name: string; first_image?: { url: string } }
}
export interface RecommendedActivity {
  activity_id: number
  header: string
  tittle: string
  is_excellent?: number
  is_star?: number
  address?: string
}

export type RecommendItem = { recommend_id: number } & (
  | { type: 1; object: RecommendedFarm }
  | { type: 3; object: RecommendedVideo }
  | { type: 4; object: RecommendedActivity }
  | { type: 5; object: RecommendedVillageVideo }
)

export const isText = ({ cate_id }: RecommendedText) => [1, 5, 6].includes(cate_id)

export const defaultAvatar = serverIcon('villageDefaultHeader.png')

export const villageVideoSummary = (video: RecommendedVillageVideo): VideoSummary => ({
  cover: video.cover,
  views: formatViewCount(video.views_count, 1),
  duration: video.duration ?? 0,
  title: video.title,
  text: video.description,
  mark: video.is_follow_village ? '已订阅' : undefined,
  avatar: video.village.first_image?.url || defaultAvatar,
  author: video.village.name,
})

export const videoSummary = (video: RecommendedVideo): VideoSummary => ({
  cover: video.header,
  views: formatViewCount(video.view, 1),
  duration: video.duration ?? 0,
  title: video.tittle,
  text: stripHtml(video.content),
  mark: video.is_fans ? '已关注' : undefined,
  avatar: video.author_header || defaultAvatar,
  author: video.author,
})

/** `article_id` is what the last answer named: the server goes on from there. */
export async function loadRecommendations(page: PageRequest, article_id: number | '') {
  const { data } = await apiRequest<{ list?: RecommendItem[]; article_id: number | '' } | null>('/api/recommend', {
    ...page,
    article_id,
  })
  return data?.list && { list: data.list, article_id: data.article_id }
}

/** What viewers said about an article, in one line. */
export async function loadCommentLine(object_id: number) {
  const about = { current_page: 0, object_id, page_size: 15, type: 3 }
  const { code, data } = await apiRequest<{ list: { author: string; content: string }[] }>('/api/commentList', about)
  return code === 200 ? data.list.map(({ author, content }) => `${author}:${content}`).join(' ') : ''
}

export async function followFarm(farm: RecommendedFarm) {
  const { code } = await apiRequest('/api/ma/farmMember/user/followFarm', { farm_id: farm.farm_id })
  if (code === 200) farm.is_fans = true
}
