import { apiRequest } from '@/utils/api'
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

declare module '@/host/events' {
  interface Events {
    /** A request has changed, or there is a new one. */
    afterSaleUpdata: undefined
  }
}

export async function loadAfterSales(page: PageRequest) {
  const { code, data } = await apiRequest<{ items: AfterSaleRecord[] }>('/api/ma/goodsOrder/afterSale/list', page)
  return code === 200 ? data.items : undefined
}
