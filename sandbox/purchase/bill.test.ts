/*
 * Checks the sums of a purchase in fen, first line by line and then for a whole farm.
 */
import { expect, it } from 'vitest'
import { billFarm, billLine } from './bill.ts'

const rice = { real_price: 5680, farm_member_real_price: 5230, marketing_real_price: 5400 }
const duck = { real_price: 8900, farm_member_real_price: 8190, marketing_real_price: 8010 }

it('takes the better price of each line, then the coupon, then beans; services and freight come on top', () => {
  const lines = [billLine(rice, 2, true, 300), billLine(duck, 1, true)]
  expect(lines.map(({ unit_price }) => unit_price)).toEqual([5230, 8010])
  // Goods cost 2 * 5680 + 8900 = 20_260. Less discounts of 1790, the coupon and the beans that is
  // 17_220; service and freight add 1400.
  expect(billFarm(lines, { freight: 1100, coupon: 1000, beans: 250 })).toEqual({
    original_total_price: 20_260,
    marketing: 900 + 890,
    coupon: 1000,
    beans: 250,
    service_price: 300,
    freight: 1100,
    reality_price: 18_620,
  })
})

it('gives member prices to members only', () => {
  expect(billLine(rice, 2, false)).toMatchObject({ unit_price: 5400, member_discount: 0, marketing: 560 })
  // A price of 0 means there is none, not that the goods are free.
  expect(billLine({ ...rice, marketing_real_price: 0 }, 2, false)).toMatchObject({ unit_price: 5680, marketing: 0 })
})

it('lets coupons and beans pay for the goods at most', () => {
  const lines = [billLine(rice, 1, true, 300)]
  const { coupon, beans, reality_price } = billFarm(lines, { freight: 800, coupon: 5000, beans: 900 })
  // The rice costs 5230, so after the coupon only 230 beans fit; 300 and 800 remain to pay.
  expect({ coupon, beans, reality_price }).toEqual({ coupon: 5000, beans: 230, reality_price: 1100 })
})
