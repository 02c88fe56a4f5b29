import { onUnmounted, reactive, ref, watch } from 'vue'
import { relaunch, RequestError, toast, toastThen } from '@/host'
import type { Room } from './room'
import type { Obstacle } from './roomServices'
import type { Seat } from './seat'

/** What people read when a room keeps them out, or ends. */
export function useRoomNotice(farm_id: number | string) {
  const shown = ref<Obstacle & { /** The order goes on. */ stays?: boolean }>()
  /** Says what came in the way; `go` leads on from where nothing can be done without the room. */
  function tell(obstacle: NonNullable<typeof shown.value>, go?: () => unknown) {
    if (obstacle.title) shown.value = obstacle
    else if (go) toastThen(obstacle.text, go)
    else toast(obstacle.text)
  }
  return reactive({
    shown,
    tell,
    /** Says what came in the way after a break, for `useConnecting`, which goes on trying where no answer came. */
    tellAfterBreak(obstacle: Obstacle) {
      if (obstacle.isPassing) throw new RequestError('request:fail')
      tell(obstacle)
    },
    close() {
      const { stays } = shown.value!
      shown.value = undefined
      if (!stays) return relaunch('/package3/pages/farm/farm', { id: farm_id })
    },
  })
}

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
