/*
 * Plays a village chat room against the sandbox, whose villagePhones are the open connections and
 * villageLines the lines it keeps. The tests change what a connection delivers or cut it off, then
 * check that a line is shown once, given back or taken as said.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openApp, see } from '@/testing'

const address = '/package_country/pages/chatRoom/index?villageId=301'
const field = () => page.getByRole('textbox')
const box = (text = '请输入您想说的话') => page.getByRole('button', { name: text, exact: true })
const send = () => page.getByRole('button', { name: '发送' }).last()
/**
 * The text field appears after a click on the box, so the box has to be clicked before filling.
 */
async function write(text: string) {
  await box().click()
  await field().fill(text)
}
const lines = () => [...document.querySelectorAll('.talk li')].map((line) => line.textContent!.trim())
const closeAll = (world: ReturnType<typeof openApp>['world']) => {
  // The keys are copied first, because closing a connection may change the map that is being
  // walked.
  for (const phone of [...world.villagePhones.keys()]) phone.close()
}

it('sends a line once to everybody, and reads up through all that was said without repeating any', async () => {
  const { world } = openApp(address, { as: 'buyer' })
  await see('林晓雨进入了房间')
  await write('  明天有集吗 ')
  await send().dblClick()
  await see('明天有集吗')
  await expect.element(box()).toBeVisible()
  // The shown line may have other text before the words, so its end is compared. The spaces typed
  // around them are gone.
  expect(lines().filter((line) => line.endsWith('明天有集吗'))).toHaveLength(1)
  const list = document.querySelector('.chat')!
  const read = new Set(lines())
  const readOn = () => {
    // The list counts from 0 at its newest line, so older ones lie at negative offsets.
    list.scrollTo(0, -list.scrollHeight)
    expect(new Set(lines()).size).toBe(lines().length)
    lines().forEach((line) => read.add(line))
    return read.size
  }
  // The list shows one entry more than the 101 lines in the world. The set gathers lines over many
  // scrolls, and the double click has added just one.
  await expect.poll(readOn).toBe(102)
  expect(world.villageLines).toHaveLength(101)
})

it('shows each subscriber once', async () => {
  const { answer } = openApp(address, { as: 'buyer' })
  const known = { user_id: 2, user: { header: '', user_name: '周大山' } }
  const data = [{ user_id: 1 }, known, known] // an account that is gone, and one that comes again with the next page
  answer('/api/ma/village/followUsers', { code: 200, data })
  await page.getByRole('tab', { name: '禾友' }).click()
  await expect.element(page.getByText('周大山')).toBeVisible() // once
})

it('takes the words of whoever speaks for the village for said', async () => {
  vi.useFakeTimers()
  const { answer, world } = openApp(address, { as: 'buyer' })
  // With the history failing once, the line can be recognised only from what the connection
  // delivers.
  answer('/api/ma/village/chatList', { code: 500, message: '' }, { times: 1 })
  await see('Failed to get history messages')
  await see('林晓雨进入了房间')
  const [phone] = world.villagePhones.keys()
  const tell = phone!.send.bind(phone)
  // The sender's name is swapped for the village's in what the server delivers, so the client
  // cannot know its own line by that name. The original send is bound beforehand to avoid a loop.
  phone!.send = (text: string) => tell(text.replace('"林晓雨"', '"竹艺村","is_village":1'))
  await write('明天修路')
  await send().click()
  await see('明天修路')
  // Fake time moves on 15 seconds, enough for a pending line to be reported as failed.
  await vi.advanceTimersByTimeAsync(15_000)
  expect(page.getByText('Send failed').query()).toBeNull()
})

it('gives back what the server did not send on, and takes it away again when the history has it', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { world } = openApp(address, { as: 'buyer' })
  await see('林晓雨进入了房间')
  const said = world.villageLines
  said.push = (line) => {
    // The replacement removes itself first, so the push below is the array's own and later lines
    // are kept normally.
    Reflect.deleteProperty(said, 'push')
    closeAll(world) // it is kept, but nobody hears of it
    return said.push(line)
  }
  await write('豆花饭还有吗')
  await send().click()
  await see('Send failed')
  await expect.element(box('豆花饭还有吗')).toBeVisible()
  await send().click()
  await see('Connection lost, please re-enter')
  await expect.element(box()).toBeVisible()
  // The words were sent twice from the box but stand in the talk once, as the history already had
  // them.
  expect(lines().filter((line) => line.endsWith('豆花饭还有吗'))).toHaveLength(1)
})

it('asks visitors to sign in, and connects nobody', async () => {
  const { world } = openApp(address)
  await see('请先登录!')
  expect(world.villagePhones.size).toBe(0)
})
