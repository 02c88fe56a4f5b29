import type { CateringRules } from '@/features/restaurant/restaurant'
import { seatsText } from '@/features/restaurant/tables'
import { open } from '@/host'
import { change } from '@/utils/api'
import { formatTime } from '@/utils/format'
import { sum, yuan } from '@/utils/money'
import { shareToWeChat } from '@/utils/share'
import type { CateringOrderLine, Making } from './bookedDishes'
import type { BookingReview } from './review/reviews'

declare module '@/utils/api' {
  interface Services {
    '/api/cateringOrderStatus': (sent: { order_id: number }) => { status: BookingStatus }
    '/api/cateringOrderDel': (sent: { order_id: number }) => void
    '/api/deleteOrder': (sent: { order_id: number }) => void
    '/api/farmCateringPresent': (sent: { order_id: number; user_type: 0 }) => void
    /** Refuses when required dishes are missing. */
    '/api/ma/catering/orderPlanFilter': (sent: { order_id: number }) => void
    '/api/cateringOrderWait': (sent: { order_id: number }) => void
    '/api/ma/catering/customer/addShopCartByOrder': (sent: { order_id: number }) => void
  }
}
declare module '@/host/events' {
  interface Events {
    /** A booking has changed; my bookings load again. */
    updataBookList: { isbo: true }
    /** The dishes that were chosen during a meal have been ordered. */
    dishesAdded: undefined
  }
}

/** A table that somebody has booked, or sits at, with its dishes. Money is in fen, times are in seconds. */
export interface CateringOrder {
  order_id: number
  order_sn: string
  /** Who placed it. */
  user_id: number
  /** 1: ordered at the table. */
  type: 0 | 1
  status: BookingStatus
  /** How far status 5 is: 1 to be paid, 2 paid. */
  order_status: 0 | 1 | 2
  /** How far status 7 is. */
  afoot_status: 0 | 1 | 2 | 3
  pay_status: 0 | 1
  /** 0: by WeChat; anything else: from the wallet. */
  pay_type: number
  farm_id: number
  farm_name: string
  farm_header: string
  tips: string
  is_fans: boolean
  farmCatering: {
    name: string
    image: string
    latitude: string
    longitude: string
    address: string
    address_detail: string
    mobile: string
    trade: 0 | 1
    trade_time: string
  }
  /** The restaurant's rules as they were when the table was booked. */
  order_seting: CateringRules
  dinner_time: number
  create_time: number
  accept_time: number
  reach_time: number
  pay_time: number
  complete_time: number
  del_time: number
  member_name: string
  /** 1: 先生. */
  member_sex: number
  mobile: string
  member_number: number
  table_name: string
  min: number
  max: number
  image: string
  remark: string
  afoot_remarks: string
  /** The sum as it was ordered. */
  total: number
  /** What a late cancellation has cost. */
  breach_total: number
  /** 0 nothing was given back, 2 all but `breach_total`. */
  refund: 0 | 1 | 2
  settlement: Settlement
  detail: CateringOrderLine[]
  /** Ordered during the meal. */
  additional: CateringOrderLine[]
  withdraw: ReturnedDishes
  /** What the guest has said about it; `comment_id` 0 for nothing yet. */
  comment: { comment_id: number } & Partial<BookingReview>
}

/** The running bill. */
export interface Settlement {
  total: number
  add_total: number
  withdrawSum: number
  update_total: number
  update_detail: { list: CateringOrderLine[] }
  discount: number
  /** Type 1 is some money off, any other a percentage. */
  discount_list: { type: number; remark: string }[]
  amount: number
  paid: number
  /** What is still owed; below 0 the restaurant owes it. */
  debt: number
}

/** What guests have sent back. */
export interface ReturnedDishes {
  withdraw_count: number
  withdraw_sum: number
  withdraw_status: number
  /** How many the restaurant has yet to answer. */
  withdraw_count_unagree: number
  details: ReturnedDish[]
}
export interface ReturnedDish {
  dish_id: number
  name: string
  number: number
  total: number
  making: Making
}

export type BookingStatus = 0 | 1 | 2 | 3 | 4 | 5 | 6 | 7

interface Progress {
  /** In lists. */
  name: string
  /** On the booking's own page. */
  title: string
  tips: string
  icon: string
}

const cancelled = { title: '预订已取消', icon: 'reservationDetail7' }
const unknown: Progress = { name: '', title: '', tips: '', icon: '' }

const statuses: Record<BookingStatus, Progress> = {
  0: { name: '待接单', title: '等待服务员确认…', tips: '请稍后，或联系服务员', icon: 'reservationDetail0' },
  1: { name: '已接单', title: '已确认，等待到店用餐…', tips: '确认到店后，菜品开始制作', icon: 'reservationDetail1' },
  2: { name: '已拒绝', ...cancelled, tips: '商家已取消预订，请重新选择其他时间或日期' },
  3: { name: '已完成', title: '预订已完成', tips: '欢迎您的再次光临', icon: 'reservationDetail6' },
  4: { name: '已取消', ...cancelled, tips: '预订已取消，可以重新选择时间或日期' },
  5: { ...unknown, name: '待结账' },
  6: unknown,
  7: { ...unknown, name: '进行中' },
}

const paying = { tips: '支付完成后，服务员将更快为您安排后续事宜', icon: 'reservationDetail5' }
const eating = { title: '已到店，坐等开吃…', tips: '菜品已在制作中' }
const bills: Partial<Record<number, Progress>> = {
  1: { name: '待支付', title: '用餐完成，等待用户付款…', ...paying },
  2: { name: '已支付', title: '完成付款，等待服务员确认… ', ...paying },
}
const meals: Partial<Record<number, Progress>> = {
  1: { name: '待出餐', ...eating, icon: 'reservationDetail2' },
  2: { name: '需加菜', ...eating, icon: 'reservationDetail3' },
  3: { name: '已出餐', ...eating, tips: '菜品制作完成，等待用餐完成', icon: 'reservationDetail4' },
}

type Standing = Pick<CateringOrder, 'status' | 'order_status' | 'afoot_status'>

/** The word for a booking in a list. */
export const statusName = ({ status }: Pick<CateringOrder, 'status'>) => (statuses[status] ?? unknown).name

/** Where its guests sit. */
export const tableText = ({ table_name, min, max }: Pick<CateringOrder, 'table_name' | 'min' | 'max'>) =>
  max ? `${table_name} (${seatsText({ min, max })})` : table_name

/** How far a booking is, as its own page puts it. */
export function progressOf({ status, order_status, afoot_status }: Standing): Progress {
  if (status === 5) return bills[order_status] ?? unknown
  if (status === 7) return meals[afoot_status] ?? unknown
  return statuses[status] ?? unknown
}

/** How much of a bill is paid. */
export function billState({ debt, paid }: Pick<Settlement, 'debt' | 'paid'>) {
  if (debt <= 0) return '支付完成'
  return paid ? `部分支付，还需支付¥${yuan(debt)}元` : '待支付'
}

type Paid = Pick<CateringOrder, 'status' | 'refund' | 'total' | 'breach_total' | 'order_seting' | 'settlement'>

/** How a booking stands with its money, also after it has ended. */
export function paymentStateText({ status, refund, total, breach_total, order_seting, settlement }: Paid) {
  if (status === 3) return '支付完成'
  if (status === 4 && !refund && !settlement.paid) return '支付取消' // nobody owes anything any more
  if (!refund && status !== 2) return billState(settlement)
  if (!total || order_seting.pay !== 1) return '支付取消'
  return `退款成功￥${yuan(refund === 2 ? total - breach_total : total)}(原路返回)`
}

/** The last moment to cancel for nothing. */
const freeCancelUntil = (dinner_time: number, { cancel }: Pick<CateringRules, 'cancel'>) => dinner_time - cancel
/** Until when cancelling costs nothing, such as "2025.3.7 09:05"; other signs may stand after year, month and day. */
export function freeCancelText(dinner_time: number, rules: Pick<CateringRules, 'cancel'>, signs = ['.', '.', '']) {
  const until = freeCancelUntil(dinner_time, rules)
  const date = new Date(until * 1000)
  const day = [date.getFullYear(), date.getMonth() + 1, date.getDate()].map((part, i) => `${part}${signs[i]}`)
  return `${day.join('')} ${formatTime(until, 'h:m')}`
}

/** Whether cancelling costs something now. */
export function isLateToCancel({
  status,
  dinner_time,
  order_seting,
}: Pick<CateringOrder, 'status' | 'dinner_time' | 'order_seting'>) {
  const { pay, cancel } = order_seting
  const now = Math.floor(Date.now() / 1000)
  return Boolean(status && pay === 1 && cancel && now > freeCancelUntil(dinner_time, order_seting))
}

/** A part of a sum in yuan; less than a cent is "0". */
export function penaltyYuan(fen: number, percent: number) {
  const penalty = Math.round((fen * percent) / 100)
  return fen * percent < 100 ? '0' : yuan(penalty)
}
export const cancelPenaltyYuan = ({ settlement, order_seting }: Pick<CateringOrder, 'settlement' | 'order_seting'>) =>
  penaltyYuan(settlement.debt + settlement.paid, order_seting.breach)

/** Puts what is left of a booking's dishes into the cart and shows it there: also without an answer, for they may be in it. True once they are. */
export async function orderAgain({ order_id, farm_id }: Pick<CateringOrder, 'order_id' | 'farm_id'>) {
  const showCart = () => open('/package1/pages/bookingBox/bookingBox', { farmId: farm_id, isOpen: 1 })
  const address = '/api/ma/catering/customer/addShopCartByOrder'
  const isDone = await change(address, { order_id }, (mayBeDone) => mayBeDone && showCart())
  if (isDone) await showCart()
  return isDone
}

export const countDishes = (lines: CateringOrderLine[]) => sum(lines.map(({ number }) => number))

export type BookingAction =
  'delete' | 'cancel' | 'orderAgain' | 'addDishes' | 'navigate' | 'review' | 'checkout' | 'payRest' | 'arrive'

/** Who looks at a booking: the one who placed it, a friend who has joined, or anybody else. */
export type Viewer = 'owner' | 'member' | 'visitor'

export interface BookingButton {
  action: BookingAction
  text: string
  isPrimary: boolean
}

/** What a friend gets to open a booking with. */
export const bookingCard = ({ order_id, farmCatering: { name, image } }: CateringOrder) => ({
  title: `【订单分享】${name},好友邀您查看订单~`,
  imageUrl: image,
  path: `/package1/pages/reservationDetail/reservationDetail?id=${order_id}`,
})
export const shareBooking = (order: CateringOrder) => shareToWeChat(bookingCard(order)).catch(() => {})

/** What somebody can do with a booking, besides sharing it: in a list, or on its own page. */
export function bookingActions(
  { status, order_status, type, comment, farmCatering }: CateringOrder,
  viewer: Viewer = 'owner',
  place: 'list' | 'detail' = 'list',
): BookingButton[] {
  const inList = place === 'list'
  const isOwner = viewer === 'owner'
  const mayPay = isOwner || (viewer === 'member' && type === 1)
  const isPaid = status === 3 || (status === 5 && order_status === 2)
  const offered: Record<BookingAction, [text: string, isOffered: boolean]> = {
    delete: ['删除预订', isOwner && [2, 3, 4].includes(status)],
    cancel: [inList ? '取消订单' : '取消预订', isOwner && status <= 1],
    orderAgain: ['再来一单', isOwner && isPaid],
    addDishes: ['追加服务', viewer !== 'visitor' && status === 7],
    navigate: ['导航餐厅', inList && status <= 1 && Boolean(farmCatering.latitude)],
    review: [comment.comment_id ? '修改评论' : '去评论', isOwner && isPaid],
    checkout: ['去结账', mayPay && status === 7],
    payRest: ['补差价', mayPay && status === 5 && order_status === 1],
    arrive: ['确认到店', isOwner && status === 1],
  }
  const order = inList ? rowOrder : detailOrder
  return order.flatMap((action) => {
    const [text, isOffered] = offered[action]
    return isOffered ? { action, text, isPrimary: primary.includes(action) } : []
  })
}
const rowOrder: BookingAction[] = [
  'delete',
  'cancel',
  'orderAgain',
  'addDishes',
  'navigate',
  'review',
  'checkout',
  'payRest',
  'arrive',
]
const detailOrder: BookingAction[] = [
  'addDishes',
  'cancel',
  'delete',
  'orderAgain',
  'arrive',
  'review',
  'checkout',
  'payRest',
]
const primary: BookingAction[] = ['navigate', 'review', 'checkout', 'payRest', 'arrive']
