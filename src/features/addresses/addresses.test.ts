/*
 * Follows addresses through the chooser, where one is picked for some goods, and through the
 * address book, where they are changed, copied and deleted. The chooser is opened over another
 * page and closes itself after a choice, so its result is read from the store and from the event.
 * Records in `world` are live and show what the server has kept.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { getStore, listen, open, openPages } from '@/host'
import { openApp, see } from '@/testing'
import { openAddressChooser, type AddressRecord, type ChooserMode } from './addresses'

const button = (name: string) => page.getByRole('button', { name, exact: true })
const bookOf = (world: { addresses: { address_id: number }[] }) => world.addresses.map(({ address_id }) => address_id)

const home = /光华大道/
/**
 * `goods_rule_validate` is part of the expectation because the record handed over is the one that
 * was checked for the goods.
 */
const chosen = expect.objectContaining({ address_id: 7001, goods_rule_validate: true })

// The three values are the store's `address`, its `orderedit`, and what the event told. An unset
// store entry reads as an empty text, and `told` stays undefined except in mode 4.
it.each<[ChooserMode, unknown[]]>([
  [1, [chosen, '', undefined]],
  [2, ['', chosen, undefined]],
  [3, ['', chosen, undefined]],
  [4, ['', '', chosen]],
])('hands a chosen address over in mode %i', async (mode, handedOver) => {
  const { world } = openApp('/pages/mine/mine', { as: 'buyer' })
  let told: AddressRecord | undefined
  const stop = listen('chooseAddress', (address) => (told = address))
  await openAddressChooser(mode, [world.goods[0].goods_id])
  await page.getByRole('button', { name: home }).click()
  await expect.poll(() => openPages()).toHaveLength(1)
  expect([getStore('address'), getStore('orderedit'), told]).toEqual(handedOver)
  stop()
})

it('says why an address can not be chosen, and takes it once it has a place on the map', async () => {
  const { world } = openApp('/pages/mine/mine', { as: 'buyer' })
  await openAddressChooser(1, [world.goods[0].goods_id])
  // `isUsable` asks for a coordinate and for delivery of the goods; these two addresses fail one
  // condition each, and each names its own reason.
  await expect.element(page.getByRole('button', { name: /西藏.*超出可配送范围/ })).toBeDisabled()
  await expect.element(page.getByRole('button', { name: /老街12号.*系统升级需更新地址，请重新编辑/ })).toBeDisabled()

  await button('修改外婆的地址').click()
  // Nothing is edited: saving alone finds the missing place, and the `addAddress` event makes the
  // open chooser load its list again.
  await button('保存').click()
  await expect.element(page.getByRole('button', { name: /老街12号/ })).toBeEnabled()
})

it('keeps the address book', async () => {
  const { world } = openApp('/package2/pages/edit/editList', { as: 'buyer' })
  const copy = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  const card = page.getByRole('article').filter({ hasText: '商鼎国际' })
  const home = world.addresses.find(({ address_id }) => address_id === 7001)!
  const work = world.addresses.find(({ address_id }) => address_id === 7002)!
  const { street_id } = work

  await card.getByRole('radio').click()
  await see('设置默认地址成功')
  expect([home.default, work.default]).toEqual([0, 1])
  expect(work.street_id).toBe(street_id)
  await expect.element(card.getByRole('radio')).toBeChecked()
  // A second tap on the chosen radio button takes the default away, which a plain radio button
  // would not do.
  await card.getByRole('radio').click()
  await see('取消默认地址成功')
  expect(work.default).toBe(0)

  await card.getByRole('button', { name: '复制' }).click()
  await see('复制成功')
  // The labels are those that `parseAddressText` understands, so a copied address can be pasted
  // back into the editor.
  expect(copy).toHaveBeenCalledWith(
    '收货人：林晓雨\n手机号：13800001001\n所在地区：四川省成都市武侯区\n详细地址：人民南路四段27号商鼎国际1201',
  )
  copy.mockRestore()

  await card.getByRole('button', { name: '删除' }).click()
  await button('确认').click()
  await see('删除成功')
  await expect.poll(() => card.elements()).toHaveLength(0)
  expect(bookOf(world)).not.toContain(7002)
})

it('loads again when the addresses did not arrive', async () => {
  const { answer } = openApp('/pages/mine/mine', { as: 'newcomer' })
  // Only the first request is lost, so the retry brings the true, empty list; a failed load must
  // not look like an empty book.
  answer('/api/ma/goodsOrder/recipientAddress', { lost: true }, { times: 1 })
  await open('/package2/pages/edit/edit')
  await button('没有加载出来，点这里再试').click()
  await see('暂无收货地址')
})
