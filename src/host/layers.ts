import { computed, nextTick, shallowReactive, watch, type ShallowRef } from 'vue'

/**
 * What lies over a page until it is answered or closed: sheets, questions, the phone's own screens. The phone's
 * back key closes the one on top, nothing behind it can be reached, and the focus comes back from it.
 */
interface Layer {
  /** Only the phone's back key minds it: what lies around it stays in reach. */
  forKey?: boolean
  /** Missing when it lies over the whole app. Else it belongs to the page that holds it, and is covered with it. */
  element?: HTMLElement
  /** Closes it as a tap beside it does; may also refuse. */
  close: () => void
}
export const layers = shallowReactive<Layer[]>([])
export const appCovered = computed(() => layers.some(({ element }) => !element))

export const topLayer = () => layers.filter(({ element }) => !element?.closest('.covered')).at(-1)

/** Closes the questions and screens over a page that leaves. */
export const closeScreens = () => layers.filter(({ element }) => !element).forEach(({ close }) => close())

// Chrome 94 to 101 and iOS 15.4 don't know `inert`: there it keeps taps away, and screen readers.
if (!('inert' in HTMLElement.prototype)) {
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    get(this: HTMLElement) {
      return this.hasAttribute('inert')
    },
    set(this: HTMLElement, away: boolean) {
      this.toggleAttribute('inert', Boolean(away))
      this.ariaHidden = away ? 'true' : null
    },
  })
  const style = document.head.appendChild(document.createElement('style'))
  style.textContent = '[inert], [inert] * { pointer-events: none !important }'
}

let outOfReach: HTMLElement[] = []
/** In each page only its uppermost layer can be reached. */
function coverRest() {
  for (const part of outOfReach) part.inert = false
  outOfReach = []
  const covering = layers.filter(({ forKey }) => !forKey)
  const tops = new Map(covering.map(({ element }) => [element?.closest('.page'), element]))
  for (const [page, top] of tops) {
    for (let part = page && top; part && part !== page; part = part.parentElement!) {
      const others = Array.from(part.parentElement!.children as HTMLCollectionOf<HTMLElement>)
      outOfReach.push(...others.filter((other) => other !== part && !other.inert))
    }
  }
  for (const part of outOfReach) part.inert = true
}

let lastTap = { at: 0, x: 0, y: 0, place: null as Element | null }
/** The second tap of a double tap must not hit what the first one has opened or uncovered, nor a third one. */
function dropSecond(event: MouseEvent) {
  const { detail, clientX: x, clientY: y, target } = event
  if (!detail || (event as PointerEvent).pointerType === 'mouse') return // that was no finger
  const at = Date.now()
  const isQuick = at - lastTap.at < 300 && Math.hypot(x - lastTap.x, y - lastTap.y) < 24
  const hit = (target as Element).closest('.popup, .van-dialog, .page')
  const place = isQuick ? lastTap.place : hit
  lastTap = { at, x, y, place }
  if (place === hit) return
  event.preventDefault()
  event.stopImmediatePropagation()
}
addEventListener('click', dropSecond, true)

// Safari gives no focus to a button that is tapped.
let tapped: HTMLElement | null = null
addEventListener('click', ({ target }) => (tapped = (target as Element).closest?.('a, button, [tabindex]')), true)
export const focusedElement = () => {
  const active = document.activeElement as HTMLElement | null
  return active?.matches('body, .view') ? tapped : active
}

/** Takes the focus into a page or a layer, unless one of its fields has it already. */
export function focusOn(place: HTMLElement, first = place) {
  if (place.contains(document.activeElement)) return
  if (!first.hasAttribute('tabindex')) first.tabIndex = -1
  first.focus({ preventScroll: true })
}

/** To be called when something opens over a page, or over the whole app; the returned function tells that it has closed. */
export function openLayer(close: () => void, element?: HTMLElement) {
  const layer = { element, close }
  const opener = focusedElement()
  layers.push(layer)
  coverRest()
  if (element) focusOn(element, element.querySelector<HTMLElement>('[role=dialog]') ?? element)
  return async () => {
    if (!layers.includes(layer)) return
    layers.splice(layers.indexOf(layer), 1)
    coverRest()
    await nextTick()
    const now = document.activeElement
    if (!now?.closest('.page') || element?.contains(now)) opener?.focus({ preventScroll: true })
  }
}

/** Makes an element of a component a layer, as long as it is there. */
export const useLayer = (element: Readonly<ShallowRef<HTMLElement | null>>, close: () => void) =>
  watch(element, (shown, _, whenGone) => void (shown && whenGone(openLayer(close, shown))), { flush: 'post' })

/** Lets the phone's back key do something else, and nothing more. The returned function ends that. */
export function takeBackKey(close: () => void, element?: HTMLElement) {
  const layer = { forKey: true, element, close }
  layers.push(layer)
  return () => {
    if (layers.includes(layer)) layers.splice(layers.indexOf(layer), 1)
  }
}

/** Lets the phone's back key close an element while it is there, such as a list under a field in which somebody types. */
export const useBackKey = (element: Readonly<ShallowRef<HTMLElement | null>>, close: () => void) =>
  watch(element, (shown, _, whenGone) => void (shown && whenGone(takeBackKey(close, shown))), { flush: 'post' })
