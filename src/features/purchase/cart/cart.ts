import { computed, onUnmounted, reactive, ref } from 'vue'
import type { GoodsRecord, GoodsService, SkuRecord } from '@/features/goods/goods'
import { onHide, remember, toast } from '@/host'
import { change, submit, type Lacking } from '@/utils/api'
import { tellDoubt, tellFailure } from '@/utils/failures'
import { isSameId } from '@/utils/ids'
import { askList, usePager, type PageRequest } from '@/utils/pager'

/** Some goods that lie in the cart. */
export interface CartLine {
  shopping_cart_id: number
  goods_id: number
  goods_sku_id: number
  qty: number
  /** Of this variety. */
  stock: number
  goods_service_id: number | null
  /** The chosen service; nothing, or an empty record, for none. */
  goods_service?: Partial<GoodsService> | null
  goods: Pick<GoodsRecord, 'goods_id' | 'name' | 'status' | 'goods_cate' | 'goods_service_group_id'> & {
    deleted_status: number
    goods_service_group?: { goods_service: GoodsService[] }
  }
  goods_sku: SkuRecord
}

/** What lies in the cart from one farm, or what one page of the list holds of it. */
export interface CartFarmGroup {
  farm_id: number
  farm: { farm_id: number; name: string; header: string }
  group: CartLine[]
}

type ToldLine = Lacking<Omit<CartLine, 'goods_sku'>, 'goods' | 'qty'> & {
  goods_sku?: Lacking<SkuRecord, 'real_price' | 'image' | 'stock'>
}
/** What the server keeps of a line. */
interface SavedLine {
  goods_sku_id: number
  qty: number
  /** Nobody sells for others here. */
  agency_id: ''
  goods_service_id: number | null
}
declare module '@/utils/api' {
  interface Services {
    '/api/ma/shoppingCart/list': (sent: PageRequest) => {
      list?: { farm_id: number; farm?: CartFarmGroup['farm']; group?: ToldLine[] }[]
    }
    '/api/ma/shoppingCart/count': () => number
    '/api/ma/shoppingCart/add': (sent: SavedLine) => void
    '/api/ma/shoppingCart/edit': (sent: SavedLine & { shopping_cart_id: number }) => void
    '/api/ma/shoppingCart/delete': (sent: { shopping_cart_ids: number[] }) => void
  }
}

export const linesOf = (farms: CartFarmGroup[]) => farms.flatMap(({ group }) => group)
const hasLines = ({ group }: CartFarmGroup) => group.length > 0

export const isBuyable = ({ goods, goods_sku }: CartLine) =>
  goods.status === 1 && goods_sku.status === 1 && !isDeleted({ goods, goods_sku }) && goods_sku.stock > 0
/** The seller has taken the goods, or this variety of them, away for good. */
export const isDeleted = ({ goods, goods_sku }: Pick<CartLine, 'goods' | 'goods_sku'>) =>
  Boolean(goods.deleted_status || goods_sku.deleted_status)

/** One entry for each farm, though its lines came with several pages; no line twice, though it moved between them. */
export function joinFarms(groups: CartFarmGroup[]) {
  const farms = new Map<number, CartFarmGroup>()
  const listed = new Set<number>()
  for (const { farm, group } of groups) {
    const known = farms.get(farm.farm_id) ?? { farm_id: farm.farm_id, farm, group: [] }
    known.group.push(...group.filter(({ shopping_cart_id }) => !listed.has(shopping_cart_id)))
    for (const { shopping_cart_id } of group) listed.add(shopping_cart_id)
    farms.set(farm.farm_id, known)
  }
  return [...farms.values()].filter(hasLines)
}

/** What the lines cost; a service is paid once for each line. */
export const totalOf = (lines: CartLine[]) =>
  lines.reduce((sum, { goods_sku, qty, goods, goods_service }) => {
    const service = goods.goods_service_group_id ? (goods_service?.price ?? 0) : 0
    return sum + goods_sku.real_price * qty + service
  }, 0)

/** What the server no longer tells about can only be taken out. */
const gone = { name: '', status: 0, deleted_status: 1 }

function wholeLine({ goods, goods_sku, ...line }: ToldLine): CartLine {
  const { goods_id, goods_sku_id, goods_service_id } = line
  const services = goods?.goods_service_group?.goods_service ?? []
  return {
    ...line,
    qty: Number(line.qty ?? 1),
    stock: Number(line.stock ?? goods_sku?.stock ?? 0),
    goods: goods ?? { goods_id, ...gone },
    goods_sku: { real_price: 0, image: '', stock: 0, ...(goods_sku ?? { goods_sku_id, ...gone }) },
    goods_service: services.find(({ service_id }) => isSameId(service_id, goods_service_id)) ?? null,
  }
}

const loadCart = async (page: PageRequest) =>
  (await askList('/api/ma/shoppingCart/list', page))?.map(({ farm_id, farm, group = [] }): CartFarmGroup => ({
    farm_id,
    farm: { farm_id, name: '', header: '', ...farm },
    group: group.map(wholeLine),
  }))

type Wanted = Pick<CartLine, 'goods_sku_id' | 'qty'> & Partial<Pick<CartLine, 'shopping_cart_id' | 'goods_service_id'>>
const fieldsOf = ({ goods_sku_id, qty, goods_service_id }: Wanted): SavedLine => ({
  goods_sku_id,
  qty,
  agency_id: '',
  goods_service_id: goods_service_id || null,
})
/** Puts goods into the cart, or changes the line that they name; see `change`. */
export function saveLine(line: Wanted, reload: (mayBeDone: boolean) => unknown) {
  const { shopping_cart_id } = line
  if (!shopping_cart_id) return change('/api/ma/shoppingCart/add', fieldsOf(line), reload)
  return change('/api/ma/shoppingCart/edit', { ...fieldsOf(line), shopping_cart_id }, reload)
}

/** After the last of several quick taps on a number, in ms. */
const pause = 400

/** The cart and what is ticked in it. `preselected` are the varieties that arrive ticked. */
export function useCart(preselected: string[]) {
  const ticked = reactive(new Set<number>())
  /** In edit mode everything can be ticked, to be deleted; otherwise what can be bought. */
  const editing = ref(false)
  remember('editing', editing)

  /** How many have come: on these pages the ticks are the buyer's. */
  const pages = ref(0)
  const tickedIds = computed({
    get: () => (pages.value ? [...ticked] : undefined),
    set(ids) {
      pages.value = Infinity
      for (const id of ids!) ticked.add(id)
    },
  })
  remember('ticked', tickedIds)
  const pager = usePager(10, async (page) => {
    const groups = await loadCart(page)
    if (!groups) return
    const lines = linesOf(groups)
    if (page.current_page >= pages.value) {
      pages.value = page.current_page + 1
      for (const line of lines) {
        if (isBuyable(line) && preselected.includes(String(line.goods_sku_id))) ticked.add(line.shopping_cart_id)
      }
    }
    return { rows: groups, more: lines.length >= page.page_size } // servers may count farms, or lines
  })
  /** What people have tapped, by line, until the server knows it. */
  const counted = reactive(new Map<number, number>())
  const withCount = (line: CartLine) => ({ ...line, qty: counted.get(line.shopping_cart_id) ?? line.qty })
  const farms = computed(() => joinFarms(pager.rows).map((farm) => ({ ...farm, group: farm.group.map(withCount) })))
  /** As the server knows it; the list may have come anew meanwhile. */
  const listed = (id: number) => linesOf(pager.rows).find(({ shopping_cart_id }) => shopping_cart_id === id)

  let timer: ReturnType<typeof setTimeout>
  function count({ shopping_cart_id }: CartLine, qty: number) {
    counted.set(shopping_cart_id, qty)
    clearTimeout(timer)
    timer = setTimeout(settle, pause)
  }

  async function send(id: number, qty: number) {
    const line = listed(id)
    if (!line || line.qty === qty) return true
    const isDone = await submit('/api/ma/shoppingCart/edit', { ...fieldsOf(line), qty, shopping_cart_id: id })
      .catch((error) => tellDoubt(error))
      .catch(tellFailure)
    pager.outdate()
    if (isDone) Object.assign(listed(id) ?? line, { qty })
    else await pager.reload()
    return Boolean(isDone)
  }

  async function sendCounted() {
    let isDone = true
    for (const [id, qty] of [...counted]) {
      const isTaken = await send(id, qty)
      if (!isTaken || counted.get(id) === qty) counted.delete(id)
      isDone &&= isTaken
    }
    return isDone
  }

  let settled = Promise.resolve(true)
  /** Waits until the server knows what was counted; false when it has refused some of it, which then shows. */
  function settle() {
    clearTimeout(timer)
    return (settled = settled.then(sendCounted))
  }
  onHide(settle)
  onUnmounted(settle)

  const canTick = (line: CartLine) => editing.value || isBuyable(line)
  const isTicked = (line: CartLine) => canTick(line) && ticked.has(line.shopping_cart_id)
  /** Some of these can be ticked, and those all are. */
  const areTicked = (some: CartLine[]) => some.some(canTick) && some.filter(canTick).every(isTicked)

  return reactive({
    pager,
    farms,
    lines: computed(() => linesOf(farms.value)),
    /** The ticked lines, farm by farm. */
    chosen: computed(() =>
      farms.value.map((farm) => ({ ...farm, group: farm.group.filter(isTicked) })).filter(hasLines),
    ),
    isEmpty: computed(() => pager.state === 'noMore' && !farms.value.length),
    editing,
    canTick,
    areTicked,
    count,
    settle,

    toggle(some: CartLine[]) {
      const change = areTicked(some) ? 'delete' : 'add'
      for (const line of some.filter(canTick)) ticked[change](line.shopping_cart_id)
    },
    switchMode() {
      editing.value = !editing.value
      ticked.clear()
    },

    /** Changes a line on the server, then here; true once it is done. */
    async edit(line: CartLine, changed: Partial<CartLine>) {
      if (!(await settle()) || !(await saveLine({ ...line, ...changed }, pager.reload))) return false
      pager.outdate()
      Object.assign(listed(line.shopping_cart_id) ?? line, changed)
      return true
    },
    /** Shows the cart as if it were opened now. */
    startAnew() {
      pages.value = 0
      ticked.clear()
      return pager.refresh()
    },
    async remove(some: CartLine[]) {
      const shopping_cart_ids = some.map(({ shopping_cart_id }) => shopping_cart_id)
      for (const id of shopping_cart_ids) counted.delete(id)
      if (!(await change('/api/ma/shoppingCart/delete', { shopping_cart_ids }, pager.reload))) return
      toast('删除成功', { icon: 'success' })
      for (const farm of pager.rows)
        farm.group = farm.group.filter(({ shopping_cart_id }) => !shopping_cart_ids.includes(shopping_cart_id))
      pager.reload()
    },
  })
}
