import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { settings } from './settings'
import { isOssImage } from './objectStorage'
import { fileExtension, imageToBase64 } from './upload'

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

it('reads a picture of up to 450 kB as text', async () => {
  const picture = (size: number) => URL.createObjectURL(new Blob([new Uint8Array(size)], { type: 'image/png' }))
  expect(await imageToBase64(picture(460_800))).toMatch(/^data:image\/png;base64,AAAA/)
  await expect(imageToBase64(picture(460_801))).rejects.toThrow()
  await expect.element(page.getByText('图片大小不能超过450k')).toBeVisible()
})
