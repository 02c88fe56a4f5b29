/*
 * Answers the sign-in sheets as a user would and checks what the callers receive. Each call is
 * kept as a promise first, because it settles only after a button is tapped.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { device } from '../device'

const { askPhoneNumber, closeCarrierSignIn, signInWithCarrier, signInWithWeChat } = device

it('tells who owns the phone, when they agree', async () => {
  // Forgets a number kept by an earlier run.
  localStorage.clear()
  const carrier = signInWithCarrier()
  await page.getByRole('combobox', { name: '本机号码' }).fill('13800001001')
  await page.getByRole('button', { name: '一键登录' }).click()
  expect(await carrier).toEqual({ openid: '13800001001', access_token: '13800001001' })
  await expect.element(page.getByRole('dialog')).toBeVisible() // until the server has answered
  closeCarrierSignIn()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()

  // No number is typed this time: the one given to the carrier's sheet comes back.
  const code = signInWithWeChat()
  await page.getByRole('button', { name: '允许' }).click()
  expect(await code).toBe('13800001001')
})

it('says why there is no sign-in', async () => {
  // The chosen fault's code travels in the rejection.
  const carrier = signInWithCarrier().catch(({ code }) => code)
  await page.getByRole('button', { name: '没有移动网络' }).click()
  expect(await carrier).toBe(30005)

  const phone = askPhoneNumber().catch(({ errMsg }) => errMsg)
  await page.getByRole('button', { name: '拒绝' }).click()
  expect(await phone).toBe('getPhoneNumber:fail user deny')
})
