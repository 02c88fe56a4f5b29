import { aheadFor, moveClock } from '../src/testing/clock'

/** How far the clock of the walks, and of their sandbox, is ahead of the machine's. What reads the time imports this first. */
export const ahead = aheadFor(process.env.VITE_NOW)
moveClock(ahead)
