/*
 * Sorts the goods of a purchase into groups by what made them cheaper, with the pictures, the
 * saving and the cost of each group. Every farm yields a member group and a shop group; goods
 * whose price was changed come last, in one group for all farms.
 */
import { sum } from '@/utils/money'
import type { QuoteFarm, QuoteGoods } from './quote'

type Saving = 'member_discount' | 'marketing' | 'change_price'
export type PromotedGoods = Pick<QuoteGoods, 'goods_sku_image' | 'goods_sku_real_price' | 'qty' | Saving>
export type PromotedFarm = Pick<QuoteFarm, 'farm_member_discount_details'> & { goods_list: PromotedGoods[] }

/**
 * `saved` adds the savings as they stand, while `amount` multiplies each price by its quantity.
 */
const group = (title: string, tag: string, goods: PromotedGoods[], saving: Saving) => ({
  title,
  tag,
  pictures: goods.map(({ goods_sku_image }) => goods_sku_image),
  saved: sum(goods.map((one) => one[saving] ?? 0)),
  amount: sum(goods.map(({ goods_sku_real_price, qty }) => goods_sku_real_price * qty)),
})

/** Which goods are cheaper, and why: each for one reason only, the one that saves more. */
export function promotionsOf(farms: PromotedFarm[], changed: PromotedGoods[] = []) {
  const groups = farms.flatMap(({ farm_member_discount_details: member, goods_list }) => {
    const forMembers = goods_list.filter(
      ({ member_discount = 0, marketing = 0 }) => member && member_discount > marketing,
    )
    // A tie lands here: 300 for members against 300 from the shop counts as the shop's.
    const forAll = goods_list.filter((goods) => goods.marketing && !forMembers.includes(goods))
    return [
      group('农场会员折扣', `Lv.${member?.level}会员`, forMembers, 'member_discount'),
      group('商店活动优惠', '商店活动', forAll, 'marketing'),
    ]
  })
  // Dropping empty groups also removes the member group of a farm without `member`, whose tag
  // would have no level.
  return [...groups, group('订单降价', '改价优惠', changed, 'change_price')].filter(({ pictures }) => pictures.length)
}
