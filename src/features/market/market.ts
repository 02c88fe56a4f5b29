import { onUnmounted, reactive, shallowRef, watch, type Ref } from 'vue'
import { addBestCoupons } from '@/features/coupons/coupons'
import { listGoods, loadCategories, type ListedGoods } from '@/features/goods/goods'
import { usePager, type PageRequest, type Pager } from '@/utils/pager'
import { keepCategory } from './keptCategory'

/** The goods of one category; without an id, the hot ones of all. */
function category(name: string, goods_cate_id?: number) {
  const search = { goods_cate_id, not_goods_cate_id: goods_cate_id ? undefined : 10, global_sort: true }

  async function load(page: PageRequest) {
    const found = await listGoods(page, search)
    if (!found) return
    const rows = reactive(found)
    addBestCoupons(rows)
    return rows
  }

  /** Several may want the first page at once; it is asked for once. */
  let first: ReturnType<typeof load> | undefined
  const loadFirst = (page: PageRequest) => (first ??= load(page).finally(() => (first = undefined)))

  const goods: Pager<ListedGoods> = usePager(10, (page) => (page.current_page ? load(page) : loadFirst(page)))
  return { name, goods }
}
export type MarketCategory = ReturnType<typeof category>

/** The categories, each with its goods. The first goods come one category after the other, or when one is chosen. */
export function useCategories(index: Ref<number>) {
  const categories = shallowRef([category('热门商品')])
  keepCategory(categories, index)
  const start = ({ goods }: MarketCategory) => goods.rows.length || goods.loadMore()
  start(categories.value[0]!)
  watch(index, () => start(categories.value[index.value]!))

  let isOpen = true
  onUnmounted(() => (isOpen = false))

  async function load() {
    const kinds = await loadCategories()
    if (!kinds || categories.value.length > 1) return
    const found = kinds.map(({ name, cate_id }) => category(name, cate_id))
    categories.value = [...categories.value, ...found]
    for (const one of found) {
      await new Promise((resolve) => setTimeout(resolve, 500))
      const hasFailed = categories.value.some(({ goods }) => goods.state === 'failed')
      if (!isOpen || hasFailed) return // whoever chooses a category still gets its goods
      start(one)
    }
  }
  load()

  /** Makes the chosen category new. */
  function refresh() {
    if (categories.value.length === 1) load()
    return categories.value[index.value]!.goods.refresh()
  }
  return { categories, refresh }
}
