import { reactive, ref } from 'vue'
import { relaunch, RequestError, toast, toastThen } from '@/host'
import type { Obstacle } from './roomServices'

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
