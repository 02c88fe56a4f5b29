/*
 * Checks the rules for cancelling, paying and offering buttons by calling them directly, without a
 * page. Each case goes through booking(), which lays the few fields that matter over an accepted
 * booking. The test of the deadline sets the clock, and afterEach gives the real one back.
 */
import { afterEach, expect, it, vi } from 'vitest'
import {
  bookingActions,
  cancelPenaltyYuan,
  isLateToCancel,
  paymentStateText,
  progressOf,
  type CateringOrder,
} from './bookings'

afterEach(() => void vi.useRealTimers())

type Given = Partial<Omit<CateringOrder, 'order_seting' | 'settlement'>> & {
  order_seting?: object
  settlement?: object
}
/**
 * order_seting and settlement are merged after the spread, so { cancel: 0 } keeps pay 1 and breach
 * 30. The cast allows the remaining fields to be missing.
 */
const booking = (given: Given) =>
  ({
    status: 1,
    type: 0,
    order_status: 0,
    afoot_status: 0,
    refund: 0,
    breach_total: 0,
    total: 10000,
    comment: { comment_id: 0 },
    farmCatering: { latitude: '30.1' },
    ...given,
    order_seting: { pay: 1, cancel: 7200, breach: 30, ...given.order_seting },
    settlement: { debt: 0, paid: 0, ...given.settlement },
  }) as CateringOrder

it('costs something to cancel later than the deadline, unless the restaurant has not accepted or asks for nothing', () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const dinner_time = new Date('2026-05-01T20:00').getTime() / 1000
  const isLate = (time: string, given: Given = {}) => {
    vi.setSystemTime(new Date(`2026-05-01T${time}`))
    return isLateToCancel(booking({ dinner_time, ...given }))
  }
  // With cancel 7200, two hours before 20:00 is the last free moment, and one second more is late.
  expect(isLate('18:00:00')).toBe(false)
  expect(isLate('18:00:01')).toBe(true)
  expect(isLate('23:00', { status: 0 })).toBe(false)
  expect(isLate('23:00', { order_seting: { cancel: 0 } })).toBe(false)
  expect(isLate('23:00', { order_seting: { pay: 0 } })).toBe(false)
})

// 30% of 8800 fen is 2640, so 26.40. What is owed counts too: 20% of 10000 + 2000 is 2400. 1% of
// 50 is half a fen, which gives '0'.
it.each([
  [{ paid: 8800, debt: 0 }, 30, '26.40'],
  [{ paid: 10000, debt: 2000 }, 20, '24.00'],
  [{ paid: 50, debt: 0 }, 1, '0'],
])('takes a part of %j', (settlement, breach, penalty) => {
  expect(cancelPenaltyYuan(booking({ settlement, order_seting: { breach } }))).toBe(penalty)
})

it.each([
  [{ status: 3 }, '支付完成'],
  [{ settlement: { debt: -100 } }, '支付完成'],
  [{ settlement: { debt: 500 } }, '待支付'],
  [{ settlement: { debt: 500, paid: 100 } }, '部分支付，还需支付¥5.00元'],
  [{ status: 4, refund: 2, breach_total: 1500 }, '退款成功￥85.00(原路返回)'],
  [{ status: 4, refund: 1, breach_total: 1500 }, '退款成功￥100.00(原路返回)'],
  [{ status: 4, refund: 1, order_seting: { pay: 0 } }, '支付取消'],
  [{ status: 4, settlement: { debt: 500 } }, '支付取消'],
] as [Given, string][])('%j reads %s', (given, text) => expect(paymentStateText(booking(given))).toBe(text))

it('offers owners, friends and strangers what each may do', () => {
  const texts = (given: Given, ...who: ['owner' | 'member' | 'visitor', ('list' | 'detail')?]) =>
    bookingActions(booking(given), ...who)
      .map(({ text }) => text)
      .join(' ')
  expect(texts({}, 'owner')).toBe('取消订单 导航餐厅 确认到店')
  expect(texts({}, 'owner', 'detail')).toBe('取消预订 确认到店')
  expect(texts({ status: 5, order_status: 2 }, 'owner')).toBe('再来一单 去评论')
  // With order_status 0 the bill is neither paid nor open for payment, so even the owner gets no
  // button.
  expect(texts({ status: 5 }, 'owner')).toBe('')
  expect(texts({ status: 7 }, 'member', 'detail')).toBe('追加服务')
  expect(texts({ status: 7, type: 1 }, 'member', 'detail')).toBe('追加服务 去结账')
  expect(texts({ status: 7 }, 'visitor', 'detail')).toBe('')
  expect(progressOf(booking({ status: 5 })).title).toBe('')
})
