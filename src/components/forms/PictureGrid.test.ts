/*
 * Follows the pictures of a form from the picker to the storage, against a simulated server. Most
 * tests share openForm, whose array is both the grid's model and what states() reads; they pick
 * files through add and poll until the uploads settle. Refusals, lost uploads and ended
 * credentials are brought about by overriding answers or by changing the simulated world.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { reactive } from 'vue'
import { getStore, setStore, transport } from '@/host'
import { fingerTap, openApp } from '@/testing'
import { mount } from '@/testing/mount'
import { photo, willPick } from '@/testing/picker'
import { imageServer } from '@/utils/imageServer'
import { mostBytes } from '@/utils/shrink'
import { hasFailed, type MediaResource } from '@/utils/upload'
import PictureGrid from './PictureGrid.vue'

/** Shows the pictures of a form to somebody who is signed in. */
function openForm(props: object = {}) {
  const sandbox = openApp('/pages/home/home', { as: 'buyer' })
  const pictures = reactive<MediaResource[]>([])
  mount(PictureGrid, { modelValue: pictures, ...props })
  const add = async (...files: File[]) => {
    willPick(...files)
    await page.getByRole('button', { name: '添加图片' }).click()
  }
  // A picture is on its way for as long as it has a cancelUpload; once that is gone and nothing
  // failed, it has arrived.
  const states = () => pictures.map((one) => (hasFailed(one) ? 'failed' : one.cancelUpload ? 'on its way' : 'there'))
  return { ...sandbox, pictures, add, states }
}

it('has pictures cut one after the other, and uploads those that were not cancelled', async () => {
  const { add, pictures, states } = openForm({ max: 3, crop: { width: 800, height: 400 } })
  await add(await photo('a.JPG'), await photo('b.png'), await photo('c.jpg'))
  for (const answer of ['确定', '取消', '确定']) {
    await expect.element(page.getByRole('button', { name: '确定' })).toBeEnabled()
    // Nothing enters the form before the last picture is answered, so this holds in all three
    // rounds.
    expect(pictures).toHaveLength(0)
    await page.getByRole('button', { name: answer }).click()
  }
  await expect.poll(states).toEqual(['there', 'there'])
  // The names end in 1 and 2, as the cancelled picture takes no number, and a.JPG gets a small
  // extension.
  expect(pictures.map(({ onlinePath }) => onlinePath)).toEqual([
    expect.stringMatching(/\/image\/10\d{6}1001\d{5}1\.jpg$/),
    expect.stringMatching(/\/image\/10\d{6}1001\d{5}2\.jpg$/),
  ])
  const { width, height } = await createImageBitmap(await (await fetch(pictures[0]!.localPath)).blob())
  expect([width, height]).toEqual([800, 400])
})

it('refuses large and strange files, and stops when the form is full', async () => {
  const { add, states } = openForm({ max: 1 })
  // One byte more than the 10 MB allowed.
  await add(await photo('large.jpg', 10 * 1024 * 1024 + 1))
  await expect.element(page.getByText('资源大小超出10MB')).toBeVisible()
  await add(new File(['GIF'], 'moving.gif', { type: 'image/gif' }))
  await expect.element(page.getByText('请选择png、jpg、jpeg格式的图片')).toBeVisible()
  // The two refused files took up no place, so the single one is still free; this photo fills it
  // and the button goes.
  await add(await photo())
  await expect.poll(states).toEqual(['there'])
  expect(page.getByRole('button', { name: '添加图片' }).query()).toBeNull()
})

it('sends a photo smaller than the phone made it', async () => {
  const { add, states, world } = openForm()
  await add(await photo('large.png', 5 * 1024 * 1024))
  await expect.poll(states).toEqual(['there'])
  const [[key, file]] = [...world.files] as [[string, Blob]]
  // A PNG was picked, but what is stored is a JPEG.
  expect(key).toMatch(/\.jpg$/)
  expect(file.size).toBeLessThanOrEqual(mostBytes)
})

it('asks for a credential only when the last one has ended, or is refused by a storage whose clock is ahead', async () => {
  const { add, states, world } = openForm()
  await add(await photo())
  await expect.poll(states).toEqual(['there'])
  await add(await photo())
  await expect.poll(states).toEqual(['there', 'there'])
  expect(world.policies.size).toBe(1)

  // An expiration of 1 lies just after the start of 1970, so the stored credential has ended by
  // any clock.
  setStore('global_ossToken_AliYun', { ...(getStore('global_ossToken_AliYun') as object), expiration: 1 } as never)
  await add(await photo())
  await expect.poll(states).toEqual(['there', 'there', 'there'])
  expect(world.policies.size).toBe(2)

  // The storage now knows no credential, while the one kept here still seems valid. The upload
  // therefore fails once, and sending it again works only if a new credential is fetched.
  world.policies.clear()
  await add(await photo())
  await expect.poll(states).toEqual(['there', 'there', 'there', 'failed'])
  await page.getByRole('button', { name: '重新上传' }).click()
  await expect.poll(states).toEqual(['there', 'there', 'there', 'there'])
})

it('shows what did not arrive, beside what did, and sends it again', async () => {
  const { add, answer, states } = openForm()
  answer('/bucket', { status: 500 }, { times: 1 })
  await add(await photo(), await photo())
  // Either of the two uploads may meet the single error, so the states are sorted before they are
  // compared.
  await expect.poll(() => states().sort()).toEqual(['failed', 'there'])
  await page.getByRole('button', { name: '重新上传' }).click()
  await expect.poll(states).toEqual(['there', 'there'])
})

it('says so when there is no credential', async () => {
  const { add, answer, states } = openForm()
  answer('/api/system/oss/credential', { code: 500 })
  await add(await photo())
  await expect.element(page.getByText('上传失败', { exact: true })).toBeVisible()
  // The picture stays in the form as failed instead of vanishing.
  expect(states()).toEqual(['failed'])
})

it('shows the progress, and stops a picture that is removed', async () => {
  const { add, pictures } = openForm()
  const aborted = vi.fn()
  // The upload never settles, so the picture stands at 40% until it is removed and only the signal
  // can end it.
  transport.sendForm = (_url, _form, signal, onProgress) => {
    onProgress(40)
    signal.addEventListener('abort', aborted)
    return new Promise(() => {})
  }
  await add(await photo())
  await expect.element(page.getByText('40%')).toBeVisible()
  // Kept before the removal, since the array is empty afterwards and the picture's own state is
  // still to be looked at.
  const [picture] = pictures
  await page.getByRole('button', { name: '删除图片' }).click()
  expect(aborted).toHaveBeenCalled()
  await expect.poll(() => picture!.cancelUpload).toBeUndefined()
  expect(pictures).toHaveLength(0)
})

it('loses one picture by a double tap', async () => {
  openApp('/package3/pages/community/postEssay', { as: 'buyer' })
  willPick(await photo(), await photo(), await photo())
  await page.getByRole('button', { name: '添加优质' }).click()
  const remove = page.getByRole('button', { name: '删除图片' })
  const left = () => remove.elements().length
  await expect.poll(left).toBe(3)
  fingerTap(remove.first().element())
  await expect.poll(left).toBe(2)
  // The next picture has moved up, and this tap follows at once. It has to be refused, or a double
  // tap would take two pictures.
  expect(fingerTap(remove.first().element())).toBe(false)
  // After this pause a tap counts as a new one, and takes the count from 2 to 1.
  await new Promise((resolve) => setTimeout(resolve, 800))
  fingerTap(remove.first().element())
  await expect.poll(left).toBe(1)
})

it('sends the pictures of the back office to the main server', async () => {
  const { add, pictures, states } = openForm({ store: imageServer })
  // 450 × 1024 is 460,800, so both files are one byte too large. The photo can be made smaller and
  // arrives; these zero bytes are no picture that could be, so they fail with the message.
  const unreadable = new File([new Uint8Array(460_801)], 'raw.jpg', { type: 'image/jpeg' })
  await add(await photo('large.jpg', 460_801), unreadable)
  await expect.element(page.getByText('图片大小不能超过450k')).toBeVisible()
  await expect.poll(states).toEqual(['there', 'failed'])
  expect(pictures[0]!.onlinePath).toMatch(/\/bucket\/image\//)
})
