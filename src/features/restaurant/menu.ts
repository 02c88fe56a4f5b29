import { computed, reactive, ref } from 'vue'
import { onEvent, withLoading } from '@/host'
import type { AskOptions } from '@/utils/api'
import { tellFailure } from '@/utils/failures'
import { lastOnly } from '@/utils/latest'
import { askList, type PageRequest } from '@/utils/pager'
import { fetchDishOther, loadDishOther, readDish, type CateringDish, type Untold } from './dishes'

declare module '@/utils/api' {
  interface Services {
    '/api/cateringType': (
      sent: Partial<PageRequest> & { farm_id?: number | string; key?: string },
    ) => (DishCategory & { sort: number })[]
    '/api/cateringBook': (sent: PageRequest & { type_id: number; farm_id: string | number; key?: string }) => {
      list: Untold<CateringDish>[]
    }
  }
}

declare module '@/host/events' {
  interface Events {
    /** Some dishes of these categories were refused: they are sold out by now, gone, or cost more. */
    updataDishBookList: number[]
  }
}

export interface DishCategory {
  type_id: number
  name: string
  /** How many dishes it has on the menu. */
  catering_count_normal: number
}

/** A category as far as it has been loaded. */
export interface MenuCategory extends DishCategory {
  dishList: CateringDish[]
  isComplete: boolean
  loading?: Promise<boolean>
  /** The next page to ask for. */
  next: number
}

const size = 10

/** A category that is there as a whole. */
export const wholeCategory = (type_id: number, name: string, dishList: CateringDish[]): MenuCategory => ({
  type_id,
  name,
  dishList,
  catering_count_normal: dishList.length,
  isComplete: true,
  next: 0,
})

interface Options {
  /** Stands before the restaurant's own categories. */
  first?: () => MenuCategory | undefined
  /** Dishes can be looked for by a word. */
  hasSearch?: boolean
}

/** A restaurant's dishes by category; they come when somebody gets near them. */
export function useMenu(farm_id: () => number | string, { first, hasSearch = false }: Options = {}) {
  const categories = ref<MenuCategory[]>([])
  const active = ref(0)
  const keyword = ref('')
  const isLoading = ref(false)
  const hasFailed = ref(false)
  const begin = lastOnly()
  let isLast = begin()

  /** Where the list goes on: what is missing above is loaded when somebody scrolls up. */
  const nextIndex = () => categories.value.findIndex(({ isComplete }, i) => i >= active.value && !isComplete)
  const state = computed(() => {
    if (isLoading.value) return 'loading'
    return hasFailed.value ? 'failed' : nextIndex() < 0 ? 'noMore' : 'more'
  })

  const scope = () => ({ farm_id: farm_id(), key: hasSearch ? keyword.value.trim() : undefined })

  /** Asks for the categories that fit the keyword, and for the first dishes of the one that shows. */
  async function loadMenuCategories(resetActive = false) {
    const isCurrent = (isLast = begin())
    isLoading.value = true
    const found = await askList('/api/cateringType', scope()).catch(tellFailure)
    if (!isCurrent()) return
    isLoading.value = false
    hasFailed.value = !found
    if (!found) return
    const before = first?.()
    categories.value = [
      ...(before ? [before] : []),
      ...found
        .filter(({ catering_count_normal }) => catering_count_normal)
        .map((category) => ({
          ...category,
          type_id: Number(category.type_id),
          dishList: [],
          isComplete: false,
          next: 0,
        })),
    ]
    if (resetActive || !categories.value[active.value]) active.value = 0
    await loadDishPages(active.value)
  }

  const askForDishes = ({ type_id }: MenuCategory, current_page: number, options?: AskOptions) =>
    askList('/api/cateringBook', { ...scope(), type_id, current_page, page_size: size }, options)

  /**
   * Reads a category anew as far as it has come, one thing after the other, as nobody waits for it. Until then the old
   * dishes hold. Cards also tell of options that are known: without those the list would move under a finger.
   */
  async function renewDishes(category: MenuCategory) {
    const isCurrent = isLast
    await category.loading // what is on its way may be older
    const fresh: CateringDish[] = []
    for (let page = 0; page < category.next; page++) {
      const list = await askForDishes(category, page, { tell: 'silent' }).catch(() => undefined)
      if (!list) return
      for (const dish of list.map(readDish)) {
        const known = category.dishList.find(({ catering_id }) => catering_id === dish.catering_id)?.other
        if (known) dish.other = await loadDishOther(dish, { tell: 'silent' }).catch(() => known)
        fresh.push(dish)
      }
      if (!isCurrent()) return
    }
    if (category.next) category.dishList = fresh // with the pages that have come meanwhile
  }
  onEvent('updataDishBookList', (type_ids) => {
    for (const category of categories.value) if (type_ids.includes(category.type_id)) void renewDishes(category)
  })

  /** Asks for the next page of a category, or waits for the one that is on its way; false when it did not arrive. */
  async function loadDishPage(category: MenuCategory) {
    if (category.isComplete) return true
    const isCurrent = isLast
    category.loading ??= (async () => {
      const list = await askForDishes(category, category.next).catch(tellFailure)
      category.loading = undefined
      if (!list || !isCurrent()) return false
      category.next++
      category.dishList.push(...list.map(readDish))
      category.isComplete = !list.length || category.dishList.length >= category.catering_count_normal
      return true
    })()
    return category.loading
  }

  async function whileLoading(work: () => Promise<boolean>) {
    const isCurrent = isLast
    isLoading.value = true
    const isDone = await work()
    if (!isCurrent()) return
    isLoading.value = false
    hasFailed.value = !isDone
  }

  /** Gives a category another page, then goes on until ten more dishes are there. */
  const loadDishPages = (from: number) =>
    whileLoading(async () => {
      const start = categories.value[from]
      if (start && !(await loadDishPage(start))) return false
      let wanted = size
      for (const category of categories.value.slice(from)) {
        while (wanted > 0 && !category.isComplete) {
          const known = category.dishList.length
          if (!(await loadDishPage(category))) return false
          wanted -= category.dishList.length - known
        }
      }
      return true
    })

  const loadMore = async () => {
    if (state.value === 'loading' || state.value === 'noMore') return
    if (categories.value.length) await loadDishPages(nextIndex())
    else await loadMenuCategories()
  }

  /** What stands on the screen, and the end of what stands above it, are filled up. */
  async function loadAround(index: number) {
    if (isLoading.value) return
    const wanted = [categories.value[index], categories.value[index - 1]].find((one) => one && !one.isComplete)
    if (wanted) await whileLoading(() => loadDishPage(wanted))
  }

  /** Brings a category to the screen, with a page of each unfinished one above it. After a search all of them are there again. */
  async function openCategory({ type_id }: Pick<DishCategory, 'type_id'>) {
    if (keyword.value) {
      keyword.value = ''
      await loadMenuCategories()
    }
    const index = categories.value.findIndex((category) => category.type_id === type_id)
    if (index < 0) return -1
    active.value = index
    const isFirstLoad = !categories.value[index]!.dishList.length
    const loaded = whileLoading(async () => {
      const pages = categories.value.slice(0, index + 1).map((category) => loadDishPage(category))
      return (await Promise.all(pages)).every(Boolean)
    })
    await (isFirstLoad ? withLoading(loaded, '加载中...') : loaded)
    return index
  }

  /** What can be chosen of a dish; asked for once. */
  async function loadOptions(dish: CateringDish) {
    dish.other ??= await fetchDishOther(dish)
    return dish.other
  }

  return reactive({
    categories,
    active,
    keyword,
    state,
    isEmpty: computed(() => state.value === 'noMore' && !categories.value.length),
    loadMenuCategories,
    loadMore,
    loadAround,
    openCategory,
    loadOptions,
    findCategory: (catering_id: number) =>
      categories.value.find(({ dishList }) => dishList.some((dish) => dish.catering_id === catering_id)),
  })
}
export type Menu = ReturnType<typeof useMenu>
