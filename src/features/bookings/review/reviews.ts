import { ask, type Lacking } from '@/utils/api'
import { listIn, type PageRequest } from '@/utils/pager'

/** Which reviews are wanted; `star` is their class: 3 good, 2 medium, 1 poor. */
export interface ReviewFilter {
  star?: 1 | 2 | 3
  image?: 1
  environment?: 1
  taste?: 1
  service?: 1
  content?: 1
}

declare module '@/utils/api' {
  interface Services {
    '/api/cateringCommentAdd': (sent: WrittenReview) => void
    '/api/cateringCommentEdit': (sent: WrittenReview) => void
    '/api/cateringCommentSummary': (sent: { farm_id: string }) => Partial<ReviewSummary> | null
    '/api/cateringCommentList': (sent: PageRequest & ReviewFilter & { farm_id: string }) => { list?: ReviewRecord[] }
  }
}

export const scoreNames = {
  star: '餐厅点评',
  environment: '餐厅环境',
  taste: '口味评分',
  service: '服务态度',
}
/** Stars out of 5. */
type Scores = Record<keyof typeof scoreNames, number>

/** What a guest says about a meal. */
export interface BookingReview extends Scores {
  /** Empty for somebody who wants to stay unknown. */
  author: string
  content: string
  /** Pictures, separated by commas. */
  image: string
}

/** A review as its guest sends it. */
export interface WrittenReview extends BookingReview {
  /** 0 for a new one. */
  comment_id: number
  author_header: string
  farm_id: number
  order_id: number
  type: 0
}

/** A restaurant's averages, which may be texts, and how many reviews there are of each kind. */
interface ReviewSummary {
  commentInfo: Record<keyof Scores | 'count', number | string>
  commenCount: Record<`${ReviewKind['count']}_count` | 'count_all', number>
}

/** Money is in fen. */
export interface RestaurantReview extends BookingReview {
  comment_id: number
  author_header: string
  create_time: number
  farm_id: number
  order_id: number
  info: { detail: EatenDish[]; detail_add: EatenDish[]; settlement: { real_total: number; discount: number } }
  reply?: { content: string; image: string } | null
}
export interface EatenDish {
  name: string
  /** Separated by commas. */
  images: string
  /** Of all portions. */
  price: number
  number: number
  price_cate: 0 | 1
  reserve: 0 | 1
  reserve_time: number
  sku: { name: string }[]
  action: { name: string }[]
  material: { name: string }[]
}

interface ReviewKind {
  name: string
  count: 'good' | 'mid' | 'bad' | 'image' | 'environment' | 'taste' | 'service'
  /** What the server wants to know; its `star` is a class, not a number of stars. */
  filter: ReviewFilter
}
export const reviewKinds: ReviewKind[] = [
  { name: '好评', count: 'good', filter: { star: 3 } },
  { name: '中评', count: 'mid', filter: { star: 2 } },
  { name: '差评', count: 'bad', filter: { star: 1 } },
  { name: '带图', count: 'image', filter: { image: 1 } },
  { name: '环境好', count: 'environment', filter: { environment: 1 } },
  { name: '味道赞', count: 'taste', filter: { taste: 1 } },
  { name: '服务周到', count: 'service', filter: { service: 1 } },
]

const unrated = { star: 0, environment: 0, taste: 0, service: 0, count: 0 }
export async function loadSummary(farm_id: string) {
  const found = await ask('/api/cateringCommentSummary', { farm_id })
  if (found === undefined) return
  const figures = Object.entries({ ...unrated, ...found?.commentInfo }).map(([name, figure]) => [name, Number(figure)])
  return { ...found, commentInfo: Object.fromEntries(figures) as typeof unrated }
}

/** What servers may leave out of a dish. */
const untold = { images: '', price: 0, sku: [], action: [], material: [] }
type EatenRecord = Lacking<EatenDish, keyof typeof untold>
const readEaten = (list: EatenRecord[] = []): EatenDish[] => list.map((dish) => ({ ...untold, ...dish }))
type ReviewRecord = Omit<RestaurantReview, 'info'> & {
  info?: {
    detail?: EatenRecord[]
    detail_add?: EatenRecord[]
    settlement?: Partial<RestaurantReview['info']['settlement']>
  }
}

export async function loadReviews(
  farm_id: string,
  filter: ReviewFilter,
  page: PageRequest,
): Promise<RestaurantReview[] | undefined> {
  const found = await ask('/api/cateringCommentList', { ...page, farm_id, ...filter })
  return listIn(found, 'list')?.map(({ info: { detail, detail_add, settlement } = {}, ...review }) => ({
    ...review,
    info: {
      detail: readEaten(detail),
      detail_add: readEaten(detail_add),
      settlement: { real_total: 0, discount: 0, ...settlement },
    },
  }))
}

/** The stars in words. */
export const verdictOf = (stars: number) => (stars >= 4 ? '好评' : stars >= 2 ? '中评' : '差评')

/** What was eaten, and how much of it. */
export const eatenDishes = ({ detail, detail_add }: RestaurantReview['info']) =>
  [...detail, ...detail_add].filter(({ number }) => number > 0)
