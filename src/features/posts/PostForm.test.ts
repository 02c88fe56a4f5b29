/*
 * Drives the form of a post through the running app against a sandbox world: filling it, picking
 * photos, publishing, leaving and coming back. Every test starts with openApp, some with a draft
 * already in storage, and then checks what is on screen, in storage or among the world's articles.
 * The current route and the locators are functions, so they are looked up at the moment of use.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, getStore, openPages, open, setStore } from '@/host'
import { find, openApp, reopenApp, see } from '@/testing'
import { photo, willPick } from '@/testing/picker'

const address = '/package3/pages/community/postEssay'
const profile = '/package3/pages/community/userDetail?id=1001'
const field = (name: string) => page.getByRole('textbox', { name })
const button = (name: string | RegExp) => page.getByRole('button', { name })
const route = () => openPages().at(-1)!.route
const fill = async () => {
  await field('标题').fill('新米到了')
  await field('内容').fill('香\n真香')
}
const picked = { resourceType: 'image' as const, extension: 'jpg', errorMsg: '' }
/**
 * The user_id names the owner of the stored draft: 1001 is the buyer, so a buyer is offered it and
 * a newcomer is not.
 */
const written = (user_id: number | '') => ({
  user_id,
  formData: { tittle: '昨天写的', address: '崇州' },
  content1: '还没写完',
  // As the last release kept them: one that had arrived, and one on its way.
  arrimg1: [
    { ...picked, localPath: 'blob:gone/1', onlinePath: '/images/1f33e.svg', uploadStatus: 2, uploadProgress: 100 },
    { ...picked, localPath: 'blob:gone/2', onlinePath: '', uploadStatus: 1, uploadProgress: 40 },
  ],
})

it('publishes once what has a title, a text and a picture that has arrived, also when the answer gets lost', async () => {
  const { world, answer } = openApp(address, { as: 'buyer' })
  const count = world.articles.length
  const send = () => button('确认发布').click()
  await send()
  await see('请填写标题')
  await fill()
  // The two wide spaces at the start must survive: the published article is expected below with
  // the same text, untrimmed.
  await field('内容').fill('　　香\n真香')
  await send()
  await see('请上传图片')
  // Holds the first upload back for 2.5 seconds, so the next send meets a picture that is visible
  // but has not arrived. The vanished percentage then marks its arrival.
  answer('/bucket', { delay: 2500 }, { times: 1 })
  willPick(await photo())
  await button(/添加优质/).click()
  await expect.element(button('查看大图')).toBeVisible()
  await send()
  await see('图片上传中...')
  await expect.poll(() => page.getByText(/\d+%/).query()).toBeNull()
  answer('/api/artAdd', { lost: 'answer' }, { times: 1 })
  // Both clicks are dispatched in one run of script with no await between them, so the second
  // comes before the screen can change. An article count of count + 1 shows that it publishes
  // nothing.
  const tap = button('确认发布').element()
  tap.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  tap.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  await see('发布成功')
  expect(world.articles).toHaveLength(count + 1)
  expect(world.articles.at(-1)).toMatchObject({
    create_id: 1001,
    cate_id: 5,
    tittle: '新米到了',
    content: '　　香\n真香',
  })
  expect(getStore('newsDraft')).toBe('')
  await expect.poll(route).toBe('pages/home/home') // also when a sign-in has closed the pages below
})

it('takes the place that was chosen after the phone had closed the app', async () => {
  openApp(address, { as: 'buyer' })
  await fill()
  await button('未选择地址').click()
  await expect.element(button('确定选择')).toBeVisible()
  await reopenApp()
  const marker = { id: 1, iconPath: '', width: 0, height: 0, latitude: 30.6, longitude: 103.6 }
  // Puts the chosen place into storage by hand. After going back, the form shows callout.content
  // on its address button, and the title must have outlived the restart too.
  setStore('addressInfo', { ...marker, callout: { content: '街子古镇' } })
  await back()
  await expect.element(button('街子古镇')).toBeVisible()
  await expect.element(field('标题')).toHaveValue('新米到了')
})

it('keeps a draft at every change, and offers it with its pictures: those that had not arrived are to be picked again', async () => {
  openApp(address, { as: 'buyer', stored: { newsDraft: written(1001) } })
  await see('是否读取草稿?')
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await expect.element(field('标题')).toHaveValue('昨天写的')
  // One of two: the picture without an onlinePath can't be viewed. The other is loaded from its
  // online path, not from the blob address in localPath.
  expect(button('查看大图').all()).toHaveLength(1)
  expect((await find(button('查看大图'))).querySelector('img')!.src).toContain('/images/1f33e.svg')
  await button('确认发布').click()
  await see('有图片没有上传成功，请点它重试，或者删除')
  willPick(await photo())
  await button('重新选择').click()
  await expect.poll(() => button('查看大图').all()).toHaveLength(2)
  await field('内容').fill('今天写完了')
  await expect.poll(() => getStore('newsDraft')).toMatchObject({ user_id: 1001, content1: '今天写完了' })
})

it('keeps a declined draft beside what is written instead', async () => {
  openApp(profile as never, { as: 'buyer', stored: { newsDraft: written(1001) } })
  await open(address)
  await page.getByRole('button', { name: '取消', exact: true }).click()
  // Writing after the refusal makes a second draft. The next visit offers this newer one first, so
  // declining it must lead to the question about the older one.
  await fill()
  await back()
  await open(address)
  await see('是否读取草稿?')
  await page.getByRole('button', { name: '取消', exact: true }).click()
  await see('还有一份草稿，是否读取?')
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await expect.element(field('标题')).toHaveValue('昨天写的')
})

it('never lets a photo alone take the place of what was saved', async () => {
  openApp(profile as never, { as: 'buyer', stored: { newsDraft: written(1001) } })
  const decline = () => page.getByRole('button', { name: '取消', exact: true }).click()
  const addPhoto = async () => {
    willPick(await photo())
    await button(/添加优质/).click()
    await expect.element(button('查看大图')).toBeVisible()
  }
  await open(address)
  await decline()
  await addPhoto()
  await back()
  // A photo without title or text goes to this second key, where it can't push out yesterday's
  // text. The cast lends the key the type of newsDraft.
  expect(getStore('newsDraftBeside' as 'newsDraft')).toMatchObject({ content1: '' })
  await open(address)
  await decline()
  await decline()
  await fill()
  await button('保存草稿').click()
  await back()
  await open(address)
  await decline()
  await decline()
  await addPhoto()
  await back()
  expect(getStore('newsDraftBeside' as 'newsDraft')).toMatchObject({ content1: '香\n真香' })
})

it('offers nobody else’s draft', async () => {
  openApp(address, { as: 'newcomer', stored: { newsDraft: written(1001) } })
  await fill()
  // query looks once and does not wait. The form has been filled by then, so a question about the
  // draft would have had time to appear.
  expect(page.getByRole('dialog').query()).toBeNull()
})

it('keeps the draft when the sign-in has expired, which clears the phone', async () => {
  const { world } = openApp(address, { as: 'buyer' })
  await fill()
  willPick(await photo())
  await button(/添加优质/).click()
  await expect.element(button('查看大图')).toBeVisible()
  await expect.poll(() => page.getByText(/\d+%/).query()).toBeNull()
  world.tokens.clear()
  await button('确认发布').click()
  await expect.poll(route).toBe('pages/login/loginOption')
  // An empty user_id shows that the storage was cleared, so the draft found next has outlived
  // that, still marked with its owner 1001.
  expect(getStore('user_id')).toBe('')
  expect(getStore('newsDraft')).toMatchObject({ user_id: 1001, formData: { tittle: '新米到了' }, content1: '香\n真香' })
})

it('changes a post, closes its page too, and leaves the draft of a new one alone', async () => {
  const { world } = openApp(profile as never, { as: 'buyer', stored: { newsDraft: written(1001) } })
  await button(/收到了自己认养的米/).click()
  await button('编辑').click()
  await button('编辑内容').click()
  await expect.element(field('内容')).toHaveValue('打开袋子先闻了一分钟。\n晚上煮了一锅，什么菜都没配。')
  await field('标题').fill('又改了一次')
  // Leaving keeps the change as a draft of this post, which the next edit offers. It must not land
  // in newsDraft, which is checked after publishing.
  await back()
  await button('编辑').click()
  await button('编辑内容').click()
  await see('是否读取草稿?')
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await expect.element(field('标题')).toHaveValue('又改了一次')
  await button('确认发布').click()
  await see('修改成功')
  expect(getStore('newsDraft')).toMatchObject({ formData: { tittle: '昨天写的' } })
  await expect.poll(route).toBe('package3/pages/community/userDetail')
  await expect.element(button(/又改了一次/)).toBeVisible()
  expect(world.articles.filter(({ tittle }) => tittle === '又改了一次')).toHaveLength(1)
})

it('publishes nothing when the post to be changed is gone', async () => {
  const { world } = openApp('/pages/home/home', { as: 'buyer' })
  const count = world.articles.length
  // With edit: 1 but no post handed over under 'space', there is nothing to edit, which
  // usePostForm reports as isLost.
  await open(address, { edit: 1 })
  await see('没有找到要修改的动态，请重新打开它')
  expect(button('确认发布').query()).toBeNull()
  expect(world.articles).toHaveLength(count)
})
