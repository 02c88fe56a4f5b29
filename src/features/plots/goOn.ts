import { onShow, open, remember, toastThen, usePage, type Address } from '@/host'
import { ref } from 'vue'

/**
 * For a page that is done with once something was paid there: says so, if there are words, and opens the next page.
 * Whoever comes back is led on. It ends when the next page is open, so that the button that waits for it stays off until
 * then.
 */
export function useGoOn(next: Address, comeBack: () => unknown) {
  const { isRestored } = usePage()
  const done = ref<'paid' | 'left'>()
  remember('done', done)
  onShow(() => {
    if (done.value === 'left') comeBack()
    else if (done.value && isRestored) void goOn() // the app was closed while it said so
  })
  async function goOn() {
    done.value = 'left'
    await open(next)
  }
  return (words?: string, duration?: number) => {
    done.value = 'paid'
    if (!words) return goOn()
    return toastThen(words, goOn, { icon: 'success', duration })
  }
}
