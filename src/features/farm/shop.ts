import { computed, reactive, ref } from 'vue'
import { addBestCoupons, type CouponRecord } from '@/features/coupons/coupons'
import { listGoods, type GoodsOnSale } from '@/features/goods/goods'
import { remember } from '@/host'
import { ask } from '@/utils/api'
import { askList, usePager, type PageRequest } from '@/utils/pager'
import { sortCode, useSort, type SortCode } from './sorting'

declare module '@/utils/api' {
  interface Services {
    '/api/ma/goods/goodsGroupTags/:farm': (sent: { farm: number }) => { items: GoodsGroup[] }
    '/api/farmProjectList': (sent: PageRequest & { farm_id?: string | number; sort?: SortCode }) => {
      list: FarmProject[]
    }
  }
}

interface GoodsGroup {
  name: string
  /** Missing for all goods. */
  group_id?: number
}

/** Land of the farm that people can rent. */
interface FarmProject {
  project_id: number
  header: string
  name: string
  info_string: string
  /** Fen for this much land. */
  price: number
  plant_unit: string
  create_time: number
}

/** Some goods as their farm's shop shows them. */
export interface FarmGoods extends Omit<GoodsOnSale, 'maxCoupon'> {
  maxCoupon?: CouponRecord
}

const allGoods: GoodsGroup = { name: '全部' }
const goodsOrders = [undefined, 'sale', 'real_price'] as const

/** What a farm sells: its goods and its land. */
export function useShop(farm_id: number) {
  /** 0 the goods, 1 the land. */
  const tab = ref(0)
  const groups = ref([allGoods])
  /** The chosen one, by its number: groups come and go with what is in them. Missing while all goods are shown. */
  const group_id = ref<number>()
  const group = computed(() => groups.value.findIndex((one) => one.group_id === group_id.value))
  remember('shopTab', tab)
  remember('groups', groups)
  remember('group', group_id)

  const goodsSort = useSort(() => goods.restart())
  async function loadGoods(page: PageRequest) {
    const order_by = goodsOrders[goodsSort.index]
    const found = await listGoods(page, {
      farm_id,
      goods_group_id: group_id.value,
      ...(order_by && { order_by, order_type: goodsSort.isRising ? 'asc' : 'desc' }),
    })
    const cards = found && reactive(found as FarmGoods[])
    if (cards) addBestCoupons(cards)
    return cards
  }
  const goods = usePager(10, loadGoods)

  const landSort = useSort(() => projects.restart())
  const projects = usePager(10, (page) =>
    askList('/api/farmProjectList', { ...page, farm_id, sort: sortCode(landSort) }),
  )

  async function load() {
    ask('/api/ma/goods/goodsGroupTags/:farm', { farm: farm_id }).then(
      (found) => {
        groups.value = [allGoods, ...(found?.items ?? [])]
        if (group.value < 0) chooseGroup(0)
      },
      () => {},
    )
    await Promise.all([goods.refresh(), projects.refresh()])
    if (goods.isEmpty && projects.rows.length) tab.value = 1
  }

  function chooseGroup(index: number) {
    group_id.value = groups.value[index]!.group_id
    goods.restart()
  }
  /** Goods that are sold out leave the shop. */
  function dropSoldOut(gone: { goods_id: number }) {
    goods.rows = goods.rows.filter(({ goods_id }) => goods_id !== gone.goods_id)
    goods.outdate()
  }

  return reactive({ tab, groups, group, goods, goodsSort, projects, landSort, load, chooseGroup, dropSoldOut })
}
export type Shop = ReturnType<typeof useShop>
