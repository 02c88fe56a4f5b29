import type { Ref } from 'vue'
import { submit } from '@/utils/api'
import { tellFailure } from '@/utils/failures'
import { isSameDish, lineFields, type CateringCartLine, type DishLine, type HeldLine, type LineId } from './lines'
import type { CartSource } from './personalCart'
import type { SentRoomLine } from './roomServices'

interface Options {
  farm_id: number | string
  tableId: () => number
  roomId: Ref<string>
  /** What stands in the cart, as far as it has been heard. */
  lines: Readonly<Ref<HeldLine[]>>
  /** Whether all is heard that friends do; says so if it can't be. */
  isReady(): Promise<boolean>
  /** Asks what there is in the room. */
  reload(): Promise<unknown>
}

/** A line that has reached the room's cart. */
interface Arrival {
  line: HeldLine
  /** How many portions stood there just before. */
  before: number
}

/**
 * The cart that friends fill together. A line is told with its whole number, so a friend who changes it at the same moment
 * may be overwritten: the service's word on each change shows whether that has happened, and then it is made good.
 */
export function roomCart({ farm_id, tableId, roomId, lines, isReady, reload }: Options) {
  /** What the user has sent and waits to see in the cart. */
  const awaited = new Map<DishLine, (arrival: Arrival) => void>()
  /** How many portions the user has seen of what was then taken out: a friend may have wanted one more meanwhile. */
  const removed = new Map<LineId, number>()

  const entryOf = (line: DishLine & Partial<CateringCartLine>, number: number): SentRoomLine => {
    const { action, material, sku, catering, shopping_cart_id } = line
    const known = { farm_id, action, material, sku: sku ?? {}, catering, shopping_cart_id }
    return { ...lineFields(line), ...known, number, count: number, table_id: tableId() || undefined }
  }
  /**
   * Tells the room a line's number; an empty id makes a new line. What friends have changed since `known` is overwritten
   * by that, and added afterwards.
   */
  async function tell(id: LineId, line: DishLine, number: number, known = 0): Promise<boolean> {
    if (number <= 0) return source.remove([id])
    if (!(await isReady())) return false
    const seen = new Promise<Arrival>((resolve) => awaited.set(line, resolve))
    let arrival: Arrival | void
    try {
      const data = { ...entryOf(line, number), togetherCartId: id || undefined }
      if (!(await submit('POST /orderfood/api/order/room/cart', { room_id: roomId.value, id, data }))) return false
      arrival = await Promise.race([seen, new Promise<void>((resolve) => setTimeout(resolve, 2000))])
    } finally {
      awaited.delete(line)
    }
    if (!arrival) await reload()
    if (!arrival || !id || arrival.before === known) return true
    return tell(arrival.line.id, line, number + arrival.before - known, number)
  }

  const source: CartSource = {
    load: async () => lines.value,
    async add(wanted, number) {
      if (!(await isReady())) return false
      const line = { ...wanted, catering: { ...wanted.catering, tag: undefined } } // rooms know no tags
      const same = lines.value.find((one) => isSameDish(one, line)) // a friend was quicker
      return same ? tell(same.id, line, same.number + number, same.number) : tell('', line, number)
    },
    change: (id, line, number) => tell(id, line, number, line.number),
    async remove(ids) {
      for (const { id, number } of lines.value) if (ids.includes(id)) removed.set(id, number)
      if (!(await isReady())) return false
      const done = await Promise.all(
        ids.map((id) => submit('DELETE /orderfood/api/order/room/cart', { room_id: roomId.value, id })),
      )
      return done.every(Boolean)
    },
    clear: async () =>
      (await isReady()) &&
      submit('DELETE /orderfood/api/order/room/cartAll', { room_id: roomId.value }, { failure: '清空失败' }),
  }

  return {
    source,
    /** A change of the user's has reached the cart. */
    hasArrived(line: HeldLine, before: number) {
      for (const [wanted, arrive] of awaited) if (isSameDish(wanted, line)) arrive({ line, before })
    },
    /** What the user has taken out is gone: what a friend wanted of it comes back. */
    hasGone(line: HeldLine) {
      const missed = line.number - (removed.get(line.id) ?? line.number)
      if (missed > 0) void tell('', line, missed).catch(tellFailure)
    },
    /** Puts all dishes of the user's own cart into it. */
    addAll: (own: CateringCartLine[]) =>
      submit('POST /orderfood/api/order/room/cart/batch', {
        room_id: roomId.value,
        items: own.map((line) => {
          const { specsKey, comboKey } = line
          return { ...entryOf(line, line.number), specsKey, comboKey }
        }),
      }),
  }
}
