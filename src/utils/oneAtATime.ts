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
