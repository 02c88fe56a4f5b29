import { ref } from 'vue'

const deadZone = 6
const maxDrag = 420
const closeThreshold = 120

/** Lets a finger that begins at the top of a scrolling part pull it away. */
export function usePullDown(scrollTop: () => number, close: () => void) {
  const pull = ref(0)
  const isPulling = ref(false)
  let from: Touch | undefined

  return {
    pull,
    isPulling,
    start: ({ touches }: TouchEvent) => (from = scrollTop() <= 2 ? touches[0] : undefined),
    /** Not for a passive listener: what pulls must not scroll. */
    move(event: TouchEvent) {
      if (!from || scrollTop() > 2) return
      const finger = event.touches[0]!
      const [x, y] = [finger.clientX - from.clientX, finger.clientY - from.clientY]
      if (y < deadZone || (!isPulling.value && Math.abs(x) > y)) return
      isPulling.value = true
      pull.value = Math.min(y, maxDrag)
      if (event.cancelable) event.preventDefault()
    },
    end(isOver = true) {
      from = undefined
      if (!isPulling.value) return
      isPulling.value = false
      if (isOver && pull.value >= closeThreshold) close()
      pull.value = 0
    },
  }
}
