import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openPages, setStore } from '@/host'
import { openApp } from '@/testing'
import { shareCard, shareToWeChat } from './share'

it('shares the page on screen, or once the card that was stored', async () => {
  openApp('/package3/pages/mimelist/fans/fans?type=1', { as: 'buyer' })
  const [{ fullPath }] = openPages()
  const card = { title: '禾川汇', imageUrl: expect.stringContaining('/icon/shareLogo.png') }
  expect(shareCard('chat')).toEqual({ ...card, path: fullPath })
  expect(shareCard('timeline')).toEqual({ ...card, query: 'type=1' })

  const own = { title: '高山菜园', path: 'id=8', imageUrl: '' }
  setStore('shareInfo', own)
  expect(shareCard('timeline')).toEqual({ title: '高山菜园', query: 'id=8', imageUrl: '' })
  expect(shareCard('timeline')).toMatchObject(card)
})

it('sends a card to a chat when the user says so', async () => {
  openApp('/pages/home/home')
  const card = { title: '【订单分享】', path: '/pages/home/home', imageUrl: '' }
  const sent = shareToWeChat(card)
  await page.getByRole('button', { name: '发送' }).click()
  await expect(sent).resolves.toEqual({ errMsg: 'share:ok' })
  const kept = shareToWeChat(card).catch(({ errMsg }) => errMsg)
  await page.getByRole('button', { name: '取消' }).click()
  expect(await kept).toBe('share:fail cancel')
})
