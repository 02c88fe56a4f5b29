import type { ListedGoods } from '@/features/goods/goods'
import { apiRequest } from '@/utils/api'
import type { PageRequest } from '@/utils/pager'
import type { VideoRecord, VillageVideoRecord } from '@/utils/videos'

/** What people search for, by the number that the servers and the pages' addresses use. */
export const kinds = {
  1: { name: '动态', letter: 'a' },
  2: { name: '商品', letter: '' },
  3: { name: '项目', letter: 'p' },
  4: { name: '农场', letter: 'f' },
  5: { name: '视频', letter: 'v' },
} as const
export type SearchKind = keyof typeof kinds

/** The kind that an address names, if there is such a kind. */
export const kindOf = (type?: string) => (Object.hasOwn(kinds, type ?? '') ? (Number(type) as SearchKind) : undefined)

/** What the page of a text or of a video is found by: videos have a place in the feed of all of them. */
export interface Findable {
  article_id?: number
  videoType?: number
  village_id?: number
  position?: number
  postion?: number
}
export interface FoundPost extends Findable {
  tittle: string
  /** Addresses joined by commas. */
  image?: string
  author: string
  author_header: string
  /** When it was written, in the server's words. */
  diff_str: string
  farm_id?: number
  create_id?: number
}
export interface FoundVideo extends Findable, VideoRecord {
  is_follow_author?: boolean | number
}
export interface FoundVillageVideo extends Findable, VillageVideoRecord {
  village?: VillageVideoRecord['village'] & { follows?: unknown[] }
}
export interface FoundProject {
  project_id: number
  name: string
  header: string
  /** A region, its parts joined by "-". */
  delivery?: string
  delivery_detail?: string
}
export interface FoundFarm {
  farm_id: number
  name: string
  image: string
  user_header: string
  has_activity?: boolean | number
}
export type FoundGoods = ListedGoods & { goods_cate_id: number }

/** Cuts a text into pieces for `MarkedText`, which marks every second one: where the word stands, in capitals or not. */
export function highlightKeyword(text: string | null | undefined, word: string) {
  if (!text || !word) return [text ?? '']
  const literal = word.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
  return text.split(new RegExp(`(${literal})`, 'i'))
}

export const videoPlace = ({ village_id, videoType, position, postion }: Findable) =>
  village_id ? (postion ?? position) : videoType ? position : undefined

export const projectAddress = ({ delivery, delivery_detail }: FoundProject) =>
  (delivery ?? '').replaceAll('-', '') + (delivery_detail ?? '')

export interface SearchResultSet {
  goods?: FoundGoods[]
  farm?: FoundFarm[]
  project?: FoundProject[]
  article?: FoundPost[]
  video?: FoundVideo[]
  villageVideo?: FoundVillageVideo[]
}

/** Some of every kind; nothing when the server refused. */
export async function searchAll(key_word: string): Promise<SearchResultSet | undefined> {
  const request = { key_word, type: 1 }
  const { code, data } = await apiRequest<{ list?: SearchResultSet } | null>('/api/searchResult', request)
  return data?.list ?? (code === 200 ? {} : undefined)
}

interface GoodsSearch {
  name?: string
  goods_cate_id?: number
  order_by?: 'sale'
  order_type?: 'asc'
}
export async function searchGoods(search: GoodsSearch, page: PageRequest) {
  const { code, data } = await apiRequest<FoundGoods[]>('/api/ma/goods/goodsList', { ...page, search })
  return code === 200 ? data : undefined
}

/** One thing that was found, with its kind. */
export type Found =
  | { kind: 1; item: FoundPost }
  | { kind: 2; item: FoundGoods }
  | { kind: 3; item: FoundProject }
  | { kind: 4; item: FoundFarm }
  | { kind: 5; item: FoundVideo }

/** One page of what was found of one kind. Each kind but goods has names of its own for its pages. */
export async function searchKind(kind: SearchKind, key_word: string, page: PageRequest) {
  const asFound = (list?: unknown[]) => list?.map((item) => ({ kind, item }) as Found)
  if (kind === 2) {
    const goods = asFound(await searchGoods({ name: key_word }, page))
    return goods && { rows: goods, more: goods.length >= page.page_size - 1 } // a page that lacks one is not the last
  }
  const { letter } = kinds[kind]
  const { data } = await apiRequest<{ list?: unknown[] | { article?: unknown[] } } | null>('/api/searchResult', {
    key_word,
    type: kind,
    [`page_size_${letter}`]: page.page_size,
    [`current_page_${letter}`]: page.current_page,
  })
  const list = data?.list
  return asFound(Array.isArray(list) ? list : list?.article)
}
