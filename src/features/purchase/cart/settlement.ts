import { payLine, type GoodsPayGroup, type ShippingMethodType } from '@/features/goods/goods'
import type { Lacking } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import { askList } from '@/utils/pager'
import type { CartFarmGroup } from './cart'

/** How some goods of one farm can travel. */
export interface FarmShippingGroups {
  farm_id: number
  name: string
  /** The ways that suit them all. */
  intersection_shipping_types: ShippingMethodType[]
  /** What can travel together, way by way. */
  shipping_type_groups: { shipping_type: ShippingMethodType; goods_count: number; goods_list: ShippedGoods[] }[]
}
export interface ShippedGoods {
  goods_info: { goods_id: number; header: string }
}

declare module '@/utils/api' {
  interface Services {
    '/api/ma/goods/getShippingMethodTypeGroup': (sent: { goods_ids: number[] }) => ToldGroups[]
  }
}
type ToldGroups = Lacking<FarmShippingGroups, 'intersection_shipping_types' | 'shipping_type_groups'>

/** What lies in the cart of just these goods. */
export const onlyGoods = (farms: CartFarmGroup[], goods: ShippedGoods[]) =>
  farms
    .map((farm) => ({
      ...farm,
      group: farm.group.filter(({ goods_id }) =>
        goods.some(({ goods_info }) => isSameId(goods_info.goods_id, goods_id)),
      ),
    }))
    .filter(({ group }) => group.length)

/** Asks farm by farm how the goods can travel; a farm of which the server says nothing has no way. */
export async function loadShipping(farms: CartFarmGroup[]) {
  const goods_ids = farms.flatMap(({ group }) => group.map(({ goods_id }) => goods_id))
  const found = await askList('/api/ma/goods/getShippingMethodTypeGroup', { goods_ids }, { tell: 'always' })
  return (
    found &&
    farms.map(({ farm: { farm_id, name } }): FarmShippingGroups => {
      const known = found.find((one) => isSameId(one.farm_id, farm_id))
      return { farm_id, name, intersection_shipping_types: [], shipping_type_groups: [], ...known }
    })
  )
}

/** The farms' lines as the order page wants them. */
export const payGroups = (farms: CartFarmGroup[], shipping: FarmShippingGroups[]) =>
  farms.map(({ farm, group }, i): GoodsPayGroup => ({
    farm_id: farm.farm_id,
    fram_header: farm.header,
    fram_name: farm.name,
    methodList: [...shipping[i]!.intersection_shipping_types].sort((one, other) => other - one),
    group: group.map((line) => payLine({ ...line, serveObj: line.goods_service ?? null })),
  }))
