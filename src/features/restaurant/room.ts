import { onUnmounted, reactive, ref } from 'vue'
import { getStore, toast, useOnTop, withLoading } from '@/host'
import { ask, imRequest, submit, type ApiResponse } from '@/utils/api'
import { HandledError, tellFailure } from '@/utils/failures'
import { useConnecting } from '@/utils/liveConnection'
import type { CateringCartLine } from './lines'
import { roomCart } from './roomCart'
import { useRoomNews, type PageListener } from './roomNews'
import {
  closedRoom,
  fullRoom,
  listenToRoom,
  noAnswer,
  type JoinAnswer,
  type Obstacle,
  type RoomInfo,
} from './roomServices'

interface Options extends PageListener {
  farm_id: number | string
  tableId: () => number
  /** The owner has ordered. */
  onOrdered(): void
  /** Asks again what there is in the room: the page has been away, or the connection has ended. */
  refresh(): Promise<unknown>
}

/** The owner's own cart has been copied into the room's; services tell it in several ways. */
export const isFilled = ({ cartInitialized }: RoomInfo) => /^(true|1)$/i.test(String(cartInitialized))

/** A page's part in an order that friends fill together: how it joins their room, and leaves it. */
export function useRoom({ farm_id, tableId, onOrdered, refresh, ...heard }: Options) {
  const isOnTop = useOnTop()
  const roomId = ref('')
  const news = useRoomNews({
    ...heard,
    onOwnLine: (line, before) => cart.hasArrived(line, before),
    onOwnLineGone: (line) => cart.hasGone(line),
  })
  const { isOwner, members, lines, info } = news
  const cart = roomCart({ farm_id, tableId, roomId, lines, isReady, reload: () => join() })

  /** The owner has ordered: the word on that stays, and nobody comes back to the room. */
  let isOver = false
  const connecting = useConnecting(async () => isOver || refresh())
  let connection: ReturnType<typeof listenToRoom> | undefined
  const connect = () =>
    listenToRoom(roomId.value, {
      ...news.listener,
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
    })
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
    const { user_name = '', header = '' } = getStore('user_Info') || {}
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
    const isAnother = roomId.value !== room_id
    if (isAnother) disconnect()
    roomId.value = room_id
    news.take(reply.data, isAnother)
    if (isOnTop() && !connection) {
      connection = connect() // others may have the table once it is left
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

  /** Ends a guest's part, whatever is answered, or the whole room; a refusal counts unless that is gone already. */
  async function end(address: 'close' | 'out') {
    const isGuest = address === 'out'
    const room_id = roomId.value
    connection?.closing(true)
    try {
      const tell = isGuest ? 'never' : 'always'
      const isDone = await submit(`POST /orderfood/api/order/room/${address}`, { room_id }, { tell })
      if (!isDone && !isGuest && (await isThere(room_id)) !== false) throw new HandledError('the room stays')
      disconnect()
    } catch (error) {
      connection?.closing(false)
      tellFailure(error)
      throw new HandledError('the room stays')
    }
  }

  /** Tells the friends where and when; a failure is made good by the next change. */
  async function pushInfo(told: RoomInfo) {
    const sent = { room_id: roomId.value, info: { ...told, cartInitialized: isFilled(info.value) } }
    await submit('PUT /orderfood/api/order/room/info', sent, { tell: 'never' }).catch((error: unknown) =>
      console.warn('更新房间信息失败', error),
    )
  }

  /** Puts the user's own dishes into the room's cart. From then on what friends take out stays out, until another start. */
  async function upload(own: CateringCartLine[]) {
    if (own.length && !(await cart.addAll(own))) return
    if (own.length) await join()
    info.value.cartInitialized = own.length > 0
  }

  return reactive({
    ...cart.source,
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
