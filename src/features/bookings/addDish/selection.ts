import type { CartLine } from '@/features/restaurant/lines'
import type { CartSource } from '@/features/restaurant/personalCart'

/** Dishes that only this phone knows of, until they are ordered. */
export function localCart(): CartSource {
  let lines: CartLine[] = []
  let lastId = 0
  const remove = async (ids: CartLine['id'][]) => {
    lines = lines.filter(({ id }) => !ids.includes(id))
    return true
  }
  return {
    load: async () => lines.map((line) => ({ ...line })),
    async add(line, number) {
      lines.push({ ...line, id: ++lastId, number, count: number })
      return true
    },
    async change(id, line, number) {
      lines = lines.map((one) => (one.id === id ? { ...line, id, number, count: number } : one))
      return true
    },
    remove,
    clear: remove,
  }
}
