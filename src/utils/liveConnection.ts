import { shallowRef } from 'vue'
import { connectSocket } from '@/host'

interface Listener<Frame> {
  opened?(): void
  heard(frame: Frame): void
  /** Something went wrong on it; its end follows. */
  failed?(): void
  /** It has ended by itself, or could not be opened. */
  ended?(): void
  /** Both sides know that it is over, whoever ended it. */
  closed?(): void
}

/**
 * A connection over which the app and a server tell each other things as they happen, in JSON. It never opens itself
 * anew: who needs another one asks for it, when a page shows for example. The address may hold a token, so nothing here
 * tells it.
 */
export function openConnection<Frame>(address: string, { opened, heard, failed, ended, closed }: Listener<Frame>) {
  const state = shallowRef<'opening' | 'open' | 'ended'>('opening')
  let settle: (isOpen: boolean) => void
  const ready = new Promise<boolean>((resolve) => (settle = resolve))
  const socket = connectSocket(address, {
    open() {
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
      heard(frame)
    },
    error: failed,
    close() {
      state.value = 'ended'
      settle(false)
      ended?.()
    },
    closed,
  })

  function close() {
    state.value = 'ended'
    settle(false)
    socket.close()
  }

  return {
    state,
    /** Whether it could be opened, once that is known. */
    ready,
    /** False when it is not open, or there is no network. */
    send: (frame: object) => socket.send(JSON.stringify(frame)),
    close,
    /** Ends one on which the server doesn't answer any more, as if it had broken. */
    giveUp() {
      if (state.value === 'ended') return
      close()
      ended?.()
    },
  }
}
