import { submit } from '@/utils/api'
import { sum } from '@/utils/money'
import { askList, usePager, type PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    /** The newest first; of one kind, or of several as "8,9,11". */
    '/api/messageList': (sent: PageRequest & { type: ListedKind }) => { list: SystemMessage[] }
  }
}

type ListedKind = 2 | 3 | 4 | 5 | '8,9,11'

/** What the system tells a user. Each kind fills the fields that it needs. Money is in fen. */
export interface SystemMessage {
  read_id: number
  /** 2 farm, 3 project, 4 delivery, 5 activity, 8 after-sales, 9 withdrawal, 11 returned dishes. */
  type: number
  is_read: 0 | 1
  /** The after-sales request, the order's group, the activity, the return. */
  object_id: number
  tittle: string
  /** When it came, as the server puts it. */
  time_text: string
  image?: string
  top_tittle?: string
  /** How far a project is. */
  top_status?: number
  content?: string
  create_time?: number
  /** The step that an after-sales request, a withdrawal or a return had reached. */
  json?: { status?: number; title?: string; details?: Record<string, string> }
  object?: {
    header?: string
    cash_id?: number
    money?: number
    bank_type?: string
    code?: string
    order_id?: number
    detail_list?: ReturnedLine[]
    refuse?: { name: string } | null
  }
  logistics?: {
    group_id: number
    goods_order_item?: { goods_sku_image: string; goods_name: string }[]
    goods_order_logistics?: { delivery_type: number; logistics?: { name: string } }
  }
}

/** A dish (1), or something added to one (2), that a guest sends back. */
export interface ReturnedLine {
  cate: number
  number: number
  catering?: { name: string; images?: string[] }
  material_log?: { name: string; catering?: { images?: string[] } }
}

/** The messages of one group. */
export function useMessages(type: ListedKind) {
  const list = usePager(10, (page) => askList('/api/messageList', { type, ...page }))

  function showRead(message: SystemMessage) {
    message.is_read = 1
    list.outdate()
  }
  /**
   * Marks a message as read, in the background. It shows itself read at once, once the server has agreed, or when all
   * that is shown has been loaded anew.
   */
  async function read(message: SystemMessage, shows: 'atOnce' | 'onceDone' | 'reloaded') {
    if (message.is_read) return
    if (shows === 'atOnce') showRead(message)
    const isDone = await submit('/api/messageRead', { read_id: message.read_id }, { tell: 'refusals' })
    if (!isDone || shows === 'atOnce') return
    if (shows === 'onceDone') showRead(message)
    else await list.reload()
  }
  return { list, read }
}

/** "稻花香大米等3件商品", and who brings them. */
export function deliveryTexts({
  goods_order_item: items = [],
  goods_order_logistics: way,
}: NonNullable<SystemMessage['logistics']>) {
  const [first] = items
  return {
    goods: `${first?.goods_name ?? ''}${items.length > 1 ? `等${items.length}件商品` : ''}`,
    carrier: way?.delivery_type === 1 ? (way.logistics?.name ?? '') : '商家自送',
  }
}

export const projectStates: Record<number, { text: string; tone: string } | undefined> = {
  1: { text: '准备中', tone: 'blue' },
  2: { text: '进行中', tone: 'red' },
  3: { text: '已完成', tone: 'green' },
  4: { text: '已取消', tone: 'grey' },
}

/** What a message about returned dishes shows. */
export function returnedDishes({ json, object }: SystemMessage) {
  const lines = object?.detail_list ?? []
  const names = lines
    .map(({ cate, catering, material_log }) => (cate === 1 ? catering?.name : material_log?.name))
    .join('、')
  const shortNames = names.length > 10 ? `${names.slice(0, 10)}...` : names
  const timeout = '10分钟内超时未处理，系统自动拒绝服务'
  const refused = (reason: string) => `商家拒绝您的退菜服务，拒绝原因：${reason}。`
  const steps: Record<number, [mark: Mark | '', title: string, text: string] | undefined> = {
    0: [
      '',
      '您已申请退菜服务',
      `您已对【${shortNames}】等${sum(lines.map(({ number }) => number))}道菜品申请退菜服务。`,
    ],
    1: ['success', '商家已同意退菜服务', '商家同意退菜服务，等待订单菜品更新。'],
    2: ['success', '退菜服务已完成', '订单菜品已更新，平台已将金额原路退回。'],
    3: ['error', '商家已拒绝退菜服务', refused(object?.refuse?.name || timeout)],
    4: ['', '您已撤销退菜服务', '您撤销退菜服务，退菜服务已关闭。'],
    5: ['error', '商家已拒绝退菜服务', refused(timeout)],
  }
  const [mark, title, text] = (json && steps[json.status ?? 0]) ?? ['', '', '']
  const pictured = lines.find(({ cate }) => cate === 1 || cate === 2)
  const dish = pictured?.cate === 1 ? pictured.catering : pictured?.material_log?.catering
  return { mark: mark && stepMarks[mark], title, text, picture: dish?.images?.[0] }
}
type Mark = keyof typeof stepMarks

/** Whether a step went well. */
export const stepMarks = {
  success: '/static/icon/afterSale-over.png',
  error: '/static/icon/afterSale-error.png',
}
