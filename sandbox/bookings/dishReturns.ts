/*
 * Handles dishes that guests send back, from the request to the refund, with a restaurant that
 * answers by itself. A request is checked against the lines of its booking and stored in the
 * world; `due` then offers its next step with a time, and `advance` carries it out. Completion
 * changes the booking: portions leave their line, money goes back to whoever paid, and an open
 * bill may turn out to be settled. A request refers to its booking and line only by their ids, so
 * lines must stay in the booking even when nothing is left of them.
 */
import type {
  DishReturnReason,
  ReturnRecord,
  DishReturnApplication,
} from '../../src/features/bookings/returns/returns.ts'
import { notify } from '../chat/messages.ts'
import { find, newId, now, refuse, signedIn, type Domain, type Due, type World } from '../domain.ts'
import { takeDishes } from '../restaurant/dishes.ts'
import {
  findBooking,
  isInGroup,
  linesOf,
  paidFor,
  settleBill,
  settlementOf,
  type Booking,
  type OrderedDish,
  type Payment,
} from './bookings.ts'
import { giveBack } from './money.ts'

declare module '../domain.ts' {
  // New requests are pushed at the end; `returnsOf` relies on this order.
  interface World {
    /** What guests have sent back, the oldest first. */
    dishReturns: DishReturn[]
  }
}

type Kept =
  'withdraw_id' | 'status' | 'total' | 'real_total' | 'remark' | 'remark_images' | 'create_time' | 'action_log'
/**
 * `total` is the sum asked for, `real_total` what has in fact gone back, 0 until then.
 */
export interface DishReturn extends Pick<DishReturnApplication, Kept> {
  order_id: number
  detail_id: number
  cause: string
  /** Why the restaurant refused it. */
  refuse: string
  /** `log_id` 0 is the dish itself, any other something that was added to it. */
  parts: { log_id: number; number: number; total: number }[]
  /** The restaurant answers by itself. */
  isLive: boolean
}

/**
 * Ids are the group's place times 100 plus the place within it: 等待太久, first in the second group,
 * is 200, and 上错菜品 is 201.
 */
const reasons: DishReturnReason[] = [
  ['菜品问题', ['味道不对', '没有熟透', '不新鲜', '份量不足']],
  ['上菜问题', ['等待太久', '上错菜品', '漏上菜品']],
  ['个人原因', ['点多了', '点错了', '临时有事']],
].map(([name, tags], i) => ({
  name: name as string,
  children: (tags as string[]).map((name, place) => ({ cause_id: (i + 1) * 100 + place, name })),
}))

/**
 * The index is the status of a request, so the order must not change. Below 2 a request is still
 * open; from 2 on it is finished.
 */
const steps: [name: string, words: string][] = [
  ['申请退菜', '用户提交了退菜申请'],
  ['同意退菜', '商家同意退菜，正在更新订单'],
  ['退菜完成', '菜品已更新，金额原路退回'],
  ['拒绝退菜', '商家拒绝了退菜申请'],
  ['撤销申请', '用户撤销了退菜申请'],
  ['拒绝退菜', '商家超时未处理，系统自动拒绝'],
]

/**
 * Searches the dishes added during the meal too.
 */
const lineOf = (booking: Booking, detail_id: unknown) => find(linesOf(booking), 'detail_id', detail_id, '菜品不存在')

/**
 * Sets the status and logs it in one go, so that the two cannot drift apart.
 */
function write(request: DishReturn, status: number, action_content = steps[status][1], action_time = now()) {
  request.status = status
  request.action_log.push({ action_name: steps[status][0], action_content, action_time })
}

function advance(world: World, request: DishReturn, status: number) {
  write(request, status)
  const booking = find(world.bookings, 'order_id', request.order_id)
  if (status === 2) {
    // Must come before `settleBill`, which counts what is owed without the returned dish.
    takeBack(world, booking, request)
    settleBill(booking)
  }
  // The guest has withdrawn the request and needs no news of it.
  if (status === 4) return
  const [, action_content] = steps[status]
  const news = { type: 11, object_id: request.withdraw_id, tittle: '退菜提醒', content: action_content, step: status }
  notify(world, { user_id: booking.user_id, ...news })
}

/** The dishes leave the bill, and what was paid for them goes back. */
function takeBack(world: World, booking: Booking, request: DishReturn) {
  const line = lineOf(booking, request.detail_id)
  // Has to be worked out before the line changes, as it depends on what is still left there.
  const change = shareOfChange(line, request)
  for (const { log_id, number } of request.parts) {
    const part = log_id ? find(line.other.material, 'log_id', log_id) : line
    part.number -= number
    // Only portions of the dish itself concern the stock, not its extras.
    if (!log_id) takeDishes(world, [{ ...line.wanted, number }], true)
  }
  // `total` keeps the sum first ordered; `settlementOf` subtracts `returned` from it. Lowering
  // both would count the return twice.
  line.returned += request.total
  line.real_total -= change
  // An unpaid dish only leaves the bill; there is no money to give back.
  if (!line.paidWith) return
  const paid = paidFor(booking)
  const isBillPaid = booking.order_status === 2
  // Before the bill is paid, the whole price goes back. Afterwards it is at most what is paid too
  // much, so a discount is not paid out again: with 600 asked and a debt of -500, 500 go back.
  const giveUpTo = (most: number, from?: Payment) =>
    giveBack(world, booking, isBillPaid ? Math.min(most, -settlementOf(booking).debt) : most, '餐厅退菜', from)
  giveUpTo(request.total, line.paidWith)
  // The limit is counted afresh here, after the first refund.
  if (isBillPaid) giveUpTo(change, booking.payments.at(-1)) // what became dearer was paid with the bill
  // The difference shows what really went back, which may be less than `total`.
  request.real_total = paid - paidFor(booking)
}

/** When the restaurant has changed a dish's price, what goes back takes its share of the change along. */
function shareOfChange({ total, real_total, returned, number }: OrderedDish, { parts, total: sum }: DishReturn) {
  // What the remaining portions cost before any change of price. It is 0 for a free dish, where
  // the number of portions decides instead.
  const left = total - returned
  const part = left ? sum / left : parts[0].number / number
  // With 400 off four portions, three of them take -300 along. The last one then has a share of 1
  // and takes the whole rest, so rounding leaves nothing behind.
  return Math.round((real_total - total) * part)
}

/**
 * All counted from the request's creation, not from the step before: completion follows 20 seconds
 * after agreement.
 */
const seconds = { agree: 20, done: 40, timeout: 600 }
/** What the restaurant does next by itself; one that gives no answer has refused after a while. */
function nextStep(world: World, request: DishReturn): Due | undefined {
  const { create_time, isLive, status } = request
  const step = (wait: number, next: number) => ({ at: create_time + wait, happen: () => advance(world, request, next) })
  // Without an automatic answer the request runs into its timeout, status 5.
  if (status === 0) return isLive ? step(seconds.agree, 1) : step(seconds.timeout, 5)
  if (status === 1 && isLive) return step(seconds.done, 2)
}
/**
 * The newest first. `filter` makes a new array, so `reverse` leaves the world's own order alone.
 */
const returnsOf = (world: World, order_id: number) =>
  world.dishReturns.filter((request) => request.order_id === order_id).reverse()

/** With a booking that ends before its meal, all of its money goes back; nothing is left to answer. */
export function closeReturns(world: World, order_id: number) {
  // Uses `write` and not `advance`: no dish is taken back and no news is sent, since the cancelled
  // booking itself returns the money.
  for (const request of returnsOf(world, order_id).filter(({ status }) => status < 2))
    write(request, 4, '预订已取消，退菜申请关闭')
}

/** What a booking's page tells of its returned dishes; nothing where there are none. */
export function returnedDishes(world: World, booking: Booking) {
  const requests = returnsOf(world, booking.order_id)
  const [latest] = requests
  if (!latest) return
  return {
    withdraw_count: latest.parts.reduce((sum, { number }) => sum + number, 0),
    withdraw_sum: latest.total,
    withdraw_status: latest.status,
    withdraw_count_unagree: requests.filter(({ status }) => status < 2).length,
    details: requests
      .filter(({ status }) => status === 2)
      .map(({ detail_id, parts, total }) => {
        // Also finds a line of which no portion is left.
        const { catering_id, name, other } = lineOf(booking, detail_id)
        return {
          dish_id: catering_id,
          name,
          number: parts[0].number,
          total,
          info: { cateringOrderDetail: { thali: other.thali }, skuInfo: other.sku, actionInfo: other.action },
        }
      }),
  }
}

function record(world: World, request: DishReturn): ReturnRecord {
  const booking = find(world.bookings, 'order_id', request.order_id)
  const line = lineOf(booking, request.detail_id)
  // Takes out the inner fields and those that the answer shows in another form, `cause` and
  // `refuse` as objects with a name.
  const { cause, refuse, parts, order_id: _, detail_id: __, isLive: ___, ...known } = request
  return {
    ...known,
    farm_id: booking.farm_id,
    farm: { name: find(world.farms, 'farm_id', booking.farm_id).name },
    order_sn: `TC${request.create_time}${request.withdraw_id}`,
    cause: { name: cause },
    ...(refuse && { refuse: { name: refuse } }),
    action_type: 0,
    detail: parts.map(({ log_id, number, total }) => ({
      number,
      total,
      catering: { name: line.name },
      material_log_id: log_id,
      ...(log_id && { material_log: { name: find(line.other.material, 'log_id', log_id).name } }),
      cateringInfo: { images: line.images },
      skuInfo: log_id ? [] : line.other.sku,
      actionInfo: log_id ? [] : line.other.action,
      cateringOrderDetail: { thali: log_id ? [] : line.other.thali },
    })),
  }
}

type Given = Pick<DishReturn, 'order_id' | 'detail_id' | 'parts' | 'cause'> & Partial<DishReturn>
/**
 * `status` is kept apart from `given`, so that a request created in a later state still gets its
 * full history.
 */
export function addReturn(world: World, { status = 0, ...given }: Given) {
  const request: DishReturn = {
    withdraw_id: newId(world),
    status: 0,
    total: given.parts.reduce((sum, { total }) => sum + total, 0),
    real_total: 0,
    remark: '',
    remark_images: [],
    create_time: now(),
    action_log: [],
    refuse: '',
    isLive: true,
    ...given,
  }
  // The states passed on the way to each status. For 2 they are 0, 1 and 2, logged at 0, 30 and 60
  // seconds after creation.
  const way = [[0], [0, 1], [0, 1, 2], [0, 3], [0, 4], [0, 5]][status]
  for (const [i, step] of way.entries()) write(request, step, undefined, request.create_time + i * 30)
  // A return created as completed changes its booking at once, but sends no news.
  if (status === 2) takeBack(world, find(world.bookings, 'order_id', request.order_id), request)
  world.dishReturns.push(request)
  return request
}

/** The parts of a request, at the prices of the booking; refuses more than was ordered. */
function readParts(line: OrderedDish, info: any) {
  // A line's `price` leaves out its actions, yet they cannot be separated from a portion, so they
  // are added again.
  const extras = line.other.action.reduce((sum, { price }) => sum + price, 0)
  const parts = (Array.isArray(info) ? info : []).map(({ log_id, number }) => {
    const count = Number(number)
    const part = Number(log_id) ? find(line.other.material, 'log_id', log_id) : line
    // An extra has its own price, a combo its full one. A dish at 300 with an action at 100 counts
    // 400, so two portions make 800.
    const price = part !== line ? part.price : line.cate_id ? line.total_price : line.price + extras
    // Written as a negation so that NaN, from a number that cannot be read, is refused too.
    if (!(count >= 1 && count <= part.number)) throw refuse(400, `${line.name}没有这么多份可退`)
    return { log_id: Number(log_id), number: count, total: price * count }
  })
  if (!parts.length) throw refuse(400, '请选择要退的菜品')
  return parts
}

/**
 * Everyone in the booking's group passes, not only whoever made the request.
 */
const ownRequest = signedIn(({ world, me, body }) => {
  const request = find(world.dishReturns, 'withdraw_id', body.withdraw_id)
  if (!isInGroup(findBooking(world, request.order_id), me)) throw refuse(403, '只能查看自己的申请')
  return request
})

export const dishReturns: Domain = {
  seed: () => ({ dishReturns: [] }),
  // Finished requests have no next step and drop out.
  due: (world) => world.dishReturns.flatMap((request) => nextStep(world, request) ?? []),

  services: {
    '/api/ma/withdraw/reason cate=1': () => reasons,
    '/api/ma/withdraw/apply': signedIn(({ world, me, body }) => {
      const booking = findBooking(world, body.order_id)
      const { order_id } = booking
      if (!isInGroup(booking, me)) throw refuse(400, '只有同桌好友可以退菜')
      // Once the guests have left, nothing new can be sent back, though open requests still run
      // on.
      if (![0, 1, 7].includes(booking.status)) throw refuse(400, '当前状态无法退菜')
      const [wanted] = body.withdraw_json ?? []
      const line = lineOf(booking, wanted?.detail_id)
      const parts = readParts(line, wanted.info)
      const earlier = returnsOf(world, order_id)
      const isSame = (one: DishReturn) => one.status < 2 && one.detail_id === line.detail_id
      // At most one request per dish is open at a time. Looking for it before the limit below lets
      // a repeated third request through as well.
      const open = earlier.find(isSame)
      // A request whose answer got lost may come once more.
      if (open && JSON.stringify(open.parts) === JSON.stringify(parts)) return
      if (open) throw refuse(400, '这道菜的退菜申请正在处理')
      // Counts refused and withdrawn requests too.
      if (earlier.length >= 3) throw refuse(400, '单次退菜额度已上限')
      const cause = reasons.flatMap(({ children }) => children).find(({ cause_id }) => cause_id === body.cause_id)
      if (!cause) throw refuse(400, '请选择退菜原因')
      // The sum is worked out from the booking's own prices; the one sent along must only agree
      // with it.
      if (parts.reduce((sum, { total }) => sum + total, 0) !== Number(body.total)) throw refuse(400, '退款金额有误')
      addReturn(world, {
        order_id,
        detail_id: line.detail_id,
        parts,
        cause: cause.name,
        remark: String(body.remark ?? ''),
        remark_images: (body.remark_images ?? []).map(String),
      })
    }),
    '/api/ma/withdraw/applyList': signedIn(({ world, me, body }) => {
      const booking = findBooking(world, body.order_id)
      if (!isInGroup(booking, me)) throw refuse(403, '只能查看自己的申请')
      return { list: returnsOf(world, booking.order_id).map((request) => record(world, request)) }
    }),
    '/api/ma/withdraw/detail': (call) => [record(call.world, ownRequest(call))],
    '/api/ma/withdraw/cancel': (call) => {
      const request = ownRequest(call)
      // Withdrawing twice is no error, while a request that the restaurant has answered stays as
      // it is.
      if (request.status === 4) return
      if (request.status) throw refuse(400, '商家已经处理，无法撤销')
      advance(call.world, request, 4)
    },

    /** By hand, the restaurant's answer: `{ withdraw_id, refuse: '已经上桌' }`, or `{ withdraw_id }` for none at all. */
    '/sandbox/dishReturn': ({ world, body }) => {
      const request = find(world.dishReturns, 'withdraw_id', body.withdraw_id)
      // Stops the automatic answers even if no refusal follows; an open request then waits for its
      // timeout.
      request.isLive = false
      if (!body.refuse || request.status) return
      request.refuse = String(body.refuse)
      advance(world, request, 3)
    },
  },
}
