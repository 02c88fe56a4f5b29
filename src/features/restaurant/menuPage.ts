import { nextTick, onUnmounted, reactive } from 'vue'
import { getStore, onShow, pageQuery, removeStore, setStore, usePage, withQuery } from '@/host'
import { ask, tellFailure } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import { isSignedIn, sameUser } from '@/utils/session'
import { useShare } from '@/utils/share'
import { parseSeatForm, readSeatForm } from './handOver'
import { useMemberTips } from './memberTips'
import { useMenu } from './menu'
import { useOrdering } from './ordering'
import { useRoom } from './room'
import { bookingRoom } from './rooms'
import { readTableLink, useScannedTable } from './scannedTable'
import { useTogether } from './together'

/** The menu page without its screen: booking ahead, at a scanned table, or with friends. */
export function useMenuPage() {
  const query = pageQuery()
  const page = usePage()
  const link = readTableLink(query)
  const farm_id = (link ?? query).farmId ?? ''
  const table = reactive({ id: Number(link?.tableId) || undefined })
  const tips = useMemberTips()

  const room = useRoom({
    farm_id,
    tableId: () => ordering.seat.form.tableId,
    onInfo: (info) => void together.applyRoomInfo(info).catch(tellFailure),
    onTip: tips.show,
    onCleared: () => void (ordering.isCartOpen = false),
    onOrdered: () => together.hasOrdered(),
  })
  const sharing = reactive({ isOn: false, room })
  const address = () =>
    link
      ? `/package1/pages/bookingBox/bookingBox?farmId=${farm_id}&tableId=${seat.form.tableId || table.id}`
      : page.address
  const onSeat = () => void together.pushRoomInfo()
  const ordering = useOrdering({ farm_id, scannedTable: link && (() => table.id), address, sharing, onSeat })
  const { seat, cart, required } = ordering
  const together = useTogether({ ordering, sharing, address })
  const scan = useScannedTable({ ordering, sharing, together, table })
  const menu = useMenu(() => farm_id)

  function handedForm() {
    if (query.dataAll) return parseSeatForm(query.dataAll)
    const stored = getStore('dataAll') || undefined
    return isSameId(stored?.farmId, farm_id) ? readSeatForm(stored) : {}
  }

  async function loadFarmName() {
    const wanted = { page_size: 1, current_page: 0, farm_id }
    const found = await ask('/api/bodyContent cate_id=4', wanted, { quiet: true })
    ordering.farmName = found?.list?.[0]?.name ?? ''
  }

  async function begin() {
    if (link) {
      return scan.handleTableScan().catch((error: unknown) => {
        ordering.state = 'failed' // the page offers another try
        throw error
      })
    }
    const form = handedForm()
    const isRestored = Boolean(form.member_name) && ordering.restore(form, true)
    ordering.fillContact()
    const isBack = getStore('startedRoom') === page.id
    sharing.isOn = query.isCommon === 'true' || isBack
    if (!(await ordering.loadRestaurantSettings(isRestored)) || !sharing.isOn) return
    await together.joinLinkedRoom(isBack ? { roomId: bookingRoom(farm_id), isShare: '1' } : query)
  }

  let isLoaded = false
  async function start() {
    if (farm_id && !menu.categories.length) void menu.loadMenuCategories().catch(tellFailure)
    await begin()
    if (isSignedIn() && !ordering.isShared) await Promise.all([cart.load(), required.load()])
    isLoaded = true
    await nextTick()
    if (query.isOpen && ordering.state === 'ready' && (!link || scan.isUsable)) ordering.openBookingForm()
  }
  removeStore('keepDishTo') // of an earlier visit, maybe to another restaurant
  if (farm_id) void loadFarmName().catch(console.error)
  void start().catch(tellFailure)

  async function comeBack() {
    if (await ordering.takeBack('keepDishTo', link && scan.chooseAnotherTable)) await together.pushRoomInfo()
    await together.refreshRoom()
    if (isSignedIn()) await Promise.all([ordering.isShared || cart.load(), required.load()])
  }
  onShow(() => void (isLoaded && comeBack().catch(tellFailure)))
  const isTheirs = sameUser()
  onUnmounted(() => {
    const { isConfirmed: isDis } = ordering
    if (!link && isTheirs()) setStore('keepDish', { ...seat.form, leiIndex: seat.tableIndex, isDis, farmId: farm_id })
  })

  // Never the invitation to a table, which may hold the guest's name and number.
  useShare(
    () =>
      ordering.restaurant && {
        title: ordering.restaurant.name,
        path: withQuery(`/${page.route}`, { farmId: farm_id }),
        imageUrl: ordering.restaurant.image,
      },
  )

  return { ordering, menu, sharing, room, together, scan, tips, start }
}
