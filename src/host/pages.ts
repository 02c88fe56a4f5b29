import { computed, nextTick, reactive, ref, shallowRef, watch, type Component } from 'vue'
import { stopWaiting } from './dialogs'
import { closeScreens, layers, newInSight, topLayer } from './layers'

/** What the route table says about a page. */
export interface Route {
  title: string
  component: Component
  /** A custom page draws its own bar. */
  bar?: 'custom'
  barColor?: string
  /** The status bar's text over the page's top. */
  barText?: 'white'
  /** Place in the tab bar, from the left. */
  tab?: number
  /** The page as a whole never scrolls; parts of it do. */
  still?: boolean
}

/**
 * Filled in by the route table, so that a page that does not exist cannot be opened.
 * @public
 */
export interface Routes {}
type RouteName = keyof Routes & string
export type Address = `/${RouteName}`
export type Query = Record<string, string | number | undefined>

/**
 * The open pages, the one on screen last. Every entry of the browser's history holds the whole
 * stack, so that back, forward and reload only have to show what the entry says.
 */
type Stack = {
  id: number
  address: string
  /** On a first page: the browser has one more entry of it, which gives the back key a step to take. */
  doubled?: true
}[]

/** A page that lives: it has been on screen, and is still on the stack or is a tab page. */
export interface Page {
  id: number
  /** Route and query, as links and share cards write them. */
  address: string
  route: string
  query: Record<string, string>
  title: string
  /** It was open already before the app was loaded anew, or before a sign-in. */
  isRestored: boolean
  /** It has said its last word, and goes on in a moment. */
  isLeaving?: boolean
  /** What the arrow in its bar does if it doesn't just leave. */
  goBack?: () => unknown
  view?: HTMLElement
}

let routes: Record<string, Route> = {}
let home = ''
let lastId = Date.now() // rises over a reload too, while the history still knows older pages
let startId = lastId

export const stack = shallowRef<Stack>([])
export const pages = shallowRef<Page[]>([])
export const topPage = computed(() => pages.value.find(({ id }) => id === stack.value.at(-1)?.id))
/** How the last move looks: a page slides in over the others, slides out, or just appears. */
export const motion = ref<'open' | 'back' | 'none'>('none')

const nameOf = (address: string) => address.slice(1).split('?')[0]!
export const routeOf = (address: string): Route | undefined =>
  Object.hasOwn(routes, nameOf(address)) ? routes[nameOf(address)] : undefined

/** The open pages as a list, the one on screen last. */
export const openPages = () => stack.value.map(({ address }) => ({ route: nameOf(address), fullPath: address }))

function entry(address: string) {
  if (!routeOf(address)) throw new Error(`No page at ${address}`)
  return { id: ++lastId, address }
}
const tabEntry = (address: string) => pages.value.find(({ route }) => route === nameOf(address)) ?? entry(address)

function create({ id, address }: Stack[number]): Page {
  const query = Object.fromEntries(new URLSearchParams(address.split('?')[1]))
  const { title } = routeOf(address)!
  return reactive({ id, address, route: nameOf(address), query, title, isRestored: id <= startId })
}

function show(next: Stack, tabsLive = true) {
  const top = next.at(-1)!
  const holdsTop = (one: Stack, other: Stack) => one.some(({ id }) => id === other.at(-1)?.id)
  motion.value = holdsTop(next, stack.value) ? 'open' : holdsTop(stack.value, next) ? 'back' : 'none'
  if (motion.value !== 'open') closeScreens()
  const living = pages.value.filter(
    ({ id, route }) => next.some((one) => one.id === id) || (tabsLive && routes[route]!.tab !== undefined),
  )
  if (top.id !== stack.value.at(-1)?.id) newInSight()
  stack.value = next
  pages.value = living.some(({ id }) => id === top.id) ? living : [...living, create(top)]
}

function write(how: 'pushState' | 'replaceState', next: Stack, tabsLive?: boolean) {
  const plain = next.map(({ id, address, doubled }) => ({ id, address, doubled })) // the history can't hold Vue's proxies
  history[how](plain, '', `#${plain.at(-1)!.address}`)
  show(plain, tabsLive)
}

// history.go() answers later, with a popstate event, so moves wait for each other.
let lastMove: Promise<unknown> = Promise.resolve()
let arrived: (() => void) | undefined

function inTurn(move: () => unknown) {
  const done = lastMove.then(move).then(() => {})
  lastMove = done.catch(() => {})
  return done
}

const travel = (by: number) =>
  new Promise<void>((resolve) => {
    if (!by) return resolve() // history.go(0) would reload the app
    arrived = resolve
    history.go(by)
    setTimeout(resolve, 500) // a browser keeps some 50 entries, and does not move beyond them
  }).finally(() => (arrived = undefined))

/** Entries of the browser's history that a stack takes. */
const depth = (pages: Stack) => pages.length + (pages[0]?.doubled ? 1 : 0)

// Nothing lies before a first page that a step back could be undone from: what opens over it brings an entry along.
watch(
  () => layers.length,
  (now, before) => now > before && inTurn(doubleFirst),
  { flush: 'sync' },
)
function doubleFirst() {
  const [first, ...others] = stack.value
  if (first && !first.doubled && !others.length && topLayer()) write('pushState', [{ ...first, doubled: true }])
}

function followBrowser({ hasUAVisualTransition }: PopStateEvent) {
  if (arrived) return arrived()
  if (!history.state) return openTyped()
  const steps = depth(stack.value) - depth(history.state)
  const layer = steps > 0 && topLayer()
  const isFirst = stack.value.length === 1
  const useUp = () => write('replaceState', [{ ...stack.value[0]!, doubled: undefined }])
  if (layer) {
    return inTurn(async () => {
      layer.close()
      await nextTick()
      if (isFirst && !topLayer()) return useUp()
      await travel(steps)
      const more = depth(stack.value) - depth(history.state) // the key was pressed once more
      if (topLayer()) await travel(Math.max(0, more))
      else if (more > 0) show(history.state)
    })
  }
  if (isFirst && steps === 1) {
    useUp()
    return history.back()
  }
  if (steps > 0) stopWaiting()
  show(history.state)
  if (hasUAVisualTransition) motion.value = 'none' // the browser has shown a swipe already
}

const typed = () => location.hash.slice(1)

/** An address was typed or pasted: it opens on top, as a link would. */
function openTyped() {
  const address = typed()
  const route = routeOf(address)
  if (!route) history.back()
  else if (address === stack.value.at(-1)!.address) write('replaceState', stack.value)
  else write('replaceState', route.tab === undefined ? [...stack.value, entry(address)] : [tabEntry(address)])
}

/** Shows the stack that was open before a reload, else the page that the address bar names, else `first`. */
export function startPages(table: Record<string, Route>, first: Address) {
  routes = table
  home = first
  startId = lastId
  removeEventListener('popstate', followBrowser)
  addEventListener('popstate', followBrowser)
  const before = (history.state as Stack | null)?.filter?.(({ address }) => routeOf(address)) // a release may have dropped a page
  write('replaceState', before?.length ? before : [entry(routeOf(typed()) ? typed() : home)], false)
}

export function withQuery(address: string, query: Query = {}) {
  const given = Object.entries(query).filter(([, value]) => value !== undefined) as [string, string][]
  return given.length ? `${address}?${new URLSearchParams(given)}` : address
}

const push = (address: string) => inTurn(() => write('pushState', [...stack.value, entry(address)]))
const startAgain = (first: () => Stack[number], tabsLive: boolean) =>
  inTurn(async () => {
    const next = first()
    await travel(1 - depth(stack.value))
    write('replaceState', [next], tabsLive)
  })

/** Opens a page on top of the others. */
export const open = (address: Address, query?: Query) => push(withQuery(address, query))
/** Opens a page in place of the one on screen. */
export const replace = (address: Address, query?: Query) =>
  inTurn(() => {
    const replaced = topPage.value
    write('replaceState', [...stack.value.slice(0, -1), { ...stack.value.at(-1), ...entry(withQuery(address, query)) }])
    pages.value = pages.value.filter((page) => page !== replaced) // also a tab page, which would live on
  })
/** Tells what a page shows by now: a reload, or a sign-in, comes back to that. */
export const readdress = ({ id }: Page, query: Query) =>
  inTurn(() => {
    const top = stack.value.at(-1)!
    const address = withQuery(`/${nameOf(top.address)}`, query)
    if (top.id === id) write('replaceState', [...stack.value.slice(0, -1), { ...top, address }])
  })
/** Closes every page, tab pages too, and opens this one. */
export const relaunch = (address: Address, query?: Query) => startAgain(() => entry(withQuery(address, query)), false)
/** Opens a page anew, alone, as a reload does; `prepare` hears its id first. False when there is no such page. */
export function reopen(address: string, prepare: (id: number) => void) {
  if (!routeOf(address)) return false
  void startAgain(() => {
    const next = entry(address)
    startId = next.id
    prepare(next.id)
    return next
  }, false)
  return true
}
export const switchTab = (address: Address) => startAgain(() => tabEntry(address), true)

/** Goes back `count` pages; the first page always stays. A double tap goes back once. */
export function back(count = 1) {
  const { length } = stack.value
  return inTurn(async () => {
    const steps = Math.min(count, stack.value.length - 1)
    if (!steps || stack.value.length < length) return
    await travel(-steps)
    show(history.state)
  })
}

/** Does what the phone's back key does, if that is still wanted once other moves have ended. */
export const pressBack = (isWanted = () => true) =>
  inTurn(async () => {
    if (!isWanted()) return
    const moved = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }))
    history.back()
    await Promise.race([moved, new Promise((resolve) => setTimeout(resolve, 500))])
  })

/** Leaves this many pages; one that stands alone, opened from a link or after a sign-in, leads to the home page. */
export const leavePages = (count: number) => (stack.value.length > 1 ? back(count) : switchTab(home as Address))
export const leave = () => leavePages(1)

/** Leads from a page to another one, which mostly lies right below it. */
export const backTo = (address: Address, query?: Query) =>
  stack.value.at(-2)?.address === address ? back() : replace(address, query)

/** Opens an address that came as text, from a link or a stored page; false when there is no such page. */
export function openLink(address: string, how: 'open' | 'relaunch' = 'open') {
  const route = routeOf(address)
  if (!route) return false
  if (how === 'relaunch') startAgain(() => entry(address), false)
  else if (route.tab !== undefined) switchTab(address.split('?')[0] as Address)
  else push(address)
  return true
}
