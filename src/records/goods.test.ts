/*
 * Runs the goods helpers over small tables of input and expected result. The shipping test alone
 * needs a server, so it replaces the global `fetch`, and the hook after each test puts the real
 * one back.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { getCommonShippingMethods, showMemberPriceFun, sumDiscounts } from './goods'

afterEach(() => void vi.unstubAllGlobals())

it.each([
  [[[1, 3], [3]], 200, [3]],
  [[[1, 3]], 200, [3, 1]],
  [[[1], [3]], 400, []],
  [[], 400, []],
])('goods that travel by %j share a method: %i %j', async (goods, code, data) => {
  const methods = goods.map((types) => ({ shipping_methods: types.map((type) => ({ type })) }))
  vi.stubGlobal('fetch', async () => Response.json({ code: 200, data: methods }))
  expect(await getCommonShippingMethods([1, 2])).toMatchObject({ code, data })
})

// Equal prices go to the member price, and a price of 0 counts as none.
it.each([
  [900, 1000, true],
  [1000, 1000, true],
  [1000, 900, false],
  [1000, 0, true],
  [0, 900, false],
])('member price %i beside promotional price %i is shown: %s', (farm_member_real_price, marketing_real_price, shown) =>
  expect(showMemberPriceFun({ farm_member_real_price, marketing_real_price })).toBe(shown),
)

it('adds up the larger discount of each line', () => {
  const goods_list = [
    { member_discount: 300, marketing: 200 },
    { member_discount: 300, marketing: 0 },
  ]
  const member = { farm_member_discount_details: {}, goods_list }
  // The first farm gives 300 + 300 as a membership, the second only its promotion, 200 + 0.
  expect(sumDiscounts([member, { goods_list }])).toBe(800)
  expect(sumDiscounts([member], 700)).toBe(700)
  expect(sumDiscounts([], 700)).toBe(700)
})
