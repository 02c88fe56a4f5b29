/*
 * Moves fake timers on to follow the unread count in the tab bar and the requests behind it.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { open, transport } from '@/host'
import { openApp } from '@/testing'

it('shows what is unread, and asks again only while it is on the screen', async () => {
  vi.useFakeTimers()
  const { answer } = openApp('/pages/mine/mine', { as: 'farmer' })
  const messages = page.getByRole('button', { name: '消息' })
  await expect.element(messages).toHaveTextContent('消息1')
  answer('/im/room/chats/unread/total', { code: 200, data: { total_unread_count: 100 } })
  await vi.advanceTimersByTimeAsync(8000)
  await expect.element(messages).toHaveTextContent('消息99+')

  const mend = answer('/api/messageIndex', { delay: 70_000 })
  await vi.advanceTimersByTimeAsync(68_000)
  // The answer takes 70 s and only 68 have passed, so a question asked since then is still
  // waiting, without a message about it.
  expect(page.getByText('请求超时').query()).toBeNull()
  mend()

  await open('/pages/shopCar/shopCar')
  // The spy comes after the other page has opened, so requests sent before that don't count.
  const send = vi.spyOn(transport, 'send')
  await vi.advanceTimersByTimeAsync(20_000)
  expect(send.mock.calls.filter(([{ url }]) => /messageIndex|unread/.test(url))).toEqual([])
})
