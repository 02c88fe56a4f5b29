import { ask } from '@/utils/api'
import type { PageRequest } from '@/utils/pager'

/** Something that a buyer wants put right about a line of an order, as a row of the list. */
export interface AfterSaleRecord {
  aftersale_id: number
  code: string
  goods_order_item_id: number
  goods_order_item: {
    goods_order_group_id: number
    item_id: number
    goods_name: string
    goods_sku_image: string
    goods_sku_name: string
    qty: number
    /** In fen; with the services that were bought with the goods. */
    view_total_price: number
    service_price: number
  }
  farm: { header: string; name: string }
  farm_id: number
  now_workflow: { class_key: number; status: number; workflow_status: number; role: string }
  workflow_status_name: string
  workflow_title: string
  workflow_desc: string
}

/** A line of an order that may get after-sales service. */
export interface AfterSaleCandidate {
  goods_order_item: {
    goods_order_group_id: number
    item_id: number
    goods_sku_image: string
    goods_name: string
    goods_sku_name: string
    qty: number
  }
  is_after_sale: boolean
  /** Until when the farm stands by it, in seconds. */
  max_after_sale_time: number
  after_sale_id?: number
  /** Why there is no service. */
  err_desc: string
}

declare module '@/utils/api' {
  interface Answers {
    '/api/ma/goodsOrder/afterSale/list': { items: AfterSaleRecord[] }
    '/api/ma/goodsOrder/group/afterSaleList': AfterSaleCandidate[]
  }
}
declare module '@/host/events' {
  interface Events {
    /** A request has changed, or there is a new one. */
    afterSaleUpdata: undefined
  }
}

export const loadAfterSales = async (page: PageRequest) =>
  (await ask('/api/ma/goodsOrder/afterSale/list', page, { quiet: true }))?.items
