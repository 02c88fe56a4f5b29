/*
 * Runs the cutting dialog in a real browser, from the picked photo to the cut file. One test goes
 * through the image server and its upload; the others call crop directly and judge the result by
 * the colour of a pixel drawn back onto a canvas.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { readFile } from '@/host'
import { openApp } from '@/testing'
import { mount } from '@/testing/mount'
import { photo, willPick } from '@/testing/picker'
import { useCropper } from '@/utils/crop'
import { useImageServer } from '@/utils/imageServer'
import Cropper from './Cropper.vue'

it('keeps the cut picture until the main server has it', async () => {
  const { answer, world } = openApp('/pages/home/home', { as: 'farmer' })
  let cover: string | undefined
  mount({
    setup() {
      const { cropComponent, choosePicture } = useImageServer()
      const choose = async () => (cover = await choosePicture({ width: 960, height: 540 }, 2))
      return () => [h('button', { onClick: choose }, '选择封面'), h(Cropper, { crop: cropComponent })]
    },
  })
  // Only the first upload is refused. The dialog has to stay open with its cut, because the second
  // press below sends it without picking again.
  answer('/api/imageUpload', { code: 400, message: '图片不清楚' }, { times: 1 })
  willPick(await photo())
  await page.getByRole('button', { name: '选择封面' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect.element(page.getByText('图片不清楚')).toBeVisible()
  expect(cover).toBeUndefined()

  await page.getByRole('button', { name: '确定' }).click()
  await expect.poll(() => cover).toMatch(/\/bucket\/image\//)
  expect(world.files.size).toBe(1)
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

/** A page that cuts pictures. */
function mountCropper() {
  // It is assigned while mount runs setup, so it is set by the time it is returned.
  let crop!: ReturnType<typeof useCropper>['crop']
  mount({
    setup() {
      const { cropComponent, ...cropper } = useCropper()
      crop = cropper.crop
      return () => h(Cropper, { crop: cropComponent })
    },
  })
  return crop
}

it('begins with as much of a photo as has the frame’s shape', async () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 300 })
  const brush = canvas.getContext('2d')!
  brush.fillStyle = '#f00'
  // The frame is 16:9, so a cut of the full width is 400 by 225 and keeps this strip at the left
  // edge. A narrower, centred cut would lose it.
  brush.fillRect(0, 0, 20, 300)
  const crop = mountCropper()
  const done = crop([{ path: canvas.toDataURL(), name: 'photo.png', size: 1, type: '' }], { width: 960, height: 540 })
  await page.getByRole('button', { name: '确定' }).click()
  const [cut] = await done
  brush.drawImage(await createImageBitmap(await readFile(cut!.path)), 0, 0, 400, 300)
  expect(brush.getImageData(10, 150, 1, 1).data[1]).toBeLessThan(50) // red, not white
})

it('cuts an upright photo that is larger than what iPhones draw', async () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 5712, height: 4284 })
  const brush = canvas.getContext('2d')!
  brush.fillStyle = '#f00'
  brush.fillRect(0, 0, canvas.width, canvas.height)
  const lying = await new Promise<Blob>((done) => canvas.toBlob((content) => done(content!), 'image/jpeg'))
  const upright = [
    0xff,
    0xe1,
    0,
    34,
    ...new TextEncoder().encode('Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06'),
  ]
  // The Exif segment has to stand right after the two bytes with which a JPEG begins; it declares
  // the lying pixels to be an upright photo.
  const parts = [lying.slice(0, 2), new Uint8Array([...upright, 0, 0, 0, 0, 0, 0]), lying.slice(2)]
  const path = URL.createObjectURL(new Blob(parts, { type: 'image/jpeg' }))
  // Setting the width empties the canvas, so the red that is found at the end can come only from
  // the cut.
  canvas.width = 1

  const { drawImage } = CanvasRenderingContext2D.prototype
  // Imitates a canvas that silently stays blank above 2^24 (16,777,216) pixels. The photo has 5712
  // × 4284 = 24,470,208, so drawing it whole onto a canvas of its own size would leave nothing to
  // cut.
  const drawn = vi.spyOn(CanvasRenderingContext2D.prototype, 'drawImage').mockImplementation(function (
    this: CanvasRenderingContext2D,
    ...what: unknown[]
  ) {
    if (this.canvas.width * this.canvas.height <= 2 ** 24) Reflect.apply(drawImage, this, what)
  })
  onTestFinished(() => drawn.mockRestore())
  const done = mountCropper()([{ path, name: 'photo.jpg', size: 1, type: '' }], { width: 800, height: 800 })
  await page.getByRole('button', { name: '确定' }).click()
  const [cut] = await done
  brush.drawImage(await createImageBitmap(await readFile(cut!.path)), 0, 0)
  expect(brush.getImageData(0, 0, 1, 1).data[1]).toBeLessThan(50) // red, not white
})
