import { isSameId } from './ids'
import { isMark, setMark } from './likes'

declare module './api' {
  interface Answers {
    '/api/artList': { list: ContentItem[] }
    '/api/shearAdd': void
  }
}

/** Something that somebody has written: a post, an article or a farm's news. */
export interface ContentItem {
  article_id: number
  /** 1 article, 2 video, 4 a farm's, 5 post, 6 an article with a page of its own. */
  cate_id: number
  tittle: string
  /** Of an article HTML, of a post what was typed. */
  content: string
  /** The cover. */
  header: string
  /** Addresses joined by commas; empty without pictures. */
  image: string
  address: string
  author: string
  author_header: string
  /** The author, and the author's farm or 0. */
  create_id: number
  farm_id?: number
  farmInfo?: { farm_id: number; name: string; header: string; tips?: string } | null
  /** The badge that the author wears, if others may see it. */
  author_member_user?: { status?: number; level_snapshot?: { level: number; name: string } } | null
  author_user?: { is_discover_show_badge?: boolean | number } | null
  new_comment?: { author?: string; content?: string } | null
  /** 0 while it is under review. */
  status: number
  create_time: number
  view: number
  like: number
  /** How many have it in their collection. */
  follow: number
  comment: number
  share_count: number
  has_like: number | boolean
  has_follow: number | boolean
  /** The viewer follows the farm, or the author who has none. */
  is_fans: number | boolean
}

/** The addresses in a field that holds several. */
export const picturesOf = (image?: string | null) => (image ?? '').split(',').filter(Boolean)

interface Change {
  name: string
  value?: number
  id?: number | string
  user_id?: number
  farm_id?: number | ''
}

/** Takes over what another page has changed: a like, a collection, a follow; an item that is gone leaves the rows. */
export function takeOverChange(rows: ContentItem[], { name, value, id, user_id, farm_id }: Change) {
  if (name === 'is_fans') {
    for (const item of rows)
      if (isSameId(farm_id, item.farm_id) || isSameId(user_id, item.create_id)) item.is_fans = value ?? 0
    return
  }
  const place = rows.findIndex((item) => isSameId(id, item.article_id))
  if (place < 0) return
  if (name === 'remEssayItem') rows.splice(place, 1)
  else if (isMark(name)) setMark(rows[place]!, name, Boolean(value))
}
