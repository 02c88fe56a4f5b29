/*
 * Checks a farmer's side of an order: shipping one line through the pages, and taking returned
 * goods back through bare requests. Both tests compare the state in `world` with values read
 * beforehand, because a deed that is repeated must change nothing more.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp, see } from '@/testing'
import { visit } from '../../../sandbox/visit'

const tap = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().click()
const list = '/package1/pages/farmOrderAll/farmOrder/farmOrder'

it('ships a line once, and takes it out of the list', async () => {
  const { world, answer } = openApp(list, { as: 'farmer' })
  await page.getByRole('tab', { name: /待发货/ }).click()
  await expect.element(page.getByRole('article').first()).toHaveTextContent('待发货')
  const before = (await page.getByRole('article').all()).length
  const parcels = () => world.orders.flatMap((order) => order.parcels).length
  const sent = parcels()

  await tap('立即发货')
  await tap(/快递公司/)
  await tap(/京东快递/)
  await tap('确定')
  await page.getByPlaceholder('请填写快递单号').fill('JD0099887766')
  // The parcel is stored but its answer gets lost, so the page can only say that the goods may
  // have been shipped. The second tap meets the server's refusal, and the count stays at `sent +
  // 1`.
  answer('/api/orderLogistics', { lost: 'answer' }, { times: 1 })
  await tap('确认发货')
  await see(/可能已经发货/)
  expect(parcels()).toBe(sent + 1)
  await tap('确认发货')
  await see('商品不是待发货状态')
  await tap('返回')
  await expect.poll(() => page.getByRole('article').all().length).toBe(before - 1)
  expect(parcels()).toBe(sent + 1)
})

it('agrees, gets the goods back and pays to the fen, and nobody twice', async () => {
  const { world, ask, me } = visit('buyer')
  const order = world.orders.find(
    ({ farm, farm_id, status }) => farm_id === 201 && status === 3 && farm.goods_list.length === 2,
  )!
  const [egg, rice] = order.farm.goods_list.map(({ item_id }) => item_id)
  const farmer = world.users[1]!
  const purse = () => [me.wallet.balance, farmer.wallet.balance]
  // These are plain numbers read before the loop, so the later call of `purse` can be compared
  // with them.
  const [had, earned] = purse()
  const line = (detail_id: unknown) => ({ detail_id, order_id: order.order_id })

  for (const item of [egg, rice]) {
    const wish = { serve_type: 2, goods_order_item_id: item, apply_cause: 2 }
    const { data } = await ask('/api/ma/goodsOrder/afterSale/apply', wish)
    expect(await ask('/api/ma/goodsOrder/afterSale/apply', wish)).toMatchObject({ code: 400 })
    const decision = { ...line(item), substitution_id: data.id, status: 1 }
    expect(await ask('/api/examine', decision)).toMatchObject({ code: 403 }) // the buyer can't agree
    await ask('/api/examine', decision, 'farmer')
    const parcel = { type: 1, logistics: { code: 'jd', num: 'JD00112233' } }
    await ask(`/api/ma/goodsOrder/afterSale/sendBackGoods/${data.id}`, parcel)
    // Once the goods are on their way back, the buyer can't withdraw the application any more.
    expect(await ask(`/api/ma/goodsOrder/afterSale/undo/${data.id}`)).toMatchObject({ code: 400 })
    await ask('/api/orderLogisticsConfirm', line(item), 'farmer')
    await ask('/api/ordeRefund', line(item), 'farmer')
    // A repeated refund is answered like a success; that it moved no money shows only in the
    // purses below.
    expect(await ask('/api/ordeRefund', line(item), 'farmer')).toMatchObject({ code: 200 })
  }
  // The refunds of both lines must add up to exactly the order's `reality_price`, so a fen lost in
  // splitting it, or a line paid twice, fails here.
  expect(purse()).toEqual([had! + order.bill.reality_price, earned! - order.bill.reality_price])
  const { data } = await ask('/api/ma/goodsOrder/group/details', { group_id: order.group_id })
  expect(data.goods_order_info.status).toBe(9)
})
