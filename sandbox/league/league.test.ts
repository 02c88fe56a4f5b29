/*
 * Follows one sum through the services: kept while its owner pays, paid, and returned after farm
 * 203 refuses. Two people apply for the same project, and the first asks for the whole open sum,
 * so that a single fen from the other must fail. The steps build on each other and share one
 * world, so their order matters.
 */
import { expect, it, vi } from 'vitest'
import { visit } from '../visit'

const papers = { name: '林晓雨', mobile: '13800001001', id_card: '1', address: '1,2,3', address_detail: '1号' }
/** The only project of 203, the farm that refuses everybody. */
const project = { project_id: 5518 }

it('keeps a sum for who is paying, and gives it back when the farm refuses', async () => {
  const { world, me, ask } = visit()
  const begin = async (as?: 'newcomer') => {
    const { data } = await ask('/api/ally/allyApplyInvestSave', { ...papers, join_farm_id: 203, item_type: 2 }, as)
    return { apply_id: data, ...project }
  }
  const open = async () =>
    (await ask('/api/ally/projectInvestmentDetail', project)).data.investor_plan.need_investor_money
  const [mine, other] = [await begin(), await begin('newcomer')]
  expect(await begin()).toEqual(mine)
  // For the seeded project this is 40,000,000 - 12,000,000 = 28,000,000 fen.
  const investor_money = await open()

  const add = '/api/ally/allyApplyInvestAddProject'
  expect(await ask(add, { ...mine, investor_money: 0 })).toMatchObject({ code: 400 })
  const { data } = await ask(add, { ...mine, investor_money })
  expect(await ask(add, { ...other, investor_money: 1 }, 'newcomer')).toMatchObject({ code: 400 })
  // A hold is not a payment, so the application cannot be handed in yet.
  expect(await ask('/api/ally/allyApplyInvest', mine)).toMatchObject({ code: 400 })
  const again = await ask(add, { ...mine, investor_money }) // the first answer had got lost
  const pay = ({ payInfo }: typeof data) =>
    ask('/payments', { prepayid: payInfo.package.replace('prepay_id=', ''), outcome: 'paid' })
  expect(await pay(again.data)).toMatchObject({ code: 200 })
  // The first payment comes after the second has filled the project. Its check finds 0 open and
  // refuses it.
  expect(await pay(data)).toMatchObject({ code: 400 })
  const [{ item_id }] = world.investments.slice(-1)
  expect(await ask('/api/ally/allyInvestSubProjectPayDel', { item_id })).toMatchObject({ code: 400 })

  // Only Date is faked, so real timers and promises go on working for the requests.
  vi.useFakeTimers({ toFake: ['Date'] })
  await ask('/api/ally/allyApplyInvest', mine)
  // Read after handing in and before the clock moves, so the difference at the end is the refund
  // alone.
  const { balance } = me.wallet
  vi.setSystemTime(Date.now() + 60_000)
  expect(await open()).toBe(investor_money)
  expect(me.wallet.balance).toBe(balance + investor_money)
})
