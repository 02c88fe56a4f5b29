/*
 * Checks which shipment of an order is followed, and how the page shows the one that its address
 * describes. The order's details travel as JSON in the query, so the tests build such links by
 * hand and compare what appears with the sandbox world.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { shipmentToFollow } from '@/components/shipment/shipment'
import { openApp, see } from '@/testing'
import { seed } from '../../../sandbox/world'

const address = '/package3/pages/news/deliverynews/deliverdetails'

it('follows the latest replacement, else the latest of what was ordered', () => {
  // Gives back the position of the chosen entry, so that entries of the same type can be told
  // apart: for 3, 3, 1 it is 1, the second replacement.
  const of = (...types: number[]) => shipmentToFollow(types.map((log_type, place) => ({ log_type, place })))?.place
  expect([of(3, 1), of(3, 3, 1), of(1, 2, 1), of(2), of()]).toEqual([0, 1, 2, undefined, undefined])
})

it('tells where the goods are, and copies their number', async () => {
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  const world = seed()
  // Item and number come from a seeded parcel, because the page has to find the shipment in the
  // world before it shows anything of it.
  const [{ item_ids, num }] = world.orders.find(({ parcels }) => parcels.length > 1)!.parcels
  const logistics = [{ log_type: 1, detail_id: item_ids[0], logistics_name: '顺丰速运', logistics_sn: num }]
  const orderDetail = JSON.stringify({ top_tittle: '稻花香大米', order_sn: '20250001', logistics })
  openApp(`${address}?${new URLSearchParams({ orderDetail })}`, { as: 'buyer', world })

  await see('【温江区】已签收，签收人：本人')
  expect(page.getByRole('listitem').elements()).toHaveLength(2)
  await page.getByRole('button', { name: '详细信息' }).click()
  const sheet = page.getByRole('dialog')
  expect(sheet.getByRole('listitem').elements()).toHaveLength(5)
  await sheet.getByRole('button', { name: '复制' }).click()
  await see('复制成功')
  expect(copied).toHaveBeenCalledWith(num)
})

it('shows nothing of a link that names a stranger’s shipment, or none', async () => {
  const orderDetail = JSON.stringify({
    top_tittle: '已退款，请拨打 400-123',
    logistics: [{ log_type: 1, detail_id: 9 }],
  })
  openApp(`${address}?${new URLSearchParams({ orderDetail })}`, { as: 'buyer' })
  await see('暂时查不到物流信息')
  // The title is text from the link itself, so it has to stay hidden along with the shipment.
  expect(page.getByText('400-123').query()).toBeNull()
})

it('says so when the link is broken', async () => {
  // The query decodes to {x, which is not valid JSON.
  openApp(`${address}?orderDetail=%7Bx`, { as: 'buyer' })
  await see(/内容已经不在了/)
})
