import { reactive } from 'vue'
import { ask, type Lacking } from '@/utils/api'
import { unlessRefused } from '@/utils/failures'
import { sum } from '@/utils/money'
import { askList, type PageRequest } from '@/utils/pager'
import { readMaking, type CateringOrderLine, type Making, type MakingRecord } from '../bookedDishes'

declare module '@/utils/api' {
  interface Services {
    '/api/ma/withdraw/reason cate=1': () => Lacking<DishReturnReason, 'children'>[]
    '/api/ma/withdraw/apply': (sent: NewReturn) => void
    /** The latest first. */
    '/api/ma/withdraw/applyList': (sent: PageRequest & { order_id: string }) => { list?: ReturnRecord[] }
    '/api/ma/withdraw/detail': (sent: { withdraw_id: number }) => ReturnRecord[]
    '/api/ma/withdraw/cancel': (sent: { order_id: string; withdraw_id: number }) => void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** The dish that somebody wants to send back; `isPay`: it is paid. */
    applyDishObj: CateringOrderLine & { isPay: 0 | 1 }
  }
}

export interface DishReturnReason {
  name: string
  children: { cause_id: number; name: string }[]
}

/** What a guest asks the restaurant to take back. Money is in fen. */
export interface NewReturn {
  order_id: number
  farm_id: number
  cause_id: number
  total: number
  /** Portions of the dish and of what was added to it, together. */
  number: number
  remark: string
  /** Always one dish. */
  withdraw_json: {
    detail_id: number
    /** 1: it was ordered during the meal. */
    is_afoot: 0 | 1
    /** The dish itself has its `catering_id`, what was added to it a `log_id`; the other is 0. */
    info: { catering_id: number; log_id: number; number: number; price: number; total: number }[]
  }[]
  catering_id: number
  remark_images: string[]
}

/** What a guest has asked the restaurant to take back. Money is in fen. */
export interface DishReturnApplication {
  withdraw_id: number
  farm_id: number
  farm: { name: string }
  order_sn: string
  status: number
  total: number
  /** What was paid back in the end. */
  real_total: number
  cause: { name: string }
  refuse?: { name: string }
  remark: string
  remark_images: string[]
  create_time: number
  /** The oldest first. */
  action_log: { action_name: string; action_content: string; action_time: number }[]
  /** Anything but 0 doesn't count towards what a guest may ask for. */
  action_type?: number
  detail: ReturnedPart[]
}
interface ReturnedPart extends Making {
  /** Of the dish, or of what was added to it. */
  name: string
  image?: string
  number: number
  total: number
}

interface PartRecord extends MakingRecord {
  number: number
  total: number
  catering?: { name: string }
  material_log_id?: number
  material_log?: { name: string }
  cateringInfo?: { images?: string[] }
}
const readPart = ({ number, total, catering, material_log_id, material_log, ...part }: PartRecord): ReturnedPart => ({
  ...readMaking(part),
  name: [catering?.name, ...(material_log_id ? [material_log?.name] : [])].join('-'),
  image: part.cateringInfo?.images?.[0],
  number,
  total,
})

const untold = { status: 0, farm: { name: '' }, cause: { name: '' }, remark: '', remark_images: [], action_log: [] }
export type ReturnRecord = Lacking<Omit<DishReturnApplication, 'detail'>, keyof typeof untold> & {
  detail?: PartRecord[]
}

/** Nothing where there is no such request. */
export async function loadReturn(withdraw_id: number): Promise<DishReturnApplication | undefined> {
  const [found] = unlessRefused(await askList('/api/ma/withdraw/detail', { withdraw_id }))
  return found && { ...untold, ...found, detail: (found.detail ?? []).map(readPart) }
}

/** All that was sent back of a booking, the latest first. */
export async function loadReturns(order_id: string) {
  const wanted = { order_id, current_page: 0, page_size: 500 }
  return askList('/api/ma/withdraw/applyList', wanted)
}

export async function loadReasons(): Promise<DishReturnReason[]> {
  const found = await ask('/api/ma/withdraw/reason cate=1', {}, { tell: 'always' })
  return (found ?? []).map((reason) => ({ children: [], ...reason }))
}

const timedOut = '拒绝原因：10分钟内超时未处理，系统自动拒绝服务'

/** What the pages say about each state of a request. */
export const dishReturnStatuses: { title: string; strip: string }[] = [
  { title: '退菜服务已申请', strip: '等待商家处理退菜服务' },
  { title: '退菜服务处理中', strip: '商家已同意退菜服务' },
  { title: '退菜服务已完成', strip: '处理完成' },
  { title: '退菜服务已拒绝', strip: '商家已拒绝退菜服务' },
  { title: '退菜服务已关闭', strip: '用户已撤销退菜' },
  { title: '退菜服务已拒绝', strip: '商家已拒绝退菜服务' },
]

type Mark = 'reached' | 'failed' | 'pending'
export interface ReturnStep {
  mark: Mark
  title: string
  detail: string
  isCurrent: boolean
}
const step = (mark: Mark, title: string, detail: string, isCurrent = false): ReturnStep => ({
  mark,
  title,
  detail,
  isCurrent,
})

/** The way of a request: the first step, the restaurant's answer, the end. */
export function returnSteps({ status, refuse }: Pick<DishReturnApplication, 'status' | 'refuse'>): ReturnStep[] {
  const asked = step('reached', '用户已申请退菜', '用户已申请退菜，等待商家处理')
  const updated = '订单菜品已更新，平台已将金额原路退回'
  const open = step('pending', '退菜完成', updated)
  const agreed = (isCurrent: boolean) =>
    step('reached', '商家已同意退菜服务', '商家同意退菜服务，等待订单菜品更新', isCurrent)
  const waiting = ['等待商家处理退菜服务', '商家将即刻处理退菜服务'] as const

  if (status === 1) return [asked, agreed(true), open]
  if (status === 2) return [asked, agreed(false), step('reached', '退菜完成', updated, true)]
  if (status === 4)
    return [
      step('failed', '用户已撤销退菜', '用户已撤销退菜，退菜服务关闭', true),
      step('pending', ...waiting),
      step('pending', '退菜成功', updated),
    ]
  if (status === 3 || status === 5) {
    const reason = status === 3 && refuse?.name ? `拒绝原因：${refuse.name}` : timedOut
    return [asked, step('failed', '商家已拒绝退菜服务', reason, true), open]
  }
  return [asked, step('reached', ...waiting, true), open]
}

type AddOn = CateringOrderLine['other']['material'][number] & { count: number }

/** How much of a dish goes back. What was added to it goes with it, or alone. */
export function useReturnedParts(line: CateringOrderLine) {
  const price = line.cate_id ? line.total_price : line.price + sum(line.other.action.map((action) => action.price))
  const dish = reactive({ price, count: line.number })
  const addOns: AddOn[] = reactive(
    line.other.material.filter(({ number }) => number > 0).map((one) => ({ ...one, count: one.number })),
  )

  const minCount = ({ number }: AddOn) => Math.min(dish.count, number)
  const maxCount = ({ number }: AddOn) => Math.min(line.number, number)
  function stepDish(by: 1 | -1) {
    dish.count = Math.min(line.number, Math.max(0, dish.count + by))
    for (const one of addOns) one.count = Math.max(one.count, minCount(one))
  }
  const stepAddOn = (one: AddOn, by: 1 | -1) =>
    void (one.count = Math.min(maxCount(one), Math.max(minCount(one), one.count + by)))

  const parts = () => [
    { catering_id: line.catering_id, log_id: 0, number: dish.count, price, total: price * dish.count },
    ...addOns.map(({ log_id, price, count }) => ({
      catering_id: 0,
      log_id,
      number: count,
      price,
      total: price * count,
    })),
  ]
  return {
    dish,
    addOns,
    minCount,
    maxCount,
    stepDish,
    stepAddOn,
    /** What is sent back. */
    info: () => parts().filter(({ number }) => number > 0),
    total: () => sum(parts().map(({ total }) => total)),
    number: () => sum(parts().map(({ number }) => number)),
  }
}
