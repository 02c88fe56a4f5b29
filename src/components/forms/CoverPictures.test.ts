/*
 * Drives the picker and the cutting dialog of a form whose first picture is the cover, and reads
 * the outcome from the reactive array that the component shares with the test.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { reactive } from 'vue'
import { openApp } from '@/testing'
import { mount } from '@/testing/mount'
import { photo, willPick } from '@/testing/picker'
import { storedImage, type MediaResource } from '@/utils/upload'
import CoverPictures from './CoverPictures.vue'

it('drops all that was picked with a cancelled picture, and makes another one the cover', async () => {
  openApp('/pages/home/home', { as: 'farmer' })
  const pictures = reactive<MediaResource[]>([storedImage('/images/1f33e.svg')])
  mount(CoverPictures, { modelValue: pictures, crop: { width: 960, height: 540 } })
  const places = page.getByRole('button', { name: '添加图片' })
  expect(places.elements()).toHaveLength(4)

  async function pick(...answers: string[]) {
    willPick(...(await Promise.all(answers.map(() => photo()))))
    await places.first().click()
    for (const answer of answers) {
      await expect.element(page.getByRole('button', { name: '确定' })).toBeEnabled()
      await page.getByRole('button', { name: answer }).click()
    }
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  }
  // The first cut is confirmed, yet cancelling the second drops both, so only the stored picture
  // is left.
  await pick('确定', '取消')
  expect(pictures).toHaveLength(1)

  await pick('确定', '确定')
  await expect.poll(() => pictures.map(({ onlinePath }) => Boolean(onlinePath))).toEqual([true, true, true])
  const [first, second, third] = pictures.map(({ onlinePath }) => onlinePath)
  // The second of these buttons belongs to the third picture, as the expected order shows; the
  // other two keep their order behind the new cover.
  await page.getByRole('button', { name: '设为封面' }).nth(1).click()
  expect(pictures.map(({ onlinePath }) => onlinePath)).toEqual([third, first, second])
})
