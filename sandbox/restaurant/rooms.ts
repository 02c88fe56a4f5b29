import type { SentRoomLine } from '../../src/features/restaurant/roomServices.ts'
import { newId, now, type Domain, type Peer, type User, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    orderRooms: OrderRoom[]
    /** The table that somebody has scanned last. */
    scannedTables: Map<number, number>
  }
}

/** What a member has sent, whatever that is. */
export type RoomLine = Record<keyof SentRoomLine, any>

/** A cart that several people fill. It lives until it is ordered, or its owner closes it. */
export interface OrderRoom {
  room_id: string
  owner_id: number
  members: User[]
  carts: { id: string; data: RoomLine }[]
  info: Record<string, unknown>
  peers: Map<Peer, User>
  /** When those who are away now were last there. */
  seen: Map<number, number>
}

/** All who scan a table share its room; a booking ahead has that of the one who began it. */
export const tableRoom = (farm_id: number, table_id: number) => `${farm_id}-1-${table_id}`
export const bookingRoom = (farm_id: number, user_id: number) => `${farm_id}-2-${user_id}`

export const roomOf = ({ orderRooms }: World, room_id: unknown) => orderRooms.find((room) => room.room_id === room_id)

export function openRoom(world: World, room_id: string, owner: User, dishes: any[] = []) {
  const carts = dishes.map((data) => ({ id: `c${newId(world)}`, data }))
  const room = { room_id, owner_id: owner.user_id, members: [owner], carts, info: {} }
  const opened: OrderRoom = { ...room, peers: new Map(), seen: new Map([[owner.user_id, now()]]) }
  world.orderRooms.push(opened)
  return opened
}

export const actorOf = ({ user_id, header, user_name }: User) => ({ id: user_id, header, name: user_name })
export const seatOf = ({ info, owner_id }: OrderRoom) => ({ ...info, owner_id })

export function tellRoom({ peers }: OrderRoom, by: User, type: string, data?: object) {
  for (const peer of peers.keys()) peer.send(JSON.stringify({ code: 200, type, data: { user: actorOf(by), data } }))
}

/** Ends a room and hangs up; with a notice its members know that their dishes are ordered. */
export function endRoom(world: World, room: OrderRoom, notice?: object) {
  world.orderRooms = world.orderRooms.filter((one) => one !== room)
  for (const type of notice ? ['room_closed_notice', 'room_closed'] : ['room_closed'])
    for (const peer of room.peers.keys()) peer.send(JSON.stringify({ code: 200, type, data: null }))
  for (const peer of room.peers.keys()) peer.close()
}

export const rooms: Domain = {
  seed: () => ({ orderRooms: [], scannedTables: new Map() }),
}
