import { computed, inject, onBeforeUnmount, onMounted, onUnmounted, ref, watch, type InjectionKey } from 'vue'
import { confirm, isOfLeftPage, toast, type ToastOptions } from './dialogs'
import { useBackKey } from './layers'
import { leave, openPages, topPage, type Page } from './pages'

// What a page, or a part of it, can ask for in its setup.

export const pageKey: InjectionKey<Page> = Symbol('page')
/** The page that a setup belongs to. Its `title` can be changed at any time. */
export const usePage = () => inject(pageKey)!
/** The values of the page's address, decoded; a value that is missing is undefined. */
export const pageQuery = () => usePage().query as Record<string, string | undefined>

/** Tells whether the page whose setup asks for this is the one on the screen: for work that takes a while. */
export function useOnTop() {
  const page = usePage()
  return () => topPage.value === page
}

const appShown = ref(!document.hidden)
document.addEventListener('visibilitychange', () => (appShown.value = !document.hidden))

function whenShown(wanted: boolean, run: () => void) {
  const isOnTop = useOnTop()
  const shown = () => isOnTop() && appShown.value
  onMounted(() => watch(shown, (now) => now === wanted && run(), { immediate: wanted, flush: 'post' }))
}
/** Runs when the page is ready, and whenever it comes back to the screen. */
export const onShow = (run: () => void) => whenShown(true, run)
/** Runs when another page or another app covers this page; not when it closes. */
export const onHide = (run: () => void) => whenShown(false, run)

/** Runs when the page closes and leads back to the one below it, in whatever way: for what it hands back. */
export function onReturn(run: () => void) {
  const below = openPages().at(-2)?.fullPath
  onBeforeUnmount(() => below && openPages().at(-1)?.fullPath === below && run())
}

/** Runs whenever the page is scrolled, with the distance from its top in px. */
export function onPageScroll(run: (top: number) => void) {
  const page = usePage()
  let view: HTMLElement // a page that closes may still be scrolling when it no longer has one
  const tell = () => run(view.scrollTop)
  onMounted(() => {
    view = page.view!
    view.addEventListener('scroll', tell, { passive: true })
  })
  onUnmounted(() => view.removeEventListener('scroll', tell))
}

/**
 * Runs before the frame that first shows the component. Whoever asks for measures or takes the focus while a page is
 * being built makes the browser lay out the page right there, and a cheap phone stand still for twice as long.
 */
export function onFirstFrame(run: () => void) {
  let frame: number
  onMounted(() => (frame = requestAnimationFrame(run)))
  onUnmounted(() => cancelAnimationFrame(frame))
}

/** What scrolls when this element scrolls. */
export function scrollerOf(element: Element) {
  let view = element.parentElement!
  while (!/auto|scroll/.test(getComputedStyle(view).overflowY) && view.parentElement) view = view.parentElement
  return view
}

/** Runs `near` when `view` comes within `distance` px of the end of its content, also while there is too little to scroll. */
export function watchBottom(view: HTMLElement, near: () => void, distance = 50) {
  // The lengths of the content at which it was told. What shows only while a page loads, or after it has failed, makes
  // it grow and shrink: that must not ask again and again.
  const toldAt = new Set<number>()
  let frame = 0
  function look() {
    frame = 0
    if (!view.clientHeight) return
    if (view.scrollHeight - view.scrollTop - view.clientHeight >= distance) return toldAt.clear()
    const length = Array.from(view.children).reduce((sum, part) => sum + (part as HTMLElement).offsetHeight, 0)
    if (toldAt.has(length)) return
    toldAt.add(length)
    near()
  }
  // Once a frame: to measure after each of many changes is what makes a slow phone stutter.
  const lookSoon = () => void (frame ||= requestAnimationFrame(look))
  view.addEventListener('scroll', lookSoon, { passive: true })
  const sizes = new ResizeObserver(lookSoon) // rows have their heights only some time after they have come
  const follow = () => Array.from(view.children, (part) => sizes.observe(part))
  const changes = new MutationObserver(() => {
    follow()
    lookSoon()
  })
  changes.observe(view, { childList: true })
  follow()
  look() // before the first answer can be there
  return () => {
    view.removeEventListener('scroll', lookSoon)
    changes.disconnect()
    sizes.disconnect()
    cancelAnimationFrame(frame)
  }
}

/** Runs when the view comes within 50 px of the page's end, also while the page is too short to scroll. */
export function onReachBottom(run: () => void) {
  const page = usePage()
  let stop = () => {}
  onFirstFrame(() => (stop = watchBottom(page.view!, run)))
  onUnmounted(() => stop())
}

interface ThenOptions extends ToastOptions {
  /** When to go on, in ms, if not when the toast closes. */
  after?: number
}

/** Leaves the page whose setup asks for this, unless the user has gone on meanwhile: for work that takes a while. */
export function useLeave() {
  const isOnTop = useOnTop()
  return () => isOnTop() && leave()
}

/** Has the phone's back key `ask` first, as long as something on the page would be lost. */
export function askOnBackKey(isAtStake: () => boolean, ask: () => unknown) {
  const page = usePage()
  useBackKey(
    computed(() => (isAtStake() && page.view) || null),
    ask,
  )
}

/** Asks before the page's form is given up, by the arrow or the phone's back key, unless it is empty or has been sent. */
export function useLeaveQuestion(isFilled: () => boolean) {
  const page = usePage()
  const leavePage = useLeave()
  const isAtStake = () => isFilled() && !page.isLeaving
  page.goBack = async () => {
    const mayLeave = !isAtStake() || (await confirm('提示', '离开后，填写的内容不会保留。', '离开', '继续填写'))
    if (mayLeave) await leavePage()
  }
  askOnBackKey(isAtStake, page.goBack)
}

/**
 * Says something, then goes on, unless the user has left the page meanwhile, or while it was waiting for the answer. It
 * ends when the page has gone: a form that awaits it can't be sent again.
 */
export async function toastThen(message: string, go: () => unknown, options: ThenOptions = {}) {
  const page = topPage.value
  const { after = options.duration ?? 1500, ...look } = options
  toast(message, { mask: true, ...look })
  if (!page || isOfLeftPage()) return
  page.isLeaving = true
  await new Promise((resolve) => setTimeout(resolve, after))
  page.isLeaving = false
  if (topPage.value === page) await go()
}
