import { onShow, open, remember, toastThen, type Address } from '@/host'
import { ref } from 'vue'

/**
 * For a page that is done with once something was paid there: says so, if there are words, and opens the next page.
 * Whoever comes back is led on. It ends when the next page is open, so that the button that waits for it stays off until
 * then.
 */
export function useGoOn(next: Address, comeBack: () => unknown) {
  const isPaid = ref(false)
  let isDone = remember('isPaid', isPaid) && isPaid.value
  onShow(() => isDone && comeBack())
  async function goOn() {
    isDone = true
    await open(next)
  }
  return (words?: string, duration?: number) => {
    isPaid.value = true
    if (!words) return goOn()
    return new Promise<void>((left) => toastThen(words, () => goOn().then(left), { icon: 'success', duration }))
  }
}
