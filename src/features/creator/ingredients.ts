import { ask } from '@/utils/api'
import { listIn } from '@/utils/pager'
import { lookAfter, mayBeDone } from '@/utils/sendOnce'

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

/** Adds one for everybody; when the answer gets lost, its picture tells whether it has arrived. */
export async function addIngredient(food: Omit<FoodMaterial, 'material_id'>): Promise<FoodMaterial | undefined> {
  try {
    const added = await ask('/api/MaterialAdd', food)
    return added && { ...food, ...added }
  } catch (error) {
    const search = { cate_id: food.cate_id, page_size: 10, current_page: 0, key_word: food.name }
    const look = () => ask('/api/MaterialList', search, { quiet: true })
    const found = mayBeDone(error) ? await lookAfter(look).catch(() => undefined) : undefined
    const known = listIn(found, 'list')?.find(({ image }) => image === food.image)
    if (known) return known
    throw error
  }
}
