import { onEvent } from '@/host'
import { isSameId } from '@/utils/ids'
import { usePager } from '@/utils/pager'
import { loadOrders, type ActedOrder, type OrderAddress, type OrderGroup } from './orders'

const unpaidCancel = 5

export const orderOfRow = (row: OrderGroup): ActedOrder => ({
  group_id: row.group_id,
  goods_order_id: row.goods_order_id,
  group_code: row.group_code,
  status: row.status,
  amount: row.real_total_money,
  goods_ids: row.goodsOrderItem.map(({ goods_id }) => goods_id),
  pickup: row.pickup_info,
})

/** The rows of the order list, which stay right while orders change, here or on the pages that the list has opened. */
export function useOrderRows(status: () => number | undefined) {
  const list = usePager(10, (page) => loadOrders(page, status()))
  const rowOf = (group_id: number) => list.rows.find((row) => row.group_id === group_id)

  function remove(group_id: number) {
    list.rows = list.rows.filter((row) => row.group_id !== group_id)
    list.reload()
  }
  /** Under a tab for one status, an order that gets another one leaves. */
  function setStatus(group_id: number, now: number) {
    list.outdate()
    const row = rowOf(group_id)
    if (!row) return
    if (status() !== undefined) return remove(group_id)
    row.status = now
    if (now !== unpaidCancel) return
    // What was ordered at several farms at once is paid, and so given up, as one.
    const together = list.rows.filter(({ goods_order_id }) => isSameId(goods_order_id, row.goods_order_id))
    for (const one of together) one.status = now
    if (together.length > 1) list.reload() // each now tells its own sum, no longer that of all
  }
  function setAddress(group_id: number, address: OrderAddress) {
    list.outdate()
    const row = rowOf(group_id)
    if (row) row.receiving_info = address
  }

  onEvent('statusUpdata', (news) => {
    if ('updata' in news) return list.refresh()
    const { index, group_id } = news
    if (!(Number(index) >= 0)) return // the page was not opened from a row
    if ('status' in news) setStatus(group_id, news.status)
    else if ('address' in news) setAddress(group_id, news.address)
    else remove(group_id)
  })

  return Object.assign(list, { remove, setStatus, setAddress })
}
