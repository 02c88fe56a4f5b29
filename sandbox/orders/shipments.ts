import { dateTime, find, now, type World } from '../domain.ts'
import { regionName } from '../places/regions.ts'
import type { Recipient } from './recipients.ts'

/** Goods on their way between a farm and a buyer. */
export interface Shipment {
  /** Empty where somebody brings them. */
  courier: string
  /** The waybill's number. */
  num: string
  sent_at: number
  arrives_at: number
}

/** What a farm sends of an order, by courier or with its own van. */
export interface Parcel extends Shipment {
  goods_order_logistics_id: number
  /** 1 courier, 3 the farm itself. */
  delivery_type: 1 | 3
  item_ids: number[]
}

export const couriers = [
  ['顺丰速运', 'shunfeng', 1],
  ['顺丰快运', 'shunfengkuaiyun', 0],
  ['京东快递', 'jd', 1],
  ['中通快递', 'zhongtong', 1],
  ['圆通速递', 'yuantong', 1],
  ['申通快递', 'shentong', 0],
  ['韵达快递', 'yunda', 0],
  ['极兔速递', 'jtexpress', 0],
  ['百世快递', 'huitongkuaidi', 0],
  ['邮政快递包裹', 'youzhengguonei', 0],
  ['德邦快递', 'debangkuaidi', 0],
  ['安能物流', 'annengwuliu', 0],
  ['天天快递', 'tiantian', 0],
  ['EMS', 'ems', 0],
].map(([name, code, hot]) => ({ name: String(name), code: String(code), hot: Boolean(hot) }))

/** Goods that leave now; ten minutes are soon enough to watch. */
export const sendNow = (courier = '', num = ''): Shipment => ({ courier, num, sent_at: now(), arrives_at: now() + 600 })

/** How far goods are, the latest first: what has happened so far of all that happens between a farm and a buyer. */
export function traceOf(
  world: World,
  farm_id: number,
  buyer: Recipient,
  { courier, sent_at, arrives_at }: Shipment,
  isBack = false,
) {
  const farm = find(world.farms, 'farm_id', farm_id)
  const driver = find(world.users, 'user_id', farm.farm_user_id)
  const ends = [[farm.province_id, farm.city_id, farm.district_id], buyer.region_ids].map((ids) => ids.map(regionName))
  const [[, start, from = start], [, city, district = city]] = isBack ? ends.reverse() : ends
  const steps: [share: number, status: string, context: string][] = courier
    ? [
        [0, '已揽收', `【${from}】已揽收，揽投员小吴，电话13980012001`],
        [0.1, '运输中', `【${from}】已发往【${city}转运中心】`],
        [0.5, '运输中', `已到达【${city}转运中心】`],
        [0.8, '派送中', `【${district}】派送员老赵正在派件，电话13980012002，如不在家可联系13980012003代收`],
        [1, '签收', `【${district}】已签收，签收人：本人`],
      ]
    : isBack
      ? [[0, '已送达', '商品已当面交付']]
      : [
          [0, '已出发', `${farm.name}已装车出发，配送员${driver.user_name}，电话${driver.mobile}`],
          [0.6, '配送中', `已到达${district}，请保持电话畅通`],
          [1, '签收', '已送到门口，感谢您支持农家好物'],
        ]
  return steps
    .map(([share, status, context]) => ({ status, context, at: sent_at + (arrives_at - sent_at) * share }))
    .filter(({ at }) => at <= now())
    .map(({ at, ...step }) => ({ ...step, time: dateTime(at), ftime: dateTime(at) }))
    .reverse()
}
