/*
 * Runs the group room of a farm, where all who are connected hear each other. Seeding gives the
 * farms a room with some past talk, a service tells the app the room's id, and the socket handler
 * of the private rooms calls `joinFarmRoom` when somebody connects to it. What is said goes
 * through `write`, which keeps it in `messages`, and then through `tell`, which sends it to the
 * phones in `phones`. Comings, goings and system notices go through `tell` alone, so they are
 * missing from the history that is read later.
 */
import type { ChatMessage } from '../../src/components/chat/messages.ts'
import { chance, day, find, newId, now, type Domain, type Peer, type User, type World } from '../domain.ts'
import { farmsOf } from '../farm/farms.ts'

declare module '../domain.ts' {
  interface World {
    farmRooms: FarmRoom[]
  }
}

/** The room of a farm that is open to everybody. */
export interface FarmRoom {
  room_id: number
  farm_id: number
  /** Somebody there answers by themselves; at a farm that was founded here its owner does. */
  hasStaff: boolean
  /** The oldest first. */
  messages: ChatMessage[]
  phones: Set<Peer>
}

/** Kinds of messages. */
const kind = { text: 1, enter: 6, leave: 7 }

const talk = [
  '今天的草莓还有吗？',
  '周末带孩子来，停车方便不？',
  '上次买的米很香，老人也说好',
  '请问萝卜什么时候能收',
  '刚收到货，包得很仔细',
  '有没有人一起拼车过去？',
  '土鸡蛋一次能买几斤',
  '雨大不大呀，路上好走吗',
]
const answers = ['有的，早上刚摘', '方便，村口就有停车场', '谢谢大家，喜欢就常来', '下周三开始收，会在动态里说']

function senderOf(world: World, { farm_id }: FarmRoom, user?: User) {
  // Without a user the farm itself is speaking. A user who has this farm speaks under the farm's
  // name too, which `joinFarmRoom` later relies on to hold back the automatic answer.
  const isFarm = !user || farmsOf(world, user.user_id).some((farm) => farm.farm_id === farm_id)
  if (user && !isFarm) {
    const { user_id, user_name, header } = user
    // The letter keeps a person and a farm with the same number apart: `u201` is not `f201`.
    return {
      sender_id: `u${user_id}`,
      sender_name: user_name,
      sender_user: { user_id, user_name, header, user_type: 'member' },
    }
  }
  const { name, header } = find(world.farms, 'farm_id', farm_id)
  const sender_user = { user_id: farm_id, user_name: name, header, user_type: 'farm_account' }
  return { sender_id: `f${farm_id}`, sender_name: name, sender_user }
}

const messageOf = (world: World, room: FarmRoom, type: number, text: string, user?: User): ChatMessage => ({
  id: `g${newId(world)}`,
  type,
  text,
  send_time: Date.now(),
  ...senderOf(world, room, user),
})
function write(world: World, room: FarmRoom, text: string, user?: User) {
  const message = messageOf(world, room, kind.text, text, user)
  room.messages.push(message)
  return message
}
function tell({ phones }: FarmRoom, type: string, data: unknown) {
  for (const phone of phones) phone.send(JSON.stringify({ code: 200, type, data }))
}

const newRoom = (world: World, farm_id: number, hasStaff = false): FarmRoom => ({
  room_id: newId(world),
  farm_id,
  hasStaff,
  messages: [],
  phones: new Set(),
})

/** Some days of talk. One farm's room is still silent. */
function roomWithPast(world: World, farm_id: number) {
  const room = newRoom(world, farm_id, true)
  const pick = chance(`room ${farm_id}`)
  const people = world.users.slice(2)
  // Messages are an eighth of a day apart, so 56 of them reach back seven days and 9 a little over
  // one.
  const count = farm_id === 205 ? 0 : farm_id === 201 ? 56 : 9
  const lineOf = (i: number, guest: User) => {
    // This test comes first, so where both match, as at 31, somebody enters. In a room of 9,
    // number 4 is an arrival, 6 and 1 are the farm's answers, and the other six are guests
    // talking.
    if (i % 9 === 4) return messageOf(world, room, kind.enter, '', guest)
    if (i % 5 === 1) return messageOf(world, room, kind.text, answers[pick(answers.length)])
    return messageOf(world, room, kind.text, talk[pick(talk.length)], guest)
  }
  // Counts down because `i` is also the age: the oldest message is pushed first, which keeps
  // `messages` in order.
  for (let i = count; i > 0; i--) {
    const send_time = (now() - i * (day / 8)) * 1000
    room.messages.push({ ...lineOf(i, people[pick(people.length)]), send_time })
  }
  return room
}

export function farmRoom(world: World, farm_id: number) {
  const known = world.farmRooms.find((room) => room.farm_id === farm_id)
  // A room made here, for a farm that was not there at seeding, has no staff, so nothing in it is
  // answered automatically.
  const room = known ?? newRoom(world, farm_id)
  if (!known) world.farmRooms.push(room)
  return room
}

/** What a phone hears and says in the room. Who comes and goes is told to all who are there, and not kept. */
export function joinFarmRoom(world: World, room: FarmRoom, me: User, peer: Peer) {
  const { sender_id: chat_id, sender_user } = senderOf(world, room, me)
  const { user_name, header, user_type } = sender_user
  const user = { chat_id, user_name, header, user_type }
  peer.send(JSON.stringify({ code: 200, type: 'login', data: { user } }))
  // Told before the phone is added, so the newcomer does not hear of their own arrival. `close`
  // likewise removes the phone before it tells the others.
  tell(room, 'message', messageOf(world, room, kind.enter, '', me))
  room.phones.add(peer)
  return {
    message(text: string) {
      const { type, content } = JSON.parse(text)
      // Other types and blank texts are dropped without a reply. The trimming serves this test
      // alone; the text is kept with its spaces, cut to 200 characters.
      if (type !== 'message' || !String(content?.text ?? '').trim()) return
      const message = write(world, room, String(content.text).slice(0, 200), me)
      tell(room, 'message', message)
      if (message.sender_user?.user_type === 'farm_account' || !room.hasStaff) return
      const answer = () => tell(room, 'message', write(world, room, '您好，稍后回复您'))
      // Answers if nothing was said in the three seconds since. Of several quick messages just the
      // last can still be the newest, so they get one answer together. People coming and going do
      // not prevent it, as they are not in `messages`.
      setTimeout(() => room.messages.at(-1) === message && answer(), 3000)
    },
    close() {
      room.phones.delete(peer)
      tell(room, 'message', messageOf(world, room, kind.leave, '', me))
    },
  }
}

export const farmRooms: Domain = {
  seed: (world) => ({ farmRooms: world.farms.map(({ farm_id }) => roomWithPast(world, farm_id)) }),

  services: {
    'POST /im/api/chat/room/farm': ({ world, body }) => {
      const { farm_id } = find(world.farms, 'farm_id', body.farm_id, '农场不存在')
      return { room_id: farmRoom(world, farm_id).room_id }
    },
    /** By hand: the system says something in a farm's room: `{ farm_id: 201, text: '…' }`. */
    '/sandbox/roomNotice': ({ world, body }) => {
      const data = { text: String(body.text), user_name: '系统通知', user_id: -1 }
      tell(farmRoom(world, find(world.farms, 'farm_id', body.farm_id).farm_id), 'systemNotify', data)
    },
  },
}
