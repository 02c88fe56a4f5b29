/*
 * Checks the member's QR code by reading it back from the canvas, as another phone would, instead
 * of comparing pixels. The other tests cover a member without a code and a picture that cannot be
 * saved.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { readCode } from '@/host/barcodes'
import { openApp } from '@/testing'
import { usePhone } from '@/testing/device'

/** What a phone reads from another one's screen, once the logo covers the middle. */
async function drawnText() {
  const canvas = document.querySelector('canvas')
  // Equal red and blue mean a grey, black or empty pixel, or no canvas at all, where both are
  // undefined. The logo is not there yet, so nothing is returned and the poll tries again.
  const [red, , blue] = canvas?.getContext('2d')!.getImageData(365, 450, 1, 1).data ?? []
  if (red === blue) return
  // Shrinks the whole canvas to the size of a code on a screen, so that it has to be readable
  // there too.
  const screen = Object.assign(document.createElement('canvas'), { width: 280, height: 280 })
  screen.getContext('2d')!.drawImage(canvas!, 0, 0, 280, 280)
  return (await readCode(screen))?.text
}

it.each([
  ['the member’s own text', '/pages/qrcode/qrcode', '禾友/1001/林晓雨'],
  ['the user’s id for an account book', '/pages/qrcode/qrcode?add=0', '1001'],
] as const)('draws %s', async (_, address, text) => {
  const { answer } = openApp('/pages/home/home', { as: 'buyer' })
  answer('/api/memberInfo', { code: 200, data: { memberInfo: { qrcode: '禾友/1001/林晓雨' } } })
  // Going by the hash, after `answer`, makes sure that the page's first request gets the replaced
  // record.
  location.hash = address
  await expect.poll(drawnText).toBe(text)
})

it('draws no code for whom the server has given none', async () => {
  const { answer } = openApp('/pages/home/home', { as: 'buyer' })
  // The record arrives but has no `qrcode`; that counts as a failed load, not as an empty code to
  // draw.
  answer('/api/memberInfo', { code: 200, data: { memberInfo: {} } })
  location.hash = '/pages/qrcode/qrcode'
  await expect.element(page.getByText('没有加载出来，点这里再试')).toBeVisible()
  expect(document.querySelector('canvas')).toBeNull()
})

it('asks for the album when the code cannot be saved', async () => {
  const openSettings = vi.fn(async () => {})
  // The permission is granted, so it is the failing `toBlob` below that leads to the question.
  usePhone('android', { openSettings, hasPermission: async () => true })
  const canvas = vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation(() => {
    throw new Error('no leave')
  })
  // The prototype serves every canvas in this browser page, so the spy must go even if the test
  // fails.
  onTestFinished(() => canvas.mockRestore())
  openApp('/pages/qrcode/qrcode', { as: 'buyer' })
  await page.getByRole('button', { name: '保存图片' }).click()
  await expect.element(page.getByText('需要您授权保存相册')).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.element(page.getByText('获取权限成功,再次保存图片即可成功')).toBeVisible()
  expect(openSettings).toHaveBeenCalledOnce()
  await page.getByRole('button', { name: '确认' }).click()
})
