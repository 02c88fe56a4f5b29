import { prepay } from '../account/payments.ts'
import { changeWallet } from '../account/wallet.ts'
import { find, now, refuse, type User, type World } from '../domain.ts'
import { payFarm } from '../farm/earnings.ts'
import { linesOf, settlementOf, type Booking, type OrderedDish, type Payer } from './bookings.ts'

interface Bill {
  amount: number
  title: string
  isOwed(): boolean
  onPaid(paidBy: Payer): void
}

const isFromWallet = (body: any) => body.pay_info?.pay_type === 'Wallet'

/** To be called before anything is written down for which somebody wants to pay. */
export function checkWallet(me: User, body: any, amount: number) {
  if (isFromWallet(body) && me.wallet.balance < amount) throw refuse(400, '账户余额不足')
}

/** Has somebody pay as their request says: from the wallet at once, by phone with what this answers. */
export function askMoney(world: World, me: User, body: any, { onPaid, ...bill }: Bill) {
  const isWallet = isFromWallet(body)
  const take = () => onPaid({ user_id: me.user_id, isWallet })
  if (!isWallet) return prepay(world, { ...bill, onPaid: take }).app
  changeWallet(world, me, '餐厅消费', { money: -bill.amount })
  take()
}

/** Money for dishes of a booking has come in. */
export function takeMoney(world: World, booking: Booking, dishes: OrderedDish[], money: number, paidBy: Payer) {
  for (const dish of dishes) dish.paidBy ??= paidBy
  booking.paid += money
  booking.pay_type = paidBy.isWallet ? 1 : 0
  booking.pay_time = now()
  payFarm(world, booking.farm_id, 'restaurant', money, '餐厅订单')
}

/** Gives money back the way it came. */
export function giveBack(world: World, booking: Booking, { user_id, isWallet }: Payer, money: number, title: string) {
  if (money <= 0) return
  booking.paid -= money
  payFarm(world, booking.farm_id, 'restaurant', -money, title)
  if (isWallet) changeWallet(world, find(world.users, 'user_id', user_id), title, { money })
}

/** What was paid too much goes back to those who paid for a dish that became cheaper, the rest to who paid first. */
export function giveBackExcess(world: World, booking: Booking) {
  const paid = linesOf(booking).flatMap(({ paidBy, ...dish }) => (paidBy ? { paidBy, dish } : []))
  const giveUpTo = (most: number, paidBy: Payer) =>
    giveBack(world, booking, paidBy, Math.min(most, -settlementOf(booking).debt), '餐厅退款')
  for (const { paidBy, dish } of paid) giveUpTo(dish.total - dish.real_total, paidBy)
  for (const { paidBy, dish } of paid) giveUpTo(dish.real_total - dish.returned, paidBy) // no more than they still paid
}
