import { ref } from 'vue'
import { confirm, open, toast } from '@/host'
import { change } from '@/utils/api'
import { oneAtATime } from '@/utils/oneAtATime'
import type { AfterSaleAction } from './buttons'

interface Acted {
  aftersale_id: number
  group_id: number
  item_id: number
  /** The order's number, as the form shows it. */
  code: string
}

interface Outcome {
  /** The request has changed on the server, or may have. */
  changed: () => unknown
  /** It is gone from the buyer's list. */
  deleted?: () => unknown
  /** How many pages the form for sending goods back closes; the details that open it go with it. */
  pagesBack?: number
}

const questions = {
  撤销申请: ['是否撤销申请？', '/api/ma/goodsOrder/afterSale/undo/:id', '撤销成功'],
  删除记录: ['是否删除当前订单？', '/api/ma/goodsOrder/afterSale/hidden/:id', '删除成功'],
  确认收货: ['是否确认收到？', '/api/ma/goodsOrder/afterSale/returnBackConfirm/:id', '确认成功'],
} as const

/** What a buyer can do with a request, from the list as from its details. */
export function useAfterSaleActions({ changed, deleted = changed, pagesBack }: Outcome) {
  /** The sheet with the phones of the customer service. */
  const calling = ref(false)

  const act = oneAtATime(async (action: AfterSaleAction, { aftersale_id: id, group_id, item_id, code }: Acted) => {
    if (action === '售后详情') return open('/package3/pages/order/saleDetail/saleDetail', { id })
    if (action === '平台介入') return void (calling.value = true)
    if (action === '确认寄回') return open('/package3/pages/order/sendBack/sendBack', { id, back: pagesBack })
    if (action === '修改申请') {
      const query = { group_id, id: item_id, orderSN: code, reapply: 1 }
      return open('/package3/pages/mimelist/aftersales/returned/returned', query)
    }
    const [question, address, done] = questions[action]
    if (!(await confirm('提示', question)) || !(await change(address, { id }, changed))) return
    toast(done, { icon: 'success', mask: action === '删除记录' })
    return action === '删除记录' ? deleted() : changed()
  })

  return { act, calling }
}
