import { expect, it } from 'vitest'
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

it('begins with as much of a photo as has the frame’s shape', async () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 300 })
  const brush = canvas.getContext('2d')!
  brush.fillStyle = '#f00'
  brush.fillRect(0, 0, 20, 300)
  let crop!: ReturnType<typeof useCropper>['crop']
  mount({
    setup() {
      const { cropComponent, ...cropper } = useCropper()
      crop = cropper.crop
      return () => h(Cropper, { crop: cropComponent })
    },
  })
  const done = crop([{ path: canvas.toDataURL(), name: 'photo.png', size: 1, type: '' }], { width: 960, height: 540 })
  await page.getByRole('button', { name: '确定' }).click()
  const [cut] = await done
  brush.drawImage(await createImageBitmap(await readFile(cut!.path)), 0, 0, 400, 300)
  expect(brush.getImageData(10, 150, 1, 1).data[1]).toBeLessThan(50) // red, not white
})
