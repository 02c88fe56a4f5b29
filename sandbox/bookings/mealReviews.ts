/*
 * Keeps what guests write after a meal and serves it as averages, counts and a filtered list. Both
 * ways of writing read the request through readReview, which refuses bad scores before a review is
 * touched. Both ways of reading start from the farm's reviews, newest first, and use the same
 * conditions in kinds, so a count and its filter agree.
 */
import type { EatenDish, RestaurantReview } from '../../src/features/bookings/review/reviews.ts'
import { find, newId, now, onePage, refuse, signedIn, type BodyOf, type Domain, type World } from '../domain.ts'
import { findBooking, ownBooking, settlementOf, type OrderedDish } from './bookings.ts'
import { average, reviewsOf, starFields, type MealReview } from './scores.ts'

/**
 * The first three split the stars without gap or overlap: 4 and 5 are good, 2 and 3 mid, 1 bad.
 * The keys are also names in requests and, with _count added, in the summary.
 */
const kinds: Record<string, (review: MealReview) => boolean> = {
  good: ({ star }) => star >= 4,
  mid: ({ star }) => star >= 2 && star < 4,
  bad: ({ star }) => star < 2,
  image: ({ image }) => Boolean(image),
  environment: ({ environment }) => environment >= 4,
  taste: ({ taste }) => taste >= 4,
  service: ({ service }) => service >= 4,
}
/**
 * The position is the star of a list request: 1 asks for bad, 2 for mid, 3 for good. It is not the
 * number of stars given.
 */
const classes = ['', 'bad', 'mid', 'good']

/**
 * The price is what is left after returns: 60 with 20 returned gives 40.
 */
const eaten = ({ name, images, number, real_total, returned, price_cate, other }: OrderedDish): EatenDish => ({
  name,
  images: images.join(),
  price: real_total - returned,
  number,
  price_cate,
  reserve: 0,
  reserve_time: 0,
  sku: other.sku,
  action: other.action,
  material: other.material,
})
function record(world: World, review: MealReview): RestaurantReview {
  const booking = findBooking(world, review.order_id)
  // The amount already has the discount taken off, so the two are added for the full price: 90 and
  // 10 give 100.
  const { amount, discount } = settlementOf(booking)
  return {
    ...review,
    info: {
      detail: booking.detail.map(eaten),
      detail_add: booking.additional.map(eaten),
      settlement: { real_total: amount + discount, discount },
    },
  }
}

function readReview(body: BodyOf<'/api/cateringCommentAdd'>) {
  const scores = starFields.map((field) => [field, Number(body[field])] as const)
  // A missing score becomes NaN, which fails both comparisons; the negation turns that into a
  // refusal, while score < 1 || score > 5 would let it pass.
  if (scores.some(([, score]) => !(score >= 1 && score <= 5))) throw refuse(400, '请先打分')
  const texts = (['author', 'author_header', 'content', 'image'] as const).map((field) => [
    field,
    String(body[field] ?? ''),
  ])
  // Just the named fields get in, so a request can't replace the order_id or comment_id of a
  // review it is merged into.
  return Object.fromEntries([...scores, ...texts])
}

/** What guests say about restaurants: once for each meal. */
export const mealReviews: Domain = {
  seed: () => ({ mealReviews: [] }),

  services: {
    '/api/cateringCommentAdd': signedIn(({ world, me, body }) => {
      const { order_id, farm_id, status, order_status } = ownBooking(world, me, body.order_id)
      if (status !== 3 && !(status === 5 && order_status === 2)) throw refuse(400, '用餐付款后才能评价')
      const known = world.mealReviews.find((review) => review.order_id === order_id)
      // A second review of the same order overwrites the first, which keeps its comment_id and
      // create_time.
      if (known) return void Object.assign(known, readReview(body))
      world.mealReviews.push({ comment_id: newId(world), order_id, farm_id, create_time: now(), ...readReview(body) })
    }),
    '/api/cateringCommentEdit': signedIn(({ world, me, body }) => {
      const review = find(world.mealReviews, 'comment_id', body.comment_id)
      // Called for its check alone, so it has to stand before the change.
      ownBooking(world, me, review.order_id)
      Object.assign(review, readReview(body))
    }),
    '/api/cateringCommentSummary': ({ world, body }) => {
      const reviews = reviewsOf(world, body.farm_id)
      const counts = Object.entries(kinds).map(([name, fits]) => [`${name}_count`, reviews.filter(fits).length])
      return {
        commentInfo: {
          star: average(reviews, 'star'),
          environment: average(reviews, 'environment'),
          taste: average(reviews, 'taste'),
          service: average(reviews, 'service'),
          count: reviews.length,
        },
        commenCount: { count_all: reviews.length, ...Object.fromEntries(counts) },
      }
    },
    '/api/cateringCommentList': ({ world, body }) => {
      const wanted: string[] = (['image', 'environment', 'taste', 'service'] as const).filter((name) => body[name])
      if (classes[body.star]) wanted.push(classes[body.star])
      // All conditions must hold together: image with star 3 finds good reviews that have a
      // picture.
      const found = reviewsOf(world, body.farm_id).filter(
        (review) => (!body.content || review.content) && wanted.every((name) => kinds[name](review)),
      )
      return { list: onePage(found, body).map((review) => record(world, review)) }
    },
  },
}
