/*
 * Tests the chat room between buyer 1001 and farm 201: who gets in, who may read its history and
 * an order's card, and what each open phone hears. Every test calls start for a sandbox and the
 * room, then enter to sign somebody in and connect a phone, whose messages are collected in heard.
 */
import { expect, it, vi } from 'vitest'
import { signIn } from '../account/people.ts'
import { visit } from '../visit.ts'
import { roomOf } from './rooms.ts'

function start() {
  const sandbox = visit('buyer')
  const { world, connect } = sandbox
  const room = roomOf(world, 1001, 201)
  const enter = (who: 'buyer' | 'farmer' | 'newcomer') => {
    const heard: any[] = []
    const { token } = signIn(world, who)
    const url = new URL(
      `http://sandbox/im/api/chat/ws?${new URLSearchParams({ token, room_id: String(room.room_id) })}`,
    )
    const talk = connect(url, { send: (text) => heard.push(JSON.parse(text)), close() {} })
    // connect gives nothing to whoever is turned away, so send may be used only where isIn is
    // true.
    return {
      heard,
      isIn: !!talk,
      send: (type: string, content: object) => talk!.message!(JSON.stringify({ type, content })),
    }
  }
  return { ...sandbox, room, enter }
}

it('lets only the two sides into a room, and to what its cards show', async () => {
  const { world, ask, fetch, room, enter } = start()
  expect([enter('buyer').isIn, enter('farmer').isIn, enter('newcomer').isIn]).toEqual([true, true, false])

  const history = async (who: 'buyer' | 'newcomer') => {
    const headers = { Authorization: `Bearer ${signIn(world, who).token}` }
    const address = `${location.origin}/im/api/chat/messages/${room.room_id}?last_message_id=0&limit=10`
    return (await fetch(new Request(address, { headers }))).json()
  }
  // Ten is the limit in the address, so the room must start with at least that many messages.
  expect((await history('buyer')).data).toHaveLength(10)
  expect(await history('newcomer')).toMatchObject({ code: 403 })

  const { group_id } = world.orders.find(({ user_id, farm_id }) => user_id === 1001 && farm_id === 201)!
  const card = (who: 'buyer' | 'farmer' | 'newcomer') =>
    ask('/api/chatRoom/messags/card/2', { params: { group_id } }, who)
  expect([await card('buyer'), await card('farmer'), await card('newcomer')]).toMatchObject([
    { code: 200 },
    { code: 200 },
    { code: 403 },
  ])
})

it('tells every phone what was said and read, and lets the farm answer', () => {
  // Set before anybody enters, so that timers started from then on obey the test's clock.
  vi.useFakeTimers()
  const { room, enter } = start()
  // Two phones of the same buyer; only the first one speaks, yet both must hear the same.
  const [one, other] = [enter('buyer'), enter('buyer')]
  one.send('message', { type: 1, text: '在吗' })
  vi.advanceTimersByTime(3000)
  vi.useRealTimers()
  // After the login come the buyer's own words, the sign that they were read, and the farm's
  // answer.
  expect(other.heard.map(({ type }) => type)).toEqual(['login', 'message', 'updateStatus', 'message'])
  expect(one.heard).toEqual(other.heard)
  // The farm's answer is last, so the buyer's message is the one before it.
  expect(room.messages.at(-2)!.read_by).toEqual(['f201'])
})
