import { onUnmounted, reactive, ref, watch } from 'vue'
import { relaunch, toast } from '@/host'
import type { Obstacle, Room } from './room'
import type { RoomInfo } from './rooms'
import type { Seat } from './seat'

/** Nobody can go on here; `leaves` leads away once it has been read. */
export interface Notice {
  title: string
  text: string
  leaves: boolean
}
export const fullNotice = {
  title: '上限提示',
  text: '当前共同点餐人数已达20人，为保障所有用户点餐流畅，建议您联系桌长统一为大家点餐~',
}
export const closedNotice = { title: '房间已关闭', text: '房间已关闭，无法继续点餐', leaves: true }

/** What people read when a room keeps them out, or ends. */
export function useRoomNotice(farm_id: number | string) {
  const shown = ref<Notice>()
  const show = (notice: Notice) => void (shown.value = notice)
  return reactive({
    shown,
    show,
    /** What came in the way of joining; the others have been told, or are said in the page's own words. */
    tell(obstacle: Obstacle, failed: string) {
      if (obstacle === 'full') show({ ...fullNotice, leaves: true })
      else if (obstacle === 'gone') show(closedNotice)
      else if (obstacle === 'failed') toast(failed)
    },
    close() {
      const { leaves } = shown.value!
      shown.value = undefined
      if (leaves) return relaunch('/package3/pages/farm/farm', { id: farm_id })
    },
  })
}

/** Tells the friends of every change that the owner makes to the seat; several quick ones go together. */
export function useSeatPush(room: Room, seat: Seat, isReady: () => boolean, more: () => RoomInfo = () => ({})) {
  let timer: ReturnType<typeof setTimeout>
  const stop = () => clearTimeout(timer)
  const isOwner = () => Boolean(room.isOwner && room.roomId) && isReady()
  async function push() {
    stop()
    if (isOwner()) await room.pushInfo({ ...seat.form, leiIndex: seat.tableIndex, ...more() })
  }
  watch(
    () => ({ ...seat.form }),
    () => {
      stop()
      if (isOwner()) timer = setTimeout(push, 300)
    },
  )
  onUnmounted(stop)
  return push
}
