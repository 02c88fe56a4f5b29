import { ref } from 'vue'
import { onShow } from '@/host'
import { ask } from '@/utils/api'
import { isSignedIn } from '@/utils/session'

/** How much lies in the cart, asked whenever the page shows; `count` asks again. */
export function useCartCount() {
  const lines = ref(0)
  async function count() {
    if (!isSignedIn()) return void (lines.value = 0)
    const found = await ask('/api/ma/shoppingCart/count')
    if (found !== undefined) lines.value = found ?? 0
  }
  onShow(count)
  return { lines, count }
}
