import { changeWallet } from '../account/wallet.ts'
import { notify } from '../chat/messages.ts'
import { day, find, now, refuse, sparse, type Domain, type User, type World } from '../domain.ts'
import { payFarm } from '../farm/earnings.ts'
import { takeBackPoints } from '../membership/members.ts'
import type { Order, OrderItem } from './orders.ts'
import type { Recipient } from './recipients.ts'
import type { Shipment } from './shipments.ts'

declare module '../domain.ts' {
  interface World {
    afterSales: AfterSale[]
  }
}

/** What a buyer sends back, and what they say about it. */
interface SentBack extends Shipment {
  detail?: string
  detail_images?: string[]
  /** Who brought it, where no courier did. */
  sender?: Recipient
}

/** What somebody has done about a request. */
interface Entry {
  by: 'buyer' | 'farm'
  title: string
  at: number
  detail: object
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
  recipient?: Recipient
  step: Step
  /** What the farm pays back, and what of it the buyer has had before. */
  refund: { money: number; beans: number; less_money: number; less_beans: number }
  back?: SentBack
  replacement?: Shipment
  history: Entry[]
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
  paidBack: { flow: [7, 1, 2, 'farm'], name: '已退款', desc: '退款已原路退回', seller: 11, order: 9 },
  rejected: { flow: [6, 2, 2, 'farm'], name: '商家拒绝退款', desc: '退回的商品与订单不符', seller: 16 },
  checked: { flow: [5, 1, 2, 'farm'], name: '待商家发货', desc: '商家已收到商品，正在为您换货', seller: 12, order: 6 },
  replaced: { flow: [10, 0, 1, 'user'], name: '换货已发出', desc: '收到商品后请确认', seller: 13, order: 6 },
  done: { flow: [10, 1, 2, 'user'], name: '换货完成', desc: '换货已完成，感谢您的理解', seller: 14 },
  withdrawn: { flow: [99, 2, 2, 'user'], name: '已撤销', desc: '您已撤销申请', seller: 0 },
}

/** Whether somebody still has to do something about it. */
export const isOpen = ({ step }: AfterSale) => !['refused', 'rejected', 'paidBack', 'done', 'withdrawn'].includes(step)

/** Whether a step is one that the buyer hopes for: messages mark it as good or bad. */
export const isGood = (step: Step) => Number(!['refused', 'rejected', 'withdrawn'].includes(step))

export const workflowOf = ({ step, serve_type }: AfterSale) => {
  const { flow } = stages[step]
  const [class_key, status, workflow_status, role] = Array.isArray(flow) ? flow : flow[serve_type]
  return sparse({ class_key, status, workflow_status, role }, 'status')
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
export const guaranteedUntil = ({ receipt_time }: Order, { goods_info }: OrderItem) =>
  receipt_time && receipt_time + (goods_info.max_shipping_time < day ? 2 : 7) * day

/** A line's share of what the order really took. */
function paidFor({ farm, bill }: Order, item_id: number) {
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
  const less_beans = before.reduce((sum, { refund_beans }) => sum + refund_beans, 0)
  const less_money = before.reduce((sum, { refund_money }) => sum + refund_money, 0) - less_beans
  return {
    money: Math.max(0, money - less_money),
    beans: Math.max(0, beans - less_beans),
    less_money,
    less_beans,
  }
}

const titles: Record<Step, string> = {
  applied: '买家提交了申请',
  refused: '商家拒绝了申请',
  agreed: '商家同意了申请',
  sentBack: '买家寄回了商品',
  received: '商家收到了退回的商品',
  paidBack: '商家已退款',
  rejected: '商家拒绝退款',
  checked: '商家收到了退回的商品',
  replaced: '商家发出了换货商品',
  done: '买家确认收货',
  withdrawn: '买家撤销了申请',
}
export const entryOf = (step: Step, detail = {}, title = titles[step]): Entry => {
  return { by: title.startsWith('买家') ? 'buyer' : 'farm', title, at: now(), detail }
}

/** Moves a request on, and tells its buyer when the farm has done so. */
export function advanceRequest(world: World, request: AfterSale, step: Step, detail?: object, title?: string) {
  const entry = entryOf(step, detail, title)
  request.step = step
  request.history.push(entry)
  if (entry.by === 'buyer') return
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
  const buyer = find(world.users, 'user_id', order.user_id)
  changeWallet(world, buyer, '售后退款', { money: order.isWallet ? money : 0, beans })
  payFarm(world, order.farm_id, 'goods', -money, '售后退款')
  takeBackPoints(world, order.user_id, order.farm_id, money)
  advanceRequest(world, request, 'paidBack')
}

export const checkStep = (request: AfterSale | undefined, ...fitting: Step[]) => {
  if (!request || !fitting.includes(request.step)) throw refuse(400, '售后状态已变化，请核对后再操作')
  return request
}

/** The own request that a buyer names. */
export function ownRequest(world: World, me: User, aftersale_id: unknown) {
  const request = find(world.afterSales, 'aftersale_id', aftersale_id, '售后申请不存在')
  if (orderOfItem(world, request.item_id).user_id !== me.user_id) throw refuse(403, '只能查看自己的售后')
  return request
}

export const afterSales: Domain = {
  seed: () => ({ afterSales: [] }),
}
