/*
 * Drives the search field through composition events and plain typing, under a parent that keeps
 * the text in a ref and logs it at each `search` event.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { mount } from '@/testing/mount'
import SearchRow from './SearchRow.vue'

it('asks for everything once the text is deleted, but not while a word is composed', async () => {
  const text = ref('')
  const asked: string[] = []
  const keep = (typed: string) => (text.value = typed)
  // Logs the model as it is at that moment, so an empty entry also proves that the update came
  // before the search.
  const search = () => asked.push(text.value)
  mount({ setup: () => () => h(SearchRow, { modelValue: text.value, 'onUpdate:modelValue': keep, onSearch: search }) })
  const field = page.getByRole('searchbox')
  const input = field.element() as HTMLInputElement

  input.dispatchEvent(new CompositionEvent('compositionstart'))
  for (const typed of ['dami', '', '大米']) {
    input.value = typed // Safari empties the field before it puts the word in
    input.dispatchEvent(new InputEvent('input', { bubbles: true, isComposing: true }))
  }
  input.dispatchEvent(new CompositionEvent('compositionend', { bubbles: true }))
  expect([text.value, asked]).toEqual(['大米', []])

  await userEvent.clear(field)
  expect(asked).toEqual([''])

  await userEvent.type(field, '大米')
  // This composition never ends: the button has to empty both the model and the field even then,
  // and ask a second time.
  input.dispatchEvent(new CompositionEvent('compositionstart'))
  await page.getByRole('button', { name: '清空' }).click()
  expect([text.value, input.value, asked]).toEqual(['', '', ['', '']])
})
