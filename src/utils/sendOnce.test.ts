import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { getStore, openPages, transport } from '@/host'
import { openApp } from '@/testing'
import { submit } from './api'
import { sendOnce, type Deed } from './sendOnce'

const quiet = '/agreement/pages/question/question'
const orders: Deed = { name: '订单', records: '订单列表', address: '/package3/pages/order/order' }
const order = () => sendOnce(orders, () => submit('/api/followAdd', { type: 6, object_id: 1002 }))
const route = () => openPages().at(-1)!.route
const notice = page.getByRole('button', { name: '查看订单列表' })

it('leads to the records where no answer came, and speaks of none where nothing was sent', async () => {
  const { answer } = openApp(quiet, { as: 'buyer' })
  answer('/api/followAdd', { lost: true })
  transport.isOnline = () => false
  await expect(order()).rejects.toThrow('offline')
  expect(getStore('unanswered')).toBe('')

  transport.isOnline = () => true
  const sent = order()
  await expect.element(page.getByText('订单可能已经提交')).toBeVisible()
  expect(getStore('unanswered'), 'the app may be closed before this is read').toEqual(orders)
  await notice.click()
  expect(await sent).toBeUndefined()
  await expect.poll(route).toBe('package3/pages/order/order')
  expect(getStore('unanswered')).toBe('')
})

it('tells whoever comes back to an app that was closed before the answer', async () => {
  openApp(quiet, { as: 'buyer', stored: { unanswered: orders } })
  await notice.click()
  await expect.poll(route).toBe('package3/pages/order/order')
})
