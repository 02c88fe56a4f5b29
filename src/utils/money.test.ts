/*
 * Checks how typed yuan become fen, and how fen are shown as yuan.
 */
import { expect, it } from 'vitest'
import { plainYuan, toFen, yuan } from './money'

// Only zeros may follow the second decimal, so "12.300" passes and "1.005" doesn't. A comma goes
// only before groups of three figures: "1,0000" keeps it and fails. The last amount exceeds the
// safe integers.
it.each([
  ['19.99', 1999],
  ['1.15', 115],
  ['0', 0],
  ['.5', 50],
  ['5.', 500],
  ['12.300', 1230],
  [' 007 ', 700],
  ['100000', 10000000],
  ['1.005', undefined],
  ['', undefined],
  ['.', undefined],
  ['-1', undefined],
  ['1e3', undefined],
  ['12。5', 1250],
  ['¥12.80', 1280],
  ['￥１,280.5元', 128050],
  ['1，234，567', 123456700],
  ['6,5', undefined],
  ['1,0000', undefined],
  ['12.3.4', undefined],
  ['99999999999999999', undefined],
])('reads %j yuan as %j fen', (typed, fen) => expect(toFen(typed)).toBe(fen))

it.each([
  [1230, '12.30', '12.3'],
  [1005, '10.05', '10.05'],
  [1200, '12.00', '12'],
  [9, '0.09', '0.09'],
  [-50, '-0.50', '-0.5'],
  [undefined, '0.00', '0'],
])('shows %j fen as %s and %s', (fen, full, plain) => {
  expect(yuan(fen)).toBe(full)
  expect(plainYuan(fen)).toBe(plain)
})
