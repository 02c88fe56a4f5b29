import { onUnmounted, ref, watch } from 'vue'
import { padTwo } from '@/utils/format'

/** Such as "0:14:59"; hours go beyond 24. */
export function timeLeft(seconds: number) {
  const left = Math.max(0, seconds)
  return [Math.floor(left / 3600), padTwo(Math.floor(left / 60) % 60), padTwo(left % 60)].join(':')
}

/** The seconds until a moment (Unix seconds), for as long as there is one; `end` runs once it has passed. */
export function useCountdown(until: () => number | undefined, end: () => void) {
  const left = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined

  function tick(moment: number) {
    left.value = moment - Math.floor(Date.now() / 1000)
    if (left.value >= 0) return
    clearInterval(timer)
    end()
  }
  watch(
    until,
    (moment) => {
      clearInterval(timer)
      if (moment === undefined) return
      timer = setInterval(tick, 1000, moment)
      tick(moment)
    },
    { immediate: true },
  )
  onUnmounted(() => clearInterval(timer))
  return left
}
