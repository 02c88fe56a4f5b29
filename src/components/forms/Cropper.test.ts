import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { openApp } from '@/testing'
import { mount } from '@/testing/mount'
import { photo, willPick } from '@/testing/picker'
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
