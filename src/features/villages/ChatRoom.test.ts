import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openApp, see } from '@/testing'

const address = '/package_country/pages/chatRoom/index?villageId=301'
const field = () => page.getByRole('textbox')
const lines = () => [...document.querySelectorAll('.talk li')].map((line) => line.textContent!.trim())
const closeAll = (world: ReturnType<typeof openApp>['world']) => {
  for (const phone of [...world.villagePhones.keys()]) phone.close()
}

it('sends a line once to everybody, and reads up through all that was said without repeating any', async () => {
  const { world } = openApp(address, { as: 'buyer' })
  await see('林晓雨进入了房间')
  await field().fill('  明天有集吗 ')
  await page.getByRole('button', { name: '发送' }).dblClick()
  await see('明天有集吗')
  await expect.element(field()).toHaveValue('')
  expect(lines().filter((line) => line.endsWith('明天有集吗'))).toHaveLength(1)
  const list = document.querySelector('.chat')!
  const read = new Set(lines())
  const readOn = () => {
    list.scrollTo(0, -list.scrollHeight)
    expect(new Set(lines()).size).toBe(lines().length)
    lines().forEach((line) => read.add(line))
    return read.size
  }
  await expect.poll(readOn).toBe(102)
  expect(world.villageLines).toHaveLength(101)
})

it('opens another tab at the first tap, also out of the input', async () => {
  const { answer } = openApp(address, { as: 'buyer' })
  const known = { user_id: 2, user: { header: '', user_name: '周大山' } }
  const data = [{ user_id: 1 }, known, known] // an account that is gone, and one that comes again with the next page
  answer('/api/ma/village/followUsers', { code: 200, data })
  await see('林晓雨进入了房间')
  await field().click()
  await expect.element(page.getByRole('button', { name: '返回' })).not.toBeInTheDocument()
  await page.getByRole('tab', { name: '禾友' }).click()
  await expect.element(page.getByRole('tab', { name: '禾友' })).toHaveAttribute('aria-selected', 'true')
  await expect.element(page.getByRole('button', { name: '返回' })).toBeVisible()
  await expect.element(page.getByText('周大山')).toBeVisible() // once
})

it('gives back what the server did not send on, and takes it away again when the history has it', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { world } = openApp(address, { as: 'buyer' })
  await see('林晓雨进入了房间')
  const said = world.villageLines
  said.push = (line) => {
    Reflect.deleteProperty(said, 'push')
    closeAll(world) // it is kept, but nobody hears of it
    return said.push(line)
  }
  await field().fill('豆花饭还有吗')
  await page.getByRole('button', { name: '发送' }).click()
  await see('Send failed')
  await expect.element(field()).toHaveValue('豆花饭还有吗')
  await page.getByRole('button', { name: '发送' }).click()
  await see('Connection lost, please re-enter')
  await expect.element(field()).toHaveValue('')
  expect(lines().filter((line) => line.endsWith('豆花饭还有吗'))).toHaveLength(1)
})

it('asks visitors to sign in, and connects nobody', async () => {
  const { world } = openApp(address)
  await see('请先登录!')
  expect(world.villagePhones.size).toBe(0)
})
