import { submit, type Lacking } from '@/utils/api'
import { askList } from '@/utils/pager'
import {
  lineFields,
  readLine,
  type CateringCartLine,
  type DishLine,
  type LineFields,
  type LineId,
  type LineRecord,
} from './lines'
import type { Member } from './roomServices'

declare module '@/utils/api' {
  interface Services {
    /** Without `catering` once the dish is gone. */
    '/api/ma/cateringShoppingCart/list': (sent: {
      farm_id: string | number
      page_size: number
    }) => (Lacking<LineRecord, 'catering'> & { shopping_cart_id: number })[]
    '/api/ma/cateringShoppingCart/create': (sent: SentLine) => void
    '/api/ma/cateringShoppingCart/update': (sent: SentLine & { id: LineId }) => void
    '/api/ma/cateringShoppingCart/delete': (sent: { ids: LineId[] }) => void
  }
}

interface SentLine extends LineFields {
  farm_id: string | number
  /** Portions. */
  number: number
  /** Missing as long as no table is chosen. */
  table_id?: number
}

/** What keeps the dishes that somebody wants. */
export interface CartSource {
  /** Nothing when it did not arrive. */
  load(): Promise<CateringCartLine[] | undefined>
  /** Each of these is true once the cart has done it. */
  add(line: DishLine, number: number): Promise<boolean>
  /** `line` tells on which number the new one is based. */
  change(id: LineId, line: CateringCartLine, number: number): Promise<boolean>
  remove(ids: LineId[]): Promise<boolean>
  clear(ids: LineId[]): Promise<boolean>
}

/** Who orders: somebody alone from their own cart, or friends from the one that they fill in a room. */
export interface Party extends CartSource {
  /** Empty for somebody alone. */
  roomId: string
  members: Member[]
  /** Chooses the seat, and orders for all. */
  isOwner: boolean
  /** Whether all that the others do is heard; says so if it can't be. */
  isReady(): Promise<boolean>
}

/** Somebody's own cart of one restaurant. */
export async function loadPersonalCart(farm_id: number | string) {
  const lines = await askList('/api/ma/cateringShoppingCart/list', { farm_id, page_size: 999 })
  return lines?.flatMap(({ catering, ...line }) =>
    catering ? readLine(line.shopping_cart_id, { ...line, catering }) : [],
  )
}

export function personalCart(farm_id: number | string, table_id: () => number | undefined): Party {
  const fields = (line: DishLine, number: number): SentLine => ({
    ...lineFields(line),
    farm_id,
    number,
    table_id: table_id() || undefined,
  })
  const bin = '/api/ma/cateringShoppingCart/delete'
  return {
    roomId: '',
    members: [],
    isOwner: true,
    isReady: async () => true,
    load: () => loadPersonalCart(farm_id),
    add: (line, number) => submit('/api/ma/cateringShoppingCart/create', fields(line, number)),
    change: (id, line, number) => submit('/api/ma/cateringShoppingCart/update', { ...fields(line, number), id }),
    remove: (ids) => submit(bin, { ids }),
    clear: (ids) => submit(bin, { ids }, { failure: '清空失败' }),
  }
}
