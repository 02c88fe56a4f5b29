/*
 * Covers the two pages that end a sign-in for good: the change of password and the cancelling of
 * an account. Both finish on the sign-in page as the only open page, but they clear the store
 * differently. The codes are read from `world.sms`, where the sandbox keeps the text messages.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { getStore, openPages } from '@/host'
import { openApp, see } from '@/testing'
import { hero } from '../../../../sandbox/account/people'

const tap = (name: string) => page.getByRole('button', { name, exact: true }).click()
const type = (placeholder: string, text: string) => page.getByPlaceholder(placeholder, { exact: true }).fill(text)
const here = () => openPages().map(({ fullPath }) => fullPath)

async function typePasswords(first: string, second = first) {
  await type('请输入新密码', first)
  await type('请再次输入新密码', second)
}

it('changes the password of whoever is signed in, and ends their sign-ins', async () => {
  const enterPage = '/pages/shopCar/shopCar'
  // The first two keys have to survive the change, while `changeRuleid` belongs to the user and
  // has to go.
  const { world } = openApp('/package1/pages/changePwd/changePwd', {
    as: 'buyer',
    stored: { isCom: 1, enterPage, changeRuleid: { farm_id: 201 } },
  })
  const user = hero(world, 'buyer')
  // The field shows a masked number, yet the message further down must go to the full one.
  await expect.element(page.getByLabelText('手机号')).toHaveValue('138****1001')

  await typePasswords('new password1')
  // The passwords are checked before a code is sent, so that no message is spent on a form that
  // cannot be submitted.
  await tap('获取验证码')
  await see('密码不能包含空格')
  await typePasswords('newpassword1', 'newpassword2')
  await tap('获取验证码')
  await see('两次密码不一致')
  expect(world.sms).toHaveLength(0)

  await typePasswords('newpassword1')
  const ask = page.getByRole('button', { name: '获取验证码' })
  // The second tap must not send a second message; the array below holds exactly one.
  await ask.dblClick()
  await expect.element(ask).toHaveTextContent(/\(\d\ds\)/)
  expect(world.sms).toMatchObject([{ mobile: user.mobile, scene: 2 }])
  await type('请输入验证码', world.sms[0]!.code)
  await tap('确认')
  await see('修改成功')
  await expect.poll(here).toEqual(['/pages/login/loginOption'])
  expect(user.password).toBe('newpassword1')
  // Every token of this user is gone, so sign-ins on other devices end as well.
  expect([...world.tokens.values()]).not.toContain(user)
  for (const own of ['user_Info', 'user_id', 'openid', 'changeRuleid'] as const) expect(getStore(own)).toBe('')
  expect([getStore('isCom'), getStore('enterPage')]).toEqual([1, enterPage])
})

it('gives a new password for any number, and keeps the form when the server refuses', async () => {
  const { world, answer } = openApp('/package1/pages/changePwd/changePwd')
  await type('请输入手机号', '13800001002')
  await typePasswords('short1')
  // No code was ever sent, so this one is wrong. The password's format is checked first, and the
  // code is refused only once that is right.
  await type('请输入验证码', '000000')
  await tap('确认')
  await see('请输入正确密码格式')
  await typePasswords('newpassword1')
  await tap('确认')
  await see('验证码错误或已过期')
  await expect.element(page.getByPlaceholder('请输入新密码', { exact: true })).toHaveValue('newpassword1')
  // The answer is lost after the request has arrived, so the page can only say that the new
  // password may already be in force.
  answer('/api/login/retrievePassword', { lost: 'answer' }, { times: 1 })
  await tap('确认')
  await see(/新密码可能已经生效/)
  // Replaces the answer with a success, since no valid code exists in this test.
  answer('/api/login/retrievePassword', { code: 200 })
  await type('请输入验证码', '000000')
  await tap('确认')
  await see('修改成功')
  expect(world.sms).toHaveLength(0)
})

it('cancelling the account needs the consent, and leaves nothing of the user on the device', async () => {
  openApp('/manager/pages/logout/logout', { as: 'buyer', stored: { isCom: 1 } })
  await tap('申请注销')
  await see('请先阅读并同意《注销须知》')
  expect(getStore('user_id')).toBeTruthy()
  await page.getByText('已阅读并同意').last().click()
  await tap('申请注销')
  await see(/账号和里面的信息都还在.*028-/)
  await tap('我知道了')
  await expect.poll(here).toEqual(['/pages/login/loginOption'])
  // Here even `isCom` goes, which the change of password keeps; only the two keys about the device
  // stay.
  expect(Object.keys(localStorage).sort()).toEqual(['hechuan:cap', 'hechuan:system'])
})
