/*
 * Drives the two popups of the buying sheet in a browser: each is mounted alone, worked through
 * its fields and buttons, and judged by what it hands to its callback.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { mount } from '@/testing/mount'
import type { GoodsService } from './goods'
import QuantityInput from './QuantityInput.vue'
import ServicePicker from './ServicePicker.vue'

it('takes whole quantities that are in stock', async () => {
  const onConfirm = vi.fn()
  mount(QuantityInput, { val: 3, stock: 25, onConfirm })
  const field = page.getByRole('textbox', { name: '数量' })
  await expect.element(field).toHaveValue('3')

  // Submits the form itself, so the check on the typed text runs as it would for the button.
  const enter = async (typed: string) => {
    await field.fill(typed)
    field.element().closest('form')!.requestSubmit() // a toast may still cover the button
  }
  for (const typed of ['0', '012', '1.5', '-3', '']) {
    await enter(typed)
    await expect.element(page.getByText('请填写正确！')).toBeVisible()
  }
  // With 25 in stock, 26 is one too many and 25 is the highest that passes.
  await enter('26')
  await expect.element(page.getByText('库存不足')).toBeVisible()
  expect(onConfirm).not.toHaveBeenCalled()
  await enter('25')
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(25)
})

it('gives one service or none', async () => {
  const list: GoodsService[] = [
    { service_id: 1, name: '真空小包装', price: 300 },
    { service_id: 2, name: '现磨成粉', price: 0 },
  ]
  const onDrapServeBtn = vi.fn()
  const { open } = mount(ServicePicker, { list, serviceId: 2, onDrapServeBtn }) as unknown as { open(): void }
  const choose = async (...names: string[]) => {
    open()
    for (const name of [...names, '确定']) await page.getByRole('button', { name }).click()
    // The latest call belongs to the confirmation just clicked.
    return onDrapServeBtn.mock.lastCall![0]
  }
  expect(await choose()).toEqual(list[1])
  // Service 2 is chosen at the start, so tapping it takes it back, and none is told as an empty
  // object.
  expect(await choose('现磨成粉')).toEqual({})
  expect(await choose('真空小包装')).toEqual(list[0])
})
