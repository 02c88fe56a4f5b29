import { arrivedStatus } from './orders'

interface Rule {
  at: number[]
  /** Only for goods that travel so. */
  way?: 'delivery' | 'pickup'
  /** Where it is the button to press. */
  primaryAt?: number[]
}

/** What a buyer can do with an order, by the words on the button. */
const rules = {
  取消订单: { at: [0, 1] },
  查看物流: { at: [2, arrivedStatus], way: 'delivery' },
  删除订单: { at: [4, 5, 8, 9, 10] },
  修改地址: { at: [0, 1], way: 'delivery', primaryAt: [1] },
  导航自提点: { at: [1, 2], way: 'pickup', primaryAt: [1, 2] },
  立即支付: { at: [0], primaryAt: [0] },
  '售后/退款': { at: [3, 4] },
  再次购买: { at: [3, 4, 5, 8], primaryAt: [4, 5, 8] },
  立即评价: { at: [3], primaryAt: [3] },
  确认收货: { at: [2, arrivedStatus], primaryAt: [2, arrivedStatus] },
} satisfies Record<string, Rule>

export type OrderAction = keyof typeof rules
export interface OrderButton {
  action: OrderAction
  isPrimary: boolean
}

interface Order {
  status: number
  isPickup: boolean
}

const inRow = Object.keys(rules) as OrderAction[]
const inDetail: OrderAction[] = [
  '取消订单',
  '查看物流',
  '删除订单',
  '修改地址',
  '售后/退款',
  '立即支付',
  '导航自提点',
  '再次购买',
  '立即评价',
  '确认收货',
]

function buttonOf(action: OrderAction, { status, isPickup }: Order): OrderButton[] {
  const { at, way, primaryAt }: Rule = rules[action]
  const fits = at.includes(status) && (!way || (way === 'pickup') === isPickup)
  return fits ? [{ action, isPrimary: !!primaryAt?.includes(status) }] : []
}

/** The buttons of a row of the list, whose tab for reviews offers every order once more. */
export const rowButtons = (order: Order, isReviewTab = false) =>
  inRow.flatMap((action) =>
    isReviewTab && action === '再次购买' ? { action, isPrimary: false } : buttonOf(action, order),
  )

/** The buttons under an order's details. */
export const detailButtons = (order: Order, hasParcel: boolean) =>
  inDetail.flatMap((action) => (action === '查看物流' && !hasParcel ? [] : buttonOf(action, order)))
