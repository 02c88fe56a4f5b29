/*
 * Mounts a consent line with a document link in its text and counts the ticks it asks for, with
 * and without boxOnly.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { mount } from '@/testing/mount'
import ConsentLine from './ConsentLine.vue'
import DocumentLink from '@/components/DocumentLink.vue'

it.each([
  { boxOnly: false, byText: true },
  { boxOnly: true, byText: false },
])(
  'is ticked by its box, by its text only where that is wanted, never by a link: $boxOnly',
  async ({ boxOnly, byText }) => {
    let ticks = 0
    const text = () => ['我已阅读并同意', h(DocumentLink, { page: '/pages/home/home' }, () => '《须知》')]
    mount({
      // The value stays false whatever is emitted, so ticks counts requests to change and adds up
      // over the three clicks.
      render: () => h(ConsentLine, { modelValue: false, 'onUpdate:modelValue': () => ticks++, boxOnly }, text),
    })
    await page.getByRole('button', { name: '《须知》' }).click()
    expect(ticks).toBe(0)
    await page.getByText('我已阅读并同意').click()
    expect(ticks).toBe(byText ? 1 : 0)
    await page.getByRole('checkbox').click()
    expect(ticks).toBe(byText ? 2 : 1)
  },
)
