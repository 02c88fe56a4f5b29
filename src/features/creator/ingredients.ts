import { ask } from '@/utils/api'

declare module '@/utils/api' {
  interface Answers {
    '/api/MaterialCate': FoodMaterialCategory[]
    '/api/MaterialList': { list: FoodMaterial[] }
    '/api/MaterialAdd': { material_id: number }
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** What was marked on the page of ingredients, for the form below. */
    selectedFood: FoodMaterial[]
    /** An ingredient that was just added. */
    food: FoodMaterial
  }
}

export interface FoodMaterial {
  material_id: number
  cate_id: number
  name: string
  /** A weight, a number of pieces, or whatever somebody wrote. */
  unit: string
  image: string
}

export interface FoodMaterialCategory {
  cate_id: number
  name: string
}

export const loadCategories = async () => (await ask('/api/MaterialCate')) ?? []

/** The first ones of a category; the service has no more pages for this list. */
export const loadIngredients = async (cate_id: number) =>
  (await ask('/api/MaterialList', { cate_id, page_size: 10, current_page: 0, key_word: '' }))?.list ?? []
