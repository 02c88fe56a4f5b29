/*
 * Wires one visit to a restaurant's menu from the page's query and hands the parts to the screen.
 * Room, ordering, table scan and friends' ordering share the farm id, the reactive table and each
 * other's state through callbacks. Setup starts the lookup without awaiting it: the restaurant is
 * checked first, then the seat resumed, then a room joined, and after that the cart and required
 * dishes load. A restored page takes another path, which brings back the booking form and
 * refreshes the room before loading.
 */
import { nextTick, onUnmounted, reactive } from 'vue'
import {
  getStore,
  openPages,
  pageQuery,
  relaunch,
  remember,
  removeStore,
  setStore,
  useLeave,
  usePage,
  withQuery,
} from '@/host'
import { ask } from '@/utils/api'
import { tellFailure } from '@/utils/failures'
import { isSameId } from '@/utils/ids'
import { isSignedIn, sameUser } from '@/utils/session'
import { useShare } from '@/utils/share'
import { useMemberTips } from './memberTips'
import { useMenu } from './menu'
import { useOrdering } from './ordering'
import { useRoom } from './room'
import { bookingRoom } from './roomServices'
import { readTableLink, useScannedTable } from './scannedTable'
import { parseSeatForm, readSeatForm } from './seatForm'
import type { Stand } from './stand'
import { useTogether } from './together'

/** The menu page without its screen: booking ahead, at a scanned table, or with friends. */
export function useMenuPage() {
  const query = pageQuery()
  const page = usePage()
  const link = readTableLink(query)
  const farm_id = (link ?? query).farmId ?? ''
  // A missing, zero or unreadable id becomes undefined: "12" gives 12, while "0" and "abc" give
  // undefined.
  const table = reactive({ id: Number(link?.tableId) || undefined })
  remember('table', table) // or the one that was taken in its place
  // A function, so that a sign-in leads back to the table held now, not the one first scanned.
  const address = () =>
    link ? `/package1/pages/bookingBox/bookingBox?farmId=${farm_id}&tableId=${table.id}` : page.address
  const leave = useLeave()
  const leaveMenu = () => (openPages().length > 1 ? leave() : relaunch('/package3/pages/farm/farm', { id: farm_id }))

  const tips = useMemberTips()
  // The callbacks below name `ordering` and `together`, which are declared further down, so none
  // of them may run before both exist.
  const room = useRoom({
    farm_id,
    tableId: () => ordering.seat.form.tableId,
    onRoomInfoUpdated: (info) => void together.followRoomInfo(info).catch(tellFailure),
    onTip: tips.show,
    onCartCleared: () => void (ordering.isCartOpen = false),
    onOrdered: () => together.notice.tell({ title: '订单提示', text: '好友已经提交了订单~' }),
    refresh: async () => ordering.isServing() && comeBack(),
  })
  const onSeat = () => void together.pushSeat()
  const ordering = useOrdering({ farm_id, table: link && table, address, friends: room, onSeat })
  const { seat, cart, required } = ordering
  const together = useTogether({ ordering, room, address, leaveMenu })
  const scan = useScannedTable({ ordering, room, together, table })
  const menu = useMenu(() => farm_id, { hasSearch: true })

  // A form in the query wins over the stored one, which counts only if it was kept for this same
  // farm.
  function handedForm() {
    if (query.dataAll) return parseSeatForm(query.dataAll)
    const stored = getStore('dataAll') || undefined
    return isSameId(stored?.farmId, farm_id) ? readSeatForm(stored) : {}
  }

  async function loadFarmName() {
    const wanted = { page_size: 1, current_page: 0, farm_id }
    const found = await ask('/api/bodyContent cate_id=4', wanted)
    ordering.farmName = found?.list?.[0]?.name ?? ''
  }

  async function findStand(): Promise<Stand> {
    const closed = await ordering.checkRestaurant()
    if (closed) return closed
    const own = await ordering.resumeSeat(handedForm())
    ordering.fillContact()
    if (query.isCommon !== 'true' && !together.isBegun) return own
    // A group begun on this page takes the farm's booking room; otherwise the query names the room
    // to join.
    const begun = { roomId: bookingRoom(farm_id), isShare: '1' }
    return together.joinLinkedRoom(together.isBegun ? begun : query, own.at === 'seat')
  }

  async function startOrdering() {
    // The menu loads alongside the lookup, and a repeated start doesn't fetch categories that are
    // already there.
    if (farm_id && !menu.categories.length) void menu.loadMenuCategories().catch(tellFailure)
    await (link ? scan.enterTable() : ordering.lookUpStand(findStand))
    // Both branches end in `loadOwn`, so it isn't called again after `comeBack`.
    await (page.isRestored && ordering.isServing() ? comeBack() : loadOwn())
    await nextTick()
    if (query.isOpen && !page.isRestored) await ordering.openBookingForm()
  }
  /** A room's cart comes with the room. */
  const loadOwn = async () =>
    isSignedIn() && (await Promise.all([ordering.party.roomId || cart.load(), required.load()]))
  if (!page.isRestored) removeStore('keepDishTo') // of an earlier visit, maybe to another restaurant
  if (farm_id) void loadFarmName().catch(console.error)
  void startOrdering().catch(tellFailure)

  async function comeBack() {
    if (await ordering.restoreBookingForm('keepDishTo', link && scan.chooseAnother)) await together.pushSeat()
    await together.refreshRoom()
    await loadOwn()
  }
  const isTheirs = sameUser()
  onUnmounted(() => {
    // A scanned table's seat isn't kept, nor one left after the user has changed.
    if (!link && isTheirs()) setStore('keepDish', { ...seat.toRecord(), isDis: ordering.hasSeat, farmId: farm_id })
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

  return { ordering, menu, room, together, scan, tips, startOrdering, leaveMenu }
}
