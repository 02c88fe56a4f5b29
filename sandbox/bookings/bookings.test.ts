import { expect, it } from 'vitest'
import { now } from '../domain'
import { visit } from '../visit'

const tomorrow = () => now() + 86_400

function bookingOf(catering_data: object[], more: object = {}) {
  const total = catering_data.reduce((sum: number, line: any) => sum + line.total, 0)
  const contact = { member_name: '林晓雨', member_sex: 2, mobile: '13800001001', member_number: 2 }
  const pay_info = { pay_type: 'Wallet' }
  const order = { farm_id: 201, table_id: 6101, dinner_time: tomorrow(), pay_info, type: 0, total, ...contact, ...more }
  return { ...order, catering_data: JSON.stringify(catering_data) }
}

it('sells a dish at its own price, from the wallet, and gives the money back after a cancellation in time', async () => {
  const { world, me, ask } = visit()
  const rice = world.dishes.find(({ name }) => name === '柴火米饭')!
  const line = { catering_id: rice.catering_id, number: 2, total: 2 * rice.price }
  const { balance } = me.wallet

  const wrong = await ask('/api/cateringOrderAdd', bookingOf([{ ...line, total: 1 }]))
  expect(wrong).toMatchObject({ code: 403, data: { catering_id: [rice.catering_id] } })

  const order = bookingOf([line])
  const { data } = await ask('/api/cateringOrderAdd', order)
  expect(me.wallet.balance).toBe(balance - 2 * rice.price)
  expect((await ask('/api/cateringOrderAdd', order)).data).toEqual({ order_id: data.order_id }) // its answer had got lost
  expect(await ask('/api/cateringOrderAdd', order, 'farmer')).toMatchObject({ code: 400, data: { errCode: 1 } })

  await ask('/api/cateringOrderDel', { order_id: data.order_id })
  await ask('/api/cateringOrderDel', { order_id: data.order_id })
  expect(me.wallet.balance).toBe(balance)
})

it('keeps a table for an unpaid booking, but not from its own buyer, and takes nothing for it once it is cancelled', async () => {
  const { world, me, ask } = visit()
  const rice = world.dishes.find(({ name }) => name === '柴火米饭')!
  const dishes = [{ catering_id: rice.catering_id, number: 1, total: rice.price }]
  const byPhone = { pay_info: { pay_type: 'WeChat' } }
  const { data: first } = await ask('/api/cateringOrderAdd', bookingOf(dishes, byPhone))
  expect(await ask('/api/cateringOrderAdd', bookingOf(dishes, byPhone), 'farmer')).toMatchObject({ code: 400 })
  await ask('/api/cateringOrderDel', { order_id: first.order_id })
  const { balance } = me.wallet
  const late = await ask('/payments', { prepayid: first.payment.prepayid, outcome: 'paid' })
  expect(late).toMatchObject({ code: 400, message: '订单已支付或已关闭，没有扣款' })
  expect(me.wallet.balance).toBe(balance)

  const { data: second } = await ask('/api/cateringOrderAdd', bookingOf(dishes, byPhone))
  await ask('/payments', { prepayid: second.payment.prepayid, outcome: 'paid' })
  const { data } = await ask('/api/cateringOrderDetail', second)
  expect(data.order[0].settlement).toMatchObject({ paid: rice.price, debt: 0 })
})

it('has a booking of the buyer in every state, and hides phone numbers from strangers', async () => {
  const { ask } = visit()
  const { data } = await ask('/api/cateringOrderListV2', { page_size: 50 })
  const states = data.list.map(
    ({ status, order_status, afoot_status }: any) => `${status}${order_status}${afoot_status}`,
  )
  expect(new Set(states)).toEqual(new Set(['000', '100', '200', '300', '400', '510', '520', '701', '702', '703']))
  const { order_id } = data.list[0]
  expect((await ask('/api/cateringOrderDetail', { order_id }, 'farmer')).data.order[0].mobile).toBe('138****1001')
})

it('gives out tables of a kind until all are booked, and keeps them while guests are expected', async () => {
  const { ask } = visit()
  const kind = { name: '大厅方桌', min: 2, max: 4, number: 2 }
  await ask('/api/cateringTableAdd', kind, 'farmer')
  const { data } = await ask('/api/cateringTable', {}, 'farmer')
  const { table_id } = data.at(-1)
  const book = (who?: 'farmer' | 'newcomer') => ask('/api/cateringOrderAdd', bookingOf([], { table_id }), who)
  expect(await book()).toMatchObject({ code: 200 })
  expect(await book('farmer')).toMatchObject({ code: 200 })
  expect(await book('newcomer')).toMatchObject({ code: 400, message: '餐桌已被预订，请重新选择' })
  expect(await ask('/api/cateringTableDel', { table_id }, 'farmer')).toMatchObject({ code: 400 })
})
