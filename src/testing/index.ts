import { onTestFinished } from 'vitest'
import { hideLoading, hideToast, setStore, transport, type Address, type Stored } from '@/host'
import { startApp } from '@/app/start'
import { createSandbox, seed, signIn } from '../../sandbox/world'
import type { Hero } from '../../sandbox/people'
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

/** Starts the app at a page, with services of its own behind it. */
export function openApp(address: Address | `${Address}?${string}`, { as, stored = {}, world = seed() }: Options = {}) {
  localStorage.clear() // files that run one after the other share it
  const sandbox = createSandbox(world)
  const Socket = socketTo(sandbox.connect)
  let ended = false
  const forever = new Promise(() => {})
  const send = (request: Request) => sandbox.fetch(request).finally(() => ended && forever)
  const before = { ...transport }
  Object.assign(transport, {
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
  const stop = startApp(place)
  onTestFinished(async () => {
    stop()
    ended = true
    await new Promise((resolve) => setTimeout(resolve, 10)) // answers that have arrived are still being read
    timers.forEach(clearTimeout)
    timers.clear()
    place.remove()
    hideLoading()
    hideToast()
    Object.assign(transport, before)
  })
  return sandbox
}
