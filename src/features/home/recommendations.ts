import { follow } from '@/records/follow'
import type { VideoRecord, VillageVideoRecord } from '@/records/videos'
import { ask } from '@/utils/api'
import type { PageRequest } from '@/utils/pager'
import { recordIn } from '@/utils/record'

export interface RecommendedFarm {
  farm_id: number
  image: string
  header: string
  name: string
  is_fans?: boolean | number
  follow?: number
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
interface RecommendedVideo extends RecommendedText, VideoRecord {
  /** Texts have none. */
  postion?: number
  is_fans?: boolean | number
}
interface RecommendedVillageVideo extends VillageVideoRecord {
  postion: number
  is_follow_village?: boolean | number
}
interface RecommendedActivity {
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

/** What is recommended may have been deleted, or be of a kind that only later versions know. */
export const isShowable = ({ type, object }: RecommendItem) => object && [1, 3, 4, 5].includes(type)

export const isText = ({ cate_id }: RecommendedText) => [1, 5, 6].includes(cate_id)

declare module '@/utils/api' {
  interface Services {
    '/api/recommend': (sent: PageRequest & { article_id: number | '' }) => {
      list?: RecommendItem[]
      article_id: number | ''
    }
  }
}

/** `article_id` is what the last answer named: the server goes on from there. */
export async function loadRecommendations(page: PageRequest, article_id: number | '') {
  const found = recordIn(await ask('/api/recommend', { ...page, article_id }))
  return found && { list: found.list ?? [], article_id: found.article_id ?? '' }
}

/** What viewers said about an article, in one line. */
export async function loadCommentLine(object_id: number) {
  const about = { type: 3, object_id, current_page: 0, page_size: 15 } as const
  const comments = await ask('/api/commentList', about)
  return (comments?.list ?? []).map(({ author, content }) => `${author}:${content}`).join(' ')
}

export async function followFarm(farm: RecommendedFarm) {
  if (await follow({ farm_id: farm.farm_id })) farm.is_fans = true
}
