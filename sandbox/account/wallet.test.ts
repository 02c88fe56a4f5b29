/*
 * Checks that balances and their history agree, that a refused change leaves the wallet alone,
 * that beans cost what the plan says, and that withdrawals keep to the own cards and balance. Each
 * test calls `visit` for itself; the last two go through `ask` and so cover the request handlers
 * as well.
 */
import { expect, it, vi } from 'vitest'
import { visit } from '../visit.ts'
import { changeWallet } from './wallet.ts'

it('has a history for every wallet that adds up to what is in it', () => {
  const { world, me: buyer } = visit()
  // Touches money and beans at once, so rows written by `changeWallet` are checked along with the
  // seeded ones.
  changeWallet(world, buyer, '购买农产品', { money: -2990, beans: -100 })
  for (const { user_id, wallet } of world.users)
    for (const [change_type, has] of [
      [1, wallet.balance],
      [2, wallet.balance_nd],
    ]) {
      let after = 0
      for (const row of world.walletChanges.filter(
        (one) => one.user_id === user_id && one.change_type === change_type,
      )) {
        after += row.change_numer
        expect(row.after).toBe(after)
        expect(after).toBeGreaterThanOrEqual(0)
      }
      // Also catches a wallet without any rows, which must then hold 0.
      expect(after).toBe(has)
    }
})

it('takes nothing from a wallet that holds too little', () => {
  const { world, me: buyer } = visit()
  const before = { ...buyer.wallet }
  // The beans are one too many while money is asked for as well: taking the money before checking
  // the beans would show in the next line.
  expect(() => changeWallet(world, buyer, '购买农产品', { money: -100, beans: -before.balance_nd - 1 })).toThrow()
  expect(buyer.wallet).toEqual(before)
})

it('sells beans at the price of the plan, whatever the request says', async () => {
  const { world, me: buyer, ask } = visit()
  const before = buyer.wallet.balance_nd
  const { data } = await ask('/api/getPayment', { type: 1, plan_id: 52, beans: 999_999, payment: 1 })
  const prepayid = data.payment.package.replace('prepay_id=', '')
  // Plan 52 costs 3_000 and gives 3_050; the 999_999 in the request counts for nothing.
  expect(world.payments[0].amount).toBe(3_000)
  expect(buyer.wallet.balance_nd).toBe(before)
  await ask('/payments', { prepayid, outcome: 'paid' })
  expect(buyer.wallet.balance_nd).toBe(before + 3_050)
})

it('pays out to the own cards only, and no more than there is', async () => {
  const { world, me: buyer, ask } = visit()
  const { balance } = buyer.wallet
  const withdraw = async (card_id: number, money: number) => (await ask('/api/ma/cash/create', { card_id, money })).code
  // The names go by position, so the order of the bank cards matters.
  const [mine, old, other] = world.bankCards.map(({ card_id }) => card_id)
  expect([await withdraw(mine, balance + 1), await withdraw(old, 100), await withdraw(other, 100)]).toEqual([
    400, 403, 403,
  ])
  expect(await withdraw(mine, -100)).toBe(400)
  expect(buyer.wallet.balance).toBe(balance)
  expect(await withdraw(mine, balance)).toBe(200)
  expect(buyer.wallet.balance).toBe(0)

  const latest = async () => (await ask('/api/ma/cash/list', {})).data[0].list[0]
  expect(await latest()).toMatchObject({ money: balance, status: 0, arrive: '' })
  // Only `Date` is faked, so real timers keep running while the clock jumps 61 seconds ahead.
  vi.useFakeTimers({ now: Date.now() + 61_000, toFake: ['Date'] })
  expect(await latest()).toMatchObject({ status: 2, arrive: expect.any(Number) })
})
