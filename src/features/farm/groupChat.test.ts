import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp, see } from '@/testing'
import { farmRoom } from '../../../sandbox/chat/farmRooms'
import { seed } from '../../../sandbox/world'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })
const log = () => page.getByRole('log')
const field = () => page.getByRole('textbox', { name: '请输入您想说的话' })

async function enter(farm_id: number, as?: 'buyer') {
  const world = seed()
  world.articles = world.articles.filter(({ cate_id }) => cate_id !== 2) // films take a busy machine's time
  const room = farmRoom(world, farm_id)
  openApp(`/package3/pages/farm/farm?id=${farm_id}`, { as, world })
  await expect.element(log()).toHaveTextContent('官方倡导绿色互动')
  await button('关闭').click()
  return room
}
async function write(text: string) {
  await button('请输入您想说的话').click()
  await field().fill(text)
}

it('sends what is typed once, and shows it when everybody has it', async () => {
  const room = await enter(205, 'buyer')
  await write('周六有人去吗')
  await page.getByRole('dialog').getByRole('button', { name: '发送' }).dblClick()
  await expect.element(log()).toHaveTextContent('林晓雨：周六有人去吗')
  expect(room.messages.filter(({ text }) => text === '周六有人去吗')).toHaveLength(1)
})

it('keeps what is typed when the connection has ended, and joins again', async () => {
  const room = await enter(205, 'buyer')
  await expect.poll(() => room.phones.size).toBe(1)
  for (const phone of room.phones) phone.close()
  room.phones.clear()
  await write('还有草莓吗')
  await page.getByRole('dialog').getByRole('button', { name: '发送' }).click()
  await see('发送失败，聊天连接已断开')
  await expect.element(field()).toHaveValue('还有草莓吗')
  await expect.poll(() => room.phones.size).toBe(1)
  await page.getByRole('dialog').getByRole('button', { name: '发送' }).click()
  await expect.element(log()).toHaveTextContent('林晓雨：还有草莓吗')
})
