/*
 * Adds to a system message the fields that come from the thing it is about. The messages module
 * picks one of these functions by message type and spreads the result over the record it sends.
 * `object_id` leads to the thing as it is now, while `step` is the one saved with the message, so
 * an old message keeps its old status beside current data. If the thing is not found, fewer fields
 * come back and nothing is thrown.
 */
import type { SystemMessage } from '../../src/features/messages/systemMessages.ts'
import { linesOf } from '../bookings/bookings.ts'
import { sparse, type World } from '../domain.ts'
import type { Message } from './messages.ts'

type Parts = (world: World, message: Message) => Partial<SystemMessage>

/**
 * Amounts are whole fen: 1250 becomes ¥12.50.
 */
const yuan = (fen: number) => `¥${(fen / 100).toFixed(2)}`

export const deliveryParts: Parts = ({ orders }, { object_id }) => {
  const order = orders.find(({ group_id }) => group_id === object_id)
  // The last parcel speaks for the whole order. Before there is one, the delivery type falls back
  // to 3 and the courier's name is empty.
  const parcel = order?.parcels.at(-1)
  if (!order) return {}
  return {
    logistics: {
      group_id: order.group_id,
      goods_order_item: order.farm.goods_list.map(({ goods_sku_image, goods_name }) => ({
        goods_sku_image,
        goods_name,
      })),
      goods_order_logistics: { delivery_type: parcel?.delivery_type ?? 3, logistics: { name: parcel?.courier ?? '' } },
    },
  }
}

export const afterSaleParts: Parts = ({ orders, afterSales }, { object_id, content, step }) => {
  const request = afterSales.find(({ aftersale_id }) => aftersale_id === object_id)
  const items = orders.flatMap(({ farm }) => farm.goods_list)
  // A request knows just its item's id, so the goods of all orders are searched. Without a match,
  // `image` and `details` are undefined, but status and title are still sent.
  const item = items.find(({ item_id }) => item_id === request?.item_id)
  return {
    image: item?.goods_sku_image,
    json: {
      status: step,
      title: content,
      details: item && {
        商品: item.goods_name,
        ...(request?.serve_type === 2 && { 退款金额: yuan(request.refund.money) }),
      },
    },
  }
}

export const withdrawalParts: Parts = ({ withdrawals }, { object_id, step }) => {
  const withdrawal = withdrawals.find(({ cash_id }) => cash_id === object_id)
  if (!withdrawal) return { json: sparse({ status: step }, 'status') }
  const { cash_id, money, bank_type, code } = withdrawal
  return { json: sparse({ status: step }, 'status'), object: { cash_id, money, bank_type, code } }
}

/** Dishes that guests have sent back. */
export const returnParts: Parts = ({ dishReturns, bookings }, { object_id, step }) => {
  const back = dishReturns.find(({ withdraw_id }) => withdraw_id === object_id)
  const booking = bookings.find(({ order_id }) => order_id === back?.order_id)
  if (!back || !booking) return { json: sparse({ status: step }, 'status') }
  // The `!` relies on a return naming a line that its booking still has; otherwise the next line
  // would throw.
  const line = linesOf(booking).find(({ detail_id }) => detail_id === back.detail_id)!
  const { name, images } = line
  return {
    json: sparse({ status: step }, 'status'),
    object: {
      order_id: booking.order_id,
      detail_list: [{ cate: 1, number: back.parts[0].number, catering: { name, images } }],
      refuse: back.refuse ? { name: back.refuse } : null,
    },
  }
}
