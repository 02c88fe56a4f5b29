/*
 * Checks the text helpers by their results, then runs `useParcels` against the opened app with two
 * overlapping requests.
 */
import { expect, it } from 'vitest'
import { openApp } from '@/testing'
import { courierLogo, linkPhoneNumbers, maskMobile, useParcels } from './parcels'

it('shows couriers and numbers as people know them', () => {
  expect(courierLogo('顺丰速运', 6)).toMatch(/sfExp\.png$/)
  // Six rows end at 中通, so 百世 in the seventh gets the universal logo; with the whole table it gets
  // its own.
  expect(courierLogo('百世快递', 6)).toMatch(/universalExp\.png$/)
  expect(courierLogo('百世快递')).toMatch(/bsExp\.png$/)
  // The pattern needs exactly eleven characters, so ten digits and the longer number with a hyphen
  // come back unmasked.
  expect([13800001001, '1380000100', '028-138000010012'].map(maskMobile)).toEqual([
    '138****1001',
    '1380000100',
    '028-138000010012',
  ])
})

it('lets phone numbers be called, and shows everything else as it is written', () => {
  const place = document.createElement('p')
  place.innerHTML = linkPhoneNumbers('<b>老赵</b>13980012002，单号SF1390027718846，或13980012003')
  expect(place.textContent).toBe('<b>老赵</b>13980012002，单号SF1390027718846，或13980012003')
  expect([...place.querySelectorAll('a')].map(({ href }) => href)).toEqual(['tel:13980012002', 'tel:13980012003'])
})

it('goes on looking for the parcel that was tapped when the answer about another one comes late', async () => {
  const { world, answer } = openApp('/pages/home/home', { as: 'buyer' })
  const { group_id } = world.orders.find((order) => order.parcels.length > 1)!
  // The first parcel's answer has to come while the second's is still out, or the check after
  // `await first` would prove nothing.
  for (const delay of [1000, 300]) answer('/api/ma/goodsOrder/group/logistics', { delay }, { times: 1 })
  const parcels = useParcels(String(group_id))
  const first = parcels.load()
  // `selected` is set once the tags are there, so `tags[1]` can be read after this.
  await expect.poll(() => parcels.selected).toBeDefined()
  const second = parcels.followParcel(parcels.tags[1]!.goods_order_logistics_id)
  await first
  expect(parcels.absence).toBe('正在查询物流…')
  await second
  expect(parcels.trace).toBeDefined()
})
