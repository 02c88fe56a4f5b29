/*
 * Pins down how savings are split between member and shop groups, and how a freight rule is put
 * into words. Both are table tests on plain objects, with no server or screen involved.
 */
import { describe, expect, it } from 'vitest'
import { promotionsOf, type PromotedGoods } from './promotions'
import { freightLines } from './quote'

describe('each thing is cheaper for one reason', () => {
  const goods = (member_discount: number, marketing: number): PromotedGoods => ({
    goods_sku_image: `${member_discount}/${marketing}`,
    goods_sku_real_price: 1000,
    qty: 2,
    member_discount,
    marketing,
  })
  // In turn: members save more, a tie, no saving, the shop saves more. The third must show up in
  // no group.
  const goods_list = [goods(300, 200), goods(300, 300), goods(0, 0), goods(100, 250)]

  // Without a level, the first goods fall back to their shop saving: 200 + 300 + 250 = 750, on
  // three lines of 2 × 1000.
  it.each([
    [{ level: 3 }, ['农场会员折扣 Lv.3会员 300 2000 300/200', '商店活动优惠 商店活动 550 4000 300/300 100/250']],
    [undefined, ['商店活动优惠 商店活动 750 6000 300/200 300/300 100/250']],
  ])('for a member %j', (farm_member_discount_details, wanted) => {
    const found = promotionsOf([{ farm_member_discount_details, goods_list }])
    expect(
      found.map(({ title, tag, saved, amount, pictures }) => [title, tag, saved, amount, ...pictures].join(' ')),
    ).toEqual(wanted)
  })
})

// Only the fixed fee uses the `total_fee` of 600. An `extra_fee` of 0 drops the second line, and
// 150000 metres pass the 100000 from which "99km+" is shown.
it.each([
  [{ charge_type: 1 }, [['固定运费', 600]]],
  [
    { charge_type: 2, rule_type: 1, start_num: 2, start_fee: 800, extra_num: 1, extra_fee: 200 },
    [
      ['2件内', 800],
      ['超1件 加', 200],
    ],
  ],
  [{ charge_type: 2, rule_type: 2, start_fee: 500, extra_num: 5500, extra_fee: 0 }, [['起步价', 500]]],
  [
    { charge_type: 2, rule_type: 2, start_fee: 500, extra_num: 5500, extra_fee: 200 },
    [
      ['起步价', 500],
      ['超5.5km 加', 200],
    ],
  ],
  [
    { charge_type: 2, rule_type: 2, start_fee: 500, extra_num: 150_000, extra_fee: 200 },
    [
      ['起步价', 500],
      ['超99km+ 加', 200],
    ],
  ],
])('reads the freight rule %j', (rule, wanted) => {
  expect(freightLines({ total_fee: 600, ...rule })).toEqual(wanted)
})
