import { apiRequest } from '@/utils/api'
import type { PageRequest } from '@/utils/pager'

/** What a buyer thinks of some goods. */
export interface GoodsReview {
  /** Missing when the buyer's account is gone. */
  user_id?: number
  user?: { header: string; user_name: string }
  /** 0 to 5, in halves. */
  order_star: number
  create_time: number
  content: string
  images?: string[]
  /** What the farm replied. */
  merchant_content?: string
  merchant_images?: string[]
}

/** A kind of reviews, such as the good ones. */
export interface ReviewTag {
  type: number
  name: string
  count: number
}

export const loadReviewTags = (goods_id: number | string) =>
  apiRequest<{ tagInfo: ReviewTag[]; count: number; good_ratio: number }>('/api/ma/goods/commentTagInfo', { goods_id })

export const loadReviews = (goods_id: number | string, type: number, page: PageRequest) =>
  apiRequest<GoodsReview[]>('/api/ma/goods/commentList', { ...page, goods_id, type })

/** The stars in words. */
export const verdictOf = (stars: number) => (stars >= 4 ? '太棒了' : stars >= 3 ? '好评' : stars >= 2 ? '中评' : '差评')

/** How content the buyers are, and the newest good review. */
export interface ReviewSummary {
  allCount: number
  /** In percent. */
  good_ratio: number
  goodObj?: GoodsReview
}

/** Nothing as long as there is no good review. */
export async function loadReviewSummary(goods_id: number): Promise<ReviewSummary | undefined> {
  const { code, data } = await loadReviewTags(goods_id)
  const good = code === 200 && data.tagInfo.find(({ name }) => name === '好评')
  if (!good) return
  const reviews = await loadReviews(goods_id, good.type, { current_page: 0, page_size: 1 })
  if (reviews.code !== 200) return
  return { allCount: data.count, good_ratio: data.good_ratio, goodObj: reviews.data[0] }
}
