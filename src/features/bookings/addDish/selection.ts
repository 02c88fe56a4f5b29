/*
 * Holds a cart of dishes in a ref that is registered with remember, behind the methods that
 * CartSource asks for.
 */
import { ref } from 'vue'
import type { CateringCartLine } from '@/features/restaurant/lines'
import type { CartSource } from '@/features/restaurant/personalCart'
import { remember } from '@/host'

/** Dishes that only this phone knows of, until they are ordered. */
export function localCart(): CartSource {
  const lines = ref<CateringCartLine[]>([])
  remember('dishes', lines)
  // One above the highest id: 1 for an empty cart, 6 after ids 2 and 5. Without the 0, Math.max of
  // nothing would be -Infinity.
  const nextId = () => Math.max(0, ...lines.value.map(({ id }) => Number(id))) + 1
  const remove = async (ids: CateringCartLine['id'][]) => {
    lines.value = lines.value.filter(({ id }) => !ids.includes(id))
    return true
  }
  return {
    load: async () => lines.value.map((line) => ({ ...line })),
    async add(line, number) {
      lines.value.push({ ...line, id: nextId(), number, count: number })
      return true
    },
    async change(id, line, number) {
      lines.value = lines.value.map((one) => (one.id === id ? { ...line, id, number, count: number } : one))
      return true
    },
    remove,
    clear: remove,
  }
}
