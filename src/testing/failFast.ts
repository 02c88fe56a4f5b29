import { beforeEach, vi } from 'vitest'
import { getFn, setFn } from 'vitest/suite'
import { RequestError } from '@/host'
import { moveClock } from './clock'

// Once, not for each file: a clock that jumps back makes old failures count as new.
const clock = window as { moved?: DateConstructor }
if (!clock.moved) moveClock(Number(import.meta.env.VITE_AHEAD))
const moved = (clock.moved ??= Date)

let fail: (cause: unknown) => void = () => {}

/** Ends the running test at once: what it waits for will not come. */
export const failNow = (cause: unknown) => fail(cause)

beforeEach(({ task }) => {
  const run = getFn(task)
  const failure = new Promise<void>((_, reject) => (fail = reject))
  setFn(task, () => Promise.race([failure, run()]))
  return () => {
    setFn(task, run)
    vi.useRealTimers() // the next file runs in the same page
    globalThis.Date = moved // not the machine's
  }
})

addEventListener('error', ({ error }) => error && failNow(error)) // in a timer or a listener

// The app tells its own failures to the console. Tests that provoke one silence it: vi.spyOn(console, 'error').
const { error: log } = console
console.error = (...words: unknown[]) => {
  log(...words)
  const fault = words.find((word) => word instanceof Error)
  const isNotice = fault?.message.startsWith('ResizeObserver loop') // of the browser: a size is told a frame later
  if (fault && !isNotice && !(fault instanceof RequestError)) failNow(fault)
}
