/*
 * Tells buyers and farms how far goods have come. A buyer's group_id goes through findOrder, which
 * reaches just the orders that buyer still sees; a line's detail_id goes through orderOfItem, and
 * there the service itself checks who asks. Either way traceOf works out the steps on each call
 * from the shipment's times and the clock.
 */
import { find, refuse, signedIn, type Domain, type World } from '../domain.ts'
import { farmsOf } from '../farm/farms.ts'
import { orderOfItem, requestOf } from './afterSales.ts'
import { findOrder, type Order } from './orders.ts'
import { couriers, traceOf, type Parcel } from './shipments.ts'

/** The parcel as the order shows it. */
function parcelRecord(world: World, order: Order, parcel: Parcel) {
  const { name, header, farm_user_id } = find(world.farms, 'farm_id', order.farm_id)
  const isOwn = parcel.delivery_type === 3
  return {
    delivery_type: parcel.delivery_type,
    logisticsList_info: { name: parcel.courier, num: parcel.num },
    sender: { mobile: isOwn ? find(world.users, 'user_id', farm_user_id).mobile : '' },
    farm_info: { name, header },
    logistics_list: traceOf(world, order.farm_id, order.recipient, parcel),
  }
}

export const parcels: Domain = {
  services: {
    '/api/ma/goodsOrder/group/logisticsTags': signedIn(({ world, me, body }) =>
      findOrder(world, me, body.group_id).parcels.map(({ goods_order_logistics_id }, i) => ({
        goods_order_logistics_id,
        tag_name: `包裹${i + 1}`,
      })),
    ),
    '/api/ma/goodsOrder/group/logistics': signedIn(({ world, me, body }) => {
      const order = findOrder(world, me, body.group_id)
      // Without a logistics_id the first parcel is shown; an order that has no parcel yet then
      // gets an empty record instead of a refusal.
      const { logistics_id = order.parcels[0]?.goods_order_logistics_id } = body
      return logistics_id
        ? parcelRecord(world, order, find(order.parcels, 'goods_order_logistics_id', logistics_id))
        : {}
    }),

    '/api/logistics': () => ({ list: couriers }),
    '/api/courier/getCompanyList': () => couriers,

    /** How far one line of an order is, or its replacement, for its buyer and its farm. */
    '/api/logisticsCheck': signedIn(({ world, me, body }) => {
      const item_id = Number(body.detail_id)
      const order = orderOfItem(world, item_id)
      const isTheirs =
        order.user_id === me.user_id || farmsOf(world, me.user_id).some(({ farm_id }) => farm_id === order.farm_id)
      const parcel = order.parcels.find(({ item_ids }) => item_ids.includes(item_id))
      const { replacement, recipient = order.recipient } = requestOf(world, item_id) ?? {}
      // Log type 3 follows the replacement once there is one; all else follows the parcel that
      // holds the line. Lines made ready for pick-up are in no parcel, so without a replacement
      // they end in the refusal below.
      const [shipment, to] =
        replacement && Number(body.log_type) === 3 ? [replacement, recipient] : [parcel, order.recipient]
      if (!isTheirs || !shipment) throw refuse(400, '暂无物流信息')
      const trace = traceOf(world, order.farm_id, to, shipment)
      // traceOf gives the latest step first, while this list starts with the oldest.
      return { logistics: trace.reverse().map(({ time, context }) => ({ AcceptTime: time, AcceptStation: context })) }
    }),
  },
}
