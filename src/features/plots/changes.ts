import { emit, onShow, open, toastThen, withLoading, type Address } from '@/host'
import { submit } from '@/utils/api'
import { unlessLost } from '@/utils/sendOnce'

declare module '@/host/events' {
  interface Events {
    /** Something has changed about the user's plots: lists of them load again. */
    uploadproper: 1
  }
}

/**
 * Changes something about the user's plots; true once that is done. The lists load again also when it wasn't: without an
 * answer it may have been done, and what is refused has mostly changed since the list came.
 */
export async function changePlots(address: Parameters<typeof submit>[0], change: object) {
  const isDone = await unlessLost(withLoading(submit(address, change)))
  emit('uploadproper', 1)
  return isDone
}

/**
 * For a page that is done with once something was paid there: says so, if there are words, and opens the next page.
 * Whoever comes back is led on. It ends when the next page is open, so that the button that waits for it stays off until
 * then.
 */
export function useGoOn(next: Address, comeBack: () => unknown) {
  let isDone = false
  onShow(() => isDone && comeBack())
  async function goOn() {
    isDone = true
    await open(next)
  }
  return (words?: string, duration?: number) =>
    words
      ? new Promise<void>((left) => toastThen(words, () => goOn().then(left), { icon: 'success', duration }))
      : goOn()
}
