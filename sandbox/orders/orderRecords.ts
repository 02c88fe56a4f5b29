/*
 * Builds what buyers read about their orders: the rows of the list, the details of one order and
 * the count for each status. All three take the status from statusOf, so an order whose lines are
 * all in after-sales is listed, shown and counted alike. Records are put together anew for each
 * request and nothing is stored. Closed orders go through the same builders and lose some fields
 * at the end.
 */
import { holdingRecord } from '../coupons/coupons.ts'
import { find, lacking, onePage, signedIn, sparse, type Domain, type World } from '../domain.ts'
import { afterSalesOf, statusOf } from './afterSales.ts'
import { billOf, findOrder, ordersOf, paidAsOne, type Order } from './orders.ts'
import { regionText } from './recipients.ts'
import { traceOf } from './shipments.ts'

function pickupInfo(world: World, { farm_id, pickup }: Order) {
  const { pickup_points } = find(world.farms, 'farm_id', farm_id)
  // An order without a pickup compares against undefined and matches no point, so the result is
  // undefined.
  const point = pickup_points.find(({ repository_id }) => repository_id === pickup?.repository_id)
  return point && { address: point.address_text + point.address, coordinate_point: point.coordinate_point }
}

/** Where the latest parcel is; an empty list when there is none. */
function latestParcel(world: World, order: Order) {
  const parcel = order.parcels.at(-1)
  if (!parcel) return [] as []
  // The first entry of the trace is taken as the newest. The trace must have at least one, or
  // taking it apart throws.
  const [{ status, context }] = traceOf(world, order.farm_id, order.recipient, parcel)
  return { value: context, status, delivery_type: parcel.delivery_type, state: status === '签收' ? 1 : 0 }
}

/** Of closed orders little is kept. */
const isOld = ({ status }: Order) => status === 10

/** The order as a row of the buyer's list. */
const rowRecord = (world: World, order: Order) => ({
  order_id: order.order_id,
  group_id: order.group_id,
  group_code: order.group_code,
  goods_order_id: order.goods_order_id,
  ...order.farm.farm_info,
  status: statusOf(world, order),
  goods_type: order.goods_type,
  goodsOrderItem: order.farm.goods_list.map((item) => ({
    item_id: item.item_id,
    goods_id: item.goods_id,
    goods_sku_id: item.goods_sku_id,
    goods_sku_image: item.goods_sku_image,
    goods_name: item.goods_name,
    goods_sku_name: item.goods_sku_name,
    qty: item.qty,
  })),
  real_total_money: billOf(world, order).reality_price,
  expected_delivery_type: order.farm.expected_delivery_type,
  receiving_info: { address: regionText(order.recipient), detail: order.recipient.address_detail },
  pickup_info: pickupInfo(world, order),
  logistics: latestParcel(world, order),
})

/** What was bought at a farm, and what came of it. */
const farmRecord = (world: World, order: Order) => ({
  ...order.farm,
  group_id: order.group_id,
  aftersale_list: afterSalesOf(world, order)
    .filter(({ step }) => ['paidBack', 'done'].includes(step))
    .map(({ item_id, aftersale_id, refund, serve_type }) => ({
      goods_order_item_id: item_id,
      aftersale_id,
      refund_money: serve_type === 2 ? refund.money : 0,
      serve_type,
    })),
  aftersale_refund_list: order.refunds,
})

/** Everything about one order, which comes last of those that are paid with it: pages read them from the end. */
function detailRecord(world: World, order: Order) {
  // The order is taken out by identity and put back at the end, so it has to be the world's own
  // object; a copy would be listed twice.
  const orders = [...paidAsOne(world, order).filter((one) => one !== order), order]
  return {
    goods_order_info: sparse({ status: statusOf(world, order) }, 'status'),
    goods_order_details: {
      goods_order_id: order.goods_order_id,
      group_id: order.group_id,
      group_code: order.group_code,
      status: statusOf(world, order),
      create_time: order.create_time,
      expired_time: order.expired_time,
      pay_time: order.pay_time,
      send_time: order.send_time,
      receipt_time: order.receipt_time,
      cancel_time: order.cancel_time,
      delivery_type: order.farm.shipping_details.type,
      address: { ...order.recipient, address_text: regionText(order.recipient) },
    },
    farm_list: orders.map((one) => farmRecord(world, one)),
    price_details: {
      ...billOf(world, order),
      all_coupon_user: orders.flatMap(({ coupon }) => (coupon ? holdingRecord(world, coupon) : [])),
    },
    pickup_details: {
      expect_pickup_time: order.pickup?.expect_pickup_time ?? 0,
      pickup_info: pickupInfo(world, order),
    },
    remarks: { user: order.remark, cancel_reason: order.cancel_reason },
  }
}

/** What buyers read about their orders. */
export const orderRecords: Domain = {
  services: {
    '/api/ma/goodsOrder/group/list': signedIn(({ world, me, body }) => {
      // A request without search, or without a status in it, gets all orders.
      const { status } = body.search ?? {}
      // Tested against undefined because 0 is a real status, that of unpaid orders. Number also
      // lets the status arrive as text.
      const found = ordersOf(world, me).filter(
        (order) => status === undefined || statusOf(world, order) === Number(status),
      )
      // The sort works in place, but on the array that filter has just made, so the stored orders
      // keep their sequence.
      const latestFirst = found.sort((one, other) => other.create_time - one.create_time)
      // The page is cut before rows are built, so parcels are traced and bills made up only for
      // the orders shown.
      return onePage(latestFirst, body).map((order) => {
        const row = sparse(rowRecord(world, order), 'status')
        return isOld(order) ? lacking(row, 'header', 'receiving_info', 'logistics') : row
      })
    }),
    '/api/ma/goodsOrder/group/details': signedIn(({ world, me, body }) => {
      const order = findOrder(world, me, body.group_id)
      const record = detailRecord(world, order)
      return isOld(order) ? lacking(record, 'goods_order_info', 'pickup_details', 'remarks') : record
    }),
    '/api/ma/goodsOrder/group/statusCount': signedIn(({ world, me }) => {
      const mine = ordersOf(world, me)
      // The place in the list is the status, 0 to 10. Two orders at 1 and one at 4 give 0, 2, 0,
      // 0, 1 and then zeros. Fewer places would drop the closed orders, which have 10.
      return Array.from({ length: 11 }, (_, status) => mine.filter((order) => statusOf(world, order) === status).length)
    }),
  },
}
