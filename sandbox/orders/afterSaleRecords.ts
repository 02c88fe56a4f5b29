/*
 * Builds what buyers read about their after-sales requests: which lines of an order qualify, the
 * list of requests, one request in detail, its history and the refund to expect. A request knows
 * just the id of its item, so most answers start by finding the order through orderOfItem and take
 * goods, farm and owner from there. The step of the request then decides the texts, the progress
 * bar and how much of the addresses and parcels is shown.
 */
import { find, lacking, now, onePage, refuse, signedIn, sparse, type Domain, type World } from '../domain.ts'
import {
  guaranteedUntil,
  orderOfItem,
  ownRequest,
  refundOf,
  requestOf,
  stages,
  workflowOf,
  type AfterSale,
} from './afterSales.ts'
import { findOrder, type Order, type OrderItem } from './orders.ts'
import { regionText } from './recipients.ts'
import { traceOf, type Shipment } from './shipments.ts'

/**
 * The total covers the whole line with its service price added once: 3 pieces at 1200 with a
 * service price of 300 come to 3900. A service price of 0 turns into undefined, which JSON leaves
 * out.
 */
const itemRecord = ({ group_id }: Order, item: OrderItem) => ({
  goods_order_group_id: group_id,
  item_id: item.item_id,
  goods_id: item.goods_id,
  goods_sku_id: item.goods_sku_id,
  goods_name: item.goods_name,
  goods_sku_name: item.goods_sku_name,
  goods_sku_image: item.goods_sku_image,
  qty: item.qty,
  view_total_price: item.unit_price * item.qty + item.service_price,
  service_price: item.service_price || undefined,
})

/** What the three or four steps of a request look like by now. */
function stageList({ serve_type, step }: AfterSale) {
  const names =
    serve_type === 1
      ? ['提交申请', '商家审核', '寄回商品', '商家换货', '完成']
      : ['提交申请', '商家审核', '寄回商品', '退款', '完成']
  // Position in the list of names, counted from 0, that the request has reached. The 5 of finished
  // requests lies past the last name, so that every name counts as done.
  const place = {
    applied: 1,
    refused: 1,
    agreed: 2,
    sentBack: 3,
    received: 3,
    checked: 3,
    rejected: 3,
    replaced: 4,
    paidBack: 5,
    done: 5,
    withdrawn: 0,
  }[step]
  // Tells a request that stopped at its place from one that is still waiting there.
  const isFailed = ['refused', 'rejected', 'withdrawn'].includes(step)
  return names.map((name, i) => {
    // 1 is done, 0 still to come, 3 under way and 2 failed. 'agreed' has place 2 and gives 1, 1,
    // 3, 0, 0; 'refused' has place 1 and gives 1, 2, 0, 0, 0; 'paidBack' gives 1 five times.
    const status = i < place ? 1 : i > place ? 0 : isFailed ? 2 : 3
    return sparse({ name, status } as const, 'status')
  })
}

/**
 * Joins the request with its order, item, farm and the farm's owner. Goods come from the order,
 * while the farm's name and address come from the world as it is now.
 */
function detailRecord(world: World, request: AfterSale) {
  const order = orderOfItem(world, request.item_id)
  const item = find(order.farm.goods_list, 'item_id', request.item_id)
  const farm = find(world.farms, 'farm_id', order.farm_id)
  const owner = find(world.users, 'user_id', farm.farm_user_id)
  const region = regionText({ region_ids: [farm.province_id, farm.city_id, farm.district_id] })
  const { refund, serve_type, recipient, back, replacement, step } = request
  // Names the steps without consent, so 'rejected' counts as agreed: that request failed later,
  // after the goods had gone back.
  const isAgreed = !['applied', 'refused', 'withdrawn'].includes(step)
  // A sender is stored when goods were brought by hand; otherwise the address for the replacement
  // stands in. A return may have neither, which is why the fields below use optional access.
  const sender = back?.sender ?? recipient
  const isReturn = serve_type === 2
  /** By courier or by hand, to the farm or from it; an empty list while there is no parcel. */
  const wayOf = (shipment: Shipment | undefined, isBack = false) => {
    if (!shipment) return { logistics: [] as [] }
    // The buyer's end of the journey: the sender for goods going back, the recipient for a
    // replacement. The order's own recipient fills in when the request names nobody.
    const json = traceOf(world, farm.farm_id, (isBack ? sender : recipient) ?? order.recipient, shipment, isBack)
    const { courier: name, num } = shipment
    // A shipment without a courier's name was carried by hand and goes under a key of its own.
    if (!name) return { farm_logistics: { json } }
    const parcel = { name, num, json }
    return { logistics: step === 'checked' ? lacking(parcel, 'json') : parcel }
  }
  const { name, desc } = stages[step]
  // dispatch_logistics describes the way to the farm, return_logistics the way back to the buyer.
  // Refund sums are 0 for an exchange. New goods are named only when the wanted kind differs from
  // the one bought. The time of application is read from the first entry of the history, so that
  // list must stay in order of time.
  return {
    aftersale_info: {
      now_workflow: workflowOf(request),
      serve_type,
      detail: request.detail,
      detail_images: request.detail_images,
    },
    schedule: { title: name, desc, stage_list: stageList(request) },
    details: {
      code: request.code,
      apply_time: request.history[0]?.at ?? 0,
      apply_cause: request.cause,
      qty: item.qty,
      expect_refund_money: isReturn ? refund.money : 0,
      refunded_money: isReturn ? refund.less_money : 0,
      expect_refund_beans: isReturn ? refund.beans : 0,
      refunded_beans: isReturn ? refund.less_beans : 0,
    },
    goods: {
      old_goods: {
        group_id: order.group_id,
        group_code: order.group_code,
        item_id: item.item_id,
        goods_images: item.goods_sku_image,
        goods_name: item.goods_name,
        goods_sku_name: item.goods_sku_name,
      },
      new_goods:
        request.new_sku && request.new_sku.goods_sku_id !== item.goods_sku_id
          ? { goods_sku_name: request.new_sku.name }
          : {},
    },
    farm_info: { farm_id: farm.farm_id, name: farm.name },
    dispatch_logistics: {
      sender_name: sender?.recipient_name,
      sender_mobile: sender?.recipient_mobile,
      sender_address_text: sender && regionText(sender),
      sender_detail: sender?.address_detail,
      // Whoever reads it sends the goods there: not before the farm has agreed.
      ...(isAgreed && {
        recipient_name: owner.user_name,
        recipient_mobile: owner.mobile,
        recipient_address_text: region,
        recipient_detail: farm.address,
      }),
      ...wayOf(back, true),
    },
    return_logistics: {
      ...(replacement && { sender_name: owner.user_name, sender_mobile: owner.mobile }),
      ...(recipient && {
        recipient_name: recipient.recipient_name,
        recipient_mobile: recipient.recipient_mobile,
        recipient_address_text: regionText(recipient),
        recipient_detail: recipient.address_detail,
      }),
      ...wayOf(replacement),
    },
  }
}

/** What buyers read about their requests. */
export const afterSaleRecords: Domain = {
  services: {
    /** Which lines of an order can be complained about. */
    '/api/ma/goodsOrder/group/afterSaleList': signedIn(({ world, me, body }) => {
      // Searches among the caller's own orders, so no further check of the owner is needed.
      const order = findOrder(world, me, body.group_id)
      return order.farm.goods_list.map((item) => {
        const max_after_sale_time = guaranteedUntil(order, item)
        const isPaidBack = requestOf(world, item.item_id)?.step === 'paidBack'
        // A refund outweighs the time limit, and an empty text means that the line qualifies,
        // which is_after_sale is derived from. The end of the guarantee itself is already too
        // late, as it is when a request is filed.
        const err_desc = isPaidBack ? '该商品已经退款' : max_after_sale_time > now() ? '' : '已超过售后保障时间'
        // Requests are appended as they are filed, so the last of these is the newest one that the
        // buyer hasn't hidden; with none left the id is undefined.
        const requests = world.afterSales.filter(({ item_id, is_hidden }) => item_id === item.item_id && !is_hidden)
        return {
          goods_order_item: itemRecord(order, item),
          is_after_sale: !err_desc,
          max_after_sale_time,
          after_sale_id: requests.at(-1)?.aftersale_id,
          err_desc,
        }
      })
    }),

    '/api/ma/goodsOrder/afterSale/list': signedIn(({ world, me, body }) => {
      // The owner stands on the order and not on the request, so orders are joined before the
      // filter. Reversing puts the newest first and works on the new array that the filters made,
      // not on the world's list.
      const rows = world.afterSales
        .filter(({ is_hidden }) => !is_hidden)
        .map((request) => ({ request, order: orderOfItem(world, request.item_id) }))
        .filter(({ order }) => order.user_id === me.user_id)
        .reverse()
      // Cut into pages after filtering, so that other buyers' requests and hidden ones don't leave
      // gaps in a page.
      return {
        items: onePage(rows, body).map(({ request, order }) => {
          const { name, desc } = stages[request.step]
          const { farm_info } = order.farm
          return {
            aftersale_id: request.aftersale_id,
            code: order.group_code,
            goods_order_item_id: request.item_id,
            goods_order_item: itemRecord(order, find(order.farm.goods_list, 'item_id', request.item_id)),
            farm: farm_info,
            farm_id: farm_info.farm_id,
            now_workflow: workflowOf(request),
            workflow_status_name: name,
            workflow_title: request.serve_type === 1 ? '换货' : '退货退款',
            workflow_desc: desc,
          }
        }),
      }
    }),

    '/api/ma/goodsOrder/afterSale/detail/:id': signedIn(({ world, me, params }) => {
      const request = ownRequest(world, me, params.id)
      const record = detailRecord(world, request)
      // A withdrawn request has no goods on the way, so both halves about parcels are named here
      // to be left out.
      return request.step === 'withdrawn' ? lacking(record, 'dispatch_logistics', 'return_logistics') : record
    }),
    '/api/ma/goodsOrder/afterSale/scheduleDetail/:id': signedIn(({ world, me, params }) => {
      const request = ownRequest(world, me, params.id)
      const { farm } = orderOfItem(world, request.item_id)
      // Copied before it is reversed, because reverse() works in place: without the copy each
      // reading would turn the stored history round, and the time of application would come out
      // wrong.
      return [...request.history].reverse().map(({ by, title, at, detail }) => ({
        header: by === 'buyer' ? me.header : farm.farm_info.header,
        detail: { title, exec_time: at, detail },
      }))
    }),
    '/api/ma/goodsOrder/afterSale/applyRefundMoney/:item': signedIn(({ world, me, params }) => {
      // Works from the item alone, so that a buyer can see the sum before any request exists. It
      // comes from the same refundOf that fills a new request.
      const order = orderOfItem(world, params.item)
      if (order.user_id !== me.user_id) throw refuse(403, '只能查看自己的订单')
      // The item id arrives as text in the path and has to become a number for refundOf.
      const { money, beans, less_money } = refundOf(order, Number(params.item))
      return { refund_total_price: money, history_diff_refund_price: less_money, refund_total_beans: beans }
    }),
  },
}
