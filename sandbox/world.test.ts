/*
 * Tests the sandbox as a whole, mostly through the same `fetch` the app's requests reach: who is
 * asking, answers made to fail on demand, uploads and payments. Each test calls start for a fresh
 * world, so none sees what another changed. Where a request would not show enough, the test reads
 * or changes `world` directly.
 */
import { describe, expect, it } from 'vitest'
import { prepay } from './account/payments.ts'
import { changePassword, hero, sendSms, useSms } from './account/people.ts'
import { createSandbox, signIn } from './world.ts'

function start() {
  const sandbox = createSandbox()
  const send = (path: string, init?: RequestInit) => sandbox.fetch(new Request(location.origin + path, init))
  // Without a token the header holds only the word Bearer. The sandbox strips that to nothing and
  // then looks for a token in the body, which the first test below relies on.
  const post = (path: string, body: object = {}, token = '') =>
    send(path, { method: 'POST', body: JSON.stringify(body), headers: { Authorization: `Bearer ${token}` } })
  const ask = async (path: string, body?: object, token?: string) => (await post(path, body, token)).json()
  return { ...sandbox, send, post, ask }
}

describe('who asks', () => {
  it('comes from the token, never from the user id beside it', async () => {
    const { world, ask } = start()
    const { token, user_id } = signIn(world, 'buyer')
    // A real user's id is sent along, so a service that believed it would answer with the farmer
    // instead of failing.
    const other = hero(world, 'farmer').user_id
    expect(await ask('/api/memberInfo', { user_id: other }, token)).toMatchObject({
      code: 200,
      data: { memberInfo: { user_id } },
    })
    expect(await ask('/api/memberInfo', { user_id: other, token })).toMatchObject({ data: { memberInfo: { user_id } } })
    // The id alone counts as not signed in.
    expect(await ask('/api/memberInfo', { user_id: other })).toMatchObject({ code: 401 })
  })

  it('is not told what only its owner may know', async () => {
    const { world, post } = start()
    const { token, user_id } = signIn(world, 'buyer')
    for (const path of ['/api/memberInfo', '/api/farmerFollowList', '/api/farmerFansList'])
      expect(await (await post(path, { farm_user_id: user_id }, token)).text()).not.toMatch(/password|openid/)
  })

  it('is forgotten when the password changes', async () => {
    const { world, ask } = start()
    const { token } = signIn(world, 'buyer')
    // The token from before must stop working at once, while signing in anew gives one that does
    // work.
    changePassword(world, hero(world, 'buyer'), 'a-new-one1')
    expect(await ask('/api/memberInfo', {}, token)).toMatchObject({ code: 401 })
    expect(await ask('/api/memberInfo', {}, signIn(world, 'buyer').token)).toMatchObject({ code: 200 })
  })

  it('proves a mobile number with a code that works once', () => {
    const { world } = start()
    sendSms(world, '13800001003', 3)
    const sms = world.sms[0]
    // The code is bound to the scene it was sent for. This failed try must not use it up, or the
    // next line would throw.
    expect(() => useSms(world, { ...sms, scene: 2 })).toThrow()
    useSms(world, sms)
    expect(() => useSms(world, sms)).toThrow()
  })
})

describe('on demand', () => {
  it('a path refuses, breaks or comes late as often as told, then serves again', async () => {
    const { answer, ask, post } = start()
    // The order sets no `data`, yet the reply below has it as null: the sandbox fills in what a
    // reply needs.
    answer('/api/goodsCate', { code: 403, message: '商品已变动', err_content: { err_type: 'x' } }, { times: 2 })
    expect(await ask('/api/goodsCate')).toEqual({
      code: 403,
      message: '商品已变动',
      data: null,
      err_content: { err_type: 'x' },
    })
    expect(await ask('/api/goodsCate')).toMatchObject({ code: 403 })
    expect(await ask('/api/goodsCate')).toMatchObject({ code: 200 })

    // A status alone brings an HTML page, so the test reads the status and does not parse JSON.
    // The order has no `times` and lasts until `restore` is called.
    const restore = answer('/api/*', { status: 502 })
    expect((await post('/api/goodsCate')).status).toBe(502)
    restore()
    answer('/api/goodsCate', { delay: 50 }, { times: 1 })
    const before = performance.now()
    expect(await ask('/api/goodsCate')).toMatchObject({ code: 200 })
    // Five milliseconds of slack for a timer that fires a little early.
    expect(performance.now() - before).toBeGreaterThan(45)
  })

  it('a connection breaks before or after the work is done', async () => {
    const { answer, ask, world } = start()
    const { token, user_id } = signIn(world, 'newcomer')
    // Looks at the world anew at each call. It can tell the two cases apart only because the
    // newcomer follows nothing at first.
    const followed = () => world.follows.some((one) => one.user_id === user_id)
    answer('/api/followAdd', { lost: true }, { times: 1 })
    // The app sees the same TypeError both times; only the world shows whether the service ran.
    await expect(ask('/api/followAdd', { type: 6, object_id: 1002 }, token)).rejects.toThrow(TypeError)
    expect(followed()).toBe(false)
    answer('/api/followAdd', { lost: 'answer' }, { times: 1 })
    await expect(ask('/api/followAdd', { type: 6, object_id: 1002 }, token)).rejects.toThrow(TypeError)
    expect(followed()).toBe(true)
  })
})

it('serves an uploaded file at bucket + "/" + key, and takes none without a valid credential', async () => {
  const { ask, send, world } = start()
  const { data } = await ask('/api/system/oss/credential', {}, signIn(world, 'buyer').token)
  const key = 'image/1025010110011.png'
  const upload = (policy: string) => {
    const form = new FormData()
    const { x_oss_signature_version, x_oss_credential, x_oss_date, signature, security_token } = data
    // Most names differ from those in the form: `signature` becomes `x-oss-signature` and
    // `x_oss_date` becomes `x-oss-date`, while `key` and `policy` stay as they are.
    const fields = { key, policy, x_oss_signature_version, x_oss_credential, x_oss_date, signature, security_token }
    for (const [name, value] of Object.entries(fields))
      form.append(name.replace(/^(?=signature|security)/, 'x_oss_').replaceAll('_', '-'), value)
    form.append('success_action_status', '200')
    form.append('file', new Blob(['picture'], { type: 'image/png' }))
    // No content type is set by hand, since the request derives it, boundary included, from the
    // form.
    return send(new URL(data.oss_bucket_url).pathname, { method: 'POST', body: form })
  }
  // Everything but the policy is genuine here, so it is the policy that gets the upload refused.
  expect((await upload('made-up')).status).toBe(403)
  expect((await upload(data.policy)).status).toBe(200)
  const served = await send(`${new URL(data.oss_bucket_url).pathname}/${key}`)
  expect(served.headers.get('Content-Type')).toBe('image/png')
  expect(await served.text()).toBe('picture')
})

it('tells a payment’s outcome once to what waits for it', async () => {
  const { ask, world } = start()
  let paid = 0
  const { prepayid } = prepay(world, { amount: 2990, title: '崇禾生态农场', onPaid: () => paid++ }).app
  // A cancelled payment stays open and can still be paid, as the next request does.
  await ask('/payments', { prepayid, outcome: 'cancelled' })
  expect(paid).toBe(0)
  await ask('/payments', { prepayid, outcome: 'paid' })
  // Paying twice is refused, and the callback must not run again: the count stays at 1.
  expect(await ask('/payments', { prepayid, outcome: 'paid' })).toMatchObject({ code: 400 })
  expect(paid).toBe(1)
})
