import { reactive } from 'vue'
import type { CateringCartLine } from '@/features/restaurant/lines'
import { useMemberTips } from '@/features/restaurant/memberTips'
import { useRoom } from '@/features/restaurant/room'
import { useRoomNotice } from '@/features/restaurant/roomNotice'
import { useSeatPush } from '@/features/restaurant/roomSeat'
import type { RoomInfo } from '@/features/restaurant/roomServices'
import type { Seat } from '@/features/restaurant/seat'
import { onHide, useLeave, withLoading } from '@/host'
import { submit } from '@/utils/api'
import { tellFailure } from '@/utils/failures'

interface Options {
  farm_id: number | string
  seat: Seat
  /** The order belongs to a room; without one nothing here does anything. */
  isOn: boolean
  /** Looks whether the table can still be had at the time that the owner has chosen. */
  checkSeat: () => Promise<unknown>
  /** The room may be closed by now, as its order is being paid. */
  isPaying: () => boolean
}

/** The confirmation of an order that friends have filled together: all see it, its owner places it. */
export function useSharedOrder({ farm_id, seat, isOn, checkSeat, isPaying }: Options) {
  const tips = useMemberTips()
  const notice = useRoomNotice(farm_id)
  const leave = useLeave()
  /** The room's seat stands in the form; before that the form is nobody's. */
  let isKnown = false

  const room = useRoom({
    farm_id,
    tableId: () => seat.form.tableId,
    onRoomInfoUpdated: (info) => room.isOwner || void applyRoomInfo(info).catch(tellFailure),
    onTip: tips.show,
    onCartCleared() {},
    onOrdered: () => notice.tell({ title: '房间已关闭', text: '好友已经提交了订单，房间已关闭~' }),
    refresh: async () => isKnown && !isPaying() && refresh(),
  })
  const pushSeat = useSeatPush(room, seat, () => isKnown)
  onHide(room.disconnect)

  function fill(info: RoomInfo = {}) {
    seat.fill(info)
    isKnown = true
  }
  async function applyRoomInfo(info: RoomInfo) {
    fill(info)
    await checkSeat()
  }

  /** Joins the room; false when that leads away from here. */
  async function enter(room_id: string) {
    const answer = await withLoading(room.join(room_id), '连接中...')
    if ('text' in answer) notice.tell(answer, leave)
    else fill(room.info)
    return !('text' in answer)
  }

  /** After the page was away. The owner's form holds: the room may not have heard of its last changes. */
  async function refresh() {
    if (!isOn || !room.roomId) return
    const answer = await room.join()
    if ('text' in answer) notice.tellAfterBreak(answer)
    else if (room.isOwner) await Promise.all([pushSeat(), checkSeat()])
    else await applyRoomInfo(room.info)
  }

  /** Closes the room and tells the friends why; answers with what they have added since it was ordered. */
  async function close(ordered: CateringCartLine[]) {
    if (!isOn) return []
    const isOpen = !('text' in (await room.join()))
    const numberOf = (line: CateringCartLine) => line.number - (ordered.find(({ id }) => id === line.id)?.number ?? 0)
    const left = isOpen ? room.lines.filter((line) => numberOf(line) > 0) : []
    const body = { room_id: room.roomId, close_notice: { stauts: 1 as const, text: '好友已经提交了订单~' } }
    const send = () => submit('POST /orderfood/api/order/room/close', body, { tell: 'refusals' }).catch(() => false)
    if (!((await send()) || (await send()))) console.warn('关闭房间失败')
    room.disconnect()
    return left.map((line) => `${line.catering.name} *${numberOf(line)}`)
  }

  /** Takes out of the room what can't be had any more. */
  async function removeDishes(catering_ids: number[] = []) {
    const gone = room.lines.filter(({ catering_id }) => catering_ids.map(Number).includes(catering_id))
    if (gone.length) await room.remove(gone.map(({ id }) => id)).catch(console.warn)
  }

  return reactive({
    room,
    isKnown: () => isKnown,
    tips,
    notice,
    enter,
    refresh,
    /** Whether all that friends have done is heard. */
    isReady: async () => !isOn || room.isReady(),
    close,
    removeDishes,
    /** Who eats together; nothing outside a room. */
    members: () => (isOn && room.members.length ? room.members.map(({ id }) => id) : undefined),
  })
}
export type SharedOrder = ReturnType<typeof useSharedOrder>
