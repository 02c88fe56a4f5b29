/*
 * Checks how forms refuse incomplete input and how number fields select their content on focus.
 * Small mounted inputs serve for the focus, and the app's own shop form for the scrolling.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { openApp } from '@/testing'
import { mount } from '@/testing/mount'
import { checkRequired, passes, selectAll, type Check } from './forms'

it('asks for the first field that is empty', async () => {
  const rules = [
    { name: 'count' as const, tip: '请填写数量', isNum: true },
    { name: 'tags' as const, tip: '请选择标签' },
    { name: 'phone' as const, tip: '请填写电话' },
    { name: 'address' as const, tip: '请填写地址' },
  ]
  // Zero is enough for a field with `isNum`, an empty list passes, and "0" as text counts as
  // filled in.
  expect(checkRequired({ count: 0, tags: [], phone: '0', address: '村口' }, rules)).toBe(true)
  expect(checkRequired({ count: 0, tags: [], phone: '', address: '' }, rules)).toBe(false)
  await expect.element(page.getByText('请填写电话')).toBeVisible()
  // NaN counts as empty even with `isNum`. Count stands before phone in the rules, so its tip
  // comes first.
  expect(checkRequired({ count: NaN, tags: [], phone: '', address: '' }, rules)).toBe(false)
  await expect.element(page.getByText('请填写数量')).toBeVisible()
})

it('brings the field into sight that it speaks of', async () => {
  openApp('/manager/pages/shop/add/add?id=66001', { as: 'farmer' })
  const checks: [field: string, check: Check][] = [
    ['图文描述', [true, '请上传图文描述']],
    ['商品标题', [true, '请填写标题', { label: '商品标题' }]],
    ['代理佣金', [true, '代理佣金要在0到100之间']],
    ['商品规格', [true, '请填写规格', { label: '商品规格' }]],
  ]
  for (const [name, check] of checks) {
    const field = page.getByText(name).first()
    await expect.element(field).toBeInTheDocument()
    // Each field must be out of sight before its check, so the order of the list matters:
    // neighbours need to lie far apart on the page.
    await expect.element(field).not.toBeInViewport()
    expect(passes([check])).toBe(false)
    await expect.element(field).toBeInViewport()
  }
})

it('puts a typed number in the place of the old one, but goes on with it after a look at another app', async () => {
  mount({ setup: () => () => h('input', { value: '5', onFocus: selectAll }) })
  const field = page.getByRole('textbox')
  await field.click()
  await userEvent.keyboard('12')
  // The window loses focus, not the field, which then gets a second focus event. Selecting again
  // would let the 3 replace the 12.
  dispatchEvent(new Event('blur'))
  field.element().dispatchEvent(new Event('focus'))
  await userEvent.keyboard('3')
  await expect.element(field).toHaveValue('123')
})

it('leaves the cursor in the second field that somebody taps on before the first is ready', async () => {
  mount({ setup: () => () => ['1', '2'].map((value) => h('input', { value, onFocus: selectAll })) })
  const focused: EventTarget[] = []
  document.addEventListener('focusin', ({ target }) => focused.push(target!))
  const fields = page.getByRole('textbox').elements() as HTMLInputElement[]
  for (const field of fields) field.focus()
  // Gives delayed selecting time to run. A third entry in the list would mean that the first field
  // took the cursor back.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(focused).toEqual(fields)
})
