/*
 * Serves the requests that let buyers act on their orders. An order is looked up through the
 * signed-in user, its status is checked where the action depends on it, and only then is the world
 * changed in place. Orders that are paid together are cancelled and moved together; a paid one is
 * given up on its own.
 */
import { find, newId, now, refuse, reply, signedIn, type Domain } from '../domain.ts'
import { payFarm } from '../farm/earnings.ts'
import { rewardMember } from '../membership/members.ts'
import { buyAgain } from '../purchase/cart.ts'
import { commonMethods } from '../purchase/delivery.ts'
import { readDestination } from '../purchase/quotes.ts'
import { afterSalesOf, isOpen, statusOf } from './afterSales.ts'
import { cancelOrder, findOrder, ordersOf, paidAsOne, type Order } from './orders.ts'
import { readRecipient } from './recipients.ts'

/**
 * Ids follow from the position, 31 to 36, so a new reason belongs at the end.
 */
const cancelReasons = ['不想要了', '商品错选/多选', '价格有点贵', '地址信息填写错误', '没用/少用/错用优惠', '其他'].map(
  (remark, i) => ({ id: 31 + i, remark }),
)

const readReason = (id: unknown) => find(cancelReasons, 'id', id, '请选择取消原因').remark

/**
 * Compares the stored status, not what statusOf shows the buyer.
 */
function checkStatus(order: Order, ...fitting: number[]) {
  if (!fitting.includes(order.status)) throw refuse(400, '订单状态已变化，请核对后再操作')
}

/** What buyers do with their orders. */
export const orderActions: Domain = {
  services: {
    '/api/ma/goodsOrder/cancelReasonList': () => cancelReasons,

    '/api/ma/goodsOrder/goodsOrderCancel': signedIn(({ world, me, body }) => {
      // One goods_order_id can stand for several orders; this finds one of them, and paidAsOne
      // brings in the rest.
      const order = find(ordersOf(world, me), 'goods_order_id', body.goods_order_id)
      const cancel_reason = readReason(body.cancel_reason)
      checkStatus(order, 0)
      for (const one of paidAsOne(world, order)) cancelOrder(world, one, { status: 5, cancel_reason })
    }),

    '/api/ma/goodsOrder/group/refund': signedIn(({ world, me, body }) => {
      const order = findOrder(world, me, body.group_id)
      checkStatus(order, 1)
      // Status stays 1 while only some lines have been sent, so the parcels must be looked at too.
      if (order.parcels.length) throw refuse(400, '部分商品已经发出，请收货后申请售后')
      cancelOrder(world, order, { status: 8, cancel_reason: readReason(body.cancel_reason) })
    }),

    '/api/ma/goodsOrder/group/modifyAddress': signedIn(({ world, me, body }) => {
      const order = findOrder(world, me, body.group_id)
      checkStatus(order, 0, 1)
      if (order.parcels.length) throw refuse(400, '部分商品已经发出，地址不能再修改')
      if (body.coordinate?.length !== 2) throw refuse(400, '新地址没有位置')
      // Every order is checked before the second loop changes one, so a refusal leaves none half
      // moved.
      const moved = paidAsOne(world, order).map((one) => {
        const goods = one.farm.goods_list.map(({ goods_id }) => find(world.goods, 'goods_id', goods_id))
        const methods = commonMethods(find(world.farms, 'farm_id', one.farm_id), goods, readDestination(body))
        if (one.pickup || !methods.length) throw refuse(400, '新地址超出配送范围')
        return { one, methods }
      })
      const recipient = readRecipient(body)
      for (const { one, methods } of moved) {
        const shipping = one.farm.shipping_details
        Object.assign(one, { recipient, address_id: newId(world) })
        if (!methods.some((method) => method === shipping.type)) shipping.type = methods[0]
      }
    }),

    '/api/ma/goodsOrder/group/confirmReceipt': signedIn(({ world, me, body }) => {
      const order = findOrder(world, me, body.group_id)
      checkStatus(order, 2)
      // The farm gets its money here. Leaving status 2 means that a second confirmation is refused
      // and can't pay it again.
      Object.assign(order, { status: 3, receipt_time: now() })
      payFarm(world, order.farm_id, 'goods', order.bill.reality_price, '商品销售')
      rewardMember(world, me.user_id, order.farm_id, 'shop', order.bill.reality_price)
    }),

    '/api/ma/goodsOrder/group/delete': signedIn(({ world, me, body }) => {
      const order = findOrder(world, me, body.group_id)
      if (![4, 5, 8, 9, 10].includes(statusOf(world, order))) throw refuse(400, '订单状态已变化，请核对后再操作')
      // One line at 7 beside one without a request gives a minimum of 0, so statusOf falls back to
      // 4 and passes the check above.
      if (afterSalesOf(world, order).some(isOpen)) throw refuse(400, '有商品还在售后中，处理完才能删除订单')
      // The order stays in the world, where orderOfItem still needs it.
      order.is_hidden = true
    }),

    '/api/ma/goodsOrder/group/addOrderGroupCart/:group': signedIn(({ world, me, params }) => {
      const goods_sku_ids = buyAgain(world, me, findOrder(world, me, params.group).farm.goods_list)
      if (goods_sku_ids.length) return { goods_sku_ids }
      return reply({ goods_sku_ids }, { warning_code: 2403, warning_msg: '这些商品已售罄或下架，看看别的吧' })
    }),
  },
}
