import type { RestaurantReview } from '../../src/features/bookings/review/reviews.ts'
import type { World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    /** The oldest first. */
    mealReviews: MealReview[]
  }
}

export type MealReview = Omit<RestaurantReview, 'info'>

export const starFields = ['star', 'environment', 'taste', 'service'] as const

/** A text, as databases write a mean. */
export const average = (reviews: MealReview[], field: (typeof starFields)[number]) =>
  (reviews.reduce((sum, one) => sum + one[field], 0) / (reviews.length || 1)).toFixed(1)

export const reviewsOf = ({ mealReviews }: World, farm_id: unknown) =>
  mealReviews.filter((review) => review.farm_id === Number(farm_id)).reverse()

/** What a restaurant's own pages tell of it. */
export function scoreOf(world: World, farm_id: number) {
  const reviews = reviewsOf(world, farm_id)
  return { vaule: average(reviews, 'star'), count: reviews.length }
}
