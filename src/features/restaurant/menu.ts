import type { CateringDish } from './dishes'

declare module '@/utils/api' {
  interface Answers {
    '/api/cateringType': DishCategory[]
    '/api/cateringBook': { list: CateringDish[] }
  }
}

export interface DishCategory {
  type_id: number
  name: string
  /** How many dishes it has on the menu. */
  catering_count_normal: number
}
