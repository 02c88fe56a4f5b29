import type { FreightFarm } from '@/features/purchase/quote'
import { sumDiscounts } from '@/records/goods'
import { sum } from '@/utils/money'
import type { OrderGroupDetail } from './orderDetail'

/** What has made the order cheaper, in fen. */
export function savingsOf({ farm_list, price_details }: OrderGroupDetail) {
  const { coupon, beans, marketing } = price_details
  const cheapened = farm_list[0]!.goods_list.filter(({ change_price }) => change_price)
  const cuts = sum(cheapened.map(({ change_price }) => change_price!))
  return {
    /** Goods whose price the farm has lowered since. */
    cheapened,
    store: sumDiscounts(farm_list, marketing) + cuts,
    all: coupon + beans + marketing + cuts,
  }
}

/** The farms that take freight, with how they reckon it. */
export const freightFarms = ({ farm_list, price_details }: OrderGroupDetail): FreightFarm[] =>
  farm_list
    .filter(({ shipping_details }) => shipping_details.total_fee > 0)
    .map((farm) => {
      const { shipping_details, goods_list } = farm
      if (!shipping_details.is_change_freight) return farm
      const ids = goods_list.map(({ goods_sku_id }) => goods_sku_id)
      return { ...farm, shipping_details: { ...shipping_details, total_fee: price_details.freight, ids } }
    })

/** What the farm has paid back because the goods were lighter than thought, with the goods' names. */
export function refundsOf({ farm_list: [farm] }: OrderGroupDetail) {
  const refunds = (farm!.aftersale_refund_list ?? []).filter(({ refund_type }) => refund_type === 1)
  return refunds.map((refund) => {
    const line = farm!.goods_list.find(({ item_id }) => item_id === refund.goods_order_item_id)
    const name = line ? `${line.goods_name} ${line.goods_sku_name}` : ''
    const { refund_money = 0, refund_beans = 0 } = refund
    return { ...refund, name, refund_beans, money: refund_money - refund_beans }
  })
}
export type NamedRefund = ReturnType<typeof refundsOf>[number]

export const refundTotals = (refunds: NamedRefund[]) => ({
  money: sum(refunds.map(({ money }) => money)),
  beans: sum(refunds.map(({ refund_beans }) => refund_beans)),
})
