/*
 * Serves the farm's side of orders, line by line: it lists lines, keeps notes, sends goods and
 * moves after-sales requests on. Each service that changes something first passes ownOrder, which
 * refuses anybody but the farm's owner. The records from lineRecord carry an address_id and a
 * substitution_id that callers send back, so that sending and examining notice what the buyer has
 * changed since. Once returned goods are confirmed, an exchange goes on to the sending of a
 * replacement and other requests to paying back.
 */
import { notify } from '../chat/messages.ts'
import { find, lacking, onePage, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { farmsOf } from '../farm/farms.ts'
import { regionName } from '../places/regions.ts'
import { advanceRequest, checkStep, orderOfItem, payBack, refundOf, requestOf, stages } from './afterSales.ts'
import { isSent, sendItems, type Order, type OrderItem } from './orders.ts'
import { couriers, sendNow } from './shipments.ts'

declare module '../domain.ts' {
  interface World {
    /** What farms note about lines of their orders. */
    shopRemarks: Map<number, string>
  }
}

/** How far a line is for its farm: worked out from the order, its parcels and the newest request about it. */
function statusOfLine(world: World, order: Order, { item_id }: OrderItem) {
  const request = requestOf(world, item_id)
  if (request) return stages[request.step].seller
  // A request outranks the order; without one the order's status picks from this array, and 5 or
  // more falls through to 6. In an order of status 1 with two lines, one of them sent, the sent
  // one gives 3 and the other 2, as the order itself moves on only with its last line.
  return [1, isSent(order, item_id) ? 3 : 2, 3, 4, 5][order.status] ?? 6
}

export function lineRecord(world: World, order: Order, item: OrderItem) {
  const { parcels } = order
  const { item_id } = item
  const request = requestOf(world, item_id)
  // What the farm sends in exchange may be another packing, and go elsewhere.
  const exchange = request && ['checked', 'replaced', 'done'].includes(request.step) ? request : undefined
  // The address_id below follows the same choice, so an exchange shows the request's id. It does
  // so even where the request has no recipient of its own and the order's address is kept.
  const recipient = exchange?.recipient ?? order.recipient
  // An address may end above the street; the levels it lacks are undefined here and become empty
  // lists through name.
  const [province, city, district, street] = recipient.region_ids.map(regionName)
  const name = (one?: string) => (one ? [one] : [])
  const requests = world.afterSales.filter((one) => one.item_id === item_id && one.step !== 'withdrawn').reverse()
  const sent = parcels.filter(({ item_ids }) => item_ids.includes(item_id))
  return {
    detail_id: item_id,
    order_id: order.order_id,
    order_sn: order.group_code,
    status: statusOfLine(world, order, item),
    update_time: Math.max(
      order.create_time,
      order.pay_time,
      order.send_time,
      order.receipt_time,
      request?.history.at(-1)?.at ?? 0,
    ),
    header: item.goods_sku_image,
    goods_name: item.goods_name,
    unit: exchange?.new_sku?.name ?? item.goods_sku_name,
    price: item.unit_price,
    number: item.qty,
    reality: refundOf(order, item_id).money,
    remark: order.remark,
    shop_remark: world.shopRemarks.get(item_id) ?? '',
    expected_delivery_type: order.farm.expected_delivery_type,
    delivery_type: order.farm.shipping_details.type,
    details: order.farm.details,
    service_json: item.service_json,
    pickup_details: { expect_pickup_time: order.pickup?.expect_pickup_time ?? 0 },
    address_info: {
      address_id: exchange?.aftersale_id ?? order.address_id,
      name: recipient.recipient_name,
      mobile: recipient.recipient_mobile,
      address: recipient.address_detail,
      province_name: name(province),
      city_name: name(city),
      district_name: name(district),
      street_name: name(street),
    },
    logistics: [
      ...sent.map(({ courier, num }) => ({ log_type: 1, logistics_name: courier || '农场自送', logistics_sn: num })),
      ...requests.flatMap(({ back, replacement }) => [
        ...(back ? [{ log_type: 2, logistics_name: back.courier || '买家自送', logistics_sn: back.num }] : []),
        ...(replacement ? [{ log_type: 3, logistics_name: replacement.courier, logistics_sn: replacement.num }] : []),
      ]),
    ],
    substitution: requests.map(({ aftersale_id, serve_type, refund, new_sku, ...request }) => ({
      substitution_id: aftersale_id,
      type: serve_type,
      number: item.qty,
      apply_cause: request.cause,
      detail: request.detail,
      detail_images: request.detail_images,
      new_goods: new_sku && { goods_sku_name: new_sku.name },
      expect_refund_money: serve_type === 2 ? refund.money : 0,
      expect_refund_beans: serve_type === 2 ? refund.beans : 0,
    })),
  }
}

/** A cancelled line has no lists any more, and nowhere to go. */
const toldLine = (line: ReturnType<typeof lineRecord>) =>
  line.status === 6 ? lacking(line, 'logistics', 'substitution', 'expected_delivery_type', 'delivery_type') : line

/** The farm's lines, the newest order first. */
function linesOf(world: World, me: User) {
  const farms = farmsOf(world, me.user_id).map(({ farm_id }) => farm_id)
  // The filter makes a new array, so sorting it leaves world.orders in its own order.
  return world.orders
    .filter(({ farm_id }) => farms.includes(farm_id))
    .sort((one, other) => other.create_time - one.create_time)
    .flatMap((order) => order.farm.goods_list.map((item) => lineRecord(world, order, item)))
}

/** The order of a line, for the owner of its farm. */
function ownOrder(world: World, me: User, item_id: unknown) {
  const order = orderOfItem(world, item_id)
  if (!farmsOf(world, me.user_id).some(({ farm_id }) => farm_id === order.farm_id))
    throw refuse(403, '只能处理自己农场的订单')
  return order
}

/**
 * Looked up by status_type. 0, a missing value or a number past the end gives undefined, which
 * keeps lines of every status; 4, 5 and 6 show up only there. The last tab is wider than
 * count_wait_service, which leaves out 8, 11, 13, 14 and 16.
 */
const tabs = [undefined, [1], [2], [3], [7, 8, 9, 10, 11, 12, 13, 14, 16]]

export const sellerOrders: Domain = {
  seed: () => ({ shopRemarks: new Map() }),

  services: {
    '/api/shopOrderList': signedIn(({ world, me, body }) => {
      const lines = linesOf(world, me)
      // Counts over all the farm's lines, before tab, key and page narrow them, so the numbers
      // stay the same from tab to tab.
      const count = (...wanted: number[]) => lines.filter(({ status }) => wanted.includes(status)).length
      const wanted = tabs[Number(body.status_type)]
      const key = String(body.key ?? '')
      const found = lines.filter(
        ({ status, order_sn }) => (!wanted || wanted.includes(status)) && order_sn.includes(key),
      )
      return {
        list: onePage(found, body).map(toldLine),
        count_info: {
          count_wait_pay: count(1),
          count_wait_send: count(2),
          count_wait_confirm: count(3),
          count_wait_service: count(7, 9, 10, 12),
        },
      }
    }),
    '/api/shopOrderDetail': signedIn(({ world, me, body }) => {
      const order = orderOfItem(world, body.detail_id)
      // The buyer may look at the line too; for others ownOrder is called just for its refusal.
      if (order.user_id !== me.user_id) ownOrder(world, me, body.detail_id)
      return { detail: toldLine(lineRecord(world, order, find(order.farm.goods_list, 'item_id', body.detail_id))) }
    }),
    '/api/orderRemark': signedIn(({ world, me, body }) => {
      ownOrder(world, me, body.detail_id)
      world.shopRemarks.set(Number(body.detail_id), String(body.remark ?? ''))
    }),

    /** The farm sends a line of an order, or the replacement of an exchange. Without a courier it brings the goods itself. */
    '/api/orderLogistics': signedIn(({ world, me, body }) => {
      const order = ownOrder(world, me, body.detail_id)
      const item_id = Number(body.detail_id)
      const { logistics_name: courier = '', logistics_sn: num = '' } = body
      if (courier && find(couriers, 'code', body.logistics_code, '请选择快递公司').name !== courier)
        throw refuse(400, '快递公司的名称和编码不一致')
      const isByCourier = !!(courier && num)
      const isReplacement = Number(body.log_type) === 3
      const isFetched = order.pickup && !isReplacement
      // Gives the same address_id that the farm saw in its list, which for the order itself is
      // renewed when the recipient changes. A different id sent along stops the shipment before
      // anything is written; without one the comparison is left out.
      const { address_info } = lineRecord(world, order, find(order.farm.goods_list, 'item_id', item_id))
      if (body.recipient_address_id && Number(body.recipient_address_id) !== address_info.address_id)
        throw refuse(400, '买家已修改收货地址，请核对后再发货')
      if (isFetched && (courier || num)) throw refuse(400, '买家会来自提，不用寄快递')
      // A half-filled pair counts as wanting a courier: with a shipping type other than 1, a name
      // without a number is refused, while leaving both empty means that the farm brings the
      // goods. A replacement needs both whatever the shipping type.
      const needsCourier = isReplacement || order.farm.shipping_details.type === 1 || courier || num
      if (!isByCourier && !isFetched && needsCourier) throw refuse(400, '请选择快递公司，填写快递单号')
      const shipment = isByCourier ? sendNow(courier, num) : sendNow()
      // A replacement is kept on the request, not among the order's parcels. It has to return
      // here, since an order whose lines have all been sent would fail the status test below.
      if (isReplacement) {
        const request = checkStep(requestOf(world, item_id), 'checked')
        request.replacement = shipment
        return advanceRequest(world, request, 'replaced', {
          courier_name: courier,
          courier_num: num,
        })
      }
      // The order stays at status 1 while some of its lines are unsent, so isSent is what stops
      // one line from going out twice.
      if (order.status !== 1 || isSent(order, item_id)) throw refuse(400, '商品不是待发货状态')
      sendItems(world, order, {
        ...shipment,
        delivery_type: isByCourier ? 1 : 3,
        item_ids: [item_id],
      })
      const { goods_name } = find(order.farm.goods_list, 'item_id', item_id)
      notify(world, {
        user_id: order.user_id,
        type: 4,
        object_id: order.group_id,
        tittle: isFetched ? '商品已备好' : '包裹已发出',
        content: `您购买的${goods_name}${isFetched ? '可以来取了' : '已发货'}`,
      })
    }),

    '/api/examine': signedIn(({ world, me, body }) => {
      ownOrder(world, me, body.detail_id)
      if ('order_id' in body) throw refuse(400, '没有这个字段：order_id')
      const request = requestOf(world, Number(body.detail_id))
      if (request && request.aftersale_id !== Number(body.substitution_id))
        throw refuse(400, '买家已修改申请，请核对后再操作')
      const isAgreed = Number(body.status) === 1
      // Agreeing a second time ends quietly here, before checkStep asks for a request that is
      // still at 'applied'.
      if (isAgreed && request?.step === 'agreed') return
      checkStep(request, 'applied')
      if (isAgreed) return advanceRequest(world, request!, 'agreed')
      advanceRequest(world, request!, 'refused', { refuse_cause: String(body.shop_reason) })
    }),
    '/api/orderLogisticsConfirm': signedIn(({ world, me, body }) => {
      ownOrder(world, me, body.detail_id)
      const request = requestOf(world, Number(body.detail_id))
      if (request && ['received', 'checked'].includes(request.step)) return
      const { serve_type } = checkStep(request, 'sentBack')
      // An exchange, serve_type 1, goes to 'checked', the step from which /api/orderLogistics
      // sends the replacement. Anything else goes to 'received', which /api/ordeRefund asks for
      // before it pays.
      advanceRequest(world, request!, serve_type === 1 ? 'checked' : 'received')
    }),
    '/api/ordeRefund': signedIn(({ world, me, body }) => {
      ownOrder(world, me, body.detail_id)
      const request = requestOf(world, Number(body.detail_id))
      // A request already paid back ends here without reaching payBack, so repeating the call pays
      // nothing more.
      if (request?.step === 'paidBack') return
      payBack(world, checkStep(request, 'received'))
    }),
  },
}
