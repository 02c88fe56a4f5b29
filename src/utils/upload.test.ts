import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { photo } from '@/testing/picker'
import { settings } from './settings'
import { isOssImage } from './objectStorage'
import { fileExtension, imageToBase64, uploadAgain, uploadResource, type MediaResource } from './upload'

it.each([
  ['/a/b.c/Photo.JPG?x=.gif#y', 'jpg'],
  ['/folder.v2/photo', ''],
  ['photo.svg+xml', ''],
  ['photo', ''],
])('reads the extension of %s', (path, extension) => expect(fileExtension(path)).toBe(extension))

it.each([
  [`${settings.OSS_BUCKET_URL}/image/1.jpg`, true],
  [`${settings.OSS_BUCKET_URL}s/image/1.jpg`, false],
  ['https://elsewhere.example/bucket/1.jpg', false],
  ['image/1.jpg', false],
  ['', false],
])('tells whether %s lies in the bucket', (address, ours) => expect(isOssImage(address)).toBe(ours))

it('tries a picture again while another one is still on its way', async () => {
  const path = URL.createObjectURL(await photo())
  const picture = (extension: string) =>
    ({ resourceType: 'image', localPath: path, extension, onlinePath: '', uploadStatus: 1 }) as MediaResource
  const [slow, broken] = [picture('slow'), picture('broken')]
  let arrive = (_address: string) => {}
  const slowly = new Promise<string>((done) => (arrive = done))
  const sent = uploadResource([slow, broken], async () => ({ index }) => ({
    done: index ? Promise.reject(new Error('offline')) : slowly,
    abort() {},
  }))
  await expect.poll(() => broken.uploadStatus).toBe(3)
  await uploadAgain(broken, async () => () => ({ done: Promise.resolve('/image/2.jpg'), abort() {} }))
  expect(broken).toMatchObject({ uploadStatus: 2, onlinePath: '/image/2.jpg' })
  expect(slow.uploadStatus).toBe(1)
  arrive('/image/1.jpg')
  await sent
  expect([slow, broken]).toMatchObject([{ uploadStatus: 2 }, { uploadStatus: 2 }])
})

it('reads a picture of up to 450 kB as text', async () => {
  const picture = (size: number) => URL.createObjectURL(new Blob([new Uint8Array(size)], { type: 'image/png' }))
  expect(await imageToBase64(picture(460_800))).toMatch(/^data:image\/png;base64,AAAA/)
  await expect(imageToBase64(picture(460_801))).rejects.toThrow()
  await expect.element(page.getByText('图片大小不能超过450k')).toBeVisible()
})
