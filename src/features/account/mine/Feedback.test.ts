/*
 * Fills in the feedback form without being signed in and follows a report into `world.feedback`.
 * Failures are injected into the upload and the submission in turn, to show that text and picture
 * survive both. The last test checks where the user ends up after leaving early.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { open, openPages } from '@/host'
import { openApp, see } from '@/testing'
import { photo, willPick } from '@/testing/picker'

const button = (name: string) => page.getByRole('button', { name })

const address = '/package1/pages/feedback/feedback'

it('says what is missing', async () => {
  openApp(address)
  // The rows build on each other, as the form keeps what earlier ones typed. Spaces alone count as
  // empty, and 12345678901 has eleven digits but no valid beginning.
  for (const [field, text, answer] of [
    ['问题描述', '   ', '问题描述不能为空'],
    ['问题描述', '地图打不开', '手机号码不能为空'],
    ['手机号码', '12345678901', '号码格式错误'],
  ] as const) {
    await userEvent.fill(page.getByLabelText(field), text)
    await button('提交').click()
    await see(answer)
  }
})

it('takes a report with a picture, from anybody, and loses nothing on the way', async () => {
  const { world, answer } = openApp(address)
  const addPicture = async (file: File) => {
    willPick(file)
    await button('添加图片').click()
  }
  await userEvent.fill(page.getByLabelText('问题描述'), '地图打不开')
  await userEvent.fill(page.getByLabelText('手机号码'), '13800001001')
  // At 12 MB it is over the limit of 10 MB. The bucket is made to fail only afterwards, for the
  // next picture.
  await addPicture(await photo('large.jpg', 12 * 1024 * 1024))
  await see('资源大小超出10MB')
  answer('/bucket', { lost: true }, { times: 1 })
  await addPicture(await photo())
  await see('上传失败')
  await addPicture(await photo())
  await expect.element(button('更换图片')).toBeVisible()

  answer('/api/feedback', { lost: true }, { times: 1 })
  await button('提交').click()
  await see(/反馈可能已经提交/)
  await button('知道了').click()
  await page.getByText('意见与建议').click()
  await button('提交').click()
  await see('谢谢反馈！')
  // The first submission never reached the server, so exactly one report is there after the
  // second.
  expect(world.feedback).toMatchObject([{ type: 1, content: '地图打不开', mobile: '13800001001' }])
  expect(world.feedback[0]!.image).toContain('/bucket/image/')
})

it('closes no other page when the user has gone back before the answer came', async () => {
  const { answer } = openApp('/pages/mimelist/morelist/aboutus/aboutus', { as: 'buyer' })
  await open('/pages/shopCar/shopCar')
  await open(address)
  await userEvent.fill(page.getByLabelText('问题描述'), '地图打不开')
  await userEvent.fill(page.getByLabelText('手机号码'), '13800001001')
  // Leaves 200 ms in which to go back while the request is still under way.
  answer('/api/feedback', { delay: 200 })
  ;(button('提交').element() as HTMLElement).click()
  history.back()
  await see('谢谢反馈！')
  // Waits past the moment at which the form would close itself; the about page and the cart must
  // both still be open.
  await new Promise((resolve) => setTimeout(resolve, 1200))
  expect(openPages()).toHaveLength(2)
})
