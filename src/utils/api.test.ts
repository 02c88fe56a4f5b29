/*
 * Runs the request functions of `./api` in a browser against scripted answers, and checks what
 * callers get, what people read on the page and which page they end up on. Each test opens the app
 * first, then uses the `answer` it got from there to say how an address replies, and only then
 * sends something. Sign-in state travels through the store: a refusal sets `isOut` and
 * `enterPage`, and `returnToEnterPage` uses them up later. Much of the behaviour hangs on timers,
 * so some tests poll the route while others replace the clock and advance it by hand.
 */
import { createApp, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import {
  back,
  getStore,
  open,
  openLink,
  openPages,
  removeStore,
  RequestError,
  setStore,
  topPage,
  transport,
} from '@/host'
import { isWaiting } from '@/host/dialogs'
import { pageKey } from '@/host/pageEvents'
import { openApp, reopenApp } from '@/testing'
import { askList, usePager } from './pager'
import { openSignIn, returnToEnterPage } from './session'
import { apiRequest, ask, change, imRequest, isUnreadable, submit } from './api'
import { HandledError } from './failures'
import { useOwnFigures } from './ownFigures'
import { useRecord } from './record'

/** A page that asks nothing by itself. */
const quiet = '/agreement/pages/question/question'
/**
 * A function, not a value, so that `expect.poll` reads the top page again at each try.
 */
const route = () => openPages().at(-1)!.fullPath

/**
 * `change` knows a repeated tap by the JSON of address and data, so the tests below must send the
 * same fields in the same order to count as the same change.
 */
const unfollowed = { type: 6, object_id: 1002 } as const

// A misspelt field that `npm run check` has to find wherever it stands. Nothing of this is sent.
const typo = { cat_id: 2 } as const
void [
  // @ts-expect-error in a literal
  () => ask('/api/banner', { position: 1, cat_id: 2 }),
  // @ts-expect-error in a spread, beside a fixed value
  () => ask('/api/banner', { ...typo, position: 1 }),
  // @ts-expect-error beside a list
  () => submit('/api/ma/goods/user/unCollectGoods', { ...typo, goods_ids: [1] }),
  // @ts-expect-error further in
  () => askList('/api/ma/coupon/receiveList', { page_size: 9, search: { ...typo, available: true } }),
]

it('sends who asks, except where nobody is signed in yet, and lets the caller say more', async () => {
  const { world, answer } = openApp(quiet, { as: 'buyer' })
  answer('/api/getPhone', { code: 200 })
  const sent: { body: object; authorization: string | null }[] = []
  const { send } = transport
  transport.send = async (request) => {
    // A request's body can be read only once, so a clone is read here and the request itself goes
    // on unread.
    sent.push({ body: await request.clone().json(), authorization: request.headers.get('Authorization') })
    return send(request)
  }
  const [token, buyer] = [...world.tokens].find(([, { user_name }]) => user_name === '林晓雨')!
  await apiRequest('/api/memberInfo', { a: 1 } as never)
  // The caller's fields are spread after the identity, so 5 replaces the buyer's own id while the
  // token stays.
  await apiRequest('/api/memberInfo', { user_id: 5 } as never)
  // This address is in `loginFreePaths`: the body stays empty, yet the Authorization header is
  // sent as with other requests.
  await apiRequest('/api/getPhone' as never)
  const authorization = `Bearer ${token}`
  expect(sent).toEqual([
    { body: { user_id: buyer.user_id, token, a: 1 }, authorization },
    { body: { user_id: 5, token }, authorization },
    { body: {}, authorization },
  ])
})

it('shows why the server refused, and gives the answer to the caller', async () => {
  const { answer } = openApp(quiet)
  answer('/api/search', { code: 403, message: '库存不足' })
  expect(await apiRequest('/api/search')).toMatchObject({ code: 403 })
  await expect.element(page.getByText('库存不足')).toBeVisible()

  // A code in digits is turned into a number before it is compared with 200, so "200" counts as
  // success and no refusal is shown.
  answer('/api/search', { code: '200', data: 7 } as never)
  expect(await apiRequest('/api/search')).toMatchObject({ code: 200, data: 7 })
})

it('reads null and an id "0" as nothing, and takes what a busy server refuses for neither answered nor gone', async () => {
  const { answer } = openApp(quiet, { as: 'buyer' })
  const { found, state, load } = useRecord(() => ask('/api/memberInfo'))
  // Code 500 makes `ask` throw rather than return `undefined`, which is why the record ends as
  // failed and not as gone.
  answer('/api/memberInfo', { code: 500 }, { times: 1 })
  await load()
  expect(state.value).toBe('failed')
  answer(
    '/api/memberInfo',
    { code: 200, data: { memberInfo: { name: null, tags: [1, null], age: 0, farm_id: '0', cate_id: '6' } } },
    { times: 1 },
  )
  await load()
  // `tidy` drops `name` because it is null, but leaves the null inside `tags`, where removing it
  // would shift the other entries. "0" becomes 0 in any field ending in `_id`, whereas `cate_id`
  // is converted for any digits, so "6" becomes 6.
  expect(found.value).toEqual({ memberInfo: { tags: [1, null], age: 0, farm_id: 0, cate_id: 6 } })
  answer('/api/memberInfo', { code: 200, data: null })
  await load()
  expect(state.value).toBe('gone')
  // Without `data` the answer is still a success, and `ask` makes it null. `undefined` is kept for
  // refusals, as with the 403 below.
  answer('/api/memberInfo', { code: 200 })
  expect(await ask('/api/memberInfo', {}, { tell: 'always' })).toBeNull()
  answer('/api/memberInfo', { code: 403 })
  expect(await ask('/api/memberInfo', {}, { tell: 'always' })).toBeUndefined()
})

it('asks for one sign-in when a burst of requests is refused, and leads back to the page with its query', async () => {
  const { answer } = openApp('/package1/pages/landDetail/landDetail?id=7', { as: 'buyer', stored: { openid: 'x' } })
  answer('/api/*', { code: 401 })
  // Both requests leave with the same token. The first 401 sets `isOut` and ends the sign-in, so
  // the second finds its work done, but both calls still reject.
  const results = await Promise.allSettled([apiRequest('/api/search'), apiRequest('/api/memberInfo')])
  expect(results.map((one) => one.status === 'rejected' && one.reason instanceof HandledError)).toEqual([true, true])
  expect([getStore('user_Info'), getStore('openid'), getStore('isOut')]).toEqual(['', '', 1])
  expect(getStore('cap')).toMatchObject({ capHeight: 40 })
  await expect.element(page.getByText('请先登录!')).toBeVisible()
  await expect.poll(route).toBe('/pages/login/loginOption')
  // The sign-in page lies on top of the page that was refused, which therefore stays open beneath
  // it.
  expect(openPages()).toHaveLength(2)
  expect(getStore('enterPage')).toBe('/package1/pages/landDetail/landDetail?id=7')

  // `enterPage` was kept for the buyer, so another user id leads to the home page, and both notes
  // are cleared.
  setStore('user_id', 1003) // somebody else takes the phone
  returnToEnterPage()
  await expect.poll(route).toBe('/pages/home/home')
  expect([getStore('enterPage'), getStore('enterUser')]).toEqual(['', ''])
})

it('leads back with all that was typed until the sign-in opened', async () => {
  const { answer } = openApp('/package3/pages/mimelist/exchange/exchange', { as: 'buyer' })
  const field = page.getByRole('textbox')
  await field.fill('TIAN')
  answer('/api/search', { code: 401 })
  await expect(apiRequest('/api/search')).rejects.toThrow(HandledError)
  // The sign-in page opens a second after the refusal. Text typed within that second must be kept
  // too, so it cannot be saved at the refusal alone.
  await field.fill('TIAN-2025')
  await expect.poll(route).toBe('/pages/login/loginOption')
  await reopenApp()
  setStore('user_id', 1001)
  returnToEnterPage()
  await expect.poll(openPages).toHaveLength(1)
  await expect.element(field).toHaveValue('TIAN-2025')
})

it('leads the next person back to what they opened themselves, not to what was open before them', async () => {
  const older = '/package1/pages/landDetail/landDetail?id=7'
  const { answer } = openApp(older, { as: 'buyer' })
  const mend = answer('/api/*', { code: 401 })
  await expect(apiRequest('/api/search')).rejects.toThrow(HandledError)
  await expect.poll(route).toBe('/pages/login/loginOption')
  mend()
  await back()
  openSignIn(older)
  await expect.poll(route).toBe('/pages/login/loginOption')
  // The sign-in has ended by now, yet the second request for one must still name the buyer as the
  // person who left this page.
  expect(getStore('enterUser')).toMatchObject({ user_id: 1001 })

  await back()
  await open('/package3/pages/farm/farm', { id: 201 })
  openSignIn(route())
  // The stored address now disagrees with the page this tab asked from. User 1003 must still land
  // on the farm page, so the stored value alone cannot decide.
  setStore('enterPage', older) // another tab has asked for a sign-in, too
  setStore('user_id', 1003)
  returnToEnterPage()
  await expect.poll(route).toBe('/package3/pages/farm/farm?id=201')
})

it.each([
  { address: '/package3/pages/order/order', refused: '/api/*', button: '待支付' },
  { address: '/package3/pages/chat/chat?user_id=202', refused: '/im/api/chat/messages/*', button: '再试一次' },
])('lets people leave $address who do not want to sign in, and asks again at a tap', async (one) => {
  const { answer } = openApp(quiet, { as: 'buyer' })
  answer(one.refused, { code: 401 })
  openLink(one.address)
  const decline = async () => {
    await expect.poll(route).toBe('/pages/login/loginOption')
    // While `isOut` is set, `askForSignIn` ignores refusals. Removing it by hand spares the two
    // seconds, and lets a renewed question from the page show itself.
    removeStore('isOut') // as after a while
    await back()
    // A refusal opens the sign-in page after 1000 ms, so 1500 ms is long enough for an unwanted
    // one to appear.
    await new Promise((resolve) => setTimeout(resolve, 1500)) // the page would have asked again by now
    expect(route()).toBe(one.address)
  }
  await decline()
  await page.getByText(one.button).click()
  await decline()
})

it('leaves the new user alone when an answer to the last one comes late', async () => {
  const { answer } = openApp(quiet, { as: 'buyer' })
  answer('/api/search', { code: 401, delay: 50 })
  // The token is read before the first `await`, so this request carries the buyer's token although
  // the store changes on the next line. When the 401 arrives the two differ, and the new sign-in
  // is left as it is.
  const late = apiRequest('/api/search')
  setStore('user_Info', { user_name: '', header: '', mobile: '', token: 'another' })
  await expect(late).rejects.toThrow(HandledError)
  expect(getStore('user_Info')).toMatchObject({ token: 'another' })
  expect(getStore('isOut')).toBe('')
})

it('says that the time ran out', async () => {
  vi.useFakeTimers()
  const { answer } = openApp(quiet)
  answer('/api/search', { delay: 90_000, code: 200 })
  // The `catch` is attached at once, because the rejection comes while the clock is being
  // advanced, before `outcome` is awaited.
  const outcome = apiRequest('/api/search').catch((error) => error.errMsg)
  // With a file the limit is five minutes instead of the usual one, so the answer after 90 seconds
  // still arrives: 60 here and 30 more below. It has no data, hence null, which counts as defined.
  const later = ask('/api/search', {}, { hasFile: true })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await outcome).toBe('request:fail timeout')
  await expect.element(page.getByText('请求超时!')).toBeVisible()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await later).toBeDefined()
})

it('sends people to the sign-in page once when the server keeps failing', async () => {
  const { answer } = openApp(quiet)
  answer('/api/search', { status: 502 })
  // Failures of requests with a file are not counted by `serverErrorGuard`. If they were, these
  // five would already reach its limit.
  for (let i = 0; i < 5; i++) await ask('/api/search', {}, { hasFile: true }).catch(() => {}) // a form's pictures
  const fail = () => apiRequest('/api/search').catch((error) => error)
  // Four failures stay below the limit of five within three seconds; the next call is the fifth
  // and triggers the relaunch.
  for (let i = 0; i < 4; i++) await fail()
  expect(route()).toBe(quiet)
  expect(await fail(), 'an error page is no answer').toSatisfy(isUnreadable)
  await expect.poll(route).toBe('/pages/login/loginOption?err=1')
  expect(getStore('enterPage'), 'what they were doing waits there').toBe(quiet)
})

it('leaves the answers of the chat server to the caller', async () => {
  const { answer } = openApp(quiet)
  answer('/im/room/chats/unread/total', { code: 401, message: 'no' })
  // `imRequest` hands back the envelope without looking at its code, so a 401 neither rejects nor
  // starts a sign-in here.
  expect(await imRequest('GET /im/room/chats/unread/total', {})).toMatchObject({ code: 401, message: 'no' })
  expect(route()).toBe(quiet)
})

it('has a page read its record anew when a change was refused or its answer got lost', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { answer } = openApp(quiet, { as: 'buyer' })
  const reload = vi.fn()
  const act = () => change('/api/followDel', unfollowed, reload)
  answer('/api/followDel', { code: 200 }, { times: 1 })
  expect(await act()).toBe(true)
  expect(reload).not.toHaveBeenCalled()

  answer('/api/followDel', { code: 400, message: '订单已取消' }, { times: 1 })
  expect(await act()).toBe(false)
  // `false` tells the page that the change was certainly refused; `true`, after the lost answer
  // below, that it may have been done.
  expect(reload).toHaveBeenLastCalledWith(false)
  await expect.element(page.getByText('订单已取消')).toBeVisible()

  answer('/api/followDel', { lost: true }, { times: 1 })
  expect(await act()).toBe(false)
  expect(reload).toHaveBeenLastCalledWith(true)
  await expect.element(page.getByText('可能已经办好')).toBeVisible()

  const list = usePager(10, (page) => askList('/api/followList type=1', page))
  // Two lost answers: the first goes to the change, the second to the list's refresh that follows
  // it.
  answer('/api/*', { lost: true }, { times: 2 }) // the line is still broken when the page looks
  await change('/api/followDel', unfollowed, list.refresh)
  expect(list.state).toBe('failed')
  let calls = 0
  const { send } = transport
  transport.send = (request) => {
    calls += Number(request.url.endsWith('/api/followDel'))
    return send(request)
  }
  answer('/api/followList', { lost: true }, { times: 1 })
  // The same change is still unsettled, so `change` sends nothing and only reads the list again,
  // which keeps it from being done twice.
  await change('/api/followDel', unfollowed, list.refresh) // a second tap looks first
  expect(calls).toBe(0)
  await expect.element(page.getByText('可能已经办好')).toBeVisible()
  await expect.poll(() => list.state).toBe('noMore')
  // The list has been read successfully since, so the change is settled and may be sent again.
  answer('/api/followDel', { code: 200 }, { times: 1 })
  expect(await change('/api/followDel', unfollowed, list.refresh)).toBe(true)
  answer('/api/followList', { lost: true }, { times: 1 })
  await list.refresh() // the word on what was done stays, too
  expect(list.state).toBe('failed')
  await expect.poll(() => list.state).toBe('noMore')
  expect(page.getByText('开小差').query()).toBeNull()

  transport.isOnline = () => false
  answer('/api/followDel', { lost: true }, { times: 1 })
  // Offline, the change cannot have been done, so the error goes to the caller and `reload` is not
  // run: its count stays at two, one refusal and one lost answer.
  await expect(act()).rejects.toThrow('offline')
  expect(reload).toHaveBeenCalledTimes(2)
})

it('keeps nobody waiting who has gone back before a change was refused', async () => {
  const { answer } = openApp(quiet, { as: 'buyer' })
  await open('/package3/pages/farm/farm', { id: 201 })
  answer('/api/followDel', { code: 400, delay: 300 })
  const changed = change('/api/followDel', unfollowed, async () => {
    // One turn of the timer gives a waiting notice the chance to appear before it is looked for.
    await new Promise((resolve) => setTimeout(resolve))
    expect(isWaiting()).toBe(false)
  })
  await back()
  expect(await changed).toBe(false)
  // One assertion stands in the reload callback and one above. The count makes the test fail if
  // the callback never ran.
  expect.assertions(2)
})

it('looks ever more slowly, but twice a minute, what became of a change without an answer', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { answer } = openApp(quiet, { as: 'buyer' })
  // A promise as delay needs no timer, so answers still come once `setTimeout` is replaced below.
  answer('/api/*', { lost: true, delay: Promise.resolve() })
  const read = vi.fn(() => Promise.reject(new RequestError('request:fail')))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await change('/api/followDel', unfollowed, read)
  const looks = async (seconds: number) => {
    read.mockClear()
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    return read.mock.calls.length
  }
  // The three spans follow one another: 2 looks in the first 10 seconds, 22 in the next 600, 2 in
  // the last 60. At one look per 30 seconds, 600 seconds would give 20, so the other two stem from
  // the shorter waits at the start.
  expect([await looks(10), await looks(600), await looks(60)]).toEqual([2, 22, 2])
})

it('asks no more for a page that has closed', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { answer } = openApp(quiet, { as: 'buyer' })
  await open('/package3/pages/farm/farm', { id: 201 })
  answer('/api/*', { lost: true, delay: Promise.resolve() })
  const read = vi.fn(() => Promise.reject(new RequestError('request:fail')))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await change('/api/followDel', unfollowed, read)
  let asked: Promise<unknown>[] = []
  const part = createApp({
    setup() {
      asked = [useRecord(read).load(), useOwnFigures()(ref(), read)]
      return () => []
    },
  })
  // Providing the page's key ties this small app to the open farm page, so both readers inside it
  // belong to a page that can close.
  part.provide(pageKey, topPage.value!).mount(document.createElement('p'))
  part.unmount()
  await Promise.all(asked)
  await back()
  await vi.advanceTimersByTimeAsync(60_000)
  // One read comes from `change` and one from each of the two readers in `setup`. After `back`, a
  // minute passes without a fourth.
  expect(read).toHaveBeenCalledTimes(3)
})
