import type { LineRecord } from './lines'

declare module '@/utils/api' {
  interface Answers {
    'POST /orderfood/api/order/room/join': JoinAnswer
    'POST /orderfood/api/order/room/has': { has_Room: boolean }
    /** Nothing where there is no such room. */
    'GET /orderfood/api/order/room/:room': { room: { info: RoomInfo } } | null
    'PUT /orderfood/api/order/room/info': void
    'POST /orderfood/api/order/room/cart': void
    'POST /orderfood/api/order/room/cart/batch': void
    'DELETE /orderfood/api/order/room/cart': void
    'DELETE /orderfood/api/order/room/cartAll': void
    'POST /orderfood/api/order/room/close': void
    'POST /orderfood/api/order/room/out': void
  }
}

/** A line of a room's cart; `data` is what a member has sent. */
export interface RoomCartEntry {
  id: string
  data: LineRecord
}
export interface Member {
  id: number
  header: string
  name: string
}
export type RoomInfo = Record<string, unknown>

export interface JoinAnswer {
  is_owner: boolean
  room: { carts: RoomCartEntry[]; members: Member[] | Record<string, Member>; room: { info: RoomInfo } }
}
