/*
 * Keeps what buyers write about goods, sums it up, lists it, and takes new reviews for an order.
 * Both replies about goods pick their reviews with reviewsOf, and the list then passes each
 * through reviewRecord, which hides anonymous buyers. Writing needs an order with status 3 and
 * moves it to 4, so an order can be reviewed once. New reviews go in front, and seeded ones are
 * made in falling order of time, which keeps each goods' list newest first.
 */
import { personRecord } from '../account/people.ts'
import {
  chance,
  day,
  find,
  newId,
  now,
  onePage,
  picture,
  refuse,
  signedIn,
  type Domain,
  type World,
} from '../domain.ts'
import { findOrder } from '../orders/orders.ts'
import type { Goods } from './goods.ts'

declare module '../domain.ts' {
  interface World {
    /** The newest first. */
    reviews: Review[]
  }
}

interface Review {
  review_id: number
  goods_id: number
  user_id: number
  is_anonymous: 0 | 1
  /** 1 to 5, for the goods, the delivery and the service. */
  order_star: number
  logistics_star: number
  service_start: number
  content: string
  images: string[]
  create_time: number
  /** What the farm replied. */
  merchant_content: string
  merchant_images: string[]
}

/**
 * Types 1 to 3 split all reviews without overlap: 3.5 stars count as 好评, 2.5 as 中评 and 1 as 差评.
 * Type 4 cuts across them.
 */
const tags: { type: number; name: string; fits(review: Review): boolean }[] = [
  { type: 0, name: '全部', fits: () => true },
  { type: 1, name: '好评', fits: ({ order_star }) => order_star >= 3 },
  { type: 2, name: '中评', fits: ({ order_star }) => order_star >= 2 && order_star < 3 },
  { type: 3, name: '差评', fits: ({ order_star }) => order_star < 2 },
  { type: 4, name: '有图', fits: ({ images }) => images.length > 0 },
]

/**
 * Without a type, 0 applies and all reviews of the goods are taken.
 */
const reviewsOf = (world: World, goods_id: unknown, type: unknown = 0) => {
  const tag = find(tags, 'type', type)
  return world.reviews.filter((review) => review.goods_id === Number(goods_id) && tag.fits(review))
}

/** The review as everybody may read it. */
const reviewRecord = (world: World, { logistics_star: _, service_start: __, user_id, ...review }: Review) => ({
  ...review,
  ...(review.is_anonymous
    ? { user_id: -1, user: { user_name: '匿名用户', header: '' } }
    : { user_id, user: personRecord(find(world.users, 'user_id', user_id)) }),
})

/**
 * Gives whole stars from 1 to 5: 4.4 becomes 4, 9 becomes 5 and -3 becomes 1. What is no number,
 * or rounds to 0, counts as 5.
 */
const stars = (value: unknown) => Math.min(5, Math.max(1, Math.round(Number(value)) || 5))

// Stars, then what buyers say with them; in the end what the farm replies to those who are not content.
const texts: [star: number, content: string, reply?: string][] = [
  [5, '第三次回购了，味道一直稳定，家里老人孩子都爱吃'],
  [5, '包装很仔细，一个都没坏，送货的大哥还帮忙拎上楼', '谢谢您的夸奖，已经转告给老李了，他高兴得很！'],
  [5, '打开就闻到香味，和小时候在外婆家吃的一样'],
  [4, '东西很新鲜，就是比预计晚到了半天'],
  [5, '去过他们农场，看着种出来的，买得放心'],
  [4.5, '分量足，邻居闻着味道来问链接'],
  [3.5, '品质不错，价格要是再便宜一点就更好了'],
  [5, '客服大姐很耐心，教我怎么保存'],
  [5, ''],
  [2.5, '大小不太均匀，味道还可以', '自家地里长的，个头确实有大有小，下次给您挑匀称些的。'],
  [4, '给爸妈买的，他们说比镇上买的好'],
  [1, '路上压坏了一些，拍照给农场看了', '实在对不起，坏的已经给您补发，请注意查收。'],
  [5, '周末聚餐用上了，一扫而光，马上再下一单'],
]

function seedReviews(users: World['users'], { goods_id, header, sale }: Goods, luck: (below: number) => number) {
  // Goods sold fewer than 200 times have no reviews; 1250 sales allow between 1 and 13.
  const count = sale < 200 ? 0 : 1 + luck(Math.ceil(sale / 100))
  return Array.from({ length: count }, (_, i): Review => {
    // Steps of 5 through 13 texts share no factor, so the first 13 reviews of a goods all differ.
    // Goods 3001 starts at 3003 % 13, which is 0, and goes on with 5 and 10.
    const [order_star, content, merchant_content = ''] = texts[(goods_id + 2 + i * 5) % texts.length]
    const photos = [`/images/scene/review-${goods_id}-${i}.svg`, header, picture('🍲'), picture('🏡')]
    // Ids leave room for 100 reviews of a goods. Each review is 3 days further back, less than 2
    // days of which luck can blur, so the order holds. Half the draws below 8 give no picture, the
    // others 1 to 4, and a review without words has none.
    return {
      review_id: goods_id * 100 + i,
      goods_id,
      user_id: users[luck(users.length)].user_id,
      is_anonymous: luck(6) === 0 ? 1 : 0,
      order_star,
      logistics_star: 5,
      service_start: 5,
      content,
      images: content ? photos.slice(0, Math.max(0, luck(8) - 3)) : [],
      create_time: now() - i * 3 * day - luck(2 * day),
      merchant_content,
      merchant_images: order_star === 1 ? [header] : [],
    }
  })
}

export const reviews: Domain = {
  seed({ users, goods }) {
    const luck = chance('reviews')
    // The first three users write no seeded reviews, so there must be more than three.
    return { reviews: goods.flatMap((one) => seedReviews(users.slice(3), one, luck)) }
  },

  services: {
    '/api/ma/goods/commentTagInfo': ({ world, body }) => {
      const all = reviewsOf(world, body.goods_id)
      const tagInfo = tags.map(({ type, name, fits }) => ({ type, name, count: all.filter(fits).length }))
      // Reads 好评 by its place in tags, so this must come before empty tags are filtered out, and
      // that entry must stay second.
      const good = tagInfo[1].count
      // Leaves before the ratio would divide by 0.
      if (!all.length) return { count: 0, good_ratio: 0 }
      return {
        tagInfo: tagInfo.filter(({ count }) => count),
        count: all.length,
        good_ratio: Math.round((good * 100) / all.length),
      }
    },
    '/api/ma/goods/commentList': ({ world, body }) =>
      onePage(reviewsOf(world, body.goods_id, body.type), body).map((review) => reviewRecord(world, review)),

    '/api/ma/goodsOrder/item/commentByGroup': signedIn(({ world, me, body }) => {
      const order = findOrder(world, me, body.group_id)
      if (order.status !== 3) throw refuse(400, '订单现在不能评价')
      // All comments are turned into reviews before anything is stored, so one that names an item
      // outside the order stops the whole request. The goods_id comes from the order, not from the
      // body. Text is cut to 100 characters and pictures to 6.
      const written = (body.comments as any[]).map((comment): Review => {
        const { goods_id } = find(order.farm.goods_list, 'item_id', comment.item_id)
        return {
          review_id: newId(world),
          goods_id,
          user_id: me.user_id,
          is_anonymous: Number(comment.is_anonymous) ? 1 : 0,
          order_star: stars(comment.order_star),
          logistics_star: stars(comment.logistics_star),
          service_start: stars(comment.service_start),
          content: String(comment.content ?? '').slice(0, 100),
          images: (comment.images ?? []).slice(0, 6).map(String),
          create_time: now(),
          merchant_content: '',
          merchant_images: [],
        }
      })
      world.reviews.unshift(...written)
      // Set last, when the reviews are in; a second attempt then fails the check for status 3.
      order.status = 4
    }),
  },
}
