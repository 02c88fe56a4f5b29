/*
 * Lets friends share one cart in a room, either at a table or for a booking ahead. A guest joins
 * over HTTP first and then opens a socket, which is refused to those who aren't members. Each
 * change passes inRoom or changingCart, alters the room and is told to the others through
 * tellRoom. Open sockets in peers show who is there, and the times in seen tell how long the rest
 * have been away; from both, nextStep works out when a table gets another owner or its room ends.
 */
import { cancelUnpaid, paymentOf } from '../bookings/bookingActions.ts'
import { isTaken } from '../bookings/seats.ts'
import {
  find,
  newId,
  now,
  refuse,
  signedIn,
  type Call,
  type Domain,
  type Due,
  type User,
  type World,
} from '../domain.ts'
import { actorOf, endRoom, openRoom, roomOf, seatOf, tellRoom, type OrderRoom, type RoomLine } from './rooms.ts'

const full = 20
/**
 * Times are counted in seconds, as now() gives them.
 */
const minute = 60
/** An owner who is away this long is followed by somebody who is there. */
const patience = 3 * minute
/** How long a table's room waits for those who have left it. */
const longest = 30 * minute

const roomRecord = (room: OrderRoom) => {
  return { carts: room.carts, members: room.members.map(actorOf), room: { info: seatOf(room) } }
}

interface RoomCall<Body> {
  room: OrderRoom
  world: World
  me: User
  body: Body
}
/** A service for the members of a room. */
const inRoom = <Body extends { room_id: any }>(service: (call: RoomCall<Body>) => void) =>
  signedIn(({ world, me, body }: Call<User, Body>) => {
    const room = find(world.orderRooms, 'room_id', body.room_id, '房间不存在')
    // Membership is tested by the user object itself, not by its id.
    if (!room.members.includes(me)) throw refuse(403, '请先加入房间')
    return service({ room, world, me, body })
  })
/** What is being paid for stays as it is, unless its owner goes back to the dishes. */
const changingCart = <Body extends { room_id: any }>(service: (call: RoomCall<Body>) => void) =>
  inRoom((call: RoomCall<Body>) => {
    const { world, room, me } = call
    // This refusal must come before cancelUnpaid, or a friend's tap would cancel what the owner is
    // paying. The owner passes, and the unpaid order is dropped before the cart changes.
    if (paymentOf(world, room) && room.owner_id !== me.user_id) throw refuse(409, '好友正在付款，请稍后再点')
    cancelUnpaid(world, room)
    return service(call)
  })
const onlyOwner = (room: OrderRoom, me: User) => {
  if (room.owner_id !== me.user_id) throw refuse(403, '只有桌长可以操作')
}

/** Equal dishes with equal choices are one line. */
const chosen = (data: RoomLine) => {
  const groups: any[] = JSON.parse(data.thali_json || '[]')
  const items = groups.flatMap(({ list }) => list).filter(({ count }) => count)
  return JSON.stringify([
    Number(data.catering_id),
    Number(data.sku_id) || 0,
    [...(data.action_id || [])].sort(),
    [...(data.material_id || [])].sort(),
    items.map(({ detail_id, count }) => [detail_id, count]),
  ])
}
const equalLine = ({ carts }: OrderRoom, data: RoomLine) => carts.find((line) => chosen(line.data) === chosen(data))
const withNumber = (data: RoomLine, number: number) => ({ ...data, number, count: number })

/**
 * Asks for an open socket, not for membership. A user with two phones is there until both have
 * closed.
 */
const isThere = ({ peers }: OrderRoom, user_id: number) => [...peers.values()].some((one) => one.user_id === user_id)
function goOut(room: OrderRoom, me: User) {
  room.members = room.members.filter((member) => member !== me)
  tellRoom(room, me, 'out_room')
}

/** A table is for those who sit there now. Rooms of bookings ahead wait for their owner. */
function nextStep(world: World, room: OrderRoom): Due | undefined {
  const { room_id, owner_id, members, seen } = room
  // A room with "-1-" in its id belongs to a table. While its owner has an open socket there is
  // nothing to do.
  if (!/-1-/.test(room_id) || isThere(room, owner_id)) return
  const next = members.find(({ user_id }) => isThere(room, user_id))
  if (!next) {
    const happen = () => endRoom(world, room)
    // With nobody connected, the room ends thirty minutes after the latest time in seen, so
    // whoever left last sets the clock.
    return { at: Math.max(...seen.values()) + longest, happen }
  }
  // Looked at when the step happens, not when it is planned, so a member who has come back by then
  // stays.
  const isGone = ({ user_id }: User) => !isThere(room, user_id) && (seen.get(user_id) ?? 0) + patience <= now()
  return {
    at: (seen.get(owner_id) ?? 0) + patience,
    happen() {
      // The old owner's unpaid order goes first, since the room passes to somebody else who must
      // be free to change the cart.
      cancelUnpaid(world, room)
      room.owner_id = next.user_id
      for (const one of members.filter(isGone)) goOut(room, one) // others may have the table by now
      tellRoom(room, next, 'save_room_info', { info: seatOf(room) })
    },
  }
}

function followOwner(world: World, room: OrderRoom) {
  const step = nextStep(world, room)
  // The timer may fire after the room has ended or another has been opened under the same id, so
  // only the room still in use is touched. The step is worked out afresh, and an owner who has
  // returned makes it undefined.
  if (roomOf(world, room.room_id) === room && step && step.at <= now()) step.happen()
}

/** What friends do in a room. */
export const roomActions: Domain = {
  due: (world) => world.orderRooms.flatMap((room) => nextStep(world, room) ?? []),

  services: {
    'POST /orderfood/api/order/room/join': signedIn(({ world, me, body }) => {
      // "201-1-6102" gives kind 1 and id 6102, the table. With kind 2 the id is the user who
      // books. Text of another form leaves all three undefined and is refused below.
      const [room_id, kind, id] = /^\d+-([12])-(\d+)$/.exec(String(body.room_id)) ?? []
      if (!room_id) throw refuse(400, '房间号有误')
      let room = roomOf(world, room_id)
      // Asked only when there is no room yet. Friends who join an existing one would otherwise be
      // turned away from the table their own party holds.
      if (!room && kind === '1' && isTaken(world, id, now(), me)) throw refuse(400, '餐桌已被预订，请重新选择')
      if (!room && kind === '2' && Number(id) !== me.user_id) throw refuse(400, '房间已关闭') // a friend's, who would not own it
      room ??= openRoom(world, room_id, me)
      if (!room.members.includes(me)) {
        // Only newcomers are counted against the limit, so a member can join again even when the
        // room is full.
        if (room.members.length >= full) throw refuse(500, '加入失败', { error: '加入房间失败: 房间已满员' })
        room.members.push(me)
        tellRoom(room, me, 'join_room')
      }
      // Set on each join, also a repeated one. It gives a guest whose socket isn't open yet the
      // same patience as one who has just left.
      room.seen.set(me.user_id, now())
      return { is_owner: room.owner_id === me.user_id, room: roomRecord(room) }
    }),
    'POST /orderfood/api/order/room/has': ({ world, body }) => ({ has_Room: Boolean(roomOf(world, body.room_id)) }),
    /** Who ordered, and their phone number, are told to nobody else. */
    'GET /orderfood/api/order/room/:room': ({ world, me, params }) => {
      const room = roomOf(world, params.room)
      return me && room?.members.includes(me) ? { room: { info: seatOf(room) } } : null
    },

    'PUT /orderfood/api/order/room/info': inRoom(({ room, me, body }) => {
      onlyOwner(room, me)
      room.info = { ...room.info, ...body.info }
      tellRoom(room, me, 'save_room_info', { info: seatOf(room) })
    }),

    'POST /orderfood/api/order/room/cart': changingCart(({ room, world, me, body: { id, data } }) => {
      if (!data.sku) throw refuse(400, '菜品信息有误')
      // A known id means an edit, and its data replaces the line. Without an id, an equal line
      // gets the numbers added: 2 and 1 make 3. An id that is gone but matches an equal line
      // replaces that line's data, so nothing is counted twice.
      const known = room.carts.find((line) => line.id === id) ?? equalLine(room, data)
      if (!known) {
        const cart = { id: `c${newId(world)}`, data }
        room.carts.push(cart)
        return tellRoom(room, me, 'cart_created', { cart })
      }
      known.data = id ? data : withNumber(data, Number(known.data.number) + Number(data.number))
      tellRoom(room, me, 'cart_updated', { cart: known })
    }),
    'POST /orderfood/api/order/room/cart/batch': changingCart(({ room, world, me, body }) => {
      // All items are checked before the first is added, so a refused batch leaves the cart
      // unchanged.
      if (body.items.some(({ specsKey }: RoomLine) => specsKey === undefined)) throw refuse(400, '菜品信息有误')
      // Lines already in the cart are skipped rather than added up. As each push is seen by the
      // next comparison, equal items within one batch also end up as one line.
      for (const data of body.items) if (!equalLine(room, data)) room.carts.push({ id: `c${newId(world)}`, data })
      tellRoom(room, me, 'cart_created', { carts: room.carts })
    }),
    'DELETE /orderfood/api/order/room/cart': changingCart(({ room, me, body }) => {
      const cart = room.carts.find(({ id }) => id === body.id)
      if (!cart) return
      room.carts = room.carts.filter((line) => line !== cart)
      tellRoom(room, me, 'cart_deleted', { cart })
    }),
    'DELETE /orderfood/api/order/room/cartAll': changingCart(({ room, me }) => {
      room.carts = []
      tellRoom(room, me, 'cart_deleted_all')
    }),

    /** An order has closed its room already when the owner's phone asks for it. */
    'POST /orderfood/api/order/room/close': signedIn(({ world, me, body }) => {
      const room = roomOf(world, body.room_id)
      if (!room) return
      onlyOwner(room, me)
      endRoom(world, room, body.close_notice)
    }),
    'POST /orderfood/api/order/room/out': inRoom(({ room, me }) => goOut(room, me)),
  },

  sockets: {
    '/orderfood/api/order/ws': ({ world, me, query, peer }) => {
      const room = roomOf(world, query.room_id)
      if (!me || !room?.members.includes(me)) return
      room.peers.set(peer, me)
      const members = Object.fromEntries(room.members.map((member) => [member.user_id, actorOf(member)]))
      peer.send(JSON.stringify({ code: 200, type: 'room_info', data: { room: { members } } }))
      return {
        close() {
          room.peers.delete(peer)
          // Patience is counted from this moment. The timer below looks again once it has run out,
          // and does nothing if the owner is back.
          room.seen.set(me.user_id, now())
          setTimeout(() => followOwner(world, room), patience * 1000) // those who wait ask for nothing
        },
      }
    },
  },
}
