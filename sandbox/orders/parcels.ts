import { dateTime, find, now, refuse, signedIn, type Domain, type World } from '../domain.ts'
import { farmsOf } from '../farm/farms.ts'
import { regionName } from '../places/regions.ts'
import { orderOfItem, requestOf, traceOfReturn } from './afterSales.ts'
import { findOrder, type Order } from './orders.ts'

/** Goods on their way, by courier or with the farm's own van. */
export interface Parcel {
  goods_order_logistics_id: number
  /** 1 courier, 3 the farm itself. */
  delivery_type: 1 | 3
  courier: string
  /** The waybill's number. */
  num: string
  item_ids: number[]
  sent_at: number
  arrives_at: number
}

const couriers = [
  ['顺丰速运', 'SF'],
  ['京东快递', 'JD'],
  ['中通快递', 'ZTO'],
  ['圆通速递', 'YTO'],
  ['申通快递', 'STO'],
  ['韵达快递', 'YD'],
  ['极兔速递', 'JTSD'],
  ['百世快递', 'HTKY'],
  ['邮政快递包裹', 'YZPY'],
].map(([name, code]) => ({ name, code }))

/** How far a parcel is, the latest first: what has happened so far of all that happens on its way. */
export function traceOf(world: World, { farm_id, recipient }: Order, { delivery_type, sent_at, arrives_at }: Parcel) {
  const farm = find(world.farms, 'farm_id', farm_id)
  const sender = find(world.users, 'user_id', farm.farm_user_id)
  const from = regionName(farm.district_id)
  const [, city, district = city] = recipient.region_ids.map(regionName)
  const steps: [share: number, status: string, context: string][] =
    delivery_type === 3
      ? [
          [0, '已出发', `${farm.name}已装车出发，配送员${sender.user_name}，电话${sender.mobile}`],
          [0.6, '配送中', `已到达${district}，请保持电话畅通`],
          [1, '签收', '已送到门口，感谢您支持农家好物'],
        ]
      : [
          [0, '已揽收', `【${from}】已揽收，揽投员小吴，电话13980012001`],
          [0.1, '运输中', `【${from}】已发往【${city}转运中心】`],
          [0.5, '运输中', `已到达【${city}转运中心】`],
          [0.8, '派送中', `【${district}】派送员老赵正在派件，电话13980012002，如不在家可联系13980012003代收`],
          [1, '签收', `【${district}】已签收，签收人：本人`],
        ]
  return steps
    .map(([share, status, context]) => ({ status, context, at: sent_at + (arrives_at - sent_at) * share }))
    .filter(({ at }) => at <= now())
    .map(({ at, ...step }) => ({ ...step, time: dateTime(at), ftime: dateTime(at) }))
    .reverse()
}

/** The parcel as the order shows it. */
function parcelRecord(world: World, order: Order, parcel: Parcel) {
  const { name, header, farm_user_id } = find(world.farms, 'farm_id', order.farm_id)
  const isOwn = parcel.delivery_type === 3
  return {
    delivery_type: parcel.delivery_type,
    logisticsList_info: { name: parcel.courier, num: parcel.num },
    sender: { mobile: isOwn ? find(world.users, 'user_id', farm_user_id).mobile : '' },
    farm_info: { name, header },
    logistics_list: traceOf(world, order, parcel),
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
      const { logistics_id = order.parcels[0]?.goods_order_logistics_id } = body
      return logistics_id
        ? parcelRecord(world, order, find(order.parcels, 'goods_order_logistics_id', logistics_id))
        : {}
    }),

    '/api/logistics': () => ({ list: couriers }),

    /** How far one line of an order is, or its replacement, for its buyer and its farm. */
    '/api/logisticsCheck': signedIn(({ world, me, body }) => {
      const item_id = Number(body.detail_id)
      const order = orderOfItem(world, item_id)
      const isTheirs =
        order.user_id === me.user_id || farmsOf(world, me.user_id).some(({ farm_id }) => farm_id === order.farm_id)
      const parcel = order.parcels.find(({ item_ids }) => item_ids.includes(item_id))
      const replacement = Number(body.log_type) === 3 ? requestOf(world, item_id)?.replacement : undefined
      if (!isTheirs || (!parcel && !replacement)) throw refuse(400, '暂无物流信息')
      const trace = replacement ? traceOfReturn(replacement) : traceOf(world, order, parcel!)
      return { logistics: trace.reverse().map(({ time, context }) => ({ AcceptTime: time, AcceptStation: context })) }
    }),
  },
}
