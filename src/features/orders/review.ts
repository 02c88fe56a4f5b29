/*
 * Turns what a buyer thinks of each line of an order into one request for the whole group.
 * `newReview` gives the state that a form can edit, and `publishReviews` maps a list of these to
 * the server's fields and sends it through `sendOnce`. When sending fails, `isReviewed` looks at
 * the order itself to find out.
 */
import { withLoading } from '@/host'
import { submit } from '@/utils/api'
import { sendOnce, unlessFound, type Deed } from '@/utils/sendOnce'
import type { MediaResource } from '@/utils/upload'
import { loadDetail } from './orderDetail'
import type { OrderItem } from './orders'

/** What the server is told about a line; stars count from 1 to 5. */
interface OrderItemComment {
  item_id: number
  content: string
  images: string[]
  order_star: number
  logistics_star: number
  service_start: number
  is_anonymous: 0 | 1
}
declare module '@/utils/api' {
  interface Services {
    '/api/ma/goodsOrder/item/commentByGroup': (sent: { comments: OrderItemComment[]; group_id: number }) => void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** What somebody's next post is about: the id of a row. */
    associationarr: number
  }
}

/**
 * The place in the list is the stars less one: 1 gives 差评, 5 gives 太棒了, and 0 or 6 finds nothing
 * and becomes empty text.
 */
const scoreTexts = ['差评', '一般', '中评', '好评', '太棒了']
/** What this many stars say, 1 to 5. */
export const scoreText = (stars: number) => scoreTexts[stars - 1] ?? ''

/** What the buyer thinks of one line of the order. */
export const newReview = (item: OrderItem) => ({
  item,
  order_star: 5,
  logistics_star: 5,
  service_start: 5,
  content: '',
  isAnonymous: false,
  pictures: [] as MediaResource[],
})
export type Review = ReturnType<typeof newReview>

/**
 * Status 4 is the finished order. If no order could be loaded, the result is that empty value and
 * not `false`.
 */
const isReviewed = async (group_id: number) => {
  const order = await loadDetail(String(group_id))
  return order && order.goods_order_details.status === 4
}
const review: Deed = { name: '评价', records: '订单列表', address: '/package3/pages/order/order' }

export function publishReviews(group_id: number, reviews: Review[]) {
  const comments = reviews.map(({ item, pictures, isAnonymous, content, ...stars }): OrderItemComment => ({
    item_id: item.item_id,
    content,
    images: pictures.map(({ onlinePath }) => onlinePath),
    order_star: stars.order_star,
    logistics_star: stars.logistics_star,
    service_start: stars.service_start,
    is_anonymous: isAnonymous ? 1 : 0,
  }))
  // The comments are built once, outside `send`, so another call of it would send the same
  // content.
  const send = () =>
    submit('/api/ma/goodsOrder/item/commentByGroup', { comments, group_id }).catch(
      unlessFound(() => isReviewed(group_id)),
    )
  return withLoading(sendOnce(review, send))
}
