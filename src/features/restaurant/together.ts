import { reactive, ref, watch } from 'vue'
import { onHide, relaunch, remember, removeStore, tellAll, toast, toastThen, withLoading } from '@/host'
import { tellFailure } from '@/utils/failures'
import { oneAtATime } from '@/utils/oneAtATime'
import { isSignedIn, openSignIn } from '@/utils/session'
import { shareToWeChat } from '@/utils/share'
import { invitationCard } from './invitation'
import type { Ordering } from './ordering'
import { loadPersonalCart } from './personalCart'
import { isFilled, type Room } from './room'
import { useRoomNotice } from './roomNotice'
import { useSeatPush } from './roomSeat'
import { bookingRoom, closedRoom, fullRoom, type Obstacle, type RoomInfo } from './roomServices'
import { hasTable, isToCome, readSeatForm } from './seatForm'
import type { Stand } from './stand'

declare module '@/host/events' {
  interface Events {
    /** The user owns the room in which a restaurant's order is made. */
    togetherOrderOwnerChanged: { farmId: number | string; isOwner: true; roomId: string }
  }
}

interface Options {
  ordering: Ordering
  room: Room
  /** Where a sign-in leads back to. */
  address: () => string
  leaveMenu: () => unknown
}

/** Ordering together on the menu page: one cart and one seat for all who have joined. */
export function useTogether({ ordering, room, address, leaveMenu }: Options) {
  const { farm_id, isScan, seat, cart, required } = ordering
  /** The order with friends has begun on this page; after a reload it goes on. */
  const isBegun = ref(false)
  remember('isBegun', isBegun)
  const notice = useRoomNotice(farm_id)
  const isInRoom = () => ordering.stand.at === 'room'

  watch(
    () => isInRoom() && room.lines,
    (lines) => lines && cart.takeLines(lines),
  )
  const pushSeat = useSeatPush(room, seat, isInRoom)
  onHide(room.disconnect)

  function requireSignIn() {
    if (isSignedIn()) return true
    toastThen('请先登录', () => openSignIn(address()))
    return false
  }

  /** Whether the owner has a seat that still holds. Those at a table only say how many they are. */
  function hasSeat(info: RoomInfo) {
    const form = readSeatForm(info)
    const { member_name, member_mobile, goCount } = form
    return Boolean(isScan ? goCount : member_name && member_mobile && hasTable(form) && isToCome(form))
  }
  async function showSeat(info: RoomInfo) {
    seat.fill(info)
    if (info.dates?.length && info.dateArr?.length) await seat.loadTableRegions()
  }
  /** The owner has changed it. Whoever owns the room goes by the own form. */
  async function followRoomInfo(info: RoomInfo) {
    if (room.isOwner || !isInRoom()) return
    ordering.setStand({ at: 'room', hasSeat: hasSeat(info) })
    await showSeat(info)
  }

  /** The owner's dishes, with those that the restaurant wants, go into the room before it shows. */
  async function bringDishes(isSeated: boolean) {
    try {
      if (isSeated && !isFilled(room.info)) await required.fill({ isShown: false })
      const own = await loadPersonalCart(farm_id)
      if (own) await room.upload(own)
    } catch (error) {
      console.warn('同步一起点购物车失败', error)
    }
  }

  /** Joins a room, and tells where the user then stands. The room's seat holds, but for an owner who has just chosen another. */
  async function enterRoom(
    room_id: string,
    { mayOpen = false, isSeated = ordering.hasSeat, isNew = false } = {},
  ): Promise<Stand | Obstacle> {
    const answer = await room.join(room_id, mayOpen)
    if ('text' in answer) return answer
    // An owner who has been in the room goes by the own form: the room may not have heard of its last changes.
    const isKnown = !(room.isOwner && isInRoom()) && hasSeat(room.info)
    const isChosen = isKnown || isSeated
    if (!room.isOwner || (isKnown && !isNew)) await showSeat(room.info)
    else if (!isSeated && !isInRoom()) {
      ordering.fillSeatForm(room.info) // an order that was left lying: its time has passed
      await seat.loadTableRegions()
    }
    if (room.isOwner) {
      const isEmpty = !room.lines.length && !isFilled(room.info)
      if (isNew || isEmpty) await bringDishes(isChosen)
      if (isChosen && (isNew || isEmpty || !isKnown)) await pushSeat()
      tellAll('togetherOrderOwnerChanged', { farmId: farm_id, isOwner: true, roomId: room_id })
    }
    removeStore('dataAll')
    return { at: 'room', hasSeat: isChosen }
  }

  /** Begins an order with friends; the seat comes first. */
  const startTogetherOrder = oneAtATime(async () => {
    if (!requireSignIn()) return
    if (!ordering.hasSeat) return ordering.openBookingForm()
    if (!(await cart.settle())) return
    const next = await withLoading(enterRoom(bookingRoom(farm_id), { mayOpen: true, isNew: true }), '开启中...')
    if ('text' in next) return notice.tell(next.isPassing ? { text: '开启失败，请稍后重试' } : next)
    ordering.setStand(next)
    isBegun.value = true
    toast('已开启一起点餐', { icon: 'success' })
  })

  /** Joins the room that a friend's card or the farm's page names; only the user's own may begin by it. */
  async function joinLinkedRoom(
    { roomId, isShare }: Record<string, string | undefined>,
    isSeated: boolean,
  ): Promise<Stand> {
    if (!requireSignIn()) return { at: 'menu' }
    const own = bookingRoom(farm_id)
    const mayOpen = isShare !== '1' && (roomId || own) === own
    const isNamed = roomId || mayOpen
    const next = isNamed ? await withLoading(enterRoom(roomId || own, { mayOpen, isSeated }), '连接中...') : closedRoom
    if (!('text' in next)) return next
    notice.tell(next, leaveMenu)
    return { at: 'door' }
  }

  /** After the page was away: the room may have gone on, or be closed. Without an answer all stays as it is. */
  async function refreshRoom() {
    if (!isInRoom()) return
    const next = await enterRoom(room.roomId)
    if ('text' in next) notice.tellAfterBreak(next)
    else ordering.setStand(next)
  }

  const card = () => {
    const { name = '', image = '' } = ordering.restaurant ?? {}
    const roomId = room.roomId || bookingRoom(farm_id)
    return invitationCard({ farm_id, name, image, roomId, form: ordering.hasSeat ? seat.toRecord() : undefined })
  }
  /** Sends friends the way here, and opens the room if the user isn't in it yet. */
  function inviteTogether() {
    if (room.members.length >= 20) return notice.tell({ ...fullRoom, stays: true })
    if (!isInRoom()) void startTogetherOrder().catch(tellFailure)
    return shareToWeChat(card()).catch(() => {})
  }

  /** The question before somebody leaves, or closes the room for all. */
  function leaveQuestion() {
    const { isOwner, close, out } = room
    async function leave() {
      await (isOwner ? close() : out())
      const done = isOwner ? '点餐已取消' : '已退出本次共同点餐'
      toastThen(done, () => relaunch('/package3/pages/farm/farm', { id: farm_id }))
    }
    const [headerTxt, contentTxt, confirmText] = isOwner
      ? ['确认取消本次点餐吗？', '取消后，将关闭共同点餐并清空购物车菜品', '确认取消']
      : ['确认退出共同点餐吗？', '退出后，无法继续共同点餐，是否确认退出？', '确认退出']
    const sAsyncFun = { executionMethod: leave }
    return { headerTxt, contentTxt, confirmText, cancelText: '考虑一下', isAsyncClose: true, sAsyncFun }
  }

  return reactive({
    isBegun,
    notice,
    requireSignIn,
    pushSeat: () => isInRoom() && pushSeat(),
    followRoomInfo,
    enterRoom,
    joinLinkedRoom,
    startTogetherOrder,
    refreshRoom,
    inviteTogether,
    leaveQuestion,
  })
}
export type Together = ReturnType<typeof useTogether>
