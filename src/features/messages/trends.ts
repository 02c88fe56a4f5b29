import { ask } from '@/utils/api'
import type { PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Answers {
    /** What others did with the user's posts: 1 comments and answers, 2 likes and collections. */
    '/api/newTrend': { list: TrendNotice[]; top?: { like_top?: TrendSummary[]; comment_top?: TrendSummary[] } }
  }
}

/** Something that somebody did with one of the user's posts. */
export interface TrendNotice {
  author: string
  author_header: string
  /** What was done (2). */
  string: string
  /** How long ago, as text. */
  diff_time: string
  /** The comment (1), and whether the user likes it. */
  content?: string
  comment_id: number
  is_like?: number
  /** The post. */
  object_id: number
  header: string
}

/** How many did so lately, and who they are. */
export interface TrendSummary {
  person: string
  /** Addresses joined by commas. */
  person_header?: string
  count: number
  /** The post. */
  object_id: number
  header: string
}

export const loadTrends = (type: number | string, page: PageRequest) =>
  ask('/api/newTrend', { ...page, type }, { quiet: true })
