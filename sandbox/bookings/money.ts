import { prepay } from '../account/payments.ts'
import { changeWallet } from '../account/wallet.ts'
import { find, now, refuse, type BodyOf, type User, type World } from '../domain.ts'
import { payFarm } from '../farm/earnings.ts'
import { linesOf, settlementOf, type Booking, type OrderedDish, type Payer, type Payment } from './bookings.ts'

interface Bill {
  amount: number
  title: string
  isOwed(): boolean
  onPaid(paidBy: Payer): void
}

type Paying = Pick<BodyOf<'/api/cateringOrderPay'>, 'pay_info'>
const isFromWallet = (body: Paying) => body.pay_info?.pay_type === 'Wallet'

/** To be called before anything is written down for which somebody wants to pay. */
export function checkWallet(me: User, body: Paying, amount: number) {
  if (isFromWallet(body) && me.wallet.balance < amount) throw refuse(400, '账户余额不足')
}

/** Has somebody pay as their request says: from the wallet at once, by phone with what this answers. */
export function askMoney(world: World, me: User, body: Paying, { onPaid, ...bill }: Bill) {
  const isWallet = isFromWallet(body)
  const take = () => onPaid({ user_id: me.user_id, isWallet })
  if (!isWallet) return prepay(world, { ...bill, onPaid: take }).app
  changeWallet(world, me, '餐厅消费', { money: -bill.amount })
  take()
}

/** Money for dishes of a booking has come in. */
export function takeMoney(world: World, booking: Booking, dishes: OrderedDish[], money: number, paidBy: Payer) {
  const payment = { ...paidBy, money }
  booking.payments.push(payment)
  for (const dish of dishes) dish.paidWith ??= payment
  booking.pay_type = paidBy.isWallet ? 1 : 0
  booking.pay_time = now()
  payFarm(world, booking.farm_id, 'restaurant', money, '餐厅订单')
}

/**
 * Gives money back the way it came, and nobody more than they have paid: what a payment doesn't hold any more comes out
 * of the same person's others, then out of the earliest.
 */
export function giveBack(world: World, booking: Booking, money: number, title: string, from = booking.payments[0]) {
  const distance = (one: Payment) => (one === from ? 0 : one.user_id === from.user_id ? 1 : 2)
  let left = money
  for (const payment of [...booking.payments].sort((one, other) => distance(one) - distance(other))) {
    const part = Math.min(left, payment.money)
    if (part <= 0) continue
    left -= part
    payment.money -= part
    payFarm(world, booking.farm_id, 'restaurant', -part, title)
    if (payment.isWallet) changeWallet(world, find(world.users, 'user_id', payment.user_id), title, { money: part })
  }
}

/** What was paid too much goes back to those who paid for a dish that became cheaper, the rest to who paid first. */
export function giveBackExcess(world: World, booking: Booking) {
  const giveUpTo = (most: number, from?: Payment) =>
    giveBack(world, booking, Math.min(most, -settlementOf(booking).debt), '餐厅退款', from)
  for (const { paidWith, total, real_total } of linesOf(booking)) if (paidWith) giveUpTo(total - real_total, paidWith)
  giveUpTo(Infinity)
}
