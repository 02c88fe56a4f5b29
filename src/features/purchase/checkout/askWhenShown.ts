import { watch } from 'vue'
import { onShow } from '@/host'

/** Asks for something that a sheet tells as soon as it shows, and whenever it shows again until an answer has come. */
export function askWhenShown(isShown: () => boolean, ask: () => Promise<unknown>) {
  let isAnswered = false
  async function look() {
    if (isAnswered || !isShown()) return
    await ask()
    isAnswered = true
  }
  onShow(look)
  watch(isShown, look)
}
