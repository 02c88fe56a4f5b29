import { day, find, now, onePage, signedIn, type Domain, type World } from '../domain.ts'
import { findOrder, ordersOf, type Order, type OrderItem } from './orders.ts'

declare module '../domain.ts' {
  interface World {
    afterSales: AfterSale[]
  }
}

/** What a buyer wants to be put right about a line of an order. */
export interface AfterSale {
  aftersale_id: number
  code: string
  item_id: number
  /** 1 exchange, 2 return. */
  serve_type: 1 | 2
  refund_money: number
  is_done: boolean
  /** How far it is, and how its row puts that. */
  now_workflow: { class_key: number; status: number; workflow_status: number; role: string }
  workflow_status_name: string
  workflow_title: string
  workflow_desc: string
}

export const afterSalesOf = (world: World, { farm }: Order) =>
  world.afterSales.filter((one) => farm.goods_list.some(({ item_id }) => item_id === one.item_id))

/** Fresh goods can be complained about for two days, others for a week. */
const guaranteedUntil = ({ receipt_time }: Order, { goods_info }: OrderItem) =>
  receipt_time && receipt_time + (goods_info.max_shipping_time < day ? 2 : 7) * day

const itemRecord = ({ group_id }: Order, item: OrderItem) => ({
  goods_order_group_id: group_id,
  item_id: item.item_id,
  goods_name: item.goods_name,
  goods_sku_name: item.goods_sku_name,
  goods_sku_image: item.goods_sku_image,
  qty: item.qty,
  view_total_price: item.unit_price * item.qty + item.service_price,
  service_price: item.service_price,
})

export const afterSales: Domain = {
  seed: () => ({ afterSales: [] }),

  services: {
    /** Which lines of an order can be complained about. */
    '/api/ma/goodsOrder/group/afterSaleList': signedIn(({ world, me, body }) => {
      const order = findOrder(world, me, body.group_id)
      const known = afterSalesOf(world, order)
      return order.farm.goods_list.map((item) => {
        const max_after_sale_time = guaranteedUntil(order, item)
        const is_after_sale = max_after_sale_time > now()
        return {
          goods_order_item: itemRecord(order, item),
          is_after_sale,
          max_after_sale_time,
          after_sale_id: known.find(({ item_id }) => item_id === item.item_id)?.aftersale_id,
          err_desc: is_after_sale ? '' : '已超过售后保障时间',
        }
      })
    }),

    '/api/ma/goodsOrder/afterSale/list': signedIn(({ world, me, body }) => {
      const rows = ordersOf(world, me).flatMap((order) =>
        afterSalesOf(world, order).map((one) => {
          const item = find(order.farm.goods_list, 'item_id', one.item_id)
          const { farm_info: farm } = order.farm
          return { ...one, goods_order_item_id: one.item_id, goods_order_item: itemRecord(order, item), farm, ...farm }
        }),
      )
      return { items: onePage(rows.reverse(), body) }
    }),
  },
}
