/*
 * Runs each way of signing in, from the first tap to the stored user and the page that opens next.
 * `enterPage` in the store names the page that asked for the sign-in, and the tests check who uses
 * it up and who leaves it. The sandbox plays the server, the text messages and the phone's own
 * dialogs, so a test can lose an answer, let a code expire or leave before the reply. The failure
 * cases turn on one question: may the code still be used, or does the user need another?
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { getStore, openLink, openPages, transport, type Address } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { usePhone } from '@/testing/device'
import { hero, signIn } from '../../../../sandbox/account/people'

const tap = (name: string) => page.getByRole('button', { name, exact: true }).first().click()
const type = (placeholder: string, text: string) => page.getByPlaceholder(placeholder, { exact: true }).fill(text)
const here = () => openPages().map(({ fullPath }) => fullPath)
const stored = () => ({
  user: getStore('user_Info') || undefined,
  openid: getStore('openid'),
  isCom: getStore('isCom'),
})

const mobile = '13800001001'
/**
 * The encoded character in the query shows whether the address comes back unchanged, neither
 * decoded nor encoded twice.
 */
const asked = '/package1/pages/landDetail/landDetail?id=7&from=%E8%8F%9C'
type World = ReturnType<typeof openApp>['world']

/** Answers the phone's own question whose phone it is. */
async function ownerIs(number: string, agree: string) {
  await type('请输入这台手机的号码', number)
  await tap(agree)
}
/**
 * Expects exactly one message in `world`, so it works only while no earlier one is left there.
 */
async function askForCode(world: World, button: string) {
  await type('请输入手机号', mobile)
  await tap(button)
  await expect.poll(() => world.sms).toHaveLength(1)
  return world.sms[0]!.code
}
async function typePassword(password = 'hechuan2024') {
  await type('请输入手机号', mobile)
  await type('请输入密码', password)
  await tap('登录')
}

/**
 * Each row signs the same buyer in from its own start page, so that one test can check the same
 * outcome for all. `world` is passed in for the row that must read its code from a message.
 */
const ways: { way: string; from: Address | `${Address}?${string}`; signIn(world: World): Promise<unknown> }[] = [
  {
    way: 'the carrier',
    from: '/pages/login/loginOption',
    // Consent was not given beforehand, so a dialog asks for it after the tap. The WeChat row
    // ticks the box first and gets no such dialog.
    async signIn() {
      await tap('本机号码一键登录')
      await tap('同意')
      await ownerIs(mobile, '一键登录')
    },
  },
  {
    way: 'WeChat',
    from: '/pages/login/loginOption',
    async signIn() {
      await page.getByRole('checkbox').click()
      await tap('微信登录')
      await ownerIs(mobile, '允许')
    },
  },
  {
    way: 'a code by text message',
    from: '/pages/login/loginOption',
    async signIn(world) {
      await tap('更多登录方式')
      await tap('验证码登录')
      await tap('同意')
      await type('请输入验证码', await askForCode(world, '获取验证码'))
      await tap('登录')
    },
  },
  { way: 'a password', from: '/pages/login/loginname', signIn: () => typePassword() },
  {
    way: 'the number of the WeChat account',
    from: '/pages/login/login',
    async signIn() {
      await tap('手机号快捷登录')
      await tap('同意')
      await ownerIs(mobile, '允许')
    },
  },
]

it.each(ways)('$way leads back to the page that asked, with its query', async ({ from, signIn }) => {
  const { world } = openApp(from, { stored: { enterPage: asked } })
  await signIn(world)
  await see('登录成功')
  // The whole stack is compared: no sign-in page may remain underneath to go back to.
  await expect.poll(here).toEqual([asked])
  const { user, openid, isCom } = stored()
  const { user_id, openid: own } = hero(world, 'buyer')
  // The stored token must be one that the server knows as the buyer's.
  expect(world.tokens.get(user!.token!)).toMatchObject({ user_id })
  // The last value is empty because `enterPage` has been used up; otherwise a later sign-in would
  // lead there again.
  expect([getStore('user_id'), openid, isCom, getStore('enterPage')]).toEqual([user_id, own, 1, ''])
})

it('the app sign-in page leads home, and leaves the page that asked for the next sign-in', async () => {
  const { world } = openApp('/pages/login/appLogin?index=2', { stored: { enterPage: asked } })
  await typePassword()
  await expect.poll(here).toEqual(['/pages/home/home'])
  const { user, openid, isCom } = stored()
  expect(world.tokens.has(user!.token!)).toBe(true)
  // Unlike the ways above, this page stores no `openid` and leaves `enterPage` in place.
  expect([openid, isCom, getStore('enterPage')]).toEqual(['', 1, asked])
})

it('the app sign-in page, too, leads back whoever was signed out in the middle of something', async () => {
  // `enterUser` tells that somebody was signed out on the way; with it, the same page does go back
  // to `enterPage`.
  const enterUser = { user_id: 1001, lastPage: 0, parts: {} }
  openApp('/pages/login/appLogin?index=2', { stored: { enterPage: asked, enterUser } })
  await typePassword()
  await expect.poll(here).toEqual([asked])
})

it.each(['/pages/login/appLogin?index=2', '/pages/login/loginname'] as const)(
  'moves nobody who has left %s before the answer came, whatever they tap meanwhile',
  async (address) => {
    const { answer } = openApp('/pages/login/loginOption')
    openLink(address)
    // Half a second is enough to leave the page before the answer comes.
    answer('/api/login/loginPassword', { delay: 500 }, { times: 1 })
    await typePassword()
    history.back()
    await expect.poll(here).toHaveLength(1)
    document.body.click()
    // Leaving does not cancel the sign-in: the user is stored and the message appears, only the
    // move is left out.
    await expect.poll(() => getStore('user_id')).toBe(1001)
    await see('登录成功')
    // A move that follows the message with a delay would have happened by now.
    await new Promise((later) => setTimeout(later, 1100))
    expect(here()).toEqual(['/pages/login/loginOption'])
  },
)

it('takes a code in six boxes, refuses one that has expired, and keeps a token that stands beside the user', async () => {
  const { world, answer } = openApp('/pages/login/appLogin?index=1')
  await askForCode(world, '下一步')
  const boxes = page.getByLabelText('验证码', { exact: true })
  await expect.element(boxes).toBeVisible()
  history.back() // only to the number
  await tap('下一步')
  await expect.element(boxes).toBeVisible()
  // Going back and on again has sent a second message, so the code that counts is the later one.
  const [, last] = world.sms
  const { code } = last!
  await reopenApp() // many phones close the app while its user reads the message
  // Makes the message 301 older, which the server takes as expired, without any waiting.
  last!.sent_at -= 301
  // Five of the six digits, so the page refuses them itself.
  await boxes.fill(code.slice(1))
  await tap('确认')
  await see('请输入完整的6位验证码')
  await boxes.fill(code)
  // The sixth digit takes the focus away from the boxes.
  await expect.poll(() => document.activeElement).toBe(document.body)
  await tap('确认')
  await see('验证码错误或已过期')
  expect(stored().user).toBeUndefined()

  // Here the token comes beside `user_info`, not inside it, and must be merged into the stored
  // user, or later requests would lack it.
  const { token, ...user_info } = signIn(world, 'buyer')
  answer('/api/loginSms', { code: 200, data: { user_info, token, openid: 'o' } })
  await tap('确认')
  await expect.poll(here).toEqual(['/pages/home/home'])
  expect(stored()).toEqual({ user: { ...user_info, token }, openid: 'o', isCom: '' })
})

it('asks for another code when the answer to one got lost, and keeps one that was never sent', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { world, answer } = openApp('/pages/login/smsLogin')
  await type('请输入验证码', await askForCode(world, '获取验证码'))
  const field = page.getByPlaceholder('请输入验证码')
  const { isOnline } = transport
  // The device is offline, so the request surely never left and the code is still good; the field
  // keeps it.
  transport.isOnline = () => false
  answer('/api/login/loginSms', { lost: true }, { times: 1 })
  await tap('登录')
  await see('没有网络')
  await expect.element(field).toHaveValue(world.sms[0]!.code)
  transport.isOnline = isOnline
  // Now the device is online and the server may have used the code, so the field is emptied and a
  // new one is needed.
  answer('/api/login/loginSms', { lost: 'answer' }, { times: 1 })
  await tap('登录')
  await see('请重新获取验证码')
  await expect.element(field).toHaveValue('')
  await new Promise((resolve) => setTimeout(resolve, 500)) // until then a tap belongs to the first one
  await tap('获取验证码')
  // The sign-in whose answer got lost has used up the first code, so the one message left is the
  // new one.
  await expect.poll(() => world.sms.length).toBe(1)

  await type('请输入验证码', world.sms[0]!.code)
  // A 502 does not tell whether the code was used either, so it is treated like a lost answer.
  answer('/api/login/loginSms', { status: 502 }, { times: 1 }) // a gateway's error page
  await tap('登录')
  await see('请重新获取验证码')
})

it('says why a password does not fit, stores nothing and keeps what was typed', async () => {
  const { world } = openApp('/pages/login/appLogin?index=2')
  await typePassword('wrong')
  await see('手机号或密码错误')
  // Now the typed number no longer finds the buyer's account, which gives a different refusal.
  hero(world, 'buyer').mobile = '13800009999'
  await tap('登录')
  await see('登录失败')
  await expect.element(page.getByPlaceholder('请输入密码')).toHaveValue('wrong')
  expect([stored().user, getStore('user_id')]).toEqual([undefined, ''])
})

it('signs a new number in by text message, also when the server doesn’t tell its role', async () => {
  const { world, answer } = openApp('/pages/login/smsLogin')
  // The answer below carries the user as `role_info` and lacks `role_id`; the stored user must be
  // just that plus the token, with no role made up.
  const { role_id: _, openid, token, ...role_info } = signIn(world, 'newcomer')
  await type('请输入验证码', await askForCode(world, '获取验证码'))
  answer('/api/login/loginSms', { code: 200, data: { token, openid, role_info } })
  await tap('登录')
  await see('登录成功')
  expect(stored().user).toEqual({ ...role_info, token })
})

it('leads a new WeChat user to the mini program', async () => {
  openApp('/pages/login/loginOption')
  await tap('微信登录')
  await tap('同意')
  // No account has this number, so WeChat alone cannot sign it in.
  await ownerIs('13700000000', '允许')
  await see('账号暂未注册，正在前往小程序注册')
  await see('打开微信小程序')
  await tap('确认')
})

it('says that the server rests, or what the carrier misses', async () => {
  openApp('/pages/login/loginOption?err=1')
  await see('服务器维护中，请稍后重试')
  await tap('本机号码一键登录')
  await tap('同意')
  // Chosen in the phone's own dialog, where it plays a carrier that cannot work without mobile
  // data.
  await tap('没有开启流量')
  await see('未开启SIM流量，请开启设备流量')
})

it('offers what the phone can do', async () => {
  // With no other app installed, the password is the way that remains; the buttons that cannot
  // work are left out, not disabled.
  usePhone('ios', { isInstalled: async () => false })
  openApp('/pages/login/loginOption')
  await expect.element(page.getByRole('button', { name: '账号密码登录' })).toBeVisible()
  for (const name of ['本机号码一键登录', '更多登录方式', '微信登录'])
    expect(page.getByRole('button', { name }).query()).toBeNull()
})

it('registers the number of a WeChat account, but nobody whose number could not be read', async () => {
  const { world, answer } = openApp('/pages/login/login')
  const people = world.users.length
  // Stays in force until `restore` is called, unlike the answer with `times: 1` further down.
  const restore = answer('/api/wechat/decryptData', { code: 400, message: '解密失败' })
  await tap('手机号快捷登录')
  await tap('同意')
  await ownerIs('13700000000', '允许')
  await see('解密失败')
  restore()
  answer('/api/wechat/decryptData', { status: 502 }, { times: 1 })
  await tap('手机号快捷登录')
  // The consent and the phone's number are remembered from the first attempt, so only the
  // permission is asked for again.
  await tap('允许')
  await see('服务器维护中，请稍后重试')
  // Neither a refusal nor an error page may create an account, as there is no number to give it.
  expect(world.users).toHaveLength(people)

  await tap('手机号快捷登录')
  await tap('允许')
  await see('登录成功')
  expect(world.users.at(-1)).toMatchObject({ mobile: '13700000000', openid: 'openid-of-13700000000' })
  // Nothing was stored in `enterPage`, so the sign-in ends on the home page.
  await expect.poll(here).toEqual(['/pages/home/home'])
})
