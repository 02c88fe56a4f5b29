/*
 * Follows a deed whose answer is lost: `sendOnce` stores it as `unanswered`, tells the user and
 * leads to the records. The later tests call `unlessFound` and `findIn` directly, without opening
 * the app.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { getStore, openPages, RequestError, transport } from '@/host'
import { openApp, reopenApp } from '@/testing'
import { submit } from './api'
import { mayBeDone } from './failures'
import { findIn, sendOnce, unlessFound, type Deed } from './sendOnce'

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
  // Not awaited yet: `sendOnce` ends only after its notice has been tapped.
  const sent = order()
  await expect.element(page.getByText('订单可能已经提交')).toBeVisible()
  expect(getStore('unanswered'), 'the app may be closed before this is read').toEqual(orders)
  await notice.click()
  expect(await sent).toBeUndefined()
  await expect.poll(route).toBe('package3/pages/order/order')
  expect(getStore('unanswered')).toBe('')
})

it('tells whoever comes back to an app that was closed before the answer, until they have read it', async () => {
  openApp(quiet, { as: 'buyer', stored: { unanswered: orders } })
  await expect.element(notice).toBeVisible()
  // Reopened without a tap, the app must tell it again, as the deed leaves the store only once the
  // notice is closed.
  await reopenApp()
  await notice.click()
  await expect.poll(route).toBe('package3/pages/order/order')
  expect(getStore('unanswered')).toBe('')
})

it('remembers what is still to be answered when something older is', async () => {
  openApp(quiet, { as: 'buyer' })
  let answer = (_isDone: boolean) => {}
  const older = sendOnce({ name: '消息' }, () => new Promise<boolean>((resolve) => (answer = resolve)))
  // This deed overwrites the older one in the store, so settling the older, which no longer
  // matches, must leave it there.
  void sendOnce(orders, () => new Promise(() => {}))
  answer(true)
  expect(await older).toBe(true)
  expect(getStore('unanswered')).toEqual(orders)
})

const lost = new RequestError('request:fail')
// `finds` holds what each look gives, and its length is also the number of looks expected. A
// broken line is tried four times, at 0, 3, 6 and 9 seconds; two `false` come 3 seconds apart.
it.each([
  { name: 'is done when it is there', finds: ['it'], ends: 'it' },
  { name: 'is done when it comes a little later', finds: [null, 'it'], ends: 'it' },
  {
    name: 'can be sent again when it is not there',
    finds: [false, false],
    ends: new RequestError('request:fail missing'),
  },
  { name: 'stays in doubt when the server refuses to tell', finds: [undefined], ends: lost },
  { name: 'stays in doubt on a line that stays broken', finds: [lost, lost, lost, lost], ends: lost },
  { name: 'stays in doubt on a line that hangs', finds: [new Promise(() => {})], ends: lost },
])('what got no answer $name', async ({ finds, ends }) => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const find = vi.fn(async () => {
    // The running call is already counted, so the first look reads index 0.
    const found = await finds[find.mock.calls.length - 1]
    if (found === lost) throw found
    return found
  })
  // Caught at once, so that a rejection while the clock moves on has a handler and becomes a value
  // to compare.
  const result = unlessFound(find)(lost).catch((error: unknown) => error)
  // As long as `longestLook`, so that a look that hangs is given up within it.
  await vi.advanceTimersByTimeAsync(15_000)
  vi.useRealTimers()
  expect(await result).toEqual(ends)
  expect(mayBeDone(await result)).toBe(ends === lost)
  expect(find).toHaveBeenCalledTimes(finds.length)
})

// `trim` also takes off the wide ideographic spaces, so both sides become "香".
it('finds what was sent also where the server keeps texts without the spaces around them', () => {
  const rows = [{ content: '香', image: 'a.jpg' }]
  expect(findIn(rows, { content: '　　香\n', image: 'a.jpg' })).toBe(rows[0])
  expect(findIn(rows, { content: '真香', image: 'a.jpg' })).toBeUndefined()
})
