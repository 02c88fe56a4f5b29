import { onUnmounted, reactive, ref } from 'vue'
import { getStore, tellAll, toast, topPage, usePage, withLoading } from '@/host'
import { ask, imRequest, submit, type ApiResponse } from '@/utils/api'
import { HandledError, tellFailure } from '@/utils/failures'
import { isSameId } from '@/utils/ids'
import { useConnecting } from '@/utils/liveConnection'
import { isSameDish, lineFields, readLine, type CateringCartLine, type DishLine } from './lines'
import type { CartSource } from './personalCart'
import {
  closedRoom,
  fullRoom,
  listenToRoom,
  noAnswer,
  readMembers,
  type Actor,
  type JoinAnswer,
  type Member,
  type Obstacle,
  type RoomCartEntry,
  type RoomInfo,
  type RoomListener,
} from './rooms'

/** What another member has done. */
export type MemberTip =
  | { kind: 'new' | 'add' | 'reduce' | 'delete'; header: string; dishName: string; count: number }
  | { kind: 'clear'; header: string }
  | { kind: 'join'; count: number }

interface Page {
  farm_id: number | string
  tableId: () => number
  /** The owner has changed the seat. */
  onRoomInfoUpdated(info: RoomInfo): void
  onTip(tip: MemberTip): void
  /** Another member has emptied the cart. */
  onCartCleared(): void
  /** The owner has ordered. */
  onOrdered(): void
  /** Asks again what there is in the room: the page has been away, or the connection has ended. */
  refresh(): Promise<unknown>
}

/** A line that has reached the room's cart. */
interface Arrival {
  line: CateringCartLine
  /** How many portions stood there just before. */
  before: number
}

/** The owner's own cart has been copied into the room's; services tell it in several ways. */
export const isFilled = ({ cartInitialized }: RoomInfo) => /^(true|1)$/i.test(String(cartInitialized))

/** A page's part in an order that friends fill together. */
export function useRoom({ farm_id, tableId, onRoomInfoUpdated, onTip, onCartCleared, onOrdered, refresh }: Page) {
  const page = usePage()
  const roomId = ref('')
  const isOwner = ref(false)
  const members = ref<Member[]>([])
  const lines = ref<CateringCartLine[]>([])
  /** What its owner has told of the seat, and of the cart. */
  const info = ref<RoomInfo>({})
  let connection: ReturnType<typeof listenToRoom> | undefined
  let ownerId: number | undefined

  const isMe = ({ id }: Pick<Actor, 'id'>) => isSameId(id, getStore('user_id'))
  const read = ({ id, data }: RoomCartEntry) => readLine(id, data)
  const readAll = (entries: RoomCartEntry[] = []) => entries.filter(({ data }) => data?.catering).map(read)

  function setMembers(all: Member[]) {
    members.value = [...all].sort(
      (one, other) => Number(isSameId(other.id, ownerId)) - Number(isSameId(one.id, ownerId)),
    )
  }
  /** What the user has sent and waits to see in the cart. */
  const awaited = new Map<DishLine, (arrival: Arrival) => void>()

  /** How many portions the user has seen of what was then taken out: a friend may have wanted one more meanwhile. */
  const removed = new Map<CateringCartLine['id'], number>()

  function tellChange(old: CateringCartLine | undefined, line: CateringCartLine, { header }: Actor) {
    const { name: dishName } = line.catering
    const difference = line.number - (old?.number ?? 0)
    if (!old) onTip({ kind: 'new', header, dishName, count: line.number || 1 })
    else if (difference)
      onTip({ kind: difference > 0 ? 'add' : 'reduce', header, dishName, count: Math.abs(difference) })
  }

  /** How many friends are known to be there: each new connection names them again. */
  let told = 0
  const listener: RoomListener = {
    members(all) {
      setMembers(all)
      const others = all.filter((one) => !isMe(one)).length
      if (others > told) onTip({ kind: 'join', count: others })
      told = others
    },
    joined(member) {
      const isNew = !members.value.some(({ id }) => isSameId(id, member.id))
      setMembers([...members.value.filter(({ id }) => !isSameId(id, member.id)), member])
      if (isNew && !isMe(member)) onTip({ kind: 'join', count: 1 })
    },
    left: (member) => setMembers(members.value.filter(({ id }) => !isSameId(id, member.id))),
    cart: (entries) => void (lines.value = readAll(entries)),
    line(entry, actor) {
      if (!entry.data?.catering) return
      const line = read(entry)
      const place = lines.value.findIndex(({ id }) => id === line.id)
      const old = lines.value[place]
      lines.value = place < 0 ? [...lines.value, line] : lines.value.map((one) => (one === old ? line : one))
      if (!isMe(actor)) return tellChange(old, line, actor)
      for (const [wanted, arrive] of awaited) if (isSameDish(wanted, line)) arrive({ line, before: old?.number ?? 0 })
    },
    lineGone(gone, actor) {
      const line = lines.value.find(({ id }) => id === gone)
      lines.value = lines.value.filter(({ id }) => id !== gone)
      if (!line) return
      if (isSameId(actor.id, ownerId)) tellAll('updataDishBookList') // the order may have been refused for it
      const { name: dishName } = line.catering
      if (!isMe(actor)) return onTip({ kind: 'delete', header: actor.header, dishName, count: line.number || 1 })
      const missed = line.number - (removed.get(gone) ?? line.number)
      if (missed > 0) void tell('', line, missed).catch(tellFailure)
    },
    cleared(actor) {
      lines.value = []
      if (isMe(actor)) return
      onTip({ kind: 'clear', header: actor.header })
      onCartCleared()
    },
    info(saved) {
      info.value = saved
      if (saved.owner_id) {
        ownerId = saved.owner_id
        isOwner.value = isMe({ id: ownerId }) // whoever has left is followed by a friend
        setMembers(members.value)
      }
      onRoomInfoUpdated(saved)
    },
    ordered() {
      if (isOwner.value) return
      isOver = true
      disconnect()
      onOrdered()
    },
    ended() {
      connection = undefined
      connecting.ended()
    },
  }
  /** The owner has ordered: the word on that stays, and nobody comes back to the room. */
  let isOver = false
  const connecting = useConnecting(async () => isOver || refresh())

  function disconnect() {
    connection?.stop()
    connection = undefined
  }
  onUnmounted(disconnect)

  const isThere = async (room_id: string): Promise<boolean | undefined> =>
    (await ask('POST /orderfood/api/order/room/has', { room_id }).catch(() => undefined))?.has_Room

  /** Joins a room, or asks again what there is in it. Only who begins an order may open one by it. */
  async function join(room_id = roomId.value, mayOpen = false): Promise<JoinAnswer | Obstacle> {
    const has = mayOpen || (await isThere(room_id))
    if (!has) return has === undefined ? noAnswer : closedRoom
    const known = lines.value
    const { user_name, header } = getStore('user_Info') || {}
    const address = 'POST /orderfood/api/order/room/join'
    const reply: (ApiResponse<JoinAnswer | null> & { error?: string }) | undefined = await imRequest(address, {
      room_id,
      user_name,
      header,
    }).catch(() => undefined)
    if (reply?.error === '加入房间失败: 房间已满员') return fullRoom
    if (reply?.code === 400) return { text: reply.message || '加入失败' }
    if (!reply?.data) return noAnswer
    if (lines.value !== known) return join(room_id, mayOpen) // more has been heard since than this answer tells
    if (roomId.value !== room_id) {
      disconnect()
      told = 0
    }
    roomId.value = room_id
    isOwner.value = reply.data.is_owner
    const { carts, members: all, room } = reply.data.room
    info.value = room?.info ?? {}
    ownerId = info.value.owner_id ?? ownerId
    setMembers(readMembers(all))
    lines.value = readAll(carts)
    if (topPage.value === page && !connection) {
      connection = listenToRoom(room_id, listener) // others may have the table once it is left
      void connection.ready.then((isOpen): unknown => isOpen && join(room_id, true)) // friends may have been quicker than that
    }
    return reply.data
  }

  /** Friends' dishes would be missing while the connection is broken, so it is mended before the user changes anything. */
  async function isReady() {
    if (connection || isOver) return !isOver
    const answer = await withLoading(join(), '连接中...')
    if ('text' in answer) toast(answer.title ?? answer.text)
    return !('text' in answer)
  }

  const at = (more: object = {}) => ({ room_id: roomId.value, ...more })
  const entryOf = (line: DishLine & Partial<CateringCartLine>, number: number) => {
    const { action, material, sku, catering, shopping_cart_id } = line
    const known = { farm_id, action, material, sku: sku ?? {}, catering, shopping_cart_id }
    return { ...lineFields(line), ...known, number, count: number, table_id: tableId() || undefined }
  }
  /**
   * Tells the room a line's number; an empty id makes a new line. What friends have changed since `known` is overwritten
   * by that, and added afterwards.
   */
  async function tell(id: CateringCartLine['id'], line: DishLine, number: number, known = 0): Promise<boolean> {
    if (number <= 0) return source.remove([id])
    if (!(await isReady())) return false
    const seen = new Promise<Arrival>((resolve) => awaited.set(line, resolve))
    let arrival: Arrival | void
    try {
      const data = { ...entryOf(line, number), togetherCartId: id || undefined }
      if (!(await submit('POST /orderfood/api/order/room/cart', at({ id, data })))) return false
      arrival = await Promise.race([seen, new Promise<void>((resolve) => setTimeout(resolve, 2000))])
    } finally {
      awaited.delete(line)
    }
    if (!arrival) await join()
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
      const done = await Promise.all(ids.map((id) => submit('DELETE /orderfood/api/order/room/cart', at({ id }))))
      return done.every(Boolean)
    },
    clear: async () =>
      (await isReady()) && submit('DELETE /orderfood/api/order/room/cartAll', at(), { failure: '清空失败' }),
  }

  /** Ends a guest's part, whatever is answered, or the whole room; a refusal counts unless that is gone already. */
  async function end(address: 'close' | 'out') {
    const isGuest = address === 'out'
    connection?.closing(true)
    try {
      const isDone = await submit(`POST /orderfood/api/order/room/${address}`, at(), {
        tell: isGuest ? 'never' : 'always',
      })
      if (!isDone && !isGuest && (await isThere(roomId.value)) !== false) throw new HandledError('the room stays')
      disconnect()
    } catch (error) {
      connection?.closing(false)
      tellFailure(error)
      throw new HandledError('the room stays')
    }
  }

  /** Tells the friends where and when; a failure is made good by the next change. */
  async function pushInfo(told: RoomInfo) {
    const saved = { ...told, cartInitialized: isFilled(info.value) }
    const isDone = await submit('PUT /orderfood/api/order/room/info', at({ info: saved }), { tell: 'refusals' }).catch(
      (error: unknown) => console.warn('更新房间信息失败', error),
    )
    return Boolean(isDone)
  }

  /** Puts the user's own dishes into the room's cart. From then on what friends take out stays out, until another start. */
  async function upload(own: CateringCartLine[]) {
    const items = own.map((line) => entryOf(line, line.number))
    if (items.length && !(await submit('POST /orderfood/api/order/room/cart/batch', at({ items })))) return
    if (items.length) await join()
    info.value.cartInitialized = items.length > 0
  }

  return reactive({
    ...source,
    roomId,
    isOwner,
    members,
    lines,
    info,
    isThere,
    join,
    isReady,
    disconnect,
    upload,
    pushInfo,
    close: () => end('close'),
    out: () => end('out'),
  })
}
export type Room = ReturnType<typeof useRoom>
