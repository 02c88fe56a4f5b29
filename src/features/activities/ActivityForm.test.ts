/*
 * Tries out the form in which an organizer writes or corrects an activity, and above all what
 * becomes of its draft. Tests put a draft into storage under `releaseAdd` or type one, then leave
 * the form in different ways and look at storage, at what is offered next time, or at the
 * activities in `world`. How the form is left matters: the phone's back key keeps the draft, while
 * the form's own 返回 asks first.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { back, getStore, open, topPage } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { storedImage } from '@/utils/upload'

const form = '/package2/pages/activity/release/release'
/**
 * The exact name keeps 发布 from matching 发布活动, and the last match is taken when a dialog repeats a
 * name that the page below it also has.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
const tomorrow = Math.floor(Date.now() / 1000) + 86_400
/**
 * In the form's own notation: the area's ids are joined by "-" and the fee is typed in yuan.
 * Publishing turns them into commas and fen, so 12.5 arrives as 1250.
 */
const draft = {
  arrimg: ['/images/1f33e.svg', '/images/1f33d.svg'].map(storedImage),
  tittle: '收花生',
  datetimerange: [tomorrow, tomorrow + 7200] as [number, number],
  number: '10',
  classes: '510000-510100-510184',
  address1: '竹艺村12号',
  content: '<div>现拔现煮</div>',
  path: '/images/1f33e.svg',
  cate_id: 12,
  checkvalue: false,
  reality: '12.5',
  user_id: 1002,
}

it('goes on with a draft, has a new text written, and publishes once', async () => {
  const { world } = openApp(form, { as: 'farmer', stored: { releaseAdd: draft } })
  await see('是否读取草稿?')
  await press('确认')
  await page.getByRole('button', { name: '现拔现煮' }).click()
  await page.getByRole('textbox', { name: '内容' }).click()
  await userEvent.keyboard('，')
  await press('完成')
  await see('现拔现煮，')
  // Only what is added after this is compared, and the expected array has one entry, so a second
  // activity from the double click would fail the test.
  const before = world.activities.length
  await userEvent.dblClick(page.getByRole('button', { name: '发布' }))
  await see('发布成功')
  expect(world.activities.slice(before)).toMatchObject([
    {
      farm_id: 201,
      image: '/images/1f33e.svg,/images/1f33d.svg',
      content: '<div>现拔现煮，</div>',
      begin_time: tomorrow + 7200,
      area_id: '510000,510100,510184',
      reality: 1250,
    },
  ])
  await expect.poll(() => topPage.value?.address).toContain('activitytxt?id=1')
  expect(getStore('releaseAdd')).toBe('')
})

it('corrects a title and leaves date, fee and the draft of a new activity as they were', async () => {
  const { world } = openApp('/package3/pages/activity/activity?id=41001&isOwner=1', {
    as: 'farmer',
    stored: { releaseAdd: draft },
  })
  const activity = world.activities.find(({ activity_id }) => activity_id === 41_001)!
  activity.begin_time += 86_400 // other organizers' tools let it begin later than the sign-up ends
  // A copy, because the edit may change the object in `world` itself.
  const before = { ...activity }
  await press('编辑')
  await press('编辑内容')
  await page.getByPlaceholder('请填写活动标题').fill('丰收节')
  await press('发布')
  await see('修改成功')
  // The title is meant to change and the form does not send `content_body`; everything else must
  // be the same, including the later beginning set above.
  const { tittle: _, content_body: __, ...same } = before
  expect(activity).toMatchObject({ ...same, tittle: '丰收节' })
  expect(getStore('releaseAdd')).toMatchObject({ tittle: '收花生' })
})

it('offers a declined draft again, and forgets it with the form that is given up', async () => {
  openApp('/package2/pages/activity/activity', { as: 'farmer', stored: { releaseAdd: draft } })
  await press('发布活动')
  await press('取消')
  // Neither declining the draft nor the back key deletes it; only 不保存 further down does.
  await back()
  expect(getStore('releaseAdd')).toMatchObject({ tittle: '收花生' })
  await press('发布活动')
  await press('取消')
  await press('返回')
  await see('是否保存当前页面数据?')
  await press('不保存')
  await expect.poll(() => getStore('releaseAdd')).toBe('')
})

it('keeps what was typed when the phone’s back key closes it', async () => {
  openApp('/package2/pages/activity/activity', { as: 'farmer' })
  await press('发布活动')
  await page.getByPlaceholder('请填写活动标题').fill('收红薯')
  await press('发布')
  // Without a cover nothing is published, so the form stays open with its title.
  await see('请上传封面图')
  await back()
  await expect.poll(() => getStore('releaseAdd')).toMatchObject({ tittle: '收红薯' })
})

it('offers both the draft that was declined and what was written after that, and has no question after a reload', async () => {
  openApp('/package2/pages/activity/activity', { as: 'farmer', stored: { releaseAdd: draft } })
  const title = page.getByPlaceholder('请填写活动标题')
  await open(form)
  await see('是否读取草稿?')
  await press('取消')
  await title.fill('包粽子')
  await page.getByRole('button', { name: /开始报名/ }).click()
  await press('下一步')

  await reopenApp()
  await press('确定') // the end of the time
  await expect.element(title).toHaveValue('包粽子')
  // After a reload the form simply goes on, without asking whether to read a draft.
  await expect.poll(() => page.getByRole('dialog').query()).toBeNull()
  await back()

  await open(form)
  await see('是否读取草稿?')
  await press('确认')
  await expect.element(title).toHaveValue('包粽子')
  await back()
  await open(form)
  await see('是否读取草稿?')
  // Declining the newer draft brings up the older one, so neither had overwritten the other.
  await press('取消')
  await press('确认')
  await expect.element(title).toHaveValue('收花生')
})
