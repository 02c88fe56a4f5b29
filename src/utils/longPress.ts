/*
 * Calls an element's handler after a press of half a second or on the browser's contextmenu event.
 * Pointer events start and cancel a timer; it and contextmenu meet in one function, which a flag
 * lets through once per pointerdown. An update swaps the handler without adding listeners.
 */
import type { Directive } from 'vue'

const presses = new WeakMap<HTMLElement, (element: HTMLElement) => void>()

/** The click at the end of a long press is none. */
function swallowClick() {
  const swallow = (event: Event) => {
    event.preventDefault()
    event.stopPropagation()
  }
  addEventListener('click', swallow, { capture: true, once: true })
  // If no click follows, as after a right click, the next pointerdown removes the listener, so
  // that the next tap isn't lost.
  addEventListener('pointerdown', () => removeEventListener('click', swallow, true), { capture: true, once: true })
}

/** `v-long-press="openMenu"`: for a finger that rests on an element, or a right click, in place of the browser's own menu. */
export const vLongPress: Directive<HTMLElement, (element: HTMLElement) => void> = {
  mounted(element, { value }) {
    presses.set(element, value)
    Object.assign(element.style, { webkitTouchCallout: 'none', webkitUserSelect: 'none', userSelect: 'none' })

    let timer = 0
    let start = { x: 0, y: 0 }
    let isDone = false
    const cancel = () => clearTimeout(timer)
    function press() {
      cancel()
      if (isDone) return
      isDone = true
      swallowClick()
      presses.get(element)!(element)
    }
    element.addEventListener('pointerdown', ({ x, y, button }) => {
      start = { x, y }
      isDone = false
      if (!button) timer = window.setTimeout(press, 500)
    })
    element.addEventListener('pointermove', ({ x, y }) => {
      // A finger trembles: moved by 6 and 8 it is exactly 10 away and still presses, by 6 and 9 it
      // cancels.
      if (Math.hypot(x - start.x, y - start.y) > 10) cancel()
    })
    for (const end of ['pointerup', 'pointercancel', 'pointerleave']) element.addEventListener(end, cancel)
    element.addEventListener('contextmenu', (event) => {
      event.preventDefault()
      press()
    })
  },
  updated: (element, { value }) => void presses.set(element, value),
}
