import { computed, reactive, ref } from 'vue'
import { onEvent, withLoading } from '@/host'
import { tellFailure } from '@/utils/failures'
import { lastOnly } from '@/utils/latest'
import { askList, type PageRequest } from '@/utils/pager'
import { fetchDishOther, readDish, type CateringDish, type Untold } from './dishes'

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
    /** A dish was refused: it is sold out by now, gone, or costs more. */
    updataDishBookList: undefined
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

  async function findCategories(): Promise<MenuCategory[] | undefined> {
    const found = await askList('/api/cateringType', scope())
    const before = first?.()
    return (
      found && [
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
    )
  }

  /** Asks for the categories that fit the keyword, and for the first dishes of the one that shows. */
  async function loadMenuCategories(resetActive = false) {
    const isCurrent = (isLast = begin())
    isLoading.value = true
    const found = await findCategories().catch(tellFailure)
    if (!isCurrent()) return
    isLoading.value = false
    hasFailed.value = !found
    if (!found) return
    categories.value = found
    if (resetActive || !categories.value[active.value]) active.value = 0
    await loadDishPages(active.value)
  }

  /** Reads anew what has come so far; the old menu holds until all of it is there. */
  async function renew() {
    const isCurrent = isLast
    const fresh = await findCategories().catch(() => undefined)
    if (!fresh?.length) return
    const knownOf = ({ type_id }: MenuCategory) => categories.value.find((one) => one.type_id === type_id)
    const isBehind = (category: MenuCategory) =>
      !category.isComplete && category.dishList.length < (knownOf(category)?.dishList.length ?? 0)
    const pagesToCome = () => [
      ...fresh.filter(isBehind).map(loadDishPage),
      ...categories.value.flatMap(({ loading }) => loading ?? []), // people scroll on meanwhile
    ]
    for (let pages = pagesToCome(); pages.length; pages = pagesToCome())
      if (!(await Promise.all(pages)).every(Boolean)) return
    if (!isCurrent()) return
    const open = categories.value[active.value]?.type_id
    categories.value = fresh
    active.value = Math.max(
      0,
      fresh.findIndex(({ type_id }) => type_id === open),
    )
  }
  onEvent('updataDishBookList', () => void renew())

  /** Asks for the next page of a category, or waits for the one that is on its way; false when it did not arrive. */
  async function loadDishPage(category: MenuCategory) {
    if (category.isComplete) return true
    const isCurrent = isLast
    category.loading ??= (async () => {
      const { type_id, next: current_page } = category
      const asked = { ...scope(), type_id, current_page, page_size: size }
      const list = await askList('/api/cateringBook', asked).catch(tellFailure)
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
