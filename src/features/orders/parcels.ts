import { computed, reactive, ref, shallowRef } from 'vue'
import { withLoading } from '@/host'
import { ask } from '@/utils/api'
import { tellFailure } from '@/utils/failures'
import { serverIcon } from '@/utils/settings'
import { isPhone } from '@/utils/validate'

interface LogisticsTag {
  goods_order_logistics_id: number
  tag_name: string
}

/** Where a parcel was, and when. */
export interface ShipmentTraceEntry {
  /** Such as "运输中"; "签收" when it has arrived. */
  status: string
  context: string
  /** Both are text. */
  time: string
  ftime: string
}

/** How some goods travel. */
export interface LogisticsTrace {
  /** 1 by courier, 3 the farm brings them itself; 0 or nothing while there is no parcel. */
  delivery_type?: number
  logisticsList_info?: { name: string; num: string }
  sender?: { mobile: string }
  farm_info?: { name: string; header: string }
  /** The latest first. */
  logistics_list?: ShipmentTraceEntry[]
}

declare module '@/utils/api' {
  interface Services {
    '/api/ma/goodsOrder/group/logisticsTags': (sent: { group_id: string }) => LogisticsTag[]
    '/api/ma/goodsOrder/group/logistics': (sent: { group_id: string; logistics_id?: number }) => LogisticsTrace
  }
}

/** How couriers' names begin, with the names of their logos. */
const COURIER_LOGOS = [
  ['京东', 'jd'],
  ['申通', 'st'],
  ['顺丰', 'sf'],
  ['圆通', 'yt'],
  ['韵达', 'yd'],
  ['中通', 'zt'],
  ['百世', 'bs'],
  ['极兔', 'jt'],
  ['邮政', 'yz'],
] as const

/** The logo of a courier, if it is one of the first `rows` of the table. */
export function courierLogo(company: string, rows: number = COURIER_LOGOS.length) {
  const [, code = 'universal'] = COURIER_LOGOS.slice(0, rows).find(([name]) => name === company.slice(0, 2)) ?? []
  return serverIcon(`${code}Exp.png`)
}

/** 13800001001 is "138****1001". */
export const maskMobile = (value: string | number) => String(value).replace(/^(...)....(....)$/, '$1****$2')

const escaped: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/** Plain text as rich text whose mobile numbers can be called with a tap. */
export const linkPhoneNumbers = (text: string) =>
  text
    .replace(/[&<>"]/g, (sign) => escaped[sign]!)
    .replace(/\d+/g, (digits) =>
      isPhone(digits) ? `<a href="tel:${digits}" style="color: #fea738; text-decoration: none">${digits}</a>` : digits,
    )

/** The parcels of an order, one of them followed. */
export function useParcels(group_id: string) {
  const tags = ref<LogisticsTag[]>([])
  const selected = ref<number>()
  const trace = shallowRef<LogisticsTrace>()
  const latest = shallowRef<LogisticsTrace>()
  const waiting = ref(true)
  const isAnswered = ref(false)

  async function read(logistics_id?: number) {
    selected.value = logistics_id
    trace.value = undefined
    waiting.value = true
    const isSelected = () => selected.value === logistics_id
    const asked = ask('/api/ma/goodsOrder/group/logistics', { group_id, logistics_id }, { tell: 'always' })
    const found = await asked.catch((error) => {
      if (isSelected()) waiting.value = isAnswered.value = false
      throw error
    })
    if (!isSelected()) return
    waiting.value = false
    isAnswered.value = true
    if (!found?.delivery_type) return
    trace.value = found
    latest.value = found
  }

  async function load() {
    waiting.value = true
    const asked = ask('/api/ma/goodsOrder/group/logisticsTags', { group_id })
    tags.value = (await asked.catch(tellFailure)) ?? tags.value
    await read(tags.value[0]?.goods_order_logistics_id)
  }

  return reactive({
    tags,
    selected,
    /** Of the selected parcel. */
    trace,
    /** The last one that came: the order goes by it while another parcel is looked up, or can't be found. */
    latest,
    waiting,
    /** Whether the server has told of them when it was asked last. */
    isAnswered,
    /** Why there is no trace. */
    absence: computed(() => {
      if (waiting.value) return '正在查询物流…'
      return isAnswered.value ? '暂无物流信息' : '没能查到物流信息'
    }),
    load,
    followParcel: (logistics_id?: number) => withLoading(logistics_id ? read(logistics_id) : load()),
  })
}
export type Parcels = ReturnType<typeof useParcels>
