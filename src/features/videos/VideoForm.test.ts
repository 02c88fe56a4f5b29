/*
 * Takes the video form through picking, uploading, publishing and leaving, with a real film file
 * handed to the picker. Replies are lost, refused or delayed through answer, which is set before
 * the step that sends the request. Results are read from the messages on screen, the stored draft
 * and the sandbox world.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, getStore, open, openPages } from '@/host'
import { openApp, see } from '@/testing'
import { willPick } from '@/testing/picker'

const address = '/package2/pages/create/video/video'
const button = (name: string | RegExp) => page.getByRole('button', { name })
const title = page.getByRole('textbox', { name: '标题' })
const publish = () => button('发布').last().click()

/** Eight seconds of fields. */
async function film() {
  // The form measures length and size from the file, so it needs real film content; the first test
  // expects 8 seconds at 640 by 360.
  const content = await (await fetch('/images/video/fields.webm')).blob()
  return new File([content], 'film.webm', { type: 'video/webm' })
}
async function pick() {
  willPick(await film())
  await button(/添加视频/).click()
}
/**
 * The empty src stands for a film that had not arrived, so resuming this draft restores the title
 * without a video.
 */
const draft = { user_id: 1001, src: '', header: '', duration: 0, height: 0, width: 0, tittle: '昨天的' }

it('publishes a film that has arrived, which others see after its review', async () => {
  const { world, answer } = openApp(address, { as: 'buyer' })
  // The first upload fails, which brings up the retry button; the member request keeps failing
  // throughout.
  answer('/api/videoUpdate', { lost: true }, { times: 1 })
  answer('/api/memberInfo', { status: 502 }) // the phone knows who signs, too
  await pick()
  await expect.element(button(/点此重试/)).toBeVisible()
  await title.fill('秋收')
  await publish()
  await see('视频没有上传成功，请点它重试')
  let arrive = () => {}
  // The second upload hangs until arrive is called, so the message about a running upload can be
  // checked without racing against it.
  answer('/api/videoUpdate', { delay: new Promise<void>((done) => (arrive = done)) }, { times: 1 })
  await button(/点此重试/).click()
  await publish()
  await see('视频上传中')
  arrive()
  await see('上传视频成功')
  await publish()
  await see('发布成功')
  expect(world.articles.at(-1)).toMatchObject({ cate_id: 2, tittle: '秋收', duration: 8, width: 640, height: 360 })
  expect(world.articles.at(-1)!.video).toContain('/bucket/')
  // A published film must leave no draft behind, or the form would offer it again.
  expect(getStore('videoAdd')).toBe('')
  await expect.poll(() => openPages().at(-1)!.fullPath).toBe('/package2/pages/create/works/works?id=1')
})

it('says why a film’s cover was refused, and sends both again', async () => {
  const { answer, world } = openApp(address, { as: 'buyer' })
  // Film and cover are separate uploads, and a refused cover alone makes the whole film count as
  // not sent.
  answer('/api/imageUpload', { code: 400, message: '封面不清楚' }, { times: 1 })
  await pick()
  await see('封面不清楚')
  await button(/点此重试/).click()
  await see('上传视频成功')
  expect([...world.files.keys()].some((key) => key.startsWith('image/'))).toBe(true)
})

it('forgets an upload whose film was taken out again', async () => {
  const { answer } = openApp(address, { as: 'buyer' })
  answer('/api/videoUpdate', { delay: 500 }, { times: 1 })
  await pick()
  await button('删除视频').click()
  await title.fill('没有片子')
  // The reply takes 500 ms, so after 700 ms it would have arrived and, if it still counted, filled
  // in the film again.
  await new Promise((resolve) => setTimeout(resolve, 700))
  await publish()
  await see('信息未填写')
})

it('keeps the draft when the phone’s back key closes it, and asks before the arrow does', async () => {
  openApp('/pages/login/loginname', { as: 'buyer', stored: { videoAdd: draft } })
  await open(address)
  await expect.element(title).toHaveValue('昨天的')
  await title.fill('今天的')
  // The back key leaves without a question, so the changed title has to reach the store by itself.
  await back()
  await expect.poll(() => getStore('videoAdd')).toMatchObject({ user_id: 1001, tittle: '今天的' })

  await open(address)
  await expect.element(title).toHaveValue('今天的')
  await button('返回').click()
  await see('是否保存当前页面数据?')
  await button('不保存').click()
  await expect.poll(() => openPages().length).toBe(1)
  // Declining to save also removes the draft that was stored before, not just the latest changes.
  expect(getStore('videoAdd')).toBe('')
})
