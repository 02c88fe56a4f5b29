import { open, setStore } from '@/host'
import type { Lacking } from '@/utils/api'
import { replaceTags, stripHtml } from '@/utils/format'
import { isSameId } from '@/utils/ids'
import { askList, type PageRequest } from '@/utils/pager'
import { isSameFollowed } from './follow'
import { isMark, setMark } from './likes'

declare module '@/host/storage' {
  interface Stored {
    /** The post that the next page is about, as JSON. */
    space: string
  }
}
declare module '@/host/events' {
  interface Events {
    /** Posts of a person are new or changed, or one is gone. */
    updataUserActFun: { isUpData?: 1; isRemove?: true; editIndex?: number | string }
    /** A list's row, by its place, has one more or less of something. */
    addCount: { typeName: '收藏' | '点赞' | '评论'; index: number | string; num: 1 | -1 }
  }
}
declare module '@/utils/api' {
  interface Services {
    '/api/artList': (sent: PostFilter) => { list?: Told<ContentItem>[] }
    /** Articles alone. */
    '/api/bodyContent cate_id=1': (sent: PageRequest & { create_id?: number }) => { list?: Told<ContentItem>[] }
    '/api/artDetail': (sent: {
      article_id: string | number
      type?: 3
    }) => { article?: Told<ArticleDetail> | null } | null
    '/api/shearAdd': (sent: { article_id: number }) => void
    /** Those of a person; `farm_user_id` is the farm that its owner manages, or the person again. */
    '/api/trendsList': (sent: TrendFilter) => { list?: Told<TrendItem>[] }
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
  /** The author runs the farm. */
  is_wonner?: number | boolean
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

/** A post, an article or a video with what it is linked to: 2 a project, 3 a post, 4 an activity, 5 goods. */
export interface ArticleDetail extends ContentItem {
  type?: number
  type_id?: number
  trends_id?: number
  /** An empty list when it is linked to nothing. */
  other?: object | unknown[]
}

/** News from the field; its service has names of its own for the viewer's marks. */
export interface TrendItem extends ArticleDetail {
  trends_id: number
  is_like?: number | boolean
  is_follow?: number | boolean
}

/** What its service may leave out. */
const untold = {
  tittle: '',
  content: '',
  header: '',
  image: '',
  address: '',
  author: '',
  author_header: '',
  view: 0,
  like: 0,
  follow: 0,
  comment: 0,
  share_count: 0,
  has_like: 0,
  has_follow: 0,
  is_fans: 0,
}
type Told<Text> = Lacking<Text, keyof typeof untold>
export const readText = <Text extends object>(told: Text) => ({ ...untold, ...told })

interface PostFilter extends PageRequest {
  /** 0 those of everybody, 1 of whom the viewer follows. */
  type: 0 | 1
  /** Their order: 0 the newest first, 1 what is read most, 2 what is recommended. */
  cate?: 0 | 1 | 2
  create_id?: number | string
  farm_id?: number
  /** What this person likes. */
  target_id?: string
  user_id?: number
}
/** Posts and articles. */
export const listPosts = async (which: PostFilter): Promise<ContentItem[] | undefined> =>
  (await askList('/api/artList', which))?.map(readText)

export const listArticles = async (which: PageRequest & { create_id?: number }): Promise<ContentItem[] | undefined> =>
  (await askList('/api/bodyContent cate_id=1', which))?.map(readText)

type TrendFilter = PageRequest & { create_id: number; farm_user_id?: number }
export const listTrends = async (which: TrendFilter): Promise<TrendItem[] | undefined> =>
  (await askList('/api/trendsList', which))?.map((trend) => ({
    ...readText(trend),
    has_like: trend.is_like ?? 0,
    has_follow: trend.is_follow ?? 0,
  }))

/** The addresses in a field that holds several. */
export const picturesOf = (image?: string | null) => (image ?? '').split(',').filter(Boolean)

/** Articles come as HTML, posts as they were typed, with line breaks and perhaps a "<". */
export const isHtml = (text?: string | null) => /<\/?[a-z][a-z\d]*(\s[^<>]*)?\/?>/i.test(text ?? '')

/** Tags between which readers see a gap. */
const gaps = /<(\/(p|div|h\d|li|tr|td|th|blockquote|section)|[bh]r)\b[^>]*>/gi

const reader = document.createElement('textarea')
/** Only what ends in ";" stands for something else. All at once: one by one, a long text of them stops a cheap phone. */
function readEntities(text: string) {
  reader.innerHTML = text.replace(/&(?!#?\w+;)/g, '&amp;').replaceAll('<', '&lt;')
  return reader.value
}

/**
 * The text of an article without markup, for cards, or a post with its line breaks; to be shown as text, since a "<" in it
 * is one again.
 */
export function plainText(text?: string | null) {
  const words = String(text ?? '') // digits alone may come as a number
  const line = () => stripHtml(replaceTags(words, gaps, ' ')).replace(/\s+/g, ' ')
  return readEntities(isHtml(words) ? line().trim() : words)
}

/** A text as its author has typed it, for the form that corrects it. */
export const typedText = (text: string) => (isHtml(text) ? text : plainText(text))

/** Opens a post, or an article, from a list; `index` is its place there. */
export function openPost(post: ContentItem, index: number) {
  const { article_id: id, cate_id } = post
  if (cate_id === 6) return open('/pages/particulars/article/article', { id, index })
  setStore('space', JSON.stringify(post))
  return open('/package1/pages/spaceDetail/spaceDetail', { id, index })
}

/** Opens the page of whoever wrote something: the farmer's, or the person's own. */
export function openAuthor({ farm_id, create_id }: Pick<ContentItem, 'farm_id' | 'create_id'>) {
  if (farm_id) return open('/package1/pages/farmers/farmers', { id: farm_id, userId: create_id })
  return open('/package3/pages/community/userDetail', { id: create_id })
}

/** Where a creator finds what was sent and got no answer: 1 videos, 2 articles, 3 farm news. */
export const ownWorks = (id: 1 | 2 | 3) =>
  ({ records: '我的作品', address: '/package2/pages/create/works/works', query: { id } }) as const

interface Change {
  name: string
  value?: number
  id?: number | string
  user_id?: number
  farm_id?: number | ''
}

/** Takes over what another page has changed: a like, a collection, a follow; an item that is gone leaves the rows. */
export function takeOverChange(rows: ContentItem[], { name, value = 0, id, ...whom }: Change) {
  if (name === 'is_fans') {
    for (const item of rows)
      if (isSameFollowed(whom, { farm_id: item.farm_id, user_id: item.create_id })) item.is_fans = value
    return
  }
  const place = rows.findIndex((item) => isSameId(id, item.article_id))
  if (place < 0) return
  if (name === 'remEssayItem') rows.splice(place, 1)
  else if (name === 'comment') rows[place]!.comment = value
  else if (isMark(name)) setMark(rows[place]!, name, Boolean(value))
}
