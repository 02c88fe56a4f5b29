/*
 * Plays a farm's group chat through the app's own buttons and compares what the log shows with
 * what the sandbox room holds. `enter` opens the farm's page on a freshly seeded world and returns
 * that world's room, so a test can read its messages and cut or silence its phones; `write` then
 * types without sending. The cases after the first two break the connection or the sign-in at
 * different moments and check that typed text is neither lost nor sent twice.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { topPage } from '@/host'
import { openApp, see } from '@/testing'
import { promptLogin, returnToEnterPage } from '@/utils/session'
import { farmRoom } from '../../../sandbox/chat/farmRooms'
import { seed } from '../../../sandbox/world'

/**
 * A plain string must match the whole name. Text that is kept becomes the name of the button that
 * opens the input, so finding that button proves the exact text is still there.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })
const log = () => page.getByRole('log')
const field = () => page.getByRole('textbox', { name: '请输入您想说的话' })

async function enter(farm_id: number, as?: 'buyer' | 'farmer') {
  const world = seed()
  world.articles = world.articles.filter(({ cate_id }) => cate_id !== 2) // films take a busy machine's time
  const room = farmRoom(world, farm_id)
  openApp(`/package3/pages/farm/farm?id=${farm_id}`, { as, world })
  await expect.element(log()).toHaveTextContent('官方倡导绿色互动')
  await button('关闭').click()
  return room
}
/**
 * Needs an empty input: with text in it, the button no longer bears this name.
 */
async function write(text: string) {
  await button('请输入您想说的话').click()
  await field().fill(text)
}

it('sends what is typed once, and shows it when everybody has it', async () => {
  const room = await enter(205, 'buyer')
  await write('周六有人去吗')
  // The second tap comes while the first is being handled and must find the text already taken.
  await page.getByRole('dialog').getByRole('button', { name: '发送' }).dblClick()
  await expect.element(log()).toHaveTextContent('林晓雨：周六有人去吗')
  expect(room.messages.filter(({ text }) => text === '周六有人去吗')).toHaveLength(1)
})

it('shows the platform’s word in a room without lines', async () => {
  const { answer } = openApp('/package3/pages/farm/farm?id=205', { as: 'buyer' })
  // Null instead of a list must still leave the announcement in the log.
  answer('/im/api/chat/messages/*', { code: 200, data: null })
  await expect.element(log()).toHaveTextContent('官方倡导绿色互动')
})

it('keeps what is typed when the connection has ended, and joins again', async () => {
  const room = await enter(205, 'buyer')
  await expect.poll(() => room.phones.size).toBe(1)
  for (const phone of room.phones) phone.close()
  // Emptied by hand, so that a size of 1 further down can only be a new connection.
  room.phones.clear()
  await write('还有草莓吗')
  await page.getByRole('dialog').getByRole('button', { name: '发送' }).click()
  await see('发送失败，聊天连接已断开')
  await expect.element(field()).toHaveValue('还有草莓吗')
  await expect.poll(() => room.phones.size).toBe(1)
  await page.getByRole('dialog').getByRole('button', { name: '发送' }).click()
  await expect.element(log()).toHaveTextContent('林晓雨：还有草莓吗')
})

it('gives a line back that nobody was shown, and takes it away again when the room has it', async () => {
  // Set before the page opens, so that the timers the chat starts are fake ones too.
  vi.useFakeTimers()
  const room = await enter(205, 'buyer')
  await expect.poll(() => room.phones.size).toBe(1)
  const [phone] = room.phones
  // The room still stores the line, but its echo never reaches the viewer.
  vi.spyOn(phone!, 'send').mockImplementation(() => {})
  await write('几点开门')
  await page.getByRole('dialog').getByRole('button', { name: '发送' }).click()
  await expect.poll(() => room.messages.at(-1)!.text).toBe('几点开门')
  await vi.advanceTimersByTimeAsync(15_000)
  await see('发送失败，聊天连接已断开')
  await expect.element(button('几点开门')).toBeVisible()
  // This tap reads the newest lines first, finds the line there and empties the input, hence one
  // message in the end.
  await button('发送').click()
  await expect.element(log()).toHaveTextContent('林晓雨：几点开门')
  await expect.element(button('请输入您想说的话')).toBeVisible()
  expect(room.messages.filter(({ text }) => text === '几点开门')).toHaveLength(1)
})

it('knows the words of a farm’s owner, who speaks as the farm there', async () => {
  vi.useFakeTimers()
  const room = await enter(201, 'farmer')
  await expect.poll(() => room.phones.size).toBe(1)
  await write('明天摘草莓')
  await page.getByRole('dialog').getByRole('button', { name: '发送' }).click()
  await expect.element(log()).toHaveTextContent('崇禾生态农场：明天摘草莓')
  // Longer than the fifteen seconds after which an unheard line comes back: the echo under the
  // farm's name must have counted as the viewer's own.
  await vi.advanceTimersByTimeAsync(20_000)
  await expect.element(button('请输入您想说的话')).toBeVisible()
  expect(room.phones.size).toBe(1)
})

it('keeps what is typed when the sign-in has ended', async () => {
  await enter(205, 'buyer')
  await write('我也去')
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()
  promptLogin()
  await expect.poll(() => topPage.value?.route).toBe('pages/login/loginOption')
  returnToEnterPage()
  await expect.element(button('我也去')).toBeVisible()
})

it('keeps what could not be sent while the sign-in was open', async () => {
  vi.useFakeTimers()
  const room = await enter(205, 'buyer')
  await expect.poll(() => room.phones.size).toBe(1)
  const [phone] = room.phones
  vi.spyOn(phone!, 'send').mockImplementation(() => {})
  await write('几点开门')
  await page.getByRole('dialog').getByRole('button', { name: '发送' }).click()
  await expect.poll(() => room.messages.at(-1)!.text).toBe('几点开门')
  // With the line gone from the room, no reading can find it, so the text has to come back.
  room.messages.pop()
  promptLogin()
  await vi.advanceTimersByTimeAsync(1000)
  await expect.poll(() => topPage.value?.route).toBe('pages/login/loginOption')
  await vi.advanceTimersByTimeAsync(15_000)
  returnToEnterPage()
  await expect.element(button('几点开门')).toBeVisible()
})
