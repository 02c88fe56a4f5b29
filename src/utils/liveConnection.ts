import { onUnmounted, shallowRef } from 'vue'
import { connectSocket, onHide, onNetworkChange, onShow, RequestError, systemInfo } from '@/host'
import { tidy } from './api'
import { tellFailure } from './failures'

interface Listener<Frame> {
  opened?(): void
  heard(frame: Frame): void
  /** Something went wrong on it; its end follows. */
  failed?(): void
  /** It has ended by itself, or could not be opened; `hasSlept`: the phone has slept, which no connection outlives. */
  ended?(hasSlept?: boolean): void
  /** Both sides know that it is over, whoever ended it. */
  closed?(): void
}

/**
 * After this time, in ms, with another app, a phone may have cut the connections without telling. iPhones do so soon; on
 * others a new one would only tell everybody in a room that its user has come in again.
 */
const deepSleep = () => (systemInfo().platform === 'ios' ? 5000 : 60_000)
/** A connection that hasn't opened by then, in ms, waits for a network that was lost meanwhile. */
const patience = 15_000
const living = new Set<{ giveUp(hasSlept: boolean): void }>()
let hiddenAt = 0
addEventListener(
  'visibilitychange',
  () => {
    if (document.hidden) hiddenAt = Date.now()
    else if (Date.now() - hiddenAt > deepSleep()) for (const connection of [...living]) connection.giveUp(true)
  },
  true, // before the pages hear that they show: they look for what has ended
)

/**
 * A connection over which the app and a server tell each other things as they happen, in JSON. It never opens itself
 * anew: `useConnecting` does that. The address may hold a token, so nothing here tells it.
 */
export function openConnection<Frame extends object>(
  address: string,
  { opened, heard, failed, ended, closed }: Listener<Frame>,
) {
  const state = shallowRef<'opening' | 'open' | 'ended'>('opening')
  let settle: (isOpen: boolean) => void
  const ready = new Promise<boolean>((resolve) => (settle = resolve))
  const socket = connectSocket(address, {
    open() {
      clearTimeout(timer)
      state.value = 'open'
      settle(true)
      opened?.()
    },
    message(text) {
      let frame: Frame
      try {
        frame = JSON.parse(text)
      } catch {
        return // nothing that was meant for the app
      }
      if (!frame || typeof frame !== 'object') return
      tidy(frame)
      heard(frame)
    },
    error: failed,
    close() {
      end()
      ended?.()
    },
    closed,
  })

  function end() {
    clearTimeout(timer)
    state.value = 'ended'
    living.delete(connection)
    settle(false)
  }
  function close() {
    end()
    socket.close()
  }

  const connection = {
    state,
    /** Whether it could be opened, once that is known. */
    ready,
    /** False when it is not open, or there is no network. */
    send: (frame: object) => socket.send(JSON.stringify(frame)),
    close,
    /** Ends one on which the server doesn't answer any more, as if it had broken. */
    giveUp(hasSlept?: boolean) {
      if (state.value === 'ended') return
      close()
      ended?.(hasSlept)
    },
  }
  const timer = setTimeout(connection.giveUp, patience)
  living.add(connection)
  return connection
}

/**
 * Keeps a page connected while it is on the screen. `connect` opens what is not open, and reads what was missed: when the
 * page shows, when the phone has a network again, and 3, then 6, 9, 12 … seconds after an end, or after no answer came. A
 * refusal, or a missing sign-in, isn't tried again by itself.
 */
export function useConnecting(connect: () => Promise<unknown>) {
  let isShown = false
  let isRefused = false
  let tries = 0
  let timer = 0
  let connectedAt = Infinity

  function stop() {
    clearTimeout(timer)
    timer = 0
  }
  function tryAgain() {
    if (!isShown || isRefused || timer) return
    if (Date.now() - connectedAt > 10_000) tries = 0 // it has lasted: this is another break
    connectedAt = Infinity
    timer = window.setTimeout(() => run().catch(tellOther), 3000 * ++tries)
  }
  async function run() {
    stop()
    isRefused = false
    try {
      await connect()
      connectedAt = Date.now()
    } catch (error) {
      isRefused = !(error instanceof RequestError)
      if (isRefused) stop()
      else tryAgain()
      throw error
    }
  }
  const tellOther = (error: unknown) => error instanceof RequestError || tellFailure(error)

  function begin() {
    tries = 0
    run().catch(tellOther)
  }
  function leave() {
    isShown = false
    stop()
  }
  onShow(() => {
    isShown = true
    begin()
  })
  onHide(leave)
  onUnmounted(leave)
  onUnmounted(onNetworkChange((isThere) => isShown && isThere && begin()))
  return {
    /** Connects at once, for a tap that needs it. */
    connect: run,
    /** To be told when the connection has ended. */
    ended: tryAgain,
  }
}
