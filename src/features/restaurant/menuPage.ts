import { nextTick, onUnmounted, reactive } from 'vue'
import {
  getStore,
  onEvent,
  onShare,
  onShow,
  openPages,
  pageQuery,
  removeStore,
  setStore,
  takeStore,
  usePage,
} from '@/host'
import { ask, tellFailure } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import { isSignedIn } from '@/utils/session'
import { isToCome, parseSeatForm, readSeatForm } from './handOver'
import { useMenu } from './menu'
import { useOrdering, type Sharing } from './ordering'

declare module '@/host/events' {
  interface Events {
    /** A restaurant's menu has changed. */
    updataDishBookList: undefined
  }
}

/** The menu page without its screen. */
export function useMenuPage() {
  const query = pageQuery()
  const farm_id = query.farmId ?? ''
  const sharing: Sharing = reactive({ isOn: false, isOwner: false, roomId: '', seatChanged() {} })
  const ordering = useOrdering({ farm_id, address: usePage().address, sharing })
  const { seat, cart, required } = ordering
  const menu = useMenu(() => farm_id)

  /** Takes over a form that another page has left; a seat whose time has passed must be confirmed anew. */
  function restore(record: object | undefined, isConfirmed: boolean) {
    const form = readSeatForm(record)
    const isValid = isToCome(form)
    seat.fill(isValid ? form : { ...form, dates: undefined, dateArr: undefined })
    ordering.isConfirmed = isConfirmed && isValid
    return isValid
  }
  function handedForm() {
    if (query.dataAll) return parseSeatForm(query.dataAll)
    const stored = getStore('dataAll') || undefined
    return isSameId(stored?.farmId, farm_id) ? readSeatForm(stored) : {}
  }

  async function loadFarmName() {
    const found = await ask('/api/bodyContent cate_id=4', { page_size: 1, current_page: 0, farm_id }, { quiet: true })
    ordering.farmName = found?.list?.[0]?.name ?? ''
  }

  let isLoaded = false
  async function start() {
    removeStore('keepDishTo') // of an earlier visit, maybe to another restaurant
    const form = handedForm()
    const isRestored = Boolean(form.member_name) && restore(form, true)
    ordering.fillContact()
    void menu.loadMenuCategories().catch(tellFailure)
    void loadFarmName().catch(console.error)
    await ordering.loadRestaurantSettings(isRestored)
    if (isSignedIn()) await Promise.all([cart.load(), required.load()])
    isLoaded = true
    await nextTick()
    if (query.isOpen) ordering.openBookingForm()
  }
  void start().catch(tellFailure)

  async function comeBack() {
    const kept = takeStore('keepDishTo')
    if (kept && isSameId(kept.farmId ?? farm_id, farm_id)) {
      if (!restore(kept, kept.isDis)) seat.offerDates()
      if ((await seat.loadTableRegions()) === false) ordering.isConfirmed = false
      sharing.seatChanged()
    }
    if (takeStore('isUpdataRegion')) {
      ordering.isConfirmed = false
      seat.form.tableId = 0
      await seat.loadTableRegions()
      ordering.openBookingForm()
    }
    if (isSignedIn()) await Promise.all([cart.load(), required.load()])
  }
  onShow(() => void (isLoaded && comeBack().catch(tellFailure)))
  onEvent('updataDishBookList', () => void menu.loadMenuCategories().catch(tellFailure))
  onUnmounted(() => setStore('keepDish', { ...seat.form, leiIndex: seat.tableIndex, isDis: ordering.isConfirmed }))

  onShare(({ to }) => {
    const { name: title = '', image: imageUrl = '' } = ordering.restaurant ?? {}
    const route = openPages().at(-1)?.route
    setStore('shareInfo', { title, imageUrl, path: `${to === 'chat' ? `/${route}?` : ''}farmId=${farm_id}` })
  })

  return { ordering, menu, sharing }
}
