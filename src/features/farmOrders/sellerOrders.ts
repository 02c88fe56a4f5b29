import { computed, watch } from 'vue'
import type { GoodsService } from '@/features/goods/goods'
import type { ShippedLine } from '@/features/orders/couriers'
import { dayAndTime, windowTexts } from '@/features/orders/orderTimes'
import { shipmentToFollow, useTrace, type Shipment } from '@/components/shipment/shipment'
import { onShow, pageQuery, tellAll } from '@/host'
import { managedFarm } from '@/records/managedFarm'
import { ask, type Lacking } from '@/utils/api'
import { formatTime } from '@/utils/format'
import type { PageRequest } from '@/utils/pager'
import { useRecord } from '@/utils/record'

// Money is in fen, times are in seconds.

/** A line of a buyer's order, as its farm sees it. */
export interface SellerOrderLine {
  detail_id: number
  order_id: number
  order_sn: string
  status: number
  update_time: number
  header: string
  goods_name: string
  unit: string
  /** Of one piece. */
  price: number
  number: number
  /** What the farm gets for the line. */
  reality: number
  /** The buyer's words, and the farm's own. */
  remark: string
  shop_remark: string
  /** How the buyer gets the goods, and when, as in the buyer's order: 1 they are delivered, 2 the buyer fetches them. */
  expected_delivery_type?: 1 | 2
  /** 3 the farm brings them itself. */
  delivery_type?: number
  details?: { expect_start_time?: number; expect_end_time?: number }
  pickup_details?: { expect_pickup_time: number }
  /** What the buyer has paid to have done to the goods, as in the buyer's order. */
  service_json?: Pick<GoodsService, 'name' | 'price'>[]
  address_info: {
    address_id: number
    name: string
    mobile: string
    /** Below the region. */
    address: string
    /** Only the first of each counts. */
    province_name: string[]
    city_name: string[]
    district_name: string[]
    street_name: string[]
  }
  logistics: Shipment[]
  /** What the buyer wants put right, the newest first. */
  substitution: Substitution[]
}

/** What a buyer wants put right. The farm decides by the buyer's words, as far as the server passes them on. */
interface Substitution {
  substitution_id: number
  /** 1 exchange, 2 return, 3 refund. */
  type: 1 | 2 | 3
  number: number
  apply_cause?: string
  detail?: string
  detail_images?: string[]
  /** What is wanted instead. */
  new_goods?: { goods_sku_name: string }
  expect_refund_money?: number
  expect_refund_beans?: number
}

export const SellerOrderStatus: Record<number, string | undefined> = {
  1: '待支付',
  2: '待发货',
  3: '待收货',
  4: '待评价',
  5: '已完成',
  6: '已取消',
  7: '待回复(申)',
  8: '待退回',
  9: '退回待收货',
  10: '待退款(退)',
  11: '已退款(退)',
  12: '待发货(换)',
  13: '待收货(换)',
  14: '已换货',
  15: '已评价',
  16: '商户已拒绝',
}

const untold = {
  address_info: {
    address_id: 0,
    name: '',
    mobile: '',
    address: '',
    province_name: [],
    city_name: [],
    district_name: [],
    street_name: [],
  },
  logistics: [],
  substitution: [],
}
type ToldLine = Lacking<SellerOrderLine, keyof typeof untold>
export const wholeLine = (line: ToldLine): SellerOrderLine => ({ ...untold, ...line })

interface LineCounts {
  count_wait_pay: number
  count_wait_send: number
  count_wait_confirm: number
  count_wait_service: number
}

declare module '@/utils/api' {
  interface Services {
    '/api/shopOrderList': (sent: PageRequest & { farm_id?: number; status_type: number; key: string }) => {
      list?: ToldLine[]
      count_info?: Partial<LineCounts>
    }
    '/api/shopOrderDetail': (sent: { farm_id?: number | string; detail_id: number | string }) => { detail?: ToldLine }
    '/api/orderRemark': (sent: { farm_id?: number; detail_id: number; remark: string }) => void
    '/api/orderLogistics': (sent: ShippedLine & { logistics_money: '' }) => void
    /** Status 1 agrees to what a buyer wants put right, 2 refuses it. */
    '/api/examine': (sent: {
      substitution_id: number
      detail_id: number
      farm_id?: number
      status: 1 | 2
      shop_reason: string
    }) => void
    '/api/orderLogisticsConfirm': (sent: { detail_id: number; order_id: number }) => void
    '/api/ordeRefund': (sent: { detail_id: number; order_id: number }) => void
  }
}
declare module '@/host/events' {
  interface Events {
    /** A line has changed: its place in the farm's list as that gave it away, and the line itself. */
    orderUpdateData: { index?: string; detail_id: number }
  }
}

export const dateText = ({ update_time }: SellerOrderLine) => formatTime(update_time, 'Y-M-D h:m')
/** Province, city and district; a missing one leaves its blank. */
export const regionText = ({ address_info: { province_name, city_name, district_name } }: SellerOrderLine) =>
  [province_name, city_name, district_name].map((names) => names?.[0] ?? '').join(' ')

/** From here on the line tells what the farm sends in exchange, and where to. */
export const isExchanged = ({ status }: SellerOrderLine) => [12, 13, 14].includes(status)

export const isFetched = (line: SellerOrderLine) => line.expected_delivery_type === 2 && !isExchanged(line)

/** How the goods get to the buyer, unless by courier, as whatever is sent in exchange. */
export function wayOf(line: SellerOrderLine) {
  if (isFetched(line)) {
    const { expect_pickup_time = 0 } = line.pickup_details ?? {}
    return { name: '自提', time: expect_pickup_time ? dayAndTime(expect_pickup_time) : '' }
  }
  if (line.delivery_type !== 3 || isExchanged(line)) return undefined
  const { expect_start_time, expect_end_time } = line.details ?? {}
  return { name: '商家自送', time: windowTexts(expect_start_time, expect_end_time).short }
}

/** A line as the address of a page holds it: without its buyer, who would stay in the browser's history. */
export const lineText = ({ address_info: _, ...line }: SellerOrderLine) => JSON.stringify(line)

/** The line that a page was opened for; nothing for an address that doesn't hold one. */
export function lineOf(text: string | undefined): SellerOrderLine | undefined {
  try {
    const line = JSON.parse(text ?? '')
    return line?.detail_id ? wholeLine(line) : undefined
  } catch {
    return undefined
  }
}

export async function loadLine(farm_id: number | undefined, detail_id: number) {
  const found = await ask('/api/shopOrderDetail', { farm_id, detail_id })
  return found?.detail && wholeLine(found.detail)
}

/**
 * The line that the page was opened for, as it is by now: its buyer may have moved or withdrawn meanwhile. The farm's
 * list hears of it each time.
 */
export function useLine() {
  const { orderDetail, index } = pageQuery()
  const handed = lineOf(orderDetail)
  const record = useRecord(async () => handed && loadLine(await managedFarm(), handed.detail_id))
  const tell = () => handed && tellAll('orderUpdateData', { index, detail_id: handed.detail_id })
  onShow(record.load)
  watch(record.found, tell)
  return { handed, record, line: record.found, tell }
}

/** The line that the page was opened for, with the way of its goods: the page shows once both are known. */
export function useTracedLine() {
  const { handed, record, line } = useLine()
  const shipment = shipmentToFollow(handed?.logistics ?? [])
  const steps = handed && useTrace({ log_type: shipment?.log_type, detail_id: handed.detail_id })
  const isReady = computed(() => !steps || steps.value !== undefined)
  return {
    record: { ...record, state: computed(() => (isReady.value ? record.state.value : 'loading')) },
    line: computed(() => (isReady.value ? line.value : undefined)),
    shipment,
    steps,
  }
}
