import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { checkRequired } from './forms'

it('asks for the first field that is empty', async () => {
  const rules = [
    { name: 'count' as const, tip: '请填写数量', isNum: true },
    { name: 'tags' as const, tip: '请选择标签' },
    { name: 'phone' as const, tip: '请填写电话' },
    { name: 'address' as const, tip: '请填写地址' },
  ]
  expect(checkRequired({ count: 0, tags: [], phone: '0', address: '村口' }, rules)).toBe(true)
  expect(checkRequired({ count: 0, tags: [], phone: '', address: '' }, rules)).toBe(false)
  await expect.element(page.getByText('请填写电话')).toBeVisible()
  expect(checkRequired({ count: NaN, tags: [], phone: '', address: '' }, rules)).toBe(false)
  await expect.element(page.getByText('请填写数量')).toBeVisible()
})
