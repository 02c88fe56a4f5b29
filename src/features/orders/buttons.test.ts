/*
 * Checks which buttons an order offers in the list and under its details, by status and by whether
 * the goods are fetched or delivered. The buttons are flattened to one string with a star before
 * primary ones, so a single comparison covers choice, order and emphasis.
 */
import { expect, it } from 'vitest'
import { detailButtons, rowButtons, type OrderButton } from './buttons'

/** The primary ones are marked. */
const written = (buttons: OrderButton[]) =>
  buttons.map(({ action, isPrimary }) => (isPrimary ? `*${action}` : action)).join(' ')

const delivered: [status: number, row: string, detail: string][] = [
  [0, '取消订单 修改地址 *立即支付', '取消订单 修改地址 *立即支付'],
  [1, '取消订单 *修改地址', '取消订单 *修改地址'],
  [2, '查看物流 *确认收货', '查看物流 *确认收货'],
  [3, '售后/退款 再次购买 *立即评价', '售后/退款 再次购买 *立即评价'],
  [4, '删除订单 售后/退款 *再次购买', '删除订单 售后/退款 *再次购买'],
  [5, '删除订单 *再次购买', '删除订单 *再次购买'],
  [6, '', ''],
  [7, '', ''],
  [8, '删除订单 *再次购买', '删除订单 *再次购买'],
  [9, '删除订单', '删除订单'],
  [10, '删除订单', '删除订单'],
]
it.each(delivered)('offers at status %i what fits', (status, row, detail) => {
  // The details are asked with a parcel, or 查看物流 would be missing there at status 2.
  const order = { status, isPickup: false }
  expect([written(rowButtons(order)), written(detailButtons(order, true))]).toEqual([row, detail])
})

/**
 * These buttons are worked out while the table is built, so an error thrown there stops the whole
 * file from being collected, not just one case.
 */
const others: [name: string, buttons: OrderButton[], wanted: string][] = [
  ['a row that has been brought to the door', rowButtons({ status: 99, isPickup: false }), '查看物流 *确认收货'],
  ['details without a parcel', detailButtons({ status: 2, isPickup: false }, false), '*确认收货'],
  ['a row to be fetched, unpaid', rowButtons({ status: 0, isPickup: true }), '取消订单 *立即支付'],
  ['a row to be fetched, paid', rowButtons({ status: 1, isPickup: true }), '取消订单 *导航自提点'],
  ['a row to be fetched, ready', rowButtons({ status: 2, isPickup: true }), '*导航自提点 *确认收货'],
  ['details to be fetched', detailButtons({ status: 2, isPickup: true }, true), '*导航自提点 *确认收货'],
  ['any row among the reviews', rowButtons({ status: 6, isPickup: false }, true), '再次购买'],
]
it.each(others)('knows %s', (_, buttons, wanted) => expect(written(buttons)).toBe(wanted))
