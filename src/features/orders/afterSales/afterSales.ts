import { ask, type Lacking } from '@/utils/api'
import { askList, listIn, type PageRequest } from '@/utils/pager'
import type { Deed } from '@/utils/sendOnce'
import type { ShippedLine } from '../couriers'

// Money is in fen, times are in seconds.

/** How far a request is, and whose turn it is. */
export interface Workflow {
  /** 1 filed, 2 the farm looks at it, 3 to be sent back, 5 and 6 the farm looks at the goods, 7 refund, 10 replacement, 99 ended. */
  class_key: number
  /** 0 pending, 1 passed, 2 refused. */
  status: number
  /** 1 somebody has to act, 2 finished. */
  workflow_status: number
  role: string
}

/** Something that a buyer wants put right about a line of an order, as a row of the list. */
export interface AfterSaleRecord {
  aftersale_id: number
  code: string
  goods_order_item_id: number
  goods_order_item: AfterSaleItem & {
    /** With the services that were bought with the goods. */
    view_total_price: number
    service_price: number
  }
  farm: { header: string; name: string }
  farm_id: number
  now_workflow: Workflow
  workflow_status_name: string
  workflow_title: string
  workflow_desc: string
}

interface AfterSaleItem {
  goods_order_group_id: number
  item_id: number
  goods_id: number
  goods_sku_id: number
  goods_sku_image: string
  goods_name: string
  goods_sku_name: string
  qty: number
}

/** A line of an order that may get after-sales service. */
export interface AfterSaleCandidate {
  goods_order_item: AfterSaleItem
  is_after_sale: boolean
  /** Until when the farm stands by it. */
  max_after_sale_time: number
  after_sale_id?: number
  /** Why there is no service. */
  err_desc: string
}
type ToldCandidate = Lacking<AfterSaleCandidate, 'goods_order_item'>

/** Everything about one request. */
export interface AfterSaleDetail {
  aftersale_info: {
    now_workflow: Workflow
    /** 1 exchange, 2 return. */
    serve_type: 1 | 2
    detail: string
    detail_images: string[]
  }
  schedule: {
    title: string
    desc: string
    /** 0 still ahead, 1 done, 2 failed, 3 in progress. */
    stage_list: { name: string; status?: 0 | 1 | 2 | 3 }[]
  }
  details: {
    code: string
    apply_time: number
    apply_cause: string
    qty: number
    expect_refund_money: number
    refunded_money: number
    expect_refund_beans: number
    refunded_beans: number
  }
  goods: {
    old_goods: {
      group_id: number
      group_code: string
      item_id: number
      goods_images: string
      goods_name: string
      goods_sku_name: string
    }
    new_goods: { goods_sku_name?: string }
  }
  farm_info: { farm_id: number; name: string }
  /** From the buyer to the farm. */
  dispatch_logistics: AfterSaleShipment
  /** From the farm to the buyer. */
  return_logistics: AfterSaleShipment
}

/** One way of the goods. */
export interface AfterSaleShipment {
  sender_name?: string
  sender_mobile?: string
  /** The regions, joined by "-". */
  sender_address_text?: string
  sender_detail?: string
  recipient_name?: string
  recipient_mobile?: string
  recipient_address_text?: string
  recipient_detail?: string
  /** By courier. */
  logistics?: { name: string; num: string; json?: ShipmentTraceEntry[] }
  /** Brought by hand. */
  farm_logistics?: { json?: ShipmentTraceEntry[] }
}
interface ShipmentTraceEntry {
  status: string
  time: string
  ftime: string
  context: string
}

/** A step of a request's history. */
export interface AfterSaleProgressEntry {
  header: string
  detail: {
    title: string
    exec_time?: number
    detail: {
      desc?: string
      apply_cause?: string
      refuse_cause?: string
      courier_name?: string
      courier_num?: string
      detail?: string
      detail_images?: string[]
    }
  }
}

/** What a return would bring. */
interface RefundPreview {
  refund_total_price: number
  /** Paid back before, since the goods were lighter than thought. */
  history_diff_refund_price: number
  refund_total_beans: number
}

export interface CourierCompany {
  name: string
  code: string
  /** Offered first. */
  hot?: boolean
}

/** A row of the list as servers tell it. */
interface ToldRequest extends Omit<Lacking<AfterSaleRecord, 'farm'>, 'now_workflow' | 'goods_order_item'> {
  now_workflow?: Partial<Workflow>
  goods_order_item: Lacking<AfterSaleRecord['goods_order_item'], 'view_total_price' | 'service_price'>
}
/** The details of a request as servers tell them. */
interface ToldDetail {
  aftersale_info?: Lacking<Omit<AfterSaleDetail['aftersale_info'], 'now_workflow'>, 'detail' | 'detail_images'> & {
    now_workflow?: Partial<Workflow>
  }
  schedule?: Partial<AfterSaleDetail['schedule']>
  details?: Partial<AfterSaleDetail['details']>
  goods?: Partial<AfterSaleDetail['goods']>
  farm_info?: AfterSaleDetail['farm_info']
  dispatch_logistics?: ToldShipment
  return_logistics?: ToldShipment
}
/** With an empty list for a parcel that isn't there. */
type ToldShipment = { [Field in keyof AfterSaleShipment]: AfterSaleShipment[Field] | [] }
interface ToldEntry {
  header: string
  detail?: Partial<AfterSaleProgressEntry['detail']>
}

/** What a buyer asks for. */
export type AfterSaleApplyRequest = {
  goods_order_item_id: number
  /** What the server calls the reason. */
  apply_cause: number
  detail: string
  detail_images: string[]
  /** It takes the place of the last request about the line. */
  is_undo: boolean
} & ({ serve_type: 1; new_goods_sku_id: number; recipient_address: PostalAddress<number> } | { serve_type: 2 })
/** Where a parcel goes, or comes from. */
interface PostalAddress<Region> {
  /** From the province down: ids, or names. */
  address: Region[]
  detail: string
  name: string
  mobile: string
}

/** How goods go back: by courier, or brought by the buyer, from where. */
export type SentBack = { detail: string; detail_images: string[] } & (
  | { type: 1; logistics: { code: string; num: string; /** The farm's. */ mobile?: string } }
  | { type: 2; sender_address: PostalAddress<string> }
)

/** The older form's request, which tells the server less. */
interface SubstitutionRequest {
  order_id: number
  detail_id: number
  reason: string
  /** Paths on the phone, joined by ",". */
  image: string
  /** Of one piece, for a return. */
  money: number
  number: number
  /** 1 exchange, 2 return. */
  type: number
}

declare module '@/utils/api' {
  interface Services {
    '/api/ma/goodsOrder/afterSale/list': (sent: PageRequest) => { items?: ToldRequest[] }
    '/api/ma/goodsOrder/group/afterSaleList': (sent: { group_id: string | number }) => ToldCandidate[]
    '/api/ma/goodsOrder/afterSale/detail/:id': (sent: { id: string | number }) => ToldDetail
    '/api/ma/goodsOrder/afterSale/scheduleDetail/:id': (sent: { id: string }) => ToldEntry[]
    '/api/ma/goodsOrder/afterSale/applyRefundMoney/:item': (sent: { item: string }) => RefundPreview
    '/api/ma/goodsOrder/afterSale/apply': (sent: AfterSaleApplyRequest) => { id: number }
    '/api/ma/goodsOrder/afterSale/undo/:id': (sent: { id: number }) => void
    '/api/ma/goodsOrder/afterSale/hidden/:id': (sent: { id: number }) => void
    '/api/ma/goodsOrder/afterSale/returnBackConfirm/:id': (sent: { id: number }) => void
    '/api/ma/goodsOrder/afterSale/sendBackGoods/:id': (sent: SentBack & { id: string }) => void
    '/api/courier/getCompanyList': (sent: PageRequest) => Lacking<CourierCompany, 'name'>[]
    '/api/substitution': (sent: SubstitutionRequest) => void
    '/api/orderLogisticsCustomer': (sent: ShippedLine) => void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** Who brings back some goods; the page that opened the chooser takes it when it shows again. */
    chooseExpress: { name: string; code: string }
    /** A request was changed into this one; the details that opened the form take it when they show again. */
    updateSaleDetail: number
  }
}
declare module '@/host/events' {
  interface Events {
    /** A request has changed, or there is a new one. */
    afterSaleUpdata: undefined
    chooseExpress: { name: string; code: string }
  }
}

const noWorkflow = { class_key: 0, status: 0, workflow_status: 0, role: '' }
const noDetails = {
  code: '',
  apply_time: 0,
  apply_cause: '',
  qty: 1,
  expect_refund_money: 0,
  refunded_money: 0,
  expect_refund_beans: 0,
  refunded_beans: 0,
}

export const loadAfterSales = async (page: PageRequest) =>
  (await askList('/api/ma/goodsOrder/afterSale/list', page))?.map((told): AfterSaleRecord => ({
    farm: { header: '', name: '' },
    ...told,
    now_workflow: { ...noWorkflow, ...told.now_workflow },
    goods_order_item: { view_total_price: 0, service_price: 0, ...told.goods_order_item },
  }))

const wholeShipment = (told: ToldShipment = {}) =>
  Object.fromEntries(Object.entries(told).filter(([, field]) => !Array.isArray(field))) as AfterSaleShipment

/** Everything about a request; nothing when its server doesn't say what it is about. */
export async function loadRequest(id: number | string): Promise<AfterSaleDetail | undefined> {
  const told = await ask('/api/ma/goodsOrder/afterSale/detail/:id', { id }, { tell: 'always' })
  if (!told?.aftersale_info || !told.goods?.old_goods) return
  return {
    aftersale_info: {
      detail: '',
      detail_images: [],
      ...told.aftersale_info,
      now_workflow: { ...noWorkflow, ...told.aftersale_info.now_workflow },
    },
    schedule: { title: '', desc: '', stage_list: [], ...told.schedule },
    details: { ...noDetails, ...told.details },
    goods: { old_goods: told.goods.old_goods, new_goods: told.goods.new_goods ?? {} },
    farm_info: told.farm_info ?? { farm_id: 0, name: '' },
    dispatch_logistics: wholeShipment(told.dispatch_logistics),
    return_logistics: wholeShipment(told.return_logistics),
  }
}

export const loadProgress = async (id: string) =>
  (await askList('/api/ma/goodsOrder/afterSale/scheduleDetail/:id', { id }, { tell: 'always' }))?.flatMap(
    ({ header, detail }): AfterSaleProgressEntry[] =>
      detail ? [{ header, detail: { title: '', detail: {}, ...detail } }] : [],
  )

/** The lines of an order, and which of them can get after-sales service. */
export async function loadCandidates(group_id: number | string) {
  const told = await ask('/api/ma/goodsOrder/group/afterSaleList', { group_id }, { tell: 'always' })
  return listIn(told)?.filter((line): line is AfterSaleCandidate => Boolean(line.goods_order_item))
}

/** Nobody asks twice for the same thing to be put right. */
export const afterSaleDeed: Deed = {
  name: '售后申请',
  records: '售后/退款',
  address: '/package3/pages/order/order',
  query: { id: 6 },
}
