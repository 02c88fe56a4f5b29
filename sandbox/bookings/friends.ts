/*
 * Lets people at one table see who belongs to it, join it and settle the bill. Joining needs a
 * group that the booking already has. Paying checks the person, the status and the sum before the
 * wallet, and the booking changes only once the money is in.
 */
import { refuse, signedIn, type Domain } from '../domain.ts'
import { findBooking, isInGroup, linesOf, settlementOf } from './bookings.ts'
import { askMoney, checkWallet, takeMoney } from './money.ts'

/** What the people at a table do together: join it, and pay for it. */
export const friends: Domain = {
  services: {
    '/api/ma/cateringShoppingCart/group': ({ world, body }) =>
      (findBooking(world, body.order_id).group ?? []).map((user_id) => ({ user_id })),
    '/api/ma/cateringShoppingCart/join': signedIn(({ world, me, body }) => {
      const { group } = findBooking(world, body.order_id)
      if (!group) throw refuse(400, '这个预订没有和好友分享')
      // Joining twice changes nothing.
      if (!group.includes(me.user_id)) group.push(me.user_id)
    }),

    '/api/cateringOrderPay': signedIn(({ world, me, body }) => {
      const booking = findBooking(world, body.order_id)
      // With type 1 anybody in the group may pay, otherwise only the one who booked.
      const mayPay = booking.user_id === me.user_id || (booking.type === 1 && isInGroup(booking, me))
      if (!mayPay) throw refuse(400, '请由预订人结账')
      if (booking.status !== 5) throw refuse(400, '当前状态无法结账')
      const { debt } = settlementOf(booking)
      if (debt <= 0) throw refuse(400, '账单已经支付')
      if (Number(body.total) !== debt) throw refuse(400, '账单已变动，请核对后再支付')
      checkWallet(me, body, debt)
      const payment = askMoney(world, me, body, {
        amount: debt,
        title: '餐厅结账',
        // Worked out anew at each call, so a bill that has changed since is no longer owed at this
        // sum.
        isOwed: () => booking.status === 5 && settlementOf(booking).debt === debt,
        onPaid(paidBy) {
          takeMoney(world, booking, linesOf(booking), debt, paidBy)
          // The status stays 5; together with order_status 2 it lets the guest write a review.
          Object.assign(booking, { order_status: 2, isLive: true })
        },
      })
      return payment ? { payment } : {}
    }),
  },
}
