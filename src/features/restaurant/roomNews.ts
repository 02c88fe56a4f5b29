import { ref } from 'vue'
import { getStore, tellAll } from '@/host'
import { isSameId } from '@/utils/ids'
import { readLine, type HeldLine } from './lines'
import type { MemberTip } from './memberTips'
import {
  readMembers,
  type JoinAnswer,
  type Member,
  type RoomCartEntry,
  type RoomInfo,
  type RoomListener,
} from './roomServices'

/** What a page wants to hear of its room. */
export interface PageListener {
  onTip(tip: MemberTip): void
  /** The owner has changed the seat. */
  onRoomInfoUpdated(info: RoomInfo): void
  /** Another member has emptied the cart. */
  onCartCleared(): void
}
interface Listener extends PageListener {
  /** The user's own change has reached the cart, where `before` portions stood until then. */
  onOwnLine(line: HeldLine, before: number): void
  /** What the user has taken out is gone; the line as it stood at last. */
  onOwnLineGone(line: HeldLine): void
}

const read = ({ id, data }: RoomCartEntry) => readLine(id, data)
const readAll = (entries: RoomCartEntry[] = []) => entries.filter(({ data }) => data?.catering).map(read)

/** What is known of a room in which friends order together: from the answer to those who join it, and from what is heard since. */
export function useRoomNews({ onTip, onRoomInfoUpdated, onCartCleared, onOwnLine, onOwnLineGone }: Listener) {
  const isOwner = ref(false)
  const members = ref<Member[]>([])
  const lines = ref<HeldLine[]>([])
  /** What its owner has told of the seat, and of the cart. */
  const info = ref<RoomInfo>({})
  let ownerId: number | undefined

  const isMe = ({ id }: Pick<Member, 'id'>) => isSameId(id, getStore('user_id'))
  function setMembers(all: Member[]) {
    members.value = [...all].sort(
      (one, other) => Number(isSameId(other.id, ownerId)) - Number(isSameId(one.id, ownerId)),
    )
  }

  /** How many friends are known to be there: each new connection names them again. */
  let told = 0
  const countFriends = () => members.value.filter((one) => !isMe(one)).length
  /** Takes over what a room has answered to those who join it; `isAnother`: it isn't the one that was known before. */
  function take({ is_owner, room: { carts, members: all, room } }: JoinAnswer, isAnother: boolean) {
    if (isAnother) told = 0
    isOwner.value = is_owner
    info.value = room?.info ?? {}
    ownerId = info.value.owner_id ?? ownerId
    setMembers(readMembers(all))
    lines.value = readAll(carts)
  }

  function tellChange(old: HeldLine | undefined, line: HeldLine, { header }: Member) {
    const { name: dishName } = line.catering
    const difference = line.number - (old?.number ?? 0)
    if (!old) onTip({ kind: 'new', header, dishName, count: line.number || 1 })
    else if (difference)
      onTip({ kind: difference > 0 ? 'add' : 'reduce', header, dishName, count: Math.abs(difference) })
  }

  const listener: Omit<RoomListener, 'ordered' | 'ended'> = {
    members(all) {
      const before = told
      setMembers(all)
      told = countFriends()
      if (told > before) onTip({ kind: 'join', count: told })
    },
    joined(member) {
      const isNew = !members.value.some(({ id }) => isSameId(id, member.id))
      setMembers([...members.value.filter(({ id }) => !isSameId(id, member.id)), member])
      if (!isNew || isMe(member)) return // the user's own coming may be heard before that of those who were there
      told++
      onTip({ kind: 'join', count: 1 })
    },
    left(member) {
      setMembers(members.value.filter(({ id }) => !isSameId(id, member.id)))
      told = Math.min(told, countFriends())
    },
    cart: (entries) => void (lines.value = readAll(entries)),
    line(entry, actor) {
      if (!entry.data?.catering) return
      const line = read(entry)
      const place = lines.value.findIndex(({ id }) => id === line.id)
      const old = lines.value[place]
      lines.value = place < 0 ? [...lines.value, line] : lines.value.map((one) => (one === old ? line : one))
      if (isMe(actor)) onOwnLine(line, old?.number ?? 0)
      else tellChange(old, line, actor)
    },
    lineGone(gone, actor) {
      const line = lines.value.find(({ id }) => id === gone)
      lines.value = lines.value.filter(({ id }) => id !== gone)
      if (!line) return
      if (isMe(actor)) return onOwnLineGone(line)
      if (isSameId(actor.id, ownerId)) tellAll('updataDishBookList', [line.catering.type_id]) // its order may have been refused
      onTip({ kind: 'delete', header: actor.header, dishName: line.catering.name, count: line.number || 1 })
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
  }
  return { isOwner, members, lines, info, take, listener }
}
