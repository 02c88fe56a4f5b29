import { ref } from 'vue'

/**
 * Guards the work behind a tap: further taps do nothing until it has ended. `busy` tells the button.
 * A failure is left to the app's error handler.
 */
export function oneAtATime<Args extends unknown[], Result>(work: (...args: Args) => Promise<Result>) {
  const busy = ref(false)
  async function run(...args: Args) {
    if (busy.value) return
    busy.value = true
    try {
      return await work(...args)
    } finally {
      busy.value = false
    }
  }
  return Object.defineProperty(run, 'busy', { get: () => busy.value }) as typeof run & { readonly busy: boolean }
}

/** This many ms may pass until the second tap of a double tap: it must not take back what the first one did. */
export const doubleTapTime = 300
export const doubleTap = () => new Promise((resolve) => setTimeout(resolve, doubleTapTime))
