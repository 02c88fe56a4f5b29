/*
 * Types into a field of at most 6 units, where a Chinese character counts 2, and compares what it
 * shows with what it reports.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { mount } from '@/testing/mount'
import TextInput from './TextInput.vue'

function openForm() {
  const text = ref('')
  const keep = (typed: string) => (text.value = typed)
  mount({ setup: () => () => h(TextInput, { modelValue: text.value, maxLength: 6, 'onUpdate:modelValue': keep }) })
  return { text, field: page.getByRole('textbox') }
}

it('counts Chinese characters twice, cuts what is too long, and puts the text back on an emoji', async () => {
  const { text, field } = openForm()
  // The rows build on each other: 'abc稻花' would be 3 + 4 = 7, so 'abc稻' stays, and the emoji in
  // the next row brings back just that text.
  for (const [typed, kept] of [
    ['稻花香', '稻花香'],
    ['稻花香里', '稻花香'],
    ['abc稻花', 'abc稻'],
    ['abc稻😀', 'abc稻'],
    ['abcdefg', 'abcdef'],
  ]) {
    await userEvent.fill(field, typed!)
    await expect.element(field).toHaveValue(kept)
    expect(text.value).toBe(kept)
  }
})

it('waits for an input method to finish', () => {
  const { text, field } = openForm()
  const input = field.element() as HTMLInputElement
  input.dispatchEvent(new CompositionEvent('compositionstart'))
  input.value = "稻花xiang'li"
  input.dispatchEvent(new Event('input')) // old iPhones don't tell that it is being composed
  // Longer than allowed, but cutting it now would break the unfinished word; the limit applies at
  // compositionend.
  expect(input.value).toBe("稻花xiang'li")
  input.value = '稻花香里'
  input.dispatchEvent(new CompositionEvent('compositionend'))
  expect(input.value).toBe('稻花香')
  expect(text.value).toBe('稻花香')
})
