import { find, newId, refuse, signedIn, type Domain, type Peer, type User, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    orderRooms: OrderRoom[]
  }
}

/** A cart that several people fill. It lives until its owner closes it. */
interface OrderRoom {
  room_id: string
  owner_id: number
  members: User[]
  carts: { id: string; data: any }[]
  info: Record<string, unknown>
  peers: Map<Peer, User>
}

const full = 20

const actor = ({ user_id, header, user_name }: User) => ({ id: user_id, header, name: user_name })
const roomRecord = ({ owner_id, members, carts, info }: OrderRoom) => {
  return { carts, members: members.map(actor), room: { info: { ...info, owner_id } } }
}

function tell({ peers }: OrderRoom, me: User, type: string, data?: object) {
  for (const peer of peers.keys()) peer.send(JSON.stringify({ code: 200, type, data: { user: actor(me), data } }))
}

const roomOf = ({ orderRooms }: World, room_id: unknown) => orderRooms.find((room) => room.room_id === room_id)

/** A service for the members of a room. */
const inRoom = (service: (call: { room: OrderRoom; world: World; me: User; body: any }) => void) =>
  signedIn(({ world, me, body }) => {
    const room = find(world.orderRooms, 'room_id', body.room_id, '房间不存在')
    if (!room.members.includes(me)) throw refuse(403, '请先加入房间')
    return service({ room, world, me, body })
  })
const onlyOwner = (room: OrderRoom, me: User) => {
  if (room.owner_id !== me.user_id) throw refuse(403, '只有桌长可以操作')
}

/** Equal dishes with equal choices are one line. */
const chosen = (data: any) => {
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
const equalLine = ({ carts }: OrderRoom, data: any) => carts.find((line) => chosen(line.data) === chosen(data))
const withNumber = (data: any, number: number) => ({ ...data, number, count: number })

const begin = '/orderfood/api/order/room'

export const rooms: Domain = {
  seed: () => ({ orderRooms: [] }),

  services: {
    [`POST ${begin}/join`]: signedIn(({ world, me, body }) => {
      const room_id = String(body.room_id ?? '')
      if (!/^\d+-[12]-\d+$/.test(room_id)) throw refuse(400, '房间号有误')
      let room = roomOf(world, room_id)
      if (!room) {
        room = { room_id, owner_id: me.user_id, members: [], carts: [], info: {}, peers: new Map() }
        world.orderRooms.push(room)
      }
      if (!room.members.includes(me)) {
        if (room.members.length >= full) throw refuse(500, '加入失败', { error: '加入房间失败: 房间已满员' })
        room.members.push(me)
        tell(room, me, 'join_room')
      }
      return { is_owner: room.owner_id === me.user_id, room: roomRecord(room) }
    }),
    [`POST ${begin}/has`]: ({ world, body }) => ({ has_Room: Boolean(roomOf(world, body.room_id)) }),
    [`GET ${begin}/:room`]: ({ world, params }) => {
      const room = roomOf(world, params.room)
      return room ? { room: { info: roomRecord(room).room.info } } : null
    },

    [`PUT ${begin}/info`]: inRoom(({ room, me, body }) => {
      onlyOwner(room, me)
      room.info = { ...room.info, ...body.info }
      tell(room, me, 'save_room_info', { info: roomRecord(room).room.info })
    }),

    [`POST ${begin}/cart`]: inRoom(({ room, world, me, body: { id, data } }) => {
      const known = id ? room.carts.find((line) => line.id === id) : equalLine(room, data)
      if (!known) {
        const cart = { id: `c${newId(world)}`, data }
        room.carts.push(cart)
        return tell(room, me, 'cart_created', { cart })
      }
      known.data = id ? data : withNumber(data, Number(known.data.number) + Number(data.number))
      tell(room, me, 'cart_updated', { cart: known })
    }),
    [`POST ${begin}/cart/batch`]: inRoom(({ room, world, me, body }) => {
      for (const data of body.items ?? []) if (!equalLine(room, data)) room.carts.push({ id: `c${newId(world)}`, data })
      tell(room, me, 'cart_created', { carts: room.carts })
    }),
    [`DELETE ${begin}/cart`]: inRoom(({ room, me, body }) => {
      const cart = room.carts.find(({ id }) => id === body.id)
      if (!cart) return
      room.carts = room.carts.filter((line) => line !== cart)
      tell(room, me, 'cart_deleted', { cart })
    }),
    [`DELETE ${begin}/cartAll`]: inRoom(({ room, me }) => {
      room.carts = []
      tell(room, me, 'cart_deleted_all')
    }),

    [`POST ${begin}/close`]: inRoom(({ room, world, me, body }) => {
      onlyOwner(room, me)
      world.orderRooms = world.orderRooms.filter((one) => one !== room)
      if (body.close_notice) tell(room, me, 'room_closed_notice', body.close_notice)
      tell(room, me, 'room_closed')
    }),
    [`POST ${begin}/out`]: inRoom(({ room, me }) => {
      room.members = room.members.filter((member) => member !== me)
      tell(room, me, 'out_room')
    }),
  },

  sockets: {
    '/orderfood/api/order/ws': ({ world, me, query, peer }) => {
      const room = roomOf(world, query.room_id)
      if (!me || !room?.members.includes(me)) return
      room.peers.set(peer, me)
      const members = Object.fromEntries(room.members.map((member) => [member.user_id, actor(member)]))
      peer.send(JSON.stringify({ code: 200, type: 'room_info', data: { room: { members } } }))
      return { close: () => void room.peers.delete(peer) }
    },
  },
}
