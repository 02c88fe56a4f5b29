/*
 * Checks the calculator's two ways of evaluating typed text, the rules for typing on, and the
 * conversion of results to fen.
 */
import { expect, it } from 'vitest'
import { evaluate, evaluateInTurn, hasOperator, resultText, typeKey } from './calculator'
import { fenOf } from './ledger'

// Equal ranks go from left to right, so 6÷3x2 is 2x2; 3-5 is raised to 0.
it.each([
  ['2+3x4', 14],
  ['6÷3x2', 4],
  ['7-2-1', 4],
  ['5+', 5],
  ['3-5', 0],
  ['.5+05', 5.5],
  ['', 0],
])('%s comes to %d for a record', (text, value) => expect(evaluate(text)).toBe(value))

it.each([
  ['10-2.5+1', 8.5],
  ['5+', 5],
  ['-5', -5],
  ['-', 0],
])('%s comes to %d for a budget', (text, value) => expect(evaluateInTurn(text)).toBe(value))

it('sends whole fen, and never what is no number', () => {
  expect(fenOf(8.2)).toBe(820)
  expect(fenOf(evaluate('10÷3'))).toBe(333)
  // Ten decimals are carried on: 3.3333333333 times 3 rounds to 1000 fen, where 3.33 would give
  // 999.
  expect(fenOf(evaluate(`${resultText(evaluate('10÷3'))}x3`))).toBe(1000)
  for (const text of ['1÷0', '1.2.3', '0÷0']) expect(fenOf(evaluate(text))).toBeUndefined()
})

it.each([
  [100, '100'],
  [0.1 + 0.2, '0.3'],
  [0.3 - 0.1 - 0.2, '0'],
  [-2.5, '-2.5'],
  [1 / 3e6, '0.0000003333'],
])('goes on from %d with the text %s', (value, text) => expect(resultText(value)).toBe(text))

it('takes no operator after a plus or minus, and a minus in front for a sign', () => {
  expect(typeKey('5+', 'x')).toBe('5+')
  expect(typeKey('5x', '+')).toBe('5x+')
  expect([hasOperator('-2'), hasOperator('-2+1'), hasOperator('12')]).toEqual([false, true, false])
})
