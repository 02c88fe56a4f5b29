import type { Peer, Talk } from '../../sandbox/world'

/** A WebSocket whose other end is the sandbox: no port, and the same events in the same order. */
export const socketTo = (connect: (url: URL, peer: Peer) => Talk | undefined) =>
  class {
    readyState = 0
    onopen?: () => void
    onmessage?: (event: { data: string }) => void
    onclose?: () => void
    talk?: Talk

    constructor(url: string) {
      queueMicrotask(() => {
        this.talk = connect(new URL(url), {
          send: (data) => queueMicrotask(() => this.onmessage?.({ data })),
          close: () => queueMicrotask(() => this.close()), // after what was sent before
        })
        if (!this.talk) return this.close()
        this.readyState = 1
        this.onopen?.()
      })
    }
    send(text: string) {
      queueMicrotask(() => this.talk!.message?.(text))
    }
    close() {
      if (this.readyState === 3) return
      this.readyState = 3
      this.talk?.close?.()
      this.onclose?.()
    }
  }
