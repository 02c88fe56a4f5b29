/*
 * Compares round steps with expected lists, which enclose zero even without any values.
 */
import { expect, it } from 'vitest'
import { roundSteps } from './scale'

// In the first row the span from -4 to 100 is 104; a fifth of it, 20.8, is rounded up to a step of
// 25.
it.each([
  [
    [35, 8, 100, -4],
    [-25, 0, 25, 50, 75, 100],
  ],
  [[], [0, 0.2]],
  [[123456], [0, 25000, 50000, 75000, 100000, 125000]],
])('covers %j in round steps', (values, steps) => expect(roundSteps(values)).toEqual(steps))
