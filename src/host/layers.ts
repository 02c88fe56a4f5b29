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

/** Since when people have seen what now lies on the screen, in the clock of events. */
let shownSince = 0
/** To be told when something opens or goes, or comes out from under "加载中". */
export function newInSight() {
  shownSince = Infinity // until it is drawn
  requestAnimationFrame(() => setTimeout(() => (shownSince = performance.now())))
}

/** To be told when the next thing takes the place of what was tapped, on the same page or sheet. */
export function newUnderFinger() {
  if (lastTap) lastTap.place = {}
  newInSight()
}

/** The sheet, the question or the page that a tap is meant for; none while pages move or "加载中" takes the taps. */
function placeOf(target: Element) {
  const page = target.closest('.page')
  const over = layers.filter(({ forKey, element }) => !forKey && (element?.closest('.page') ?? null) === page)
  return over.at(-1) ?? page
}

interface Tap {
  at: number
  x: number
  y: number
  place: object
  /** The button, or what else was hit, and its words. */
  thing: Element
  words: string | null
  /** It was beside a sheet, which closes that. */
  isBeside: boolean
  way?: string | null
}
let lastTap: Tap | undefined

/**
 * How many ms something must have been in sight before the second tap of a double tap may hit it. `data-final` marks
 * buttons that send at once what can't be taken back.
 */
function timeToRead(target: Element, now: Tap, last: Tap) {
  if (now.place === last.place) return last.at > shownSince ? 0 : 300
  if (target.closest('[data-final]')) return 1100
  if (last.isBeside || (now.way && now.way === last.way)) return 300 // it was in sight before
  return now.isBeside ? 1100 : 700 // a question that goes at once can't be read either
}

/** Such as a plus, while each step is sent. */
const isOnceMore = (now: Tap, last: Tap) =>
  now.place === last.place && now.thing === last.thing && now.words === last.words

/**
 * Many people tap twice. The second tap must not hit what the first one has opened, uncovered or changed before it could
 * be read. A tap at another spot always counts, and so does one on the same thing.
 */
function dropSecond(event: MouseEvent) {
  const { detail, clientX: x, clientY: y, timeStamp: at } = event
  if (!detail || (event as PointerEvent).pointerType === 'mouse') return // that was no finger
  const target = event.target as Element
  const place = placeOf(target)
  if (!place) return
  const way = target.closest('[aria-label="返回"], [aria-label="关闭"]')?.ariaLabel
  const thing = target.closest('button, a, label') ?? target
  const isBeside = layers.some(({ element }) => element === target)
  const tap = { at, x, y, place, thing, words: thing.textContent, isBeside, way }
  const isSecond = lastTap && !isOnceMore(tap, lastTap) && Math.hypot(x - lastTap.x, y - lastTap.y) < 24
  if (isSecond && at - shownSince < timeToRead(target, tap, lastTap!)) {
    event.preventDefault()
    event.stopImmediatePropagation()
    return
  }
  lastTap = tap
}
addEventListener('click', dropSecond, true)

let asked: HTMLElement | null = null
/**
 * Moves a question in mid-screen, so that its answers don't lie under the finger that brought it up: slower hands tap
 * twice, too. They then stand above the finger, or below it where a long text needs the room.
 */
export function keepFromFinger(question: HTMLElement | null) {
  asked = question
  const answers = question?.querySelector<HTMLElement>('footer, .van-dialog__footer')
  if (!question || !answers) return
  question.style.marginTop = ''
  if (!lastTap || question.contains(lastTap.thing)) return // whoever types in it has it in the middle
  const { offsetHeight: height, offsetTop: middle } = question
  const [end, foot] = [middle + height / 2, height - answers.offsetTop]
  const gap = 30 // px; a shaky second tap strays less
  if (lastTap.y < end - foot - gap || lastTap.y > end + gap) return
  const below = lastTap.y + gap + foot
  const isAbove = lastTap.y - 2 * gap > height || below > innerHeight
  question.style.marginTop = `${(isAbove ? Math.max(lastTap.y - gap, height) : below) - end}px`
}
addEventListener('resize', () => keepFromFinger(asked)) // the keyboard comes and goes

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
  newInSight()
  if (element) focusOn(element, element.querySelector<HTMLElement>('[role=dialog]') ?? element)
  return async () => {
    if (!layers.includes(layer)) return
    layers.splice(layers.indexOf(layer), 1)
    coverRest()
    newInSight()
    await nextTick()
    const now = document.activeElement
    if (!now?.closest('.page') || element?.contains(now)) opener?.focus({ preventScroll: true })
  }
}

/** Makes an element of a component a layer, as long as it is there. */
export const useLayer = (element: Readonly<ShallowRef<HTMLElement | null>>, close: () => void) =>
  watch(element, (shown, _, whenGone) => void (shown && whenGone(openLayer(close, shown))), { flush: 'post' })

/** Lets the phone's back key do something else, and nothing more. The returned function ends that. */
export function takeBackKey(close: () => void, element?: HTMLElement, place = layers.length) {
  const layer = { forKey: true, element, close }
  layers.splice(place, 0, layer)
  return () => {
    if (layers.includes(layer)) layers.splice(layers.indexOf(layer), 1)
  }
}

/**
 * Lets the phone's back key close an element while it is there, such as a list under a field in which somebody types.
 * What lies over the element already, such as a sheet of a form that asks before it closes, goes first.
 */
export const useBackKey = (element: Readonly<ShallowRef<HTMLElement | null>>, close: () => void) =>
  watch(
    element,
    (shown, _, whenGone) => {
      if (!shown) return
      const over = layers.findIndex((layer) => !layer.element || shown.contains(layer.element))
      whenGone(takeBackKey(close, shown, over < 0 ? undefined : over))
    },
    { flush: 'post' },
  )
