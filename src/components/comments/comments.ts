declare module '@/utils/api' {
  interface Answers {
    '/api/commentList': { list: CommentItem[]; count: number }
    '/api/commentAdd': { comment_id: number }
    '/api/commentDel': void
  }
}

export interface CommentItem {
  comment_id: number
  /** The comment that this one answers; 0 for the first of a thread. */
  parent_id: number
  user_id: number
  author: string
  author_header: string
  /** The author's farm, or 0. */
  farm_id?: number
  content: string
  create_time: number
  update_time: number
  like: number
  is_like: number
  /** The commenter wrote what is commented. */
  is_author?: number | boolean
  child: CommentItem[]
}
