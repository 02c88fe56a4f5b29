/*
 * Runs each check over texts that it must accept and texts that it must refuse.
 */
import { expect, it } from 'vitest'
import { hasEmoji, isIdCard, isPhone, isValidPassword } from './validate'

// The first identity number sums to 167, and 167 % 11 is 2, which picks X; the same number ending
// in 1 is refused.
it.each([
  [
    'mobile numbers',
    isPhone,
    ['19912345678', '13000000000'],
    ['12912345678', '199123456780', '199 1234567', '+8619912345678', ''],
  ],
  [
    'identity numbers',
    isIdCard,
    ['11010519491231002X', '11010519491231002x', '110105200002290021'],
    [
      '110105194912310021',
      '110105199902290021',
      '110105194913310021',
      '110105189912310023',
      '110105491231002',
      '010105194912310026',
    ],
  ],
  [
    'passwords',
    isValidPassword,
    ['abcdefg1', 'A1!@#$%^&*()_+-='],
    ['abcdefgh', '12345678', 'abcd 123', 'abcdefg1abcdefg1a', 'abc123', '密码abcd1234'],
  ],
  [
    'texts with emoji',
    hasEmoji,
    ['好😀', '“小王”', '等等…', '①号', '𠮷野家'],
    ['小王，你好！在吗？', "Li's farm (2)", ''],
  ],
])('tells %s', (_, test, right, wrong) => {
  // Comparing lists makes a failure name the texts that were misjudged.
  expect(right.filter((text) => !test(text))).toEqual([])
  expect(wrong.filter(test)).toEqual([])
})
