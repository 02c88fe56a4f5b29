import { onUnmounted, type Ref } from 'vue'
import { onHide, RequestError } from '@/host'
import { isSignedIn, sameSignIn } from './session'

/**
 * For figures that belong to the viewer and stand beside what a page is about, such as a balance. What doesn't arrive
 * leaves what is shown, "--" at first, and is asked for again by itself. What arrives after the viewer has signed out is
 * dropped, and so is the answer to an earlier question. To be called in a setup.
 */
export function useOwnFigures() {
  const retries = new Map<Ref, ReturnType<typeof setTimeout>>()
  const stop = () => retries.forEach(clearTimeout)
  const questions = new Map<Ref, number>()
  onHide(stop)
  onUnmounted(() => {
    stop()
    questions.clear() // nor is what fails later asked for again
  })

  return async function take<Value>(place: Ref<Value>, work: () => Promise<NoInfer<Value> | undefined>) {
    clearTimeout(retries.get(place))
    if (!isSignedIn()) return
    const isSame = sameSignIn()
    const question = (questions.get(place) ?? 0) + 1
    questions.set(place, question)
    const isLast = () => questions.get(place) === question
    try {
      const found = await work()
      if (found !== undefined && isSame() && isLast()) place.value = found
    } catch (error) {
      if (!(error instanceof RequestError) || !isLast()) return
      const again = () => take(place, work)
      retries.set(place, setTimeout(again, 5000))
    }
  }
}
