/*
 * Runs the app against the sandbox, cuts its line to the server and checks when, and how often, a
 * page comes back. `connect` puts "21人" into the world, opens the page through `openLine` and
 * waits until it shows. A test then changes the same `world` behind the page's back, so a later
 * text on the screen proves that what was missed was read. The clock is fake, and `pass` moves it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openLink, transport } from '@/host'
import { openApp } from '@/testing'
import { usePhone } from '@/testing/device'
import { hero } from '../../sandbox/account/people'
import { farmRoom } from '../../sandbox/chat/farmRooms'
import { roomOf, say } from '../../sandbox/chat/rooms'
import { openRoom } from '../../sandbox/restaurant/rooms'
import { seed, type World } from '../../sandbox/world'

let world: World
beforeEach(() => {
  vi.useFakeTimers()
  world = seed()
  // The fake clock starts at the real time of day, so hours that cover the whole day keep the
  // results from depending on it.
  for (const { trade_time } of world.restaurants) trade_time.period = [{ start: '00:00', end: '23:59' }]
  world.bookings = []
})

/** A line that can be cut, and counts how often the app tries to come back: by which requests or sockets, `sign` tells. */
function openLine(address: string, sign: string) {
  const { answer } = openApp('/agreement/pages/question/question', { as: 'buyer', world })
  const { connect, send } = transport
  const sockets = new Set<WebSocket>()
  const deafen = () => sockets.forEach((socket) => (socket.onmessage = null))
  const line = { answer, tries: 0, cut, mend: () => (isCut = false), deafen }
  let isCut = false
  const count = (url: string) => (line.tries += Number(url.includes(sign)))
  transport.send = async (request) => {
    count(request.url)
    if (isCut) throw new TypeError('no line')
    return send(request)
  }
  transport.connect = (url) => {
    count(url)
    const socket = (isCut ? { readyState: 0, send() {}, close() {} } : connect(url)) as WebSocket
    sockets.add(socket)
    // The fake socket fails in a later turn, because its handlers can only be set once the caller
    // has got it.
    if (isCut)
      setTimeout(() => {
        socket.onerror?.({} as never)
        socket.onclose?.({} as never)
      })
    return socket
  }
  // The line is dead before the sockets close, so whatever their end sets off can't get through,
  // and the count starts at 0 with each cut.
  function cut() {
    isCut = true
    line.tries = 0
    for (const socket of sockets) socket.close()
    sockets.clear()
  }
  openLink(address)
  return line
}
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)
/**
 * `hidden` changes before each event goes out, because the listener reads it then; `Date.now`
 * moves on with the seconds that pass in between.
 */
async function lookAway(seconds: number) {
  const hidden = vi.spyOn(document, 'hidden', 'get')
  for (const isHidden of [true, false]) {
    hidden.mockReturnValue(isHidden)
    document.dispatchEvent(new Event('visibilitychange'))
    if (isHidden) await pass(seconds)
  }
}
const shows = (text: string) => expect.element(page.getByText(text).first()).toBeInTheDocument()

const places = [
  {
    name: 'a private chat',
    address: '/package3/pages/chat/chat?user_id=202',
    sign: 'chat/ws',
    happens: (text: string) => say(world, roomOf(world, 1001, 202), 'farm', { type: 1, text }),
  },
  {
    name: 'a farm’s room',
    address: '/package3/pages/farm/farm?id=201',
    sign: 'chat/ws',
    happens(text: string) {
      const { messages } = farmRoom(world, 201)
      messages.push({ ...messages.find(({ type }) => type === 1)!, id: text, text })
    },
  },
  {
    name: 'a shared meal',
    address: '/package1/pages/bookingBox/bookingBox?farmId=201&tableId=6102',
    sign: 'room/has',
    happens(text: string) {
      const room = world.orderRooms[0] ?? openRoom(world, '201-1-6102', hero(world, 'newcomer'))
      room.info = { goCount: Number.parseInt(text) }
    },
  },
  {
    name: 'a village’s room',
    address: '/package_country/pages/chatRoom/index?villageId=301',
    sign: 'village-chat',
    happens: (content: string) =>
      world.villageLines.push({ village_id: 301, type: 'say', client_name: '周大山', content }),
  },
] as const

async function connect({ address, sign, happens }: (typeof places)[number]) {
  happens('21人')
  const line = openLine(address, sign)
  await shows('21人')
  await pass(1)
  return line
}

it.each(places)('brings $name back after a moment, with what was missed', async (place) => {
  const line = await connect(place)
  line.cut()
  place.happens('22人')
  await pass(2)
  line.mend()
  // The first try comes 3 seconds after the cut: 2 on the dead line and 1 after it was mended.
  await pass(1)
  await shows('22人')
  expect(line.tries).toBe(1)
})

it.each(places)('tries five times in 50 seconds to bring $name back, and again with the network', async (place) => {
  const line = await connect(place)
  line.cut()
  place.happens('22人')
  await pass(50)
  // Waits of 3, 6, 9, 12 and 15 seconds put the tries at 3, 9, 18, 30 and 45; a sixth would come
  // at 63.
  expect(line.tries).toBe(5)
  line.mend()
  dispatchEvent(new Event('online'))
  await shows('22人')
})

it.each(places.slice(0, 3))('misses nothing of $name for long where a proxy ends quiet connections', async (place) => {
  const line = await connect(place)
  for (const text of ['22人', '23人', '24人']) {
    // A connection that lasts more than 10 seconds sets the wait back to 3, so each round's try
    // falls within the 4 seconds below; otherwise the second round would wait 6.
    await pass(15)
    line.cut()
    line.mend()
    place.happens(text)
    await pass(4)
    expect(line.tries).toBe(1)
    await shows(text)
  }
})

it.each(places)('believes in no connection to $name from before the phone has slept', async (place) => {
  const line = await connect(place)
  line.tries = 0
  usePhone('ios')
  await lookAway(6)
  place.happens('22人')
  await shows('22人')
  expect(line.tries).toBe(1)
  line.cut()
  await pass(50)
  // Had the sleep used up the first wait, those left would be 6, 9, 12 and 15 seconds, and only
  // four tries would fit into the 50.
  expect(line.tries, 'the sleep has cost none').toBe(5)
})

it.each(places.filter(({ name }) => name !== 'a shared meal'))(
  'spoils nothing in $name when its user looks at another app',
  async (place) => {
    usePhone('ios')
    const line = await connect(place)
    const said: string[] = []
    // Collects the texts as they are added, so that a message which shows for a moment and goes
    // again is caught as well.
    const look = new MutationObserver((changes) => {
      for (const { addedNodes } of changes) for (const { textContent } of addedNodes) said.push(textContent ?? '')
    })
    const field = page.getByRole('textbox').last()
    const write = async (text: string) => {
      if (!field.query()) await page.getByRole('button', { name: '请输入您想说的话' }).click()
      await field.fill(text)
    }
    const send = () => page.getByRole('button', { name: '发送', exact: true }).last().click()
    await pass(5)
    const offer = page.getByRole('button', { name: '关闭', exact: true })
    if (offer.query()) await offer.click()
    await write('路上')
    look.observe(document.body, { childList: true, subtree: true })
    line.deafen()
    await send() // it arrives, but the phone sleeps before it hears so
    await lookAway(6)
    await shows('路上')
    await write('到了')
    await lookAway(6)
    await send() // before the next connection is there
    await shows('到了')
    await pass(20)
    look.disconnect()
    expect(said.join()).not.toMatch(/失败|断开|failed|lost|进入/)
  },
)

it('doesn’t tell a room that somebody comes in again who has copied a code on an Android phone', async () => {
  usePhone('android')
  const line = await connect(places[1])
  line.tries = 0
  // 50 seconds stay below the 60 of `deepSleep` for this platform, so the old connection is kept.
  await lookAway(50)
  await pass(5)
  expect(line.tries).toBe(0)
})

it('waits for no connection that does not open', async () => {
  const [chat] = places
  const line = await connect(chat)
  line.cut()
  const { connect: fail } = transport
  // The copy gets the handlers, while the timer in `openLine` looks for them on the original, so
  // only `patience` can end this connection.
  transport.connect = (url) => ({ ...fail(url) }) // it never tells that it has failed
  // 3 seconds until the first try, 15 of `patience` for it, and 6 until the second.
  await pass(3 + 15 + 6)
  expect(line.tries).toBe(2)
})

it('asks no more once it was refused', async () => {
  const [chat] = places
  const line = await connect(chat)
  line.cut()
  line.mend()
  line.answer('/im/api/chat/messages/*', { code: 403, message: '聊天已关闭' })
  await pass(4)
  await shows('聊天已关闭')
  await pass(1)
  expect(line.tries).toBe(1)
  line.cut()
  // Even a new break starts nothing, since `tryAgain` returns at once while `isRefused` holds.
  await pass(50)
  expect(line.tries).toBe(0)
})
