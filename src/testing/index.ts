import { expect, onTestFinished, vi } from 'vitest'
import { page, type Locator } from 'vitest/browser'
import { nextTick } from 'vue'
import { startApp } from '@/app/start'
import {
  back,
  closeScreens,
  forgetWork,
  hideToast,
  pages,
  scrollerOf,
  setStore,
  topPage,
  transport,
  type Address,
  type Stored,
} from '@/host'
import { layers } from '@/host/layers'
import type { Hero } from '../../sandbox/account/people'
import { createSandbox, seed, signIn } from '../../sandbox/world'
import { failNow } from './failFast'
import { socketTo } from './socket'

interface Options {
  /** Who is signed in. */
  as?: Hero
  /** What other pages have left on the device. */
  stored?: Partial<Stored>
  /** The world to start with, for a test that prepares one. */
  world?: ReturnType<typeof seed>
}

// What an app still means to do when its test ends would happen to the next test's.
const timers = new Set<number>()
const { setTimeout } = window
window.setTimeout = ((...call: Parameters<typeof setTimeout>) => {
  const timer = setTimeout(...call)
  timers.add(timer)
  return timer
}) as typeof setTimeout

/** `VITE_LATE=200 npx vitest run` finds what depends on luck: requests and answers then take up to 200 ms each. */
const latest = Number(import.meta.env.VITE_LATE ?? 0)
const travel = () => latest && new Promise((resolve) => setTimeout(resolve, Math.random() * latest))

let reopen: () => Promise<void>
/** The phone throws the app out of memory, which then loads anew with its stack of pages. */
export const reopenApp = () => reopen()

/** Starts the app at a page, with services of its own behind it. */
export function openApp(address: Address | `${Address}?${string}`, { as, stored = {}, world = seed() }: Options = {}) {
  localStorage.clear() // files that run one after the other share it
  const sandbox = createSandbox(world)
  const Socket = socketTo(sandbox.connect)
  let ended = false
  const forever = new Promise(() => {})
  const send = async (request: Request) => {
    await travel()
    if (ended) await forever
    const response = await sandbox
      .fetch(request)
      .finally(travel)
      .finally(() => ended && forever)
    if (response.status === 404) failNow(new Error((await response.clone().json()).message))
    return response
  }
  const before = { ...transport }
  Object.assign(transport, {
    isOnline: () => true, // whatever the machine has
    send,
    sendForm: async (url: string, body: FormData, _signal: AbortSignal, onProgress: (percent: number) => void) => {
      onProgress(50)
      return send(new Request(url, { method: 'POST', body }))
    },
    connect: (url: string) => new Socket(url),
  })
  if (as) {
    const { user_id, openid, ...user } = signIn(world, as)
    setStore('user_Info', { user_id, ...user })
    setStore('user_id', user_id)
    setStore('openid', openid)
  }
  for (const [key, value] of Object.entries(stored)) setStore(key as keyof Stored, value as never)

  history.replaceState(null, '', `#${address}`)
  const place = document.body.appendChild(document.createElement('div'))
  let stop = startApp(place)
  reopen = async () => {
    dispatchEvent(new Event('pagehide'))
    pages.value = []
    await nextTick()
    stop()
    // The phone's own screens are gone without an answer.
    for (const screen of document.querySelectorAll('[data-v-app]')) if (screen !== place) screen.remove()
    layers.length = 0
    forgetWork()
    stop = startApp(place)
  }
  onTestFinished(async () => {
    vi.useRealTimers()
    ended = true
    closeScreens()
    await new Promise((resolve) => setTimeout(resolve, 10)) // answers that have arrived are still being read
    await back(0) // the browser is still on its way
    stop()
    timers.forEach(clearTimeout)
    timers.clear()
    place.remove()
    forgetWork()
    hideToast()
    Object.assign(transport, before)
  })
  return sandbox
}

/** Waits for a text on the screen. A toast then makes way: some keep the taps from the page. */
export async function see(text: string | RegExp) {
  await expect.element(page.getByText(text).first()).toBeVisible()
  hideToast()
}

/** Scrolls to a text, which may still be on its way, or far down in a list: only rows near the screen exist. */
export async function scrollTo(text: string | RegExp) {
  const isPlaced = (one: Element) => getComputedStyle(one).visibility === 'visible' // others are being measured
  const wanted = () => page.getByText(text).elements().find(isPlaced)
  const scroll = () => {
    const list = topPage.value!.view!.querySelector('.waterfall')
    if (list) scrollerOf(list).scrollBy(0, 400)
    return wanted()
  }
  await expect.poll(() => wanted() ?? scroll()).toBeTruthy()
  wanted()!.scrollIntoView()
}

/** How many rows a list has by now. */
export const countRows = () =>
  Number(topPage.value!.view!.querySelector('.waterfall [role=listitem]')?.getAttribute('aria-setsize'))

/** Waits for what a test touches by itself. */
export async function find(wanted: Locator) {
  await expect.element(wanted).toBeInTheDocument()
  return wanted.element() as HTMLElement
}

/** A finger taps on something, at one spot unless told otherwise; false when that counts for nothing. */
export const fingerTap = (place: Element, clientX = 200, clientY = 430) =>
  place.dispatchEvent(
    new PointerEvent('click', { bubbles: true, cancelable: true, detail: 1, pointerType: 'touch', clientX, clientY }),
  )

/** Ticks the page's only box, which lies under its picture, whatever still fades over it. */
export const tick = async () => (await find(page.getByRole('checkbox'))).click()

/** Chooses the wallet, once it is known what that holds: before, a tap does nothing. */
export async function payFromWallet() {
  await expect.element(page.getByText(/当前余额：\d/)).toBeVisible()
  await page.getByRole('radio', { name: '余额支付' }).click()
}
