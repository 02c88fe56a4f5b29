import { ask, named } from '@/utils/api'
import { unlessRefused } from '@/utils/failures'
import { askList, type PageRequest } from '@/utils/pager'
import { sendOnce, unlessFound } from '@/utils/sendOnce'

declare module '@/utils/api' {
  interface Services {
    '/api/MaterialCate': () => FoodMaterialCategory[]
    '/api/MaterialList': (sent: PageRequest & { cate_id: number; key_word: string }) => { list: FoodMaterial[] }
    '/api/MaterialAdd': (sent: Omit<FoodMaterial, 'material_id'>) => { material_id: number }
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

export const loadCategories = async () => unlessRefused(await askList('/api/MaterialCate', {}, { tell: 'always' }))

/** The first ones of a category; the service has no more pages for this list. */
export const loadIngredients = async (cate_id: number) =>
  unlessRefused(
    await askList('/api/MaterialList', { cate_id, page_size: 10, current_page: 0, key_word: '' }, { tell: 'always' }),
  )

/** Adds one for everybody; when the answer gets lost, its picture tells whether it has arrived. */
export async function addIngredient(food: Omit<FoodMaterial, 'material_id'>): Promise<FoodMaterial | undefined> {
  const search = { cate_id: food.cate_id, page_size: 10, current_page: 0, key_word: food.name }
  async function find() {
    const found = await askList('/api/MaterialList', search)
    return found && (found.find(({ image }) => image === food.image) ?? null)
  }
  const deed = { name: '食材', records: '所需食材', address: '/package2/pages/create/trends/food/food' } as const
  const added = await sendOnce(deed, () =>
    ask('/api/MaterialAdd', food, { tell: 'always' }).then(named).catch(unlessFound(find)),
  )
  return added && { ...food, ...added }
}
