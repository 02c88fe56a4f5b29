import { ref } from 'vue'

/** How much of the app's foot the phone's keyboard covers, in px. Where it makes the window smaller, that is nothing. */
export const keyboardHeight = ref(0)

const visible = window.visualViewport

function measure() {
  const { height, offsetTop, scale } = visible!
  if (scale > 1.01) return // somebody zooms with two fingers
  keyboardHeight.value = Math.max(0, Math.round(innerHeight - height - offsetTop))
}
visible?.addEventListener('resize', measure)
visible?.addEventListener('scroll', measure)

// Where the keyboard makes the window smaller, the foot of a page moves up and may cover the field that is typed in.
addEventListener('resize', () => {
  const field = document.activeElement
  if (field?.matches('input, textarea, [contenteditable]')) field.scrollIntoView({ block: 'nearest' })
})

document.addEventListener(
  'input',
  ({ target: field }) => {
    if (!(field instanceof HTMLInputElement) || field.selectionEnd === null) return
    const { value: typed, selectionEnd: cursor } = field
    // Every number that the app asks for is a mobile one: it may be pasted as contacts have it, such as +86 138-0000-1001.
    if (field.type === 'tel') field.value = typed.replace(/[\s\p{Cf}-]/gu, '').replace(/^(\+86|86(?=1\d{10}))/, '')

    /** Where the app corrects what is typed, the browser moves the cursor to the end. */
    const putBack = () => {
      if (field !== document.activeElement) return
      const [before, behind] = [typed.slice(0, cursor), typed.slice(cursor)]
      const isMoved = !field.value.startsWith(before) && field.value.endsWith(behind)
      const place = isMoved ? field.value.length - behind.length : cursor
      if (field.selectionEnd !== place) field.setSelectionRange(place, place)
    }
    // Once the page has read it. What Vue sends after a composed word doesn't bubble.
    field.addEventListener('input', putBack, { once: true })
  },
  true,
)

// What has been found would lie behind the keyboard.
addEventListener('submit', () => document.querySelector<HTMLElement>('[enterkeyhint=search]:focus')?.blur(), true)
