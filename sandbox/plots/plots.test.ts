/*
 * Plays through renting, investing, giving away and publishing on one seeded project, mixing
 * requests through ask with direct calls to the functions behind them. A purchase takes two steps:
 * a signing request or invest returns a payment, and paying it completes the deal. Much of what is
 * checked happens between those steps, when time passes, somebody else pays first or the project
 * ends. Requests that name no person act for the buyer.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { hero } from '../account/people.ts'
import { visit } from '../visit.ts'
import { rent } from './holdings.ts'
import { endInvestment, invest } from './investments.ts'
import { plotsOf, splitPlot } from './plots.ts'

/**
 * The tenth row of the seed, 5101 + 9. Its layout begins "b..x", so the plots at places 1 and 2
 * are free.
 */
const corn = 5110

/** Somebody, or somebody else, who asks for plots or shares, and pays. */
function renting() {
  const { world, ask } = visit()
  const pay = ({ payment }: { payment: { package: string } }) =>
    ask('/payments', { prepayid: payment.package.replace('prepay_id=', ''), outcome: 'paid' })
  // Skips the plot at place 0, which the buyer has rented in the seed. The two taken here are read
  // as 02 and 03 in the grid.
  const [, first, second] = plotsOf(world, corn)
  const wish = (...plots: { item_id: number; price: number }[]) => ({
    project_id: corn,
    items: plots.map(({ item_id }) => item_id),
    money: plots.reduce((sum, { price }) => sum + price, 0),
  })
  return { world, ask, pay, first, second, wish }
}

it('keeps plots while somebody pays, and takes no money for one that has gone since', async () => {
  // Only the date is faked, so real timers and promises go on working while the test moves the
  // clock.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { world, ask, pay, first, second, wish } = renting()
  expect(await ask('/api/signAdd', { ...wish(first), money: 1 })).toMatchObject({ code: 400 })

  const slow = await ask('/api/signAdd', wish(first, second))
  const other = await ask('/api/signAdd', wish(first, second)) // on another phone
  const prepayid = other.data.payment.package.replace('prepay_id=', '')
  await ask('/payments', { prepayid, outcome: 'cancelled' })
  // Cancelling one of the buyer's two payments must not free the plots, because the slow one still
  // holds them.
  expect((await ask('/api/signAdd', wish(first), 'newcomer')).message).toBe('02号地块有人正在付款，请先选别的')
  vi.advanceTimersByTime(301_000)
  const quick = await ask('/api/signAdd', wish(first), 'newcomer')
  expect(await pay(quick.data)).toMatchObject({ code: 200 })
  expect((await pay(slow.data)).message).toBe('02号地块已被别人选走，请取消选择它')
  // A payment for two plots succeeds or fails as a whole: the second was still free, yet it isn't
  // rented either.
  expect(world.holdings.filter(({ item_id }) => item_id === second.item_id)).toEqual([])
})

it('lets an investor split a plot to the last fen, and give it back until a share is sold', async () => {
  const { world, ask, pay, first } = renting()
  const [lin, zhou] = [hero(world, 'buyer'), hero(world, 'farmer')]
  const project = world.projects.find(({ project_id }) => project_id === corn)!
  const before = [lin.wallet.balance, zhou.wallet.balance]
  const { item_id, price } = first

  await pay(invest(world, lin, project, [item_id], price))
  // Once a plot has an investor, only that investor may split it, not even the farm.
  expect(() => splitPlot(world, zhou, item_id, 7)).toThrow()
  splitPlot(world, lin, item_id, 7)
  // The plot costs 16800 + 3050 = 19850 fen. Seven shares of 2835 make 19845, so the first five
  // cost one fen more.
  expect(first.shares.reduce((sum, share) => sum + share.price, 0)).toBe(price)
  endInvestment(world, lin, project)
  // The price comes back into the investor's wallet, though paying had not lowered its balance;
  // the farmer ends where he began.
  expect([first.shares, lin.wallet.balance, zhou.wallet.balance]).toEqual([[], before[0] + price, before[1]])

  await pay(invest(world, lin, project, [item_id], price))
  splitPlot(world, lin, item_id, 7)
  const [{ slicing_id, price: money }] = first.shares
  await pay((await ask('/api/signChildAdd', { project_id: corn, slicing_id, money }, 'newcomer')).data)
  // The refund of the first round and the share just sold: 19850 + 2836 = 22686 fen more than at
  // the start.
  expect(lin.wallet.balance).toBe(before[0] + price + money)
  expect(() => endInvestment(world, lin, project)).toThrow()
  expect(() => splitPlot(world, lin, item_id, 2)).toThrow()
})

it('lets nobody give or take a plot after its lease, from which nothing will come', async () => {
  const { world, ask } = visit()
  const [lin, li] = [hero(world, 'buyer'), hero(world, 'newcomer')]
  const plot = rent(world, lin.user_id, { plot: plotsOf(world, corn)[1] })
  const project = world.projects.find(({ project_id }) => project_id === corn)!
  const { mobile } = li
  plot.end_time = 1
  // The lease ended long ago, but the project's cycle has 1000 seconds left, so the gift can still
  // be made. Moving cycle_end into the past then blocks accepting it.
  project.cycle_end = Math.floor(Date.now() / 1000) + 1000
  await ask('/api/passonAdd', { detail_id: plot.detail_id, mobile })
  project.cycle_end = 1
  const { passon_id } = world.gifts.at(-1)!
  expect(await ask('/api/passonAccept', { passon_id }, 'newcomer')).toMatchObject({ message: '租期已经结束，不能接收' })
  await ask('/api/passonEdit', { passon_id })
  expect(await ask('/api/passonAdd', { detail_id: plot.detail_id, mobile })).toMatchObject({
    message: '租期已经结束，不能转赠',
  })
})

it('lets no land whose leases are over, takes no late money for it, and publishes none', async () => {
  const { world, ask, pay, first, second, wish } = renting()
  const project = world.projects.find(({ project_id }) => project_id === corn)!
  const late = await ask('/api/signAdd', wish(first))
  // Moves the end one second into the past between signing and paying, so the payment meets a
  // project that was open when it was requested.
  project.operate_end = Math.floor(Date.now() / 1000) - 1
  expect(await pay(late.data)).toMatchObject({ code: 400, message: '项目已经结束，不能签约' })
  expect(await ask('/api/signAdd', wish(second))).toMatchObject({ code: 400 })
  const { list } = (await ask('/api/projectDetail', { project_id: corn })).data
  // An ended project can still be looked up, but its plots have no status other than 0.
  expect(list.filter(({ status }: { status: number }) => status)).toEqual([])
  const [template] = world.projectTemplates
  expect(await ask('/api/projectApply', { ...template, operate_end: project.operate_end }, 'farmer')).toMatchObject({
    code: 400,
  })
})
