/*
 * Edits the buyer's own profile and compares the form with the record that `hero` finds in
 * `world`. Beyond a plain save, it checks that nothing typed is lost: after a refusal, after a
 * failed request, on the way back and when the app restarts. A table of numbers tests
 * `isOperatorNumber` directly.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { open, openPages } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { photo, willPick } from '@/testing/picker'
import { hero } from '../../../../sandbox/account/people'
import { isOperatorNumber } from './profile'

const address = '/package3/pages/mimelist/editorial/editorial'
const button = (name: string) => page.getByRole('button', { name })

it('changes a profile', async () => {
  const { world } = openApp(address, { as: 'buyer' })
  await userEvent.fill(page.getByLabelText('昵称'), '晓雨妈妈')
  await button('性别').click()
  await page.getByRole('button', { name: '男', exact: true }).click()
  await button('生日').click()
  // Confirmed without turning the wheels, so the birthday expected below is the one the picker
  // opened with.
  await button('确认').click()
  await button('保存').click()
  await expect.element(page.getByText('修改成功')).toBeVisible()
  // 男 is index 0 in `sexes`. The region was not touched, but it went through `loadOwnProfile`,
  // which joins the ids to "510000-510100", and `saveProfile`, which splits them again.
  expect(hero(world, 'buyer')).toMatchObject({
    user_name: '晓雨妈妈',
    sex: 0,
    birthday: '1990-05-12',
    province_id: 510000,
    city_id: 510100,
    mobile: '13800001001',
  })
})

it('has the avatar cut, whatever its size, and keeps the old one when the new one does not arrive', async () => {
  const { world, answer } = openApp(address, { as: 'buyer' })
  // The feedback form refuses a file of this size; here it is cut before the upload, so it passes.
  // The button stays disabled until the picture can be cut.
  const pick = async () => {
    willPick(await photo('large.jpg', 12 * 1024 * 1024))
    await button('更换头像').click()
    await expect.element(button('确定')).toBeEnabled()
    await button('确定').click()
  }
  // Remembered to prove that a failed upload puts nothing else in the avatar's place.
  const before = hero(world, 'buyer').header
  await expect.element(button('更换头像')).toBeVisible()
  answer('/bucket', { lost: true }, { times: 1 })
  await pick()
  await expect.element(page.getByText('上传失败')).toBeVisible()
  expect(button('更换头像').element().querySelector('img')!.src).toContain(before)
  await pick()
  // The lost upload left no file, so one means that the second has arrived. Saving sooner could
  // still send the old avatar.
  await expect.poll(() => world.files.size).toBe(1)
  await button('保存').click()
  await expect.poll(() => hero(world, 'buyer').header).toContain('/bucket/image/')
})

it('keeps what was typed when it cannot be saved', async () => {
  const { answer } = openApp(address, { as: 'buyer' })
  const name = page.getByLabelText('昵称')
  // A single space counts as no name.
  await userEvent.fill(name, ' ')
  await button('保存').click()
  await expect.element(page.getByText('昵称不得为空')).toBeVisible()

  await userEvent.fill(name, '晓雨妈妈')
  answer('/api/memberUpdate', { lost: true }, { times: 1 })
  await button('保存').click()
  await expect.element(page.getByText('网络开小差了，请稍后再试')).toBeVisible()
  await expect.element(name).toHaveValue('晓雨妈妈')
  expect(openPages().at(-1)!.fullPath).toBe(address)
})

it('asks before corrections are given up, by the arrow and by the phone’s back key', async () => {
  const { world } = openApp('/pages/mine/mine', { as: 'buyer' })
  const name = page.getByLabelText('昵称')
  const count = (pages: number) => expect.poll(openPages).toHaveLength(pages)
  await open(address)
  await expect.element(name).toHaveValue('林晓雨')
  // Nothing was changed, so going back asks nothing.
  history.back()
  await count(1)

  await open(address)
  await name.fill('晓雨')
  // The draft has to survive a restart of the app; without it there would be no change to ask
  // about.
  await reopenApp()
  history.back()
  await button('不保存').click()
  await count(1)

  await open(address)
  // The name that was given up must not come back from the draft.
  await expect.element(name).toHaveValue('林晓雨')
  await name.fill('晓雨')
  await button('返回').click()
  await see('是否保存当前页面数据?')
  // Looked up inside the dialog, because the form behind it has a 保存 button as well.
  await page.getByRole('dialog').getByRole('button', { name: '保存', exact: true }).click()
  await count(1)
  expect(hero(world, 'buyer').user_name).toBe('晓雨')
})

it('loads again when the profile did not arrive', async () => {
  const { answer } = openApp('/pages/home/home', { as: 'buyer' })
  answer('/api/memberInfo', { lost: true }, { times: 1 })
  // Opened only now, so that the one lost answer hits the profile's own request.
  location.hash = address
  await button('没有加载出来，点这里再试').click()
  await expect.element(page.getByLabelText('昵称')).toHaveValue('林晓雨')
})

// After the leading 1, a 4 may not be followed by 2 or 3, nor a 5 by 4, which rules out 142 and
// 154. 1991234567 has ten digits, one too few for the eight that must follow the prefix.
it.each([
  ['13800001003', true],
  ['19912345678', true],
  ['14212345678', false],
  ['15412345678', false],
  ['1991234567', false],
  ['', false],
])('tells whether %s is an operator’s number', (mobile, known) => expect(isOperatorNumber(mobile)).toBe(known))
