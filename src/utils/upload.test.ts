/*
 * Follows a picture from its file name to its stored address, and checks that forms wait for it.
 * The retry test passes uploadResource stores whose promises it settles itself, while the form
 * tests open the app with a draft that holds a failed picture.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import type { Address, Stored } from '@/host'
import { openApp, see } from '@/testing'
import { photo } from '@/testing/picker'
import { settings } from './settings'
import { isOssImage } from './objectStorage'
import { fileExtension, hasFailed, imageToBase64, newResource, storedImage, uploadResource } from './upload'

// Query and fragment go first, so ".gif" doesn't count. A slash or a plus after the last dot means
// that there is no extension.
it.each([
  ['/a/b.c/Photo.JPG?x=.gif#y', 'jpg'],
  ['/folder.v2/photo', ''],
  ['photo.svg+xml', ''],
  ['photo', ''],
])('reads the extension of %s', (path, extension) => expect(fileExtension(path)).toBe(extension))

// The second address starts with the bucket's whole text but goes on with another letter, so a
// plain comparison of beginnings would wrongly accept it.
it.each([
  [`${settings.OSS_BUCKET_URL}/image/1.jpg`, true],
  [`${settings.OSS_BUCKET_URL}s/image/1.jpg`, false],
  ['https://elsewhere.example/bucket/1.jpg', false],
  ['image/1.jpg', false],
  ['', false],
])('tells whether %s lies in the bucket', (address, ours) => expect(isOssImage(address)).toBe(ours))

it('tries a picture again while another one is still on its way', async () => {
  const path = URL.createObjectURL(await photo())
  const picture = (extension: string) => newResource({ path, name: `photo.${extension}`, size: 1, type: 'image/jpeg' })
  const [slow, broken] = [picture('slow'), picture('broken')]
  let arrive = (_address: string) => {}
  const slowly = new Promise<string>((done) => (arrive = done))
  // The index counts within the pictures of this run: 0 waits for arrive, 1 is refused.
  const sent = uploadResource([slow, broken], async () => ({ index }) => ({
    done: index ? Promise.reject(new Error('offline')) : slowly,
    abort() {},
  }))
  // uploadResource sets cancelUpload before it first waits, so this turns true only once the
  // broken picture was refused.
  await expect.poll(() => hasFailed(broken)).toBe(true)
  // The slow picture still has its cancelUpload, so this run passes over it and sends just the
  // broken one.
  await uploadResource([slow, broken], async () => () => ({ done: Promise.resolve('/image/2.jpg'), abort() {} }))
  expect(broken.onlinePath).toBe('/image/2.jpg')
  expect(slow.onlinePath).toBe('')
  arrive('/image/1.jpg')
  await sent
  expect(slow.onlinePath).toBe('/image/1.jpg')
})

it('reads a picture of up to 450 kB as text', async () => {
  const picture = (size: number) => URL.createObjectURL(new Blob([new Uint8Array(size)], { type: 'image/png' }))
  // 450 * 1024 is 460,800, the largest size that passes; three zero bytes read AAAA in base64.
  expect(await imageToBase64(picture(460_800))).toMatch(/^data:image\/png;base64,AAAA/)
  await expect(imageToBase64(picture(460_801))).rejects.toThrow()
  await expect.element(page.getByText('图片大小不能超过450k')).toBeVisible()
})

const taken = await photo()
/**
 * It has neither an address nor cancelUpload, which is what hasFailed looks for.
 */
const failed = newResource({ path: URL.createObjectURL(taken), name: taken.name, size: taken.size, type: taken.type })
/**
 * In seconds, a day ahead, so that the activity lies in the future; it lasts 7200, two hours.
 */
const next = Math.floor(Date.now() / 1000) + 86_400
const forms: [name: string, address: Address, send: string, draft: { [Key in keyof Stored]?: object }][] = [
  [
    'post',
    '/package3/pages/community/postEssay',
    '确认发布',
    { newsDraft: { formData: { tittle: '' }, content1: '', arrimg1: [failed] } },
  ],
  [
    'activity',
    '/package2/pages/activity/release/release',
    '发布',
    {
      releaseAdd: {
        arrimg: [failed],
        tittle: '收花生',
        datetimerange: [next, next + 7200],
        classes: '510000-510100-510184',
        address1: '竹艺村12号',
        content: '现拔现煮',
        path: '/images/1f33e.svg',
        cate_id: 12,
      },
    },
  ],
  [
    'goods',
    '/manager/pages/shop/add/add',
    '提交申请',
    {
      shopDraft: {
        coverList: [storedImage('/images/1f33e.svg')],
        name: '冬笋',
        cate_id: 1,
        specificationList: [{ name: '一袋', price: '20', num: '3', header: '' }],
        infoImgList: [failed],
      },
    },
  ],
  ['dish', '/manager/pages/canteen/uploadMenu/uploadMenu', '提交申请', { menuDraft: { coverList: [failed] } }],
]
it.each(forms)('publishes no %s while a picture has failed, or is on its way', async (_, address, send, stored) => {
  const { answer } = openApp(address, { as: 'farmer', stored: stored as Partial<Stored> })
  await page.getByRole('button', { name: '确认', exact: true }).click() // the draft comes back
  const button = page.getByRole('button', { name: send, exact: true }).last()
  await button.click()
  // A failed picture meets both of the pictureChecks, as it has no address either; the one about
  // failure stands first.
  await see('有图片没有上传成功，请点它重试，或者删除')
  // A minute's delay keeps the retry on its way while the form is sent again.
  answer('/*', { delay: 60_000 })
  await page.getByRole('button', { name: '重新上传' }).click()
  // The retry has set cancelUpload, so only the check for a missing address still holds.
  await button.click()
  await see('图片上传中')
})
