import { onUnmounted, type Ref } from 'vue'
import { onHide, RequestError } from '@/host'
import { isSignedIn, sameSignIn } from './session'

/**
 * For figures that belong to the viewer and stand beside what a page is about, such as a balance. What doesn't arrive
 * leaves what is shown, "--" at first, and is asked for again by itself; what arrives after the viewer has signed out is
 * dropped. To be called in a setup.
 */
export function useOwnFigures() {
  const retries = new Map<Ref, ReturnType<typeof setTimeout>>()
  const stop = () => retries.forEach(clearTimeout)
  onHide(stop)
  onUnmounted(stop)

  return async function take<Value>(place: Ref<Value>, work: () => Promise<Value | undefined>) {
    clearTimeout(retries.get(place))
    if (!isSignedIn()) return
    const isSame = sameSignIn()
    try {
      const found = await work()
      if (found !== undefined && isSame()) place.value = found
    } catch (error) {
      if (!(error instanceof RequestError)) return
      const again = () => take(place, work)
      retries.set(place, setTimeout(again, 5000))
    }
  }
}
