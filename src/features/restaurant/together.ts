import { reactive, watch } from 'vue'
import {
  emit,
  leave,
  onHide,
  openPages,
  relaunch,
  removeStore,
  setStore,
  toast,
  toastThen,
  usePage,
  withLoading,
} from '@/host'
import { tellFailure } from '@/utils/api'
import { isSignedIn, openSignIn } from '@/utils/session'
import { shareToWeChat } from '@/utils/share'
import { isToCome, readSeatForm } from './handOver'
import { invitation } from './invitation'
import type { Ordering, Sharing } from './ordering'
import { loadPersonalLines } from './personalCart'
import { allowsTogether } from './restaurant'
import type { Room } from './room'
import { bookingRoom, type JoinAnswer, type RoomInfo } from './rooms'
import { closedNotice, fullNotice, useRoomNotice, useSeatPush } from './roomSeat'

declare module '@/host/events' {
  interface Events {
    /** The user owns the room in which a restaurant's order is made. */
    togetherOrderOwnerChanged: { farmId: number | string; isOwner: true; roomId: string }
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** The page on which an order with friends was begun; after a reload it goes on there. */
    startedRoom: number
  }
}

interface Options {
  ordering: Ordering
  sharing: Sharing & { room: Room }
  /** Where a sign-in leads back to. */
  address: () => string
}

const isYes = (value: RoomInfo['cartInitialized']) => /^(true|1)$/i.test(String(value))

/** Ordering together on the menu page: one cart and one seat for all who have joined. */
export function useTogether({ ordering, sharing, address }: Options) {
  const { farm_id, seat, cart, required } = ordering
  const { room } = sharing
  const page = usePage()
  const notice = useRoomNotice(farm_id)
  let cartInitialized = false
  /** The owner's own dishes are on their way into the room. */
  let isUploading = false

  /** Shows the room's cart. The owner's own dishes stay until they are in it. */
  function follow() {
    if (sharing.isOn && (room.lines.length || !isUploading)) cart.take(room.lines)
  }
  watch(() => room.lines, follow)

  function requireSignIn() {
    if (isSignedIn()) return true
    toastThen('请先登录', () => openSignIn(address()))
    return false
  }
  const toFarm = () => relaunch('/package3/pages/farm/farm', { id: farm_id })
  const leaveMenu = () => (openPages().length > 1 ? leave() : toFarm())

  const pushRoomInfo = useSeatPush(
    room,
    seat,
    () => sharing.isOn,
    () => ({ cartInitialized }),
  )

  /** Takes over the seat that the owner has chosen. The owner's own form only gives way to what a join answers. */
  async function applyRoomInfo(info: RoomInfo = {}, force = false) {
    cartInitialized = isYes(info.cartInitialized)
    if (room.isOwner && !force) return
    if (room.isOwner && !ordering.isScan && !isToCome(readSeatForm(info))) {
      // An order that was left lying: its time has passed.
      if (ordering.isConfirmed && isToCome(seat.form)) return void (await pushRoomInfo())
      seat.fill({ ...info, dates: undefined, dateArr: undefined })
      seat.offerDates()
      ordering.isConfirmed = false
      return void (await seat.loadTableRegions())
    }
    seat.fill(info)
    if (info.dates?.length && info.dateArr?.length) await seat.loadTableRegions()
  }

  function tellOwner() {
    if (room.isOwner) emit('togetherOrderOwnerChanged', { farmId: farm_id, isOwner: true, roomId: room.roomId })
  }

  async function uploadOwnCart() {
    isUploading = true
    try {
      if (ordering.hasStarted && !cartInitialized) await required.fill({ isShown: false })
      const own = (await loadPersonalLines(farm_id)) ?? []
      if (own.length) {
        cartInitialized = await room.upload(own)
        await room.join(room.roomId) // its cart, at once
      }
    } catch (error) {
      console.warn('同步一起点购物车失败', error)
    } finally {
      isUploading = false
      follow()
    }
  }

  /** Begins an order with friends; the seat comes first. */
  async function startTogetherOrder() {
    if (!requireSignIn() || !ordering.restaurant?.trade) return
    if (!ordering.isConfirmed) return ordering.openBookingForm()
    if (!(await cart.settle())) return
    const answer = await withLoading(room.join(bookingRoom(farm_id)), '开启中...')
    if (typeof answer === 'string') return notice.tell(answer, '开启失败，请稍后重试')
    isUploading = room.isOwner
    sharing.isOn = true
    setStore('startedRoom', page.id)
    if (room.isOwner) {
      await uploadOwnCart()
      await pushRoomInfo()
    } else {
      follow()
      await applyRoomInfo(answer.room.room?.info, true)
    }
    toast('已开启一起点餐', { icon: 'success' })
    tellOwner()
  }

  /** What every join ends with: the owner brings the dishes and the seat into a new room, all others take them over. */
  async function takeAnswer({ room: { carts, room: inner } }: JoinAnswer) {
    const info = inner?.info ?? {}
    const { member_name, member_mobile, dates, dateArr } = readSeatForm(info)
    const isKnown = Boolean(member_name && member_mobile && dates && dateArr)
    isUploading = room.isOwner && !carts.length && !isYes(info.cartInitialized)
    if (!room.isOwner || isKnown) await applyRoomInfo(info, true)
    if (room.isOwner && isKnown && isToCome(seat.form)) ordering.confirmed()
    follow()
    await required.load()
    if (isUploading) await uploadOwnCart()
    if (room.isOwner && !isKnown) await pushRoomInfo()
    removeStore('dataAll')
    tellOwner()
  }

  /** Joins the room that a friend's card or the farm's page names. */
  async function joinLinkedRoom({ roomId, isShare }: Record<string, string | undefined>) {
    if (!requireSignIn()) return
    const failed = () => toastThen('连接失败，请稍后重试', leaveMenu)
    if (isShare === '1' && allowsTogether(ordering.restaurant?.seting_reservation)) {
      const isThere = roomId ? await room.isThere(roomId) : false
      if (isThere === undefined) return failed()
      if (!isThere) return notice.show(closedNotice)
    }
    const answer = await withLoading(room.join(roomId || bookingRoom(farm_id)), '连接中...')
    if (answer === 'failed') return failed()
    if (answer === 'refused') return void setTimeout(leaveMenu, 1500)
    if (typeof answer === 'string') return notice.tell(answer, '')
    await takeAnswer(answer)
  }

  /** After the page was away: the room may have gone on, or be closed. */
  async function refreshRoom() {
    if (!sharing.isOn || !room.roomId) return
    const answer = await room.rejoin()
    if (typeof answer === 'string') return notice.tell(answer, '连接失败，请稍后重试')
    await applyRoomInfo(answer.room.room?.info, true)
    follow()
    tellOwner()
  }
  onHide(room.disconnect)

  const card = () => {
    const { name = '', image = '' } = ordering.restaurant ?? {}
    const roomId = room.roomId || bookingRoom(farm_id)
    const form = ordering.isConfirmed ? { ...seat.form, leiIndex: seat.tableIndex } : undefined
    return invitation({ farm_id, name, image, roomId, form })
  }
  /** Sends friends the way here, and opens the room if the user isn't in it yet. */
  function inviteTogether() {
    if (room.members.length >= 20) return notice.show({ ...fullNotice, leaves: false })
    if (!sharing.isOn) void startTogetherOrder().catch(tellFailure)
    return shareToWeChat(card()).catch(() => {})
  }

  /** The question before somebody leaves, or closes the room for all. */
  const leaving = () =>
    room.isOwner
      ? {
          headerTxt: '确认取消本次点餐吗？',
          contentTxt: '取消后，将关闭共同点餐并清空购物车菜品',
          confirmText: '确认取消',
          cancelText: '考虑一下',
          isAsyncClose: true,
          sAsyncFun: { executionMethod: () => room.close().then(() => toastThen('点餐已取消', toFarm)) },
        }
      : {
          headerTxt: '确认退出共同点餐吗？',
          contentTxt: '退出后，无法继续共同点餐，是否确认退出？',
          confirmText: '确认退出',
          cancelText: '考虑一下',
          isAsyncClose: true,
          sAsyncFun: { executionMethod: () => room.out().then(() => toastThen('已退出本次共同点餐', toFarm)) },
        }

  return reactive({
    notice,
    hasOrdered: () => notice.show({ title: '订单提示', text: '好友已经提交了订单~', leaves: true }),
    applyRoomInfo,
    pushRoomInfo,
    startTogetherOrder,
    joinLinkedRoom,
    takeAnswer,
    refreshRoom,
    inviteTogether,
    leaving,
    requireSignIn,
  })
}
export type Together = ReturnType<typeof useTogether>
