import { ask } from '@/utils/api'
import { askList, type PageRequest } from '@/utils/pager'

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

declare module '@/utils/api' {
  interface Services {
    '/api/ma/goods/commentTagInfo': (sent: { goods_id: string | number }) => {
      tagInfo?: ReviewTag[]
      count: number
      good_ratio: number
    }
    '/api/ma/goods/commentList': (sent: PageRequest & { goods_id: string | number; type: number }) => GoodsReview[]
  }
}

export const loadReviewTags = (goods_id: number | string) => ask('/api/ma/goods/commentTagInfo', { goods_id })

export const loadReviews = (goods_id: number | string, type: number, page: PageRequest) =>
  askList('/api/ma/goods/commentList', { ...page, goods_id, type })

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
  const tags = await loadReviewTags(goods_id)
  const good = tags?.tagInfo?.find(({ name }) => name === '好评')
  const reviews = good && (await loadReviews(goods_id, good.type, { current_page: 0, page_size: 1 }))
  return reviews && { allCount: tags!.count, good_ratio: tags!.good_ratio, goodObj: reviews[0] }
}
