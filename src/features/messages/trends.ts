import type { ToldComment } from '@/components/comments/comments'
import { getStore } from '@/host'
import { ask } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import { askList, type PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    /** What others did with the user's posts: 1 comments and answers, 2 likes and collections. */
    '/api/newTrend': (sent: PageRequest & { type: TrendKind }) => {
      list: TrendNotice[]
      top?: { like_top?: TrendSummary[]; comment_top?: TrendSummary[] }
    }
  }
}

/** As a text where the page's address names it. */
type TrendKind = 1 | 2 | '1' | '2'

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

export const loadTrends = (type: TrendKind, page: PageRequest) => ask('/api/newTrend', { ...page, type })

const withAnswers = (comments: ToldComment[]): ToldComment[] =>
  comments.flatMap((comment) => [comment, ...withAnswers(comment.child ?? [])])

/** Whether the user has answered a comment on their post in these words since then; nothing when the server refuses to tell. */
export async function isAnswered({ object_id, comment_id }: TrendNotice, words: string, since: number) {
  const page_size = 20
  for (let current_page = 0, last = ''; ; current_page++) {
    const wanted = { type: 3, object_id, current_page, page_size } as const
    const threads = await askList('/api/commentList', wanted)
    if (!threads) return
    const comments = withAnswers(threads)
    const isEnd = threads.length < page_size || JSON.stringify(threads) === last
    last = JSON.stringify(threads)
    if (isEnd || comments.some((one) => isSameId(one.comment_id, comment_id)))
      return comments.some(
        (one) =>
          isSameId(one.user_id, getStore('user_id')) &&
          isSameId(one.parent_id, comment_id) &&
          one.content === words &&
          one.create_time >= since,
      )
  }
}
