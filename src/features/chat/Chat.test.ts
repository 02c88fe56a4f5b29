/*
 * Drives the chat page in a browser against a sandbox server whose rooms the tests can read and
 * disturb. Most tests open a chat as buyer 1001, act through the page's buttons, and compare the
 * room's messages with the lines on screen. Connections are muted, cut or slowed on the way, to
 * see that nothing is lost or sent twice. The last two tests call plain functions without opening
 * a page.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { back, open, relaunch, topPage, transport } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { photo, willPick } from '@/testing/picker'
import { contentCheck } from '@/utils/forms'
import { roomOf, say, type SentMessage } from '../../../sandbox/chat/rooms'
import { hiddenMobile, lastThreeMonths } from './choices'
import { pictureSize } from './pictureSizes'
import { readUpTo } from './receipts'

const input = page.getByPlaceholder('输入些什么...')
/**
 * Takes the last match because a chat opened on top of another leaves the lower one's buttons in
 * the document. The exact name keeps 发送 from also matching 发送订单.
 */
const tap = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
const lines = () => page.getByRole('article').elements()
const lastLine = () => lines().at(-1)!.textContent

/**
 * Without `as` the page opens for a visitor. `room` looks the room up at each call, `says` speaks
 * as the farm, and `cut` closes the connections from the server's side.
 */
function openChat(farm = 202, as?: 'buyer') {
  const app = openApp(`/package3/pages/chat/chat?user_id=${farm}`, { as })
  const room = () => roomOf(app.world, 1001, farm)
  const answer = (text: string) => say(app.world, room(), 'farm', { type: 1, text })
  const cut = () => room().phones.forEach((phone) => phone.close())
  return { ...app, room, says: answer, cut }
}

it('shows the talk with a farm, sends a question, and tells who has read what', async () => {
  const { room } = openChat(202, 'buyer')
  await expect.element(page.getByRole('heading', { name: '阿婆的菜园子' })).toBeVisible()
  await expect.poll(() => lines().length).toBeGreaterThan(3)
  await expect.poll(() => room().messages.at(-1)!.read_by).toContain('u1001')

  await input.fill('明早能送到吗？')
  await page.getByRole('button', { name: '发送' }).dblClick()
  await expect.element(input).toHaveValue('')
  expect(page.getByRole('button', { name: '照片' }).query()).toBeNull() // the second tap opens no tools
  await expect.poll(lastLine).toMatch(/明早能送到吗？.*未读/)
  await expect.poll(lastLine).toMatch(/已读/)
})

it('shows in a second chat with the farm what was begun in the first, and in neither what was sent', async () => {
  openChat(202, 'buyer')
  await input.fill('明早能')
  await open('/package3/pages/chat/chat', { user_id: 202 })
  await expect.element(input.last()).toHaveValue('明早能')
  await input.last().fill('明早能送到吗？')
  await tap('发送')
  await expect.poll(lastLine).toMatch(/明早能送到吗？/)
  // The chat below has held the same draft, so its field must be empty too once the text is sent
  // from above.
  await back()
  await expect.element(input).toHaveValue('')
})

it('keeps an answer with the line that it quotes over a reload, and when it may not be said', async () => {
  const { says } = openChat(202, 'buyer')
  await expect.poll(() => lines().length).toBeGreaterThan(3)
  says('能，八点前')
  await page.getByText('能，八点前').click({ button: 'right' })
  await page.getByRole('menuitem', { name: '回复' }).click()
  await input.fill('太好了')
  await reopenApp()
  await expect.element(input).toHaveValue('太好了')
  await expect.poll(() => lines().length).toBeGreaterThan(3)
  // Only the first check is refused; later ones run the real function again, so the second tap can
  // send.
  const check = vi.spyOn(contentCheck, 'allows').mockResolvedValueOnce(false)
  await tap('发送')
  // Just the typed text is checked, not the line that it quotes.
  await expect.poll(() => check.mock.calls).toEqual([['太好了']])
  await expect.element(input).toHaveValue('太好了')
  await tap('发送')
  await expect.poll(lastLine).toMatch(/能，八点前.*太好了/)
})

it('sends a photo where nobody has said anything yet', async () => {
  const { answer, room } = openChat(203, 'buyer')
  answer('/im/api/chat/messages/*', { code: 200, data: null })
  willPick(await photo())
  await tap('更多')
  await tap('照片')
  await expect.poll(() => room().messages.at(-1)?.type).toBe(2)
})

it('loses nothing when the connection ends, and opens another one at the next tap', async () => {
  const { room, says, cut } = openChat(202, 'buyer')
  await expect.poll(() => room().phones.size).toBe(1)
  const [phone] = room().phones
  // Muting the server's end leaves the other direction working: the question reaches the room, but
  // its sender never hears of it.
  vi.spyOn(phone!, 'send').mockImplementation(() => {}) // what the server says no longer arrives
  await input.fill('到了吗')
  await tap('发送')
  await expect.poll(() => room().messages.at(-1)!.text).toBe('到了吗')
  room().messages.pop() // nor has it kept this
  await input.fill('在门口')
  cut()
  await see('发送失败，聊天连接已断开')
  // The unconfirmed text comes back in front of what was typed since, on a line of its own.
  await expect.element(input).toHaveValue('到了吗\n在门口')

  says('稍等')
  // This tap doesn't send yet: the farm's line arrives, and the text stays in the field for the
  // next tap.
  await tap('发送')
  await see('发送失败，聊天连接已断开')
  await expect.poll(lastLine).toMatch(/稍等/)
  await expect.element(input).toHaveValue('到了吗\n在门口')
  await tap('发送')
  await expect.poll(lastLine).toMatch(/到了吗\s*在门口/)
})

it('takes a connection that no longer answers for a lost one', async () => {
  // Must come before the chat opens, so that the timers it starts are the fake ones.
  vi.useFakeTimers()
  const { room } = openChat(202, 'buyer')
  await expect.poll(() => room().phones.size).toBe(1)
  const [phone] = room().phones
  vi.spyOn(phone!, 'send').mockImplementation(() => {})
  await input.fill('还在吗')
  await tap('发送')
  await expect.element(input).toHaveValue('')
  await vi.advanceTimersByTimeAsync(15_000)
  await see('发送失败，聊天连接已断开')
  await expect.element(input).toHaveValue('还在吗')
  // The test has not cut anything here: the page itself has closed the silent connection.
  expect(room().phones.size).toBe(0)
})

it('shows every message once, also one that was faster than the first page', async () => {
  const { room, says } = openChat(201, 'buyer')
  const { send } = transport
  // Holds each page of messages back for 300 ms before asking for it, so the farm's line comes by
  // the connection first and is then in the page as well.
  transport.send = async (request) => {
    if (request.url.includes('/chat/messages/')) await new Promise((resolve) => setTimeout(resolve, 300))
    return send(request)
  }
  await expect.poll(() => room().phones.size).toBe(1)
  says('刚刚说的')
  await expect.element(page.getByText('刚刚说的')).toBeVisible()
  // A page holds ten lines and the new one is among them; shown twice, it would make eleven.
  await expect.poll(() => lines().length).toBe(10)
  expect(page.getByText('刚刚说的').elements()).toHaveLength(1)

  const log = page.getByRole('log').element()
  // The list scrolls from its lower end, so older lines lie at negative positions. The assignment
  // yields that number, which is truthy, and so lets the poll go on to its real condition.
  const scrollUp = () => (log.scrollTop = -log.scrollHeight)
  await expect.poll(() => scrollUp() && lines().length).toBeGreaterThan(15)
})

it('goes on to older lines that did not arrive once the line is there again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.useFakeTimers()
  const { answer, cut } = openChat(201, 'buyer')
  await expect.poll(() => lines().length).toBeGreaterThan(9)
  // The returned function takes this answer away again.
  const mend = answer('/im/api/chat/messages/*', { lost: true })
  const log = page.getByRole('log').element()
  const failure = page.getByText('网络开小差了')
  await expect.poll(() => (log.scrollTop = -log.scrollHeight) && failure.query()).toBeTruthy()
  const { length } = lines()
  mend()
  cut()
  // Lets the wait before the next connection pass. Nothing scrolls after this, so further lines
  // can only come from the page taking up the failed load by itself.
  await vi.advanceTimersByTimeAsync(3000)
  await expect.poll(() => lines().length).toBeGreaterThan(length)
})

it('sends photos and orders, and offers a photo again that did not arrive', async () => {
  const { answer, room } = openChat(201, 'buyer')
  await expect.poll(() => room().phones.size).toBe(1)
  answer('/bucket', { status: 502 }, { times: 1 })
  willPick(await photo())
  await tap('更多')
  await tap('照片')
  await tap('重新上传')
  // The message carries the address of the uploaded file, so it can only go out after the second
  // upload has worked.
  await expect.poll(() => room().messages.at(-1)!).toMatchObject({ type: 2, text: expect.stringContaining('/bucket/') })
  await expect.poll(() => page.getByRole('button', { name: '删除图片' }).elements()).toHaveLength(0)

  await tap('订单')
  await page.getByRole('button', { name: '发送订单' }).first().click()
  await expect.poll(() => room().messages.at(-1)!).toMatchObject({ type: 5, card_type: 2 })
  await expect.poll(lastLine).toMatch(/您正在咨询的订单.*共3件/)
})

/**
 * Both senders need the tools to be open already, which the test does once with 更多.
 */
const sendPhoto = async () => {
  willPick(await photo())
  await tap('照片')
}
const sendOrder = async () => {
  await tap('订单')
  await page.getByRole('button', { name: '发送订单' }).first().click()
}
it.each([
  { what: 'photo', kind: 2, send: sendPhoto, again: () => tap('重新上传') },
  { what: 'card', kind: 5, send: sendOrder, again: sendOrder },
])('sends a $what once that had arrived before the connection broke', async ({ kind, send, again }) => {
  const { room, cut } = openChat(201, 'buyer')
  await expect.poll(() => room().phones.size).toBe(1)
  const sent = () => room().messages.filter(({ type, sender_id }) => type === kind && sender_id === 'u1001').length
  const before = sent()
  // The message gets into the room, but the page can't know that when the connection breaks.
  vi.spyOn([...room().phones][0]!, 'send').mockImplementation(() => {})
  await tap('更多')
  await send()
  await expect.poll(sent).toBe(before + 1)
  cut()
  await see('发送失败，聊天连接已断开')
  const { length } = lines()
  await again()
  // The line that had arrived must show up after the second try, although nothing new may be sent
  // for it.
  await expect.poll(() => lines().length).toBeGreaterThan(length)
  await new Promise((resolve) => setTimeout(resolve, 500)) // a second one would come now
  expect(sent()).toBe(before + 1)
})

it('goes on with a photo while the chat is closed, and sends it once when its sender is back', async () => {
  const { answer, room } = openChat(201, 'buyer')
  await expect.poll(() => room().phones.size).toBe(1)
  const photos = () => room().messages.filter(({ type, sender_id }) => type === 2 && sender_id === 'u1001').length
  const before = photos()
  answer('/bucket', { delay: 1000 }, { times: 1 })
  willPick(await photo())
  await tap('更多')
  await tap('照片')
  await expect.element(page.getByRole('button', { name: '删除图片' })).toBeVisible()
  await relaunch('/pages/msg/msg')
  // Longer than the upload's delay of 1000 ms, so the photo is ready while no chat is open to send
  // it.
  await new Promise((resolve) => setTimeout(resolve, 1500))
  expect(photos()).toBe(before)
  // The first visit sends the waiting photo; the second must find it gone and leave the count at
  // one more than before.
  for (const farm of [201, 201]) {
    await open('/package3/pages/chat/chat', { user_id: farm })
    await expect.poll(photos).toBe(before + 1)
    await expect.poll(() => page.getByRole('button', { name: '删除图片' }).elements()).toHaveLength(0)
    await back()
  }
})

it('sends a chosen order into the chat on the screen only', async () => {
  const { world, room } = openChat(201, 'buyer')
  await expect.poll(() => room().phones.size).toBe(1)
  await tap('更多')
  await tap('订单')
  await expect.element(page.getByRole('button', { name: '发送订单' }).first()).toBeVisible()
  // The first chat stays open underneath with its orders showing, so both could hear the choice
  // made in the second.
  await open('/package3/pages/chat/chat', { user_id: 202 })
  const other = roomOf(world, 1001, 202)
  await expect.poll(() => other.phones.size).toBe(1)
  const known = room().messages.length
  await tap('更多')
  await tap('订单')
  await page.getByRole('button', { name: '发送订单' }).first().click()
  await expect.poll(() => other.messages.at(-1)!.type).toBe(5)
  expect(room().messages).toHaveLength(known)
})

it('asks visitors to sign in', async () => {
  openChat()
  await see('请先登录!')
  await expect.poll(() => topPage.value?.route).toBe('pages/login/loginOption')
})

it('reports the unread line that ends nearest to the lower edge', () => {
  const read = (bottoms: number[], change: (line: Partial<SentMessage>, index: number) => void = () => {}) => {
    const messages = bottoms.map((_, id) => ({ id: `m${id}`, sender_id: 'f1', read_by: [] }) as Partial<SentMessage>)
    messages.forEach(change)
    // Each line is 60 high and the lower edge lies at 500: a bottom of 540 means a line from 480
    // to 540, partly in view.
    const places = bottoms.map((bottom) => ({ top: bottom - 60, bottom }))
    return readUpTo(messages as never, places, 500, 'u1')
  }
  // 470 is 30 away from the edge and 540 is 40 away, so the second line wins. In the next case
  // both are 20 away, and the earlier one does.
  expect(read([100, 470, 540])).toBe('m1')
  expect(read([480, 520])).toBe('m0')
  expect(read([300, 700])).toBe('m0') // nobody has seen the second one
  // The user's own line doesn't count, and where all have been read there is nothing to report.
  expect(read([100, 470], (line, i) => i && (line.sender_id = 'u1'))).toBe('m0')
  expect(read([100, 470], (line) => (line.read_by = ['u1']))).toBeUndefined()
})

it('fits photos into the chat, hides the middle of mobile numbers, and counts three months back', () => {
  const sizes = [
    [600, 300],
    [300, 900],
    [1000, 980],
    [0, 0],
  ].map(([width, height]) => pictureSize(width!, height!))
  // The longer side becomes 300 and the shorter keeps the ratio within limits: 300×900 would be
  // 100 wide but gets 150, and 1000×980 would be 294 high but gets 300. Without a known size it is
  // a square.
  expect(sizes.map(({ width, height }) => `${width}×${height}`)).toEqual(['300×150', '150×300', '300×300', '300×300'])

  const mobiles = ['13800001001', '+86 13800001001', '028-1234567', undefined]
  // Eleven digits in a row are needed: 138, 0000 and 1001 lose their middle, while the number with
  // a dash has too few and stays as it is.
  const hidden = ['138****1001', '+86 138****1001', '028-1234567', '']
  expect(mobiles.map((mobile) => hiddenMobile({ mobile }))).toEqual(hidden)

  vi.useFakeTimers({ now: new Date(2027, 4, 31, 12) })
  const [start, end] = lastThreeMonths()
  // Months count from 0, so now is 31 May. Three months back would be 31 February, which in 2027
  // runs three days over into 3 March.
  expect(new Date(start! * 1000)).toEqual(new Date(2027, 2, 3, 12))
  expect(end).toBe(Date.now() / 1000)
})
