/*
 * Types into bare fields key by key and checks what the app-wide listeners do to the text, the
 * cursor and the focus.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { mount } from '@/testing/mount'

it('leaves the cursor where somebody types, also when the app corrects the text', async () => {
  const cut = ({ target }: Event) => {
    const field = target as HTMLInputElement
    // Drops leading zeros, then keeps digits, one point and two decimals: "012.345" becomes
    // "12.34".
    field.value = /^\d*\.?\d{0,2}/.exec(field.value.replace(/^0+(?=\d)/, ''))![0]
    field.setSelectionRange(9, 9) // some browsers do so even where the text stays the same
  }
  mount({ setup: () => () => [h('input', { type: 'tel' }), h('input', { onInput: cut })] })
  const [mobile, price] = page.getByRole('textbox').elements() as HTMLInputElement[]
  // The last keys show where the cursor stood. In the first row the space is taken out, the cursor
  // returns behind 138, and the 9 lands there. In the last one the second point cuts "12.50" to
  // "12.", and the 8 follows it.
  for (const [field, keys, text] of [
    [mobile, '13800001001{Home}{ArrowRight>3/} 9', '138900001001'],
    [mobile, '+86 138-0000-1001', '13800001001'],
    [price, '123{Home}098', '98123'],
    [price, '12.34{ArrowLeft}{ArrowLeft}56', '12.56'],
    [price, '12.345{Backspace}6', '12.36'],
    [price, '12.33{ArrowLeft}{ArrowLeft}34', '12.34'],
    [price, '12.50{ArrowLeft}{ArrowLeft}.8', '12.8'],
  ] as const) {
    await userEvent.clear(field!)
    await userEvent.type(field!, keys)
    expect(field!.value).toBe(text)
  }
})

it('closes the keyboard over what a search finds', async () => {
  const search = (event: Event) => event.preventDefault()
  mount({ setup: () => () => h('form', { onSubmit: search }, h('input', { enterkeyhint: 'search' })) })
  const field = page.getByRole('textbox')
  await userEvent.type(field, '菜市场')
  await expect.element(field).toHaveFocus()
  // Enter submits the form, and a listener for that takes the focus from the search field.
  await userEvent.keyboard('{Enter}')
  await expect.element(field).not.toHaveFocus()
})
