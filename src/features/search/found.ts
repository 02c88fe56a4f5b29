import { listGoods, type ListedGoods } from '@/features/goods/goods'
import type { VideoRecord, VillageVideoRecord } from '@/records/videos'
import { ask } from '@/utils/api'
import { listIn, type PageRequest } from '@/utils/pager'
import { recordIn } from '@/utils/record'

/** What people search for, by the number that the servers and the pages' addresses use. */
export const kinds = {
  1: '动态',
  2: '商品',
  3: '项目',
  4: '农场',
  5: '视频',
} as const
export type SearchKind = keyof typeof kinds

/** The kind that an address names, if there is such a kind. */
export const kindOf = (type?: string) => (Object.hasOwn(kinds, type ?? '') ? (Number(type) as SearchKind) : undefined)

/** What the page of a text or of a video is found by: videos have a place in the feed of all of them. */
export interface Findable {
  article_id?: number
  /** Of a village's video. */
  id?: number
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
interface FoundVideo extends Findable, VideoRecord {
  is_follow_author?: boolean | number
}
interface FoundVillageVideo extends Findable, VillageVideoRecord {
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
  goods?: ListedGoods[]
  farm?: FoundFarm[]
  project?: FoundProject[]
  article?: FoundPost[]
  video?: FoundVideo[]
  villageVideo?: FoundVillageVideo[]
}

interface Search {
  key_word: string
}
declare module '@/utils/api' {
  interface Services {
    /** Some of every kind; the posts come page by page. */
    '/api/searchResult type=1': (sent: Search & { current_page_a?: number; page_size_a?: number }) => {
      list?: SearchResultSet
    }
    '/api/searchResult type=3': (sent: Search & { current_page_p: number; page_size_p: number }) => {
      list?: FoundProject[]
    }
    '/api/searchResult type=4': (sent: Search & { current_page_f: number; page_size_f: number }) => {
      list?: FoundFarm[]
    }
    '/api/searchResult type=5': (sent: Search & { current_page_v: number; page_size_v: number }) => {
      list?: FoundVideo[]
    }
  }
}

/** Some of every kind; nothing when the server refused. */
export async function searchAll(key_word: string) {
  const found = recordIn(await ask('/api/searchResult type=1', { key_word }))
  return found && (found.list ?? {})
}

/** One thing that was found, with its kind. */
type Found =
  | { kind: 1; item: FoundPost }
  | { kind: 2; item: ListedGoods }
  | { kind: 3; item: FoundProject }
  | { kind: 4; item: FoundFarm }
  | { kind: 5; item: FoundVideo }

/** One page of what was found of one kind. Each kind but goods has names of its own for its pages. */
export async function searchKind(kind: SearchKind, key_word: string, page: PageRequest) {
  const asFound = (list?: unknown[]) => list && list.map((item) => ({ kind, item }) as Found)
  if (kind === 2) {
    const goods = asFound(await listGoods(page, { name: key_word }))
    return goods && { rows: goods, more: goods.length >= page.page_size - 1 } // a page that lacks one is not the last
  }
  const { current_page: place, page_size: size } = page
  const ways = {
    1: () => ask('/api/searchResult type=1', { key_word, current_page_a: place, page_size_a: size }),
    3: () => ask('/api/searchResult type=3', { key_word, current_page_p: place, page_size_p: size }),
    4: () => ask('/api/searchResult type=4', { key_word, current_page_f: place, page_size_f: size }),
    5: () => ask('/api/searchResult type=5', { key_word, current_page_v: place, page_size_v: size }),
  }
  const list = listIn(await ways[kind](), 'list')
  return asFound(Array.isArray(list) ? list : list?.article)
}
