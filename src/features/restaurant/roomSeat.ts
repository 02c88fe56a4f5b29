import { onUnmounted, watch } from 'vue'
import type { Room } from './room'
import type { Seat } from './seat'

/** Tells the friends of every change that the owner makes to the seat; several quick ones go together. */
export function useSeatPush(room: Room, seat: Seat, isReady: () => boolean) {
  let timer: ReturnType<typeof setTimeout>
  const stop = () => clearTimeout(timer)
  async function push() {
    stop()
    if (room.isOwner) await room.pushInfo(seat.toRecord())
  }
  watch(
    () => ({ ...seat.form }),
    () => {
      stop()
      if (room.isOwner && isReady()) timer = setTimeout(push, 300)
    },
  )
  onUnmounted(stop)
  return push
}
