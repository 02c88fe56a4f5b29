import { changeWallet } from '../account/wallet.ts'
import { notify } from '../chat/messages.ts'
import {
  dateTime,
  day,
  find,
  newId,
  now,
  onePage,
  refuse,
  signedIn,
  type Domain,
  type User,
  type World,
} from '../domain.ts'
import { payFarm } from '../farm/earnings.ts'
import { takeBackPoints } from '../membership/members.ts'
import { regionName } from '../places/regions.ts'
import { findOrder, type Order, type OrderItem } from './orders.ts'

declare module '../domain.ts' {
  interface World {
    afterSales: AfterSale[]
  }
}

/** Goods that travel for a request, by courier or by hand. */
export interface ReturnParcel {
  courier: string
  num: string
  sent_at: number
  /** What the sender says about it. */
  detail?: string
  detail_images?: string[]
  sender?: { name: string; mobile: string; region: string; detail: string }
}

/** What a buyer wants to be put right about a line of an order. */
export interface AfterSale {
  aftersale_id: number
  code: string
  item_id: number
  /** 1 exchange, 2 return. */
  serve_type: 1 | 2
  cause: string
  detail: string
  detail_images: string[]
  new_sku?: { goods_sku_id: number; name: string }
  /** Where the replacement goes. */
  recipient?: { name: string; mobile: string; region: string; detail: string }
  step: Step
  /** What the farm pays back, and what of it the buyer has had before. */
  refund: { money: number; beans: number; less_money: number; less_beans: number }
  back?: ReturnParcel
  replacement?: ReturnParcel
  history: { by: 'buyer' | 'farm'; title: string; at: number; detail: object }[]
  is_hidden: boolean
}

/** What has happened last. */
export type Step =
  | 'applied'
  | 'refused'
  | 'agreed'
  | 'sentBack'
  | 'received' // a return is at the farm
  | 'paidBack'
  | 'rejected' // the farm refuses the goods that came back
  | 'checked' // an exchange is at the farm
  | 'replaced'
  | 'done'
  | 'withdrawn'

type Flow = [class_key: number, status: number, workflow_status: number, role: 'farm' | 'user']
interface Stage {
  flow: Flow | Record<1 | 2, Flow>
  name: string
  desc: string
  /** The farm's status of the line. */
  seller: number
  /** What the order's status becomes once all lines are this far. */
  order?: 6 | 7 | 9
}

export const stages: Record<Step, Stage> = {
  applied: { flow: [2, 0, 1, 'farm'], name: '待商家审核', desc: '商家会在48小时内处理您的申请', seller: 7, order: 6 },
  refused: { flow: [2, 2, 2, 'farm'], name: '商家已拒绝', desc: '您可以修改申请，或请平台介入', seller: 16 },
  agreed: {
    flow: [3, 0, 1, 'user'],
    name: '待寄回商品',
    desc: '请将商品寄回商家，并填写物流信息',
    seller: 8,
    order: 6,
  },
  sentBack: {
    flow: { 1: [5, 0, 1, 'farm'], 2: [6, 0, 1, 'farm'] },
    name: '商家验货中',
    desc: '商家收到退回的商品后会尽快处理',
    seller: 9,
    order: 6,
  },
  received: { flow: [7, 0, 1, 'farm'], name: '待退款', desc: '商家已收到商品，正在为您退款', seller: 10, order: 7 },
  paidBack: { flow: [7, 1, 2, 'farm'], name: '已退款', desc: '退款已存入您的余额', seller: 11, order: 9 },
  rejected: { flow: [6, 2, 2, 'farm'], name: '商家拒绝退款', desc: '退回的商品与订单不符', seller: 16 },
  checked: { flow: [5, 1, 2, 'farm'], name: '待商家发货', desc: '商家已收到商品，正在为您换货', seller: 12, order: 6 },
  replaced: { flow: [10, 0, 1, 'user'], name: '换货已发出', desc: '收到商品后请确认', seller: 13, order: 6 },
  done: { flow: [10, 1, 2, 'user'], name: '换货完成', desc: '换货已完成，感谢您的理解', seller: 14 },
  withdrawn: { flow: [99, 2, 2, 'user'], name: '已撤销', desc: '您已撤销申请', seller: 0 },
}

/** Whether a step is one that the buyer hopes for: messages mark it as good or bad. */
export const isGood = (step: Step) => Number(!['refused', 'rejected', 'withdrawn'].includes(step))

const workflowOf = ({ step, serve_type }: AfterSale) => {
  const { flow } = stages[step]
  const [class_key, status, workflow_status, role] = Array.isArray(flow) ? flow : flow[serve_type]
  return { class_key, status, workflow_status, role }
}

/** The order that holds a line. */
export function orderOfItem(world: World, item_id: unknown) {
  const order = world.orders.find(({ farm }) => farm.goods_list.some((item) => item.item_id === Number(item_id)))
  if (!order) throw refuse(400, '订单不存在或已删除')
  return order
}

/** The newest request about a line; a withdrawn one counts for nothing. */
export const requestOf = (world: World, item_id: number) =>
  world.afterSales.filter((one) => one.item_id === item_id && one.step !== 'withdrawn').at(-1)

export const afterSalesOf = (world: World, { farm }: Order) =>
  world.afterSales.filter((one) => farm.goods_list.some(({ item_id }) => item_id === one.item_id))

/** The order as its buyer reads it: in after-sales only once every line is. */
export function statusOf(world: World, order: Order) {
  if (![3, 4].includes(order.status)) return order.status
  const far = order.farm.goods_list.map(({ item_id }) => stages[requestOf(world, item_id)?.step ?? 'done'].order ?? 0)
  return Math.min(...far) || order.status
}

/** Fresh goods can be complained about for two days, others for a week. */
const guaranteedUntil = ({ receipt_time }: Order, { goods_info }: OrderItem) =>
  receipt_time && receipt_time + (goods_info.max_shipping_time < day ? 2 : 7) * day

/** A line's share of what the order really took. */
export function paidFor({ farm, bill }: Order, item_id: number) {
  const costs = farm.goods_list.map(({ unit_price, qty, service_price }) => unit_price * qty + service_price)
  const place = farm.goods_list.findIndex((item) => item.item_id === item_id)
  const total = costs.reduce((sum, cost) => sum + cost, 0) || 1
  const upTo = (count: number) => costs.slice(0, count).reduce((sum, cost) => sum + cost, 0)
  // Cut from the running sum, the shares add up to the last fen.
  const share = (paid: number) =>
    Math.floor((paid * upTo(place + 1)) / total) - Math.floor((paid * upTo(place)) / total)
  return { money: share(bill.reality_price), beans: share(bill.beans) }
}

/** What was paid for a line, less what the farm has paid back before. */
export function refundOf(order: Order, item_id: number) {
  const { money, beans } = paidFor(order, item_id)
  const before = order.refunds.filter(({ goods_order_item_id }) => goods_order_item_id === item_id)
  const less_money = before.reduce((sum, { refund_money }) => sum + refund_money, 0)
  const less_beans = before.reduce((sum, { refund_beans }) => sum + refund_beans, 0)
  return {
    money: Math.max(0, money - less_money),
    beans: Math.max(0, beans - less_beans),
    less_money,
    less_beans,
  }
}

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
  service_price: item.service_price,
})

const causes: Record<number, string> = {
  1: '收到商品时有破损或胀包',
  2: '质量问题',
  3: '卖家发错货',
  4: '拍错/多拍/不喜欢',
  5: '商品瑕疵',
  6: '少件/漏发/发错货',
}

/** Moves a request on, and tells its buyer when the farm has done so. */
export function advance(
  world: World,
  request: AfterSale,
  step: Step,
  by: 'buyer' | 'farm',
  title: string,
  detail = {},
) {
  request.step = step
  request.history.push({ by, title, at: now(), detail })
  if (by === 'buyer') return
  const { user_id } = orderOfItem(world, request.item_id)
  const { name } = stages[step]
  notify(world, {
    user_id,
    type: 8,
    object_id: request.aftersale_id,
    tittle: '售后提醒',
    content: name,
    step: isGood(step),
  })
}

/** The money goes back to the buyer, out of the farm's wallet. */
export function payBack(world: World, request: AfterSale) {
  const order = orderOfItem(world, request.item_id)
  const { money, beans } = request.refund
  changeWallet(world, find(world.users, 'user_id', order.user_id), '售后退款', { money, beans })
  payFarm(world, order.farm_id, 'goods', -money, '售后退款')
  takeBackPoints(world, order.user_id, order.farm_id, money)
  advance(world, request, 'paidBack', 'farm', '商家已退款')
}

export const checkStep = (request: AfterSale | undefined, ...fitting: Step[]) => {
  if (!request || !fitting.includes(request.step)) throw refuse(400, '售后状态已变化，请刷新后再试')
  return request
}

function mine(world: World, me: User, aftersale_id: unknown) {
  const request = find(world.afterSales, 'aftersale_id', aftersale_id, '售后申请不存在')
  if (orderOfItem(world, request.item_id).user_id !== me.user_id) throw refuse(403, '只能查看自己的售后')
  return request
}

/** Files a request, after it was checked; the earlier one ends when this is to replace it. */
function apply(
  world: World,
  order: Order,
  item_id: number,
  wish: Pick<AfterSale, 'serve_type' | 'cause' | 'detail' | 'detail_images' | 'new_sku' | 'recipient'>,
  replaces = false,
) {
  const item = find(order.farm.goods_list, 'item_id', item_id, '商品不存在')
  const earlier = requestOf(world, item_id)
  if (![3, 4].includes(order.status)) throw refuse(400, '订单还不能申请售后')
  if (earlier?.step === 'paidBack') throw refuse(400, '该商品已经退款')
  if (!earlier && guaranteedUntil(order, item) <= now()) throw refuse(400, '已超过售后保障时间')
  if (earlier && !['refused', 'rejected', 'done'].includes(earlier.step)) {
    if (!replaces || earlier.step !== 'applied') throw refuse(400, '该商品已有售后正在处理')
  }
  if (earlier && replaces) advance(world, earlier, 'withdrawn', 'buyer', '买家修改了申请')
  const aftersale_id = newId(world)
  const request: AfterSale = {
    aftersale_id,
    code: `SH${aftersale_id}`,
    item_id,
    ...wish,
    step: 'applied',
    refund: refundOf(order, item_id),
    history: [],
    is_hidden: false,
  }
  const { cause: apply_cause, detail, detail_images } = wish
  world.afterSales.push(request)
  advance(world, request, 'applied', 'buyer', '买家提交了申请', { apply_cause, detail, detail_images })
  return request
}

/** Where such a parcel has been; ten minutes are enough to watch. */
export function traceOfReturn({ courier, sent_at }: ReturnParcel) {
  const steps = courier
    ? [
        [0, '已揽收', '快递员已上门取件，电话13980012001'],
        [0.5, '运输中', '包裹正在送往收件地'],
        [1, '签收', '包裹已签收'],
      ]
    : [[0, '已送达', '商品已当面交付']]
  return steps
    .map(([share, status, context]) => ({
      at: sent_at + Number(share) * 600,
      status: String(status),
      context: String(context),
    }))
    .filter(({ at }) => at <= now())
    .map(({ at, ...step }) => ({ ...step, time: dateTime(at), ftime: dateTime(at) }))
    .reverse()
}

const shipmentOf = (parcel: ReturnParcel | undefined) =>
  parcel &&
  (parcel.courier
    ? { logistics: { name: parcel.courier, num: parcel.num, json: traceOfReturn(parcel) } }
    : { farm_logistics: { json: traceOfReturn(parcel) } })

/** What the three or four steps of a request look like by now. */
function stageList({ serve_type, step }: AfterSale) {
  const names =
    serve_type === 1
      ? ['提交申请', '商家审核', '寄回商品', '商家换货', '完成']
      : ['提交申请', '商家审核', '寄回商品', '退款', '完成']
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
  const isFailed = ['refused', 'rejected', 'withdrawn'].includes(step)
  return names.map((name, i) => ({
    name,
    status: (i < place ? 1 : i > place ? 0 : isFailed ? 2 : 3) as 0 | 1 | 2 | 3,
  }))
}

function detailRecord(world: World, request: AfterSale) {
  const order = orderOfItem(world, request.item_id)
  const item = find(order.farm.goods_list, 'item_id', request.item_id)
  const farm = find(world.farms, 'farm_id', order.farm_id)
  const owner = find(world.users, 'user_id', farm.farm_user_id)
  const region = [farm.province_id, farm.city_id, farm.district_id].map(regionName).join('-')
  const { refund, serve_type, recipient, back, replacement, step } = request
  const isAgreed = !['applied', 'refused', 'withdrawn'].includes(step)
  const sender = back?.sender ?? recipient
  const isReturn = serve_type === 2
  const { name, desc } = stages[step]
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
      sender_name: sender?.name,
      sender_mobile: sender?.mobile,
      sender_address_text: sender?.region,
      sender_detail: sender?.detail,
      // Whoever reads it sends the goods there: not before the farm has agreed.
      ...(isAgreed && {
        recipient_name: owner.user_name,
        recipient_mobile: owner.mobile,
        recipient_address_text: region,
        recipient_detail: farm.address,
      }),
      ...shipmentOf(back),
    },
    return_logistics: {
      ...(replacement && {
        sender_name: owner.user_name,
        sender_mobile: owner.mobile,
        recipient_name: recipient?.name,
        recipient_mobile: recipient?.mobile,
        recipient_address_text: recipient?.region,
        recipient_detail: recipient?.detail,
      }),
      ...shipmentOf(replacement),
    },
  }
}

const couriers = [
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

const texts = (list: unknown) => (Array.isArray(list) ? list.map(String) : []).slice(0, 3)

export const afterSales: Domain = {
  seed: () => ({ afterSales: [] }),

  services: {
    /** Which lines of an order can be complained about. */
    '/api/ma/goodsOrder/group/afterSaleList': signedIn(({ world, me, body }) => {
      const order = findOrder(world, me, body.group_id)
      return order.farm.goods_list.map((item) => {
        const max_after_sale_time = guaranteedUntil(order, item)
        const is_after_sale = max_after_sale_time > now()
        const requests = world.afterSales.filter(({ item_id, is_hidden }) => item_id === item.item_id && !is_hidden)
        return {
          goods_order_item: itemRecord(order, item),
          is_after_sale,
          max_after_sale_time,
          after_sale_id: requests.at(-1)?.aftersale_id,
          err_desc: is_after_sale ? '' : '已超过售后保障时间',
        }
      })
    }),

    '/api/ma/goodsOrder/afterSale/list': signedIn(({ world, me, body }) => {
      const rows = world.afterSales
        .filter(({ is_hidden }) => !is_hidden)
        .map((request) => ({ request, order: orderOfItem(world, request.item_id) }))
        .filter(({ order }) => order.user_id === me.user_id)
        .reverse()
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

    '/api/ma/goodsOrder/afterSale/detail/:id': signedIn(({ world, me, params }) =>
      detailRecord(world, mine(world, me, params.id)),
    ),
    '/api/ma/goodsOrder/afterSale/scheduleDetail/:id': signedIn(({ world, me, params }) => {
      const request = mine(world, me, params.id)
      const { farm } = orderOfItem(world, request.item_id)
      return [...request.history].reverse().map(({ by, title, at, detail }) => ({
        header: by === 'buyer' ? me.header : farm.farm_info.header,
        detail: { title, exec_time: at, detail },
      }))
    }),
    '/api/ma/goodsOrder/afterSale/applyRefundMoney/:item': signedIn(({ world, me, params }) => {
      const order = orderOfItem(world, params.item)
      if (order.user_id !== me.user_id) throw refuse(403, '只能查看自己的订单')
      const { money, beans, less_money } = refundOf(order, Number(params.item))
      return { refund_total_price: money, history_diff_refund_price: less_money, refund_total_beans: beans }
    }),

    '/api/ma/goodsOrder/afterSale/apply': signedIn(({ world, me, body }) => {
      const order = orderOfItem(world, body.goods_order_item_id)
      if (order.user_id !== me.user_id) throw refuse(403, '只能处理自己的订单')
      const serve_type = Number(body.serve_type) === 1 ? 1 : 2
      const cause = causes[Number(body.apply_cause)]
      if (!cause) throw refuse(400, '请选择售后原因')
      const wish = {
        serve_type,
        cause,
        detail: String(body.detail ?? '').slice(0, 200),
        detail_images: texts(body.detail_images),
      }
      if (serve_type === 2)
        return {
          id: apply(world, order, Number(body.goods_order_item_id), { ...wish, serve_type }, body.is_undo).aftersale_id,
        }

      const item = find(order.farm.goods_list, 'item_id', body.goods_order_item_id)
      const sku = find(world.skus, 'goods_sku_id', body.new_goods_sku_id, '请选择换货规格')
      if (sku.goods_id !== item.goods_id) throw refuse(400, '只能换成同一商品的规格')
      if (sku.stock < item.qty) throw refuse(400, '该规格已售罄，请换一个')
      const { address = [], detail, name, mobile } = body.recipient_address ?? {}
      const region = address.map(Number).filter(Boolean).map(regionName).join('-')
      if (!name || !mobile || !region) throw refuse(400, '请填写收货地址')
      const exchange = {
        new_sku: { goods_sku_id: sku.goods_sku_id, name: sku.name },
        recipient: { name, mobile, region, detail },
      }
      return { id: apply(world, order, item.item_id, { ...wish, serve_type, ...exchange }, body.is_undo).aftersale_id }
    }),

    '/api/ma/goodsOrder/afterSale/undo/:id': signedIn(({ world, me, params }) => {
      const request = mine(world, me, params.id)
      if (request.step === 'withdrawn') return
      advance(world, checkStep(request, 'applied', 'agreed'), 'withdrawn', 'buyer', '买家撤销了申请')
    }),
    '/api/ma/goodsOrder/afterSale/hidden/:id': signedIn(({ world, me, params }) => {
      checkStep(mine(world, me, params.id), 'refused', 'rejected', 'paidBack', 'done', 'withdrawn').is_hidden = true
    }),
    '/api/ma/goodsOrder/afterSale/returnBackConfirm/:id': signedIn(({ world, me, params }) => {
      const request = mine(world, me, params.id)
      if (request.step === 'done') return
      advance(world, checkStep(request, 'replaced'), 'done', 'buyer', '买家确认收货')
    }),
    '/api/ma/goodsOrder/afterSale/sendBackGoods/:id': signedIn(({ world, me, params, body }) => {
      const request = mine(world, me, params.id)
      if (request.step === 'sentBack') return
      checkStep(request, 'agreed')
      const isByCourier = Number(body.type) === 1
      const courier = isByCourier ? find(couriers, 'code', body.logistics?.code, '请选择快递公司') : undefined
      const num = String(body.logistics?.num ?? '').trim()
      if (courier && !/^[\w-]{6,}$/.test(num)) throw refuse(400, '快递单号不正确')
      if (!isByCourier && !body.sender_address?.name) throw refuse(400, '请填写寄件地址')
      const { name, mobile, detail, address = [] } = body.sender_address ?? {}
      request.back = {
        courier: courier?.name ?? '',
        num,
        sent_at: now(),
        detail: body.detail,
        detail_images: texts(body.detail_images),
        sender: isByCourier ? undefined : { name, mobile, detail, region: address.join('-') },
      }
      const told = {
        courier_name: courier?.name,
        courier_num: num,
        detail: body.detail,
        detail_images: texts(body.detail_images),
      }
      advance(world, request, 'sentBack', 'buyer', isByCourier ? '买家寄回了商品' : '买家送回了商品', told)
    }),

    '/api/courier/getCompanyList': () => couriers,

    // The same by an older road.
    '/api/substitution': signedIn(({ world, me, body }) => {
      const order = orderOfItem(world, body.detail_id)
      if (order.user_id !== me.user_id) throw refuse(403, '只能处理自己的订单')
      const serve_type = Number(body.type) === 1 ? 1 : 2
      const { recipient: to } = order
      const recipient = {
        name: to.recipient_name,
        mobile: to.recipient_mobile,
        region: to.region_ids.map(regionName).join('-'),
        detail: to.address_detail,
      }
      apply(world, order, Number(body.detail_id), {
        serve_type,
        cause: String(body.reason),
        detail: '',
        detail_images: [],
        recipient,
      })
    }),
    '/api/orderLogisticsCustomer': signedIn(({ world, me, body }) => {
      const request = requestOf(world, Number(body.detail_id))
      if (!request || orderOfItem(world, request.item_id).user_id !== me.user_id) throw refuse(400, '没有待寄回的商品')
      checkStep(request, 'agreed').back = { courier: body.logistics_name, num: body.logistics_sn, sent_at: now() }
      const told = { courier_name: body.logistics_name, courier_num: body.logistics_sn }
      advance(world, request, 'sentBack', 'buyer', '买家寄回了商品', told)
    }),
  },
}
