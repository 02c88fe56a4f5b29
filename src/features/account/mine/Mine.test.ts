/*
 * Covers the "mine" tab: the figures it gathers from several requests, what it offers to guests,
 * and what it hands on to other pages. Pages talk to each other through the store, so many tests
 * write or read keys such as `enterPage` and `bookOrderIdTo` directly. Answers are usually
 * replaced while the home page is open, before this tab asks for them.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { getStore, openPages, relaunch, setStore, switchTab } from '@/host'
import { goodsStore } from '@/records/goodsStore'
import { openApp } from '@/testing'
import { signIn } from '../../../../sandbox/world'

const button = (name: string | RegExp) => page.getByRole('button', { name })
const top = () => openPages().at(-1)!.fullPath

it('shows who is signed in, the wallet, and what waits', async () => {
  const sandbox = openApp('/pages/home/home', { as: 'buyer' })
  // The position is the status: 0 gives 2 to pay, 2 gives 1 to receive, and 6 gives 120, shown as
  // "99+". The 8 and 9 at positions 4 and 5 belong to no entry and must not appear.
  sandbox.answer('/api/ma/goodsOrder/group/statusCount', { code: 200, data: [2, 0, 1, 0, 8, 9, 120] })
  // `countBookings` adds up the statuses 0 and 1 only: 2 + 1 = 3, without the 5.
  const status_count = [
    { status: 0, count: 2 },
    { status: 1, count: 1 },
    { status: 3, count: 5 },
  ]
  sandbox.answer('/api/cateringOrderListV2', { code: 200, data: { status_count } })
  switchTab('/pages/mine/mine')

  await expect.element(button('林晓雨')).toBeVisible()
  await expect.element(button('1286.50 余额')).toBeVisible()
  await expect.element(button('3520 农豆')).toBeVisible()
  for (const name of ['2 待支付', '待发货', '1 待收货', '待评价', '99+ 售后/退款', '3 我的预订'])
    await expect.element(page.getByRole('button', { name, exact: true })).toBeVisible()
  // `refreshMember` stores just these five fields, not the whole record.
  expect(Object.keys(getStore('user_Info')).sort()).toEqual(['header', 'info', 'mobile', 'token', 'user_name'])
})

it('stands when no order has ever been made', async () => {
  const { answer } = openApp('/pages/home/home', { as: 'buyer' })
  // `null` in place of the list must not keep the wallet or the entries from being drawn.
  answer('/api/ma/goodsOrder/group/statusCount', { code: 200, data: null })
  await switchTab('/pages/mine/mine')
  await expect.element(button('1286.50 余额')).toBeVisible()
  await expect.element(page.getByRole('button', { name: '待支付', exact: true })).toBeVisible()
})

it('knows no figures until they arrive, and asks for them again by itself', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { answer } = openApp('/pages/home/home', { as: 'buyer' })
  // Only the first request is lost. The dashes stand for an unknown balance, and the figure
  // follows without a tap.
  answer('/api/memberInfo', { lost: true }, { times: 1 })
  await switchTab('/pages/mine/mine')
  await expect.element(button('-- 余额')).toBeVisible()
  await expect.element(button('1286.50 余额')).toBeVisible()
})

it('invites people to sign in, and asks those who want more', async () => {
  openApp('/pages/mine/mine')
  await expect.element(page.getByText('立即登录，解锁更多使用功能！')).toBeVisible()
  await button('兑换卡').click()
  await expect.element(page.getByText('请先登录!')).toBeVisible()
  await expect.poll(top).toBe('/pages/login/loginOption')
  // `promptLogin` notes the page to return to; the next test shows that `openProfile`, which opens
  // the sign-in directly, notes none.
  expect(getStore('enterPage')).toBe('/pages/mine/mine')
})

it('leads to the sign-in at once from the profile', async () => {
  openApp('/pages/mine/mine')
  await button('登录/注册').click()
  await expect.poll(top).toBe('/pages/login/loginOption')
  expect(getStore('enterPage')).toBe('')
})

it('keeps nothing of the last person for the next', async () => {
  const { world, answer } = openApp('/pages/mine/mine', { as: 'buyer' })
  await expect.element(button('1286.50 余额')).toBeVisible()
  // These two describe the device rather than the person, so they are all that outlives the
  // sign-out.
  const kept = [getStore('cap'), getStore('system')]

  // Holds back one answer only, so that the next person's own request is not delayed.
  answer('/api/memberInfo', { delay: 400 }, { times: 1 })
  await switchTab('/pages/msg/msg')
  await switchTab('/pages/mine/mine') // asks again, and is answered when the next person is in
  await button('更多').click()
  await button('退出登录').click()
  await expect.poll(top).toBe('/pages/login/loginOption')
  expect([getStore('cap'), getStore('system')]).toEqual(kept)
  expect(Object.keys(localStorage).filter((key) => key.startsWith('hechuan:'))).toHaveLength(2)

  const next = signIn(world, 'newcomer')
  // Stands in for the sign-in page, which would store the same two keys.
  setStore('user_Info', next)
  setStore('user_id', next.user_id)
  await relaunch('/pages/mine/mine')
  // Outlasts the 400 ms of the delayed answer. `refreshMember` must drop it, since the sign-in has
  // changed since it asked; otherwise the first person's name and balance would come back.
  await new Promise((late) => setTimeout(late, 500))
  expect(getStore('user_Info')).toMatchObject({ user_name: '李小满', token: next.token })
  await expect.element(button('李小满')).toBeVisible()
  expect(document.querySelector('main')!.textContent).not.toMatch(/林晓雨|1286/)
})

it('opens a booking that was just made, one for each time it is shown', async () => {
  /** The list opens the booking over itself. */
  const list = () => openPages().find(({ route }) => route.endsWith('myBooking'))?.fullPath
  openApp('/pages/mine/mine', { as: 'buyer', stored: { bookOrderIdTo: 8 } })
  await expect.poll(list).toBe('/package1/pages/myBooking/myBooking?id=8&isNoShow=1')
  // `takeStore` used up the 8, so each showing of the tab needs a new id to open another booking.
  setStore('bookOrderIdTo', 9)
  await switchTab('/pages/mine/mine')
  // Written 100 ms late, so it can miss the look made on showing the tab; the repeated looks every
  // 300 ms then find it. An id under `bookOrderId` opens without `isNoShow`.
  setTimeout(() => setStore('bookOrderId', 7), 100)
  await expect.poll(list).toBe('/package1/pages/myBooking/myBooking?id=9&isNoShow=1')
  await switchTab('/pages/mine/mine')
  await expect.poll(list).toBe('/package1/pages/myBooking/myBooking?id=7')
})

it('hides what an app store does not allow', async () => {
  openApp('/pages/home/home')
  goodsStore.getPlatform('vi')
  goodsStore.IsDevelop = false
  await switchTab('/pages/mine/mine')
  await expect.element(button('我的活动')).toBeVisible()
  // Reset before the check, so that a failure does not leave the shared store changed. Vue redraws
  // later, so the next line still reads the page as drawn with `false`.
  goodsStore.IsDevelop = true
  expect(document.querySelector('main')!.textContent).not.toMatch(/我的资产|余额|我的订单|入驻禾川/)
})
