/*
 * Runs the private conversations between people and farms, over services and a socket. `roomOf`
 * finds or makes the one room of a pair, `say` stores a message and sends it to the phones there,
 * and `markRead` adds a reader to the messages. Unread counts and the order of the list are worked
 * out from the messages on request and stored nowhere. The message history and the socket also
 * serve the farms' open rooms, which they look for first. Somebody's side, person or farm, decides
 * what they may see and in whose name they speak.
 */
import type { ChatContent, ChatMessage } from '../../src/components/chat/messages.ts'
import { find, newId, onePage, refuse, signedIn, type Domain, type Peer, type User, type World } from '../domain.ts'
import { farmsOf } from '../farm/farms.ts'
import { answerTo } from './farmAnswers.ts'
import { joinFarmRoom } from './farmRooms.ts'

declare module '../domain.ts' {
  interface World {
    chatRooms: ChatRoom[]
  }
}

/** The private room of a person and a farm. */
export interface ChatRoom {
  room_id: number
  /** Its row in the person's list of conversations. */
  item_id: number
  /**
   * Together with `user_id` this is the room's key; `roomOf` keeps a pair from getting a second
   * room.
   */
  farm_id: number
  user_id: number
  is_top: boolean
  /** The person has removed it from the list, until the next message. */
  is_hidden: boolean
  /** The oldest first. */
  messages: SentMessage[]
  /** Where it is open. */
  phones: Set<Peer>
}
/** Who has read it is told by their ids at the chat server, which are none of the app's. */
export type SentMessage = Omit<ChatMessage, 'read_by' | 'reply_message'> & { read_by: string[] }
type Side = 'person' | 'farm'

/**
 * The prefix separates the two number ranges: person 201 is `u201`, farm 201 is `f201`. `read_by`
 * and `sender_id` hold these ids, so they can be compared directly.
 */
const chatId = ({ user_id, farm_id }: ChatRoom, side: Side) => (side === 'person' ? `u${user_id}` : `f${farm_id}`)

/**
 * Name and picture are taken at the moment of speaking and stay with the message, so a farm that
 * is renamed later keeps its old name on earlier lines.
 */
function sender(world: World, room: ChatRoom, side: Side) {
  const sender_id = chatId(room, side)
  if (side === 'farm') {
    const { farm_id: user_id, name: user_name, header } = find(world.farms, 'farm_id', room.farm_id)
    return { sender_id, sender_name: user_name, sender_user: { user_id, user_name, header, user_type: 'farm_account' } }
  }
  const { user_id, user_name, header } = find(world.users, 'user_id', room.user_id)
  return { sender_id, sender_name: user_name, sender_user: { user_id, user_name, header, user_type: 'member' } }
}

/** On which side of a room somebody is; strangers are on none. */
function sideOf(world: World, { user_id, farm_id }: ChatRoom, me?: User): Side | undefined {
  // Tested first, so an owner who writes to their own farm counts as the person in that room.
  // Without a user both tests fail and the result is undefined.
  if (user_id === me?.user_id) return 'person'
  if (me && farmsOf(world, me.user_id).some((farm) => farm.farm_id === farm_id)) return 'farm'
}

export function roomOf(world: World, user_id: number, farm_id: number) {
  const known = world.chatRooms.find((room) => room.user_id === user_id && room.farm_id === farm_id)
  if (known) return known
  const ids = { room_id: newId(world), item_id: newId(world), farm_id, user_id }
  const room: ChatRoom = { ...ids, is_top: false, is_hidden: false, messages: [], phones: new Set() }
  world.chatRooms.push(room)
  return room
}

/** The message as it is delivered, with what it quotes as long as that is there. */
function messageRecord({ messages }: ChatRoom, message: SentMessage): ChatMessage {
  // Looked up at each delivery, not stored. An id that matches nothing leaves `reply_message` out,
  // while `reply_id` stays.
  const quoted = messages.find(({ id }) => id === message.reply_id)
  return {
    ...message,
    read_by: message.read_by.length ? message.read_by : undefined, // some servers leave out an empty list
    ...(message.type === 4 && { sender_user: undefined }), // nobody says it
    ...(quoted && { reply_message: { type: quoted.type, text: quoted.text } }),
  }
}

function tell({ phones }: ChatRoom, type: string, data: unknown) {
  for (const phone of phones) phone.send(JSON.stringify({ code: 200, type, data }))
}

/** Writes something into a room, and sends it to every phone in it. */
export function say(world: World, room: ChatRoom, side: Side, content: ChatContent) {
  // Picks the fields one by one because content may come straight from a phone: anything else in
  // it is dropped, and id, time, readers and sender are set here.
  const { type, text, card_type, path, params, reply_id } = content
  const said = { type, text, card_type, path, params, reply_id, send_time: Date.now(), read_by: [] }
  const message: SentMessage = { id: `m${newId(world)}`, ...said, ...sender(world, room, side) }
  room.messages.push(message)
  room.is_hidden = false
  tell(room, 'message', messageRecord(room, message))
  // This is the stored object itself. The seeding changes its `send_time` afterwards, and
  // `letFarmAnswer` compares it by identity with the last message, so a copy would break both.
  return message
}

/** One side has read a room up to a message. */
export function markRead(room: ChatRoom, side: Side, read_id: unknown) {
  const sender_id = chatId(room, side)
  // An unknown id gives -1, hence an empty slice and nobody marked; the phones are told all the
  // same. With the id at index 4, messages 0 to 4 are looked at, except the reader's own.
  const last = room.messages.findIndex(({ id }) => id === read_id)
  const news = room.messages.slice(0, last + 1).filter((message) => message.sender_id !== sender_id)
  for (const { read_by } of news) if (!read_by.includes(sender_id)) read_by.push(sender_id)
  tell(room, 'updateStatus', { update_status_response: { read_id, sender_id } })
}

/** The farms' people have no pages here: they read after a second, and answer after another two. */
function letFarmAnswer(world: World, room: ChatRoom, message: SentMessage) {
  setTimeout(() => markRead(room, 'farm', message.id), 1000)
  const answer = () => say(world, room, 'farm', { type: 1, text: answerTo(world, room, message) })
  // Skipped if anybody has said something since, so a burst of messages gets one answer, to the
  // last. The text is made when the timer fires and thus shows the order or booking as it is by
  // then.
  setTimeout(() => room.messages.at(-1) === message && answer(), 3000)
}

function unreadIn(room: ChatRoom) {
  const own = chatId(room, 'person')
  return room.messages.filter(({ sender_id, read_by }) => sender_id !== own && !read_by.includes(own)).length
}

/**
 * Present times are about 1.7e9 in seconds and 1.7e12 in milliseconds, so 1e12 parts them:
 * 1700000000 stays, 1700000000000 is divided. No time at all becomes 0, which sorts an empty room
 * behind those with messages.
 */
const toSeconds = (time = 0) => (time < 1e12 ? time : time / 1000)
const latest = ({ messages }: ChatRoom) => toSeconds(messages.at(-1)?.send_time)

/** Somebody's conversations, the pinned ones first. */
const listed = (world: World, me: User) =>
  world.chatRooms
    .filter(({ user_id, is_hidden }) => user_id === me.user_id && !is_hidden)
    .sort((one, other) => Number(other.is_top) - Number(one.is_top) || latest(other) - latest(one))

function itemRecord(world: World, room: ChatRoom) {
  const { name, header } = find(world.farms, 'farm_id', room.farm_id)
  const last = room.messages.at(-1)
  return {
    id: room.item_id,
    farm_id: room.farm_id,
    top: room.is_top,
    unread_count: unreadIn(room),
    last_message: last ? messageRecord(room, last) : null,
    sender_user: { user_name: name, header },
  }
}

function ownItem(world: World, me: User, id: unknown) {
  // Searches the caller's rooms alone, so the id of somebody else's conversation is treated like
  // one that does not exist.
  const own = world.chatRooms.filter(({ user_id }) => user_id === me.user_id)
  return find(own, 'item_id', id, '聊天不存在')
}

const ownMessages = signedIn(({ world, me, params }) => {
  const room = find(world.chatRooms, 'room_id', params.room_id, '聊天不存在')
  // Both sides may read: the person, and whoever has the farm.
  if (!sideOf(world, room, me)) throw refuse(403, '只能查看自己的聊天')
  return room.messages.map((message) => messageRecord(room, message))
})

export const rooms: Domain = {
  seed: () => ({ chatRooms: [] }),

  services: {
    'POST /im/api/chat/room/private': signedIn(({ world, me, body }) => {
      // The room is made with the farm's own `farm_id`, not with `body.to`, since `roomOf`
      // compares strictly and a string would never match a known room.
      const room = roomOf(world, me.user_id, find(world.farms, 'farm_id', body.to, '农场不存在').farm_id)
      return { root: { room_id: room.room_id }, chat_item: itemRecord(world, room) }
    }),
    'GET /im/api/chat/messages/:room_id': (call) => {
      const { world, params, body } = call
      const open = world.farmRooms.find(({ room_id }) => String(room_id) === params.room_id)
      // `ownMessages`, with its check of who is asking, runs if no open room has this id.
      const messages = open?.messages ?? ownMessages(call)
      // Pages backwards from the oldest message the app has. Of 25 messages with a limit of 10, a
      // call without an id returns 15 to 24; the id of 15 then returns 5 to 14, and the id of 5
      // the remaining 0 to 4. An unknown id starts again at the newest.
      const before = messages.findIndex(({ id }) => id === body.last_message_id)
      const older = before < 0 ? messages : messages.slice(0, before)
      return older.slice(-Number(body.limit ?? 10))
    },

    'GET /im/room/chats/items': signedIn(({ world, me, body }) =>
      onePage(listed(world, me), { current_page: body.pages, page_size: body.limit }).map((room) =>
        itemRecord(world, room),
      ),
    ),
    'POST /im/room/chats/top': signedIn(({ world, me, body }) => {
      ownItem(world, me, body.id).is_top = Boolean(body.top)
    }),
    'POST /im/room/chats/show': signedIn(({ world, me, body }) => {
      ownItem(world, me, body.id).is_hidden = true
    }),
    'GET /im/room/chats/unread/total': signedIn(({ world, me }) => ({
      total_unread_count: listed(world, me).reduce((sum, room) => sum + unreadIn(room), 0),
    })),

    /** By hand: a farm says something to somebody, to the buyer if nobody else is named. */
    '/sandbox/say': ({ world, body }) => {
      const { farm_id } = find(world.farms, 'farm_id', body.farm_id)
      const room = roomOf(world, Number(body.user_id ?? world.users[0].user_id), farm_id)
      say(world, room, 'farm', { type: 1, text: String(body.text) })
    },
  },

  sockets: {
    '/im/api/chat/ws': ({ world, me, query, peer }) => {
      const open = world.farmRooms.find(({ room_id }) => String(room_id) === query.room_id)
      if (open) return me && joinFarmRoom(world, open, me, peer)
      const room = world.chatRooms.find(({ room_id }) => String(room_id) === query.room_id)
      const side = room && sideOf(world, room, me)
      // Strangers, and calls for a room that is not there, get no login message and no handlers.
      if (!side) return
      room.phones.add(peer)
      const user = { chat_id: chatId(room, side), user_name: me!.user_name }
      peer.send(JSON.stringify({ code: 200, type: 'login', data: { user } }))
      return {
        message(text) {
          const { type, content } = JSON.parse(text)
          if (type === 'updateStatus') markRead(room, side, content.read_id)
          if (type !== 'message') return
          // The sender's own phone is in `phones` too, so it receives its message back with the id
          // and time given here.
          const message = say(world, room, side, content)
          // What is said from the farm's side gets no automatic reply, or the farm would be
          // answering itself.
          if (side === 'person') letFarmAnswer(world, room, message)
        },
        close: () => void room.phones.delete(peer),
      }
    },
  },
}
