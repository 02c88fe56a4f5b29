import { getStore, relaunch, switchTab, toastThen } from '@/host'
import { openConnection } from '@/utils/liveConnection'
import { currentToken } from '@/utils/session'
import { settings } from '@/utils/settings'
import type { DishLine, LineFields, LineId, LineRecord } from './lines'
import type { SeatForm } from './seatForm'

declare module '@/utils/api' {
  interface Services {
    'POST /orderfood/api/order/room/join': (sent: { room_id: string; user_name: string; header: string }) => JoinAnswer
    'POST /orderfood/api/order/room/has': (sent: { room_id: string }) => { has_Room: boolean }
    /** Nothing where there is no such room. */
    'GET /orderfood/api/order/room/:room': (sent: { room: string }) => { room: { info: RoomInfo } } | null
    'PUT /orderfood/api/order/room/info': (sent: { room_id: string; info: RoomInfo }) => void
    /** `id` is empty for a new line. */
    'POST /orderfood/api/order/room/cart': (sent: { room_id: string; id: LineId; data: SentRoomLine }) => void
    'POST /orderfood/api/order/room/cart/batch': (sent: { room_id: string; items: SentRoomLine[] }) => void
    'DELETE /orderfood/api/order/room/cart': (sent: { room_id: string; id: LineId }) => void
    'DELETE /orderfood/api/order/room/cartAll': (sent: { room_id: string }) => void
    'POST /orderfood/api/order/room/close': (sent: {
      room_id: string
      /** Told to the friends where the order has been made. */
      close_notice?: { stauts: 1; text: string }
    }) => void
    'POST /orderfood/api/order/room/out': (sent: { room_id: string }) => void
  }
}

/** A line as members tell it to their room, and so to each other. */
export interface SentRoomLine extends LineFields, Pick<DishLine, 'action' | 'material' | 'catering'> {
  farm_id: number | string
  /** Empty where the dish has one size. */
  sku: DishLine['sku'] | Record<string, never>
  /** Portions, under both names. */
  number: number
  count: number
  table_id?: number
  /** What the room's cart calls it, if it stands there. */
  togetherCartId?: LineId
  /** Of a line that comes from the user's own cart. */
  shopping_cart_id?: number
  specsKey?: string
  comboKey?: string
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

/** The seat as the owner has filled it in, for all who order together. Nothing of it is certain to be there. */
export interface RoomInfo extends Partial<SeatForm> {
  leiIndex?: number
  /** The owner's own cart has been copied into the room's. */
  cartInitialized?: boolean | number | string
  owner_id?: number
}

export interface JoinAnswer {
  is_owner: boolean
  room: { carts: RoomCartEntry[]; members: Member[] | Record<string, Member>; room: { info: RoomInfo } }
}

/** What keeps somebody out of a room. With a title it has to be read, else a toast says it. */
export interface Obstacle {
  title?: string
  text: string
  /** No answer came, so the next try may go better. */
  isPassing?: boolean
}
export const fullRoom: Obstacle = {
  title: '上限提示',
  text: '当前共同点餐人数已达20人，为保障所有用户点餐流畅，建议您联系桌长统一为大家点餐~',
}
export const closedRoom: Obstacle = { title: '房间已关闭', text: '房间已关闭，无法继续点餐' }
export const noAnswer: Obstacle = { text: '连接失败，请稍后重试', isPassing: true }

/** A scanned table has a room of its own, a booking that of the one who began it. */
export const tableRoom = (farm_id: string, table_id: number) => `${farm_id}-1-${table_id}`
export const bookingRoom = (farm_id: number | string) => `${farm_id}-2-${getStore('user_id')}`

/** A member as the service tells it, under either set of names. */
type ToldMember = Partial<Member> & { user_id?: number; user_name?: string }

/** What the members of a room hear. */
interface OrderFoodMessage {
  code: number
  type: string
  data?: {
    user?: ToldMember
    room?: { members?: Record<string, Member> }
    data?: { cart?: RoomCartEntry; carts?: RoomCartEntry[]; info?: RoomInfo }
  }
}

export interface RoomListener {
  members(members: Member[]): void
  joined(member: Member): void
  left(member: Member): void
  cart(entries: RoomCartEntry[]): void
  line(entry: RoomCartEntry, actor: Member): void
  lineGone(id: string, actor: Member): void
  cleared(actor: Member): void
  info(info: RoomInfo): void
  /** The owner has ordered, and the room is closed. */
  ordered(): void
  /** The connection has ended by itself. */
  ended(): void
}

const readMember = ({ id, user_id, header = '', name, user_name }: ToldMember = {}): Member => ({
  id: Number(id ?? user_id ?? 0),
  header,
  name: name ?? user_name ?? '',
})

export const readMembers = (members: JoinAnswer['room']['members'] = []) =>
  (Array.isArray(members)
    ? members
    : Object.entries(members).map(([id, one]) => ({ ...one, id: one.id ?? Number(id) }))
  ).map(readMember)

/** A room's connection, which all pages share that show the room. */
interface Line {
  connection: ReturnType<typeof openConnection>
  listeners: Set<RoomListener>
  /** The members know already why the room closes. */
  isClosedByNotice: boolean
  /** The user is closing it and leaves by that way. */
  isClosing: boolean
}
const lines = new Map<string, Line>()

function leaveClosedRoom(room_id: string) {
  const farm_id = /^\d+/.exec(room_id)?.[0]
  toastThen('点餐已取消', () =>
    farm_id ? relaunch('/package3/pages/farm/farm', { id: farm_id }) : switchTab('/pages/home/home'),
  )
}

function hear(room_id: string, line: Line, { code, type, data = {} }: OrderFoodMessage) {
  if (code !== 200) return
  const actor = readMember(data.user)
  const { cart, carts, info } = data.data ?? {}
  const tell = (say: (listener: RoomListener) => void) => [...line.listeners].forEach(say)
  const events: Record<string, () => void> = {
    room_info: () => {
      const members = readMembers(data.room?.members)
      if (members.length) tell((one) => one.members(members))
    },
    join_room: () => data.room || tell((one) => one.joined(actor)),
    out_room: () => tell((one) => one.left(actor)),
    cart_created: () => (carts ? tell((one) => one.cart(carts)) : cart && tell((one) => one.line(cart, actor))),
    cart_updated: () => cart?.id && tell((one) => one.line(cart, actor)),
    cart_deleted: () => cart?.id && tell((one) => one.lineGone(cart.id, actor)),
    cart_deleted_all: () => tell((one) => one.cleared(actor)),
    save_room_info: () => info && tell((one) => one.info(info)),
    room_closed_notice: () => {
      line.isClosedByNotice = true
      tell((one) => one.ordered())
    },
    room_closed: () => {
      if (!line.isClosedByNotice && !line.isClosing) leaveClosedRoom(room_id)
      line.isClosedByNotice = false
    },
  }
  events[type]?.()
}

function connect(room_id: string) {
  const { user_name = '', header = '' } = getStore('user_Info') || {}
  const query = new URLSearchParams({ user_name, header, room_id, token: currentToken() ?? '' })
  const listeners = new Set<RoomListener>()
  const line: Line = {
    listeners,
    isClosedByNotice: false,
    isClosing: false,
    connection: openConnection<OrderFoodMessage>(`${settings.ORDER_FOOD_WS_URL}?${query}`, {
      heard: (frame) => hear(room_id, line, frame),
      ended() {
        if (lines.get(room_id) === line) lines.delete(room_id)
        listeners.forEach((one) => one.ended())
      },
    }),
  }
  lines.set(room_id, line)
  return line
}

/** Hears what happens in a room, over one connection for all who listen. */
export function listenToRoom(room_id: string, listener: RoomListener) {
  const line = lines.get(room_id) ?? connect(room_id)
  line.listeners.add(listener)
  return {
    ready: line.connection.ready,
    /** The user is about to close the room, or has not managed to. */
    closing: (isClosing: boolean) => void (line.isClosing = isClosing),
    stop() {
      line.listeners.delete(listener)
      if (line.listeners.size) return
      if (lines.get(room_id) === line) lines.delete(room_id)
      line.connection.close()
    },
  }
}
