/*
 * Taps the cart buttons of two goods in one category, one sold out and one in stock, then opens
 * the detail page of the second.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { topPage } from '@/host'
import { openApp } from '@/testing'

const button = (name: string) => page.getByRole('button', { name })

it('shows the goods of each category; they can be looked at or put into the cart', async () => {
  const { world } = openApp('/package3/pages/goodsRecommend/goodsRecommend', { as: 'buyer' })
  await page.getByRole('tab', { name: '酱菜腌腊' }).click()
  const wanted = world.goods.find(({ name }) => name === '麻辣香肠')!
  // The stock goes after the page has opened, so it is the tap that meets the empty shelf.
  for (const sku of world.skus) if (sku.goods_id === wanted.goods_id) sku.stock = 0

  await button('把麻辣香肠加入购物车').click()
  await expect.element(page.getByText('商品已售罄')).toBeVisible()
  await expect.poll(() => button('把麻辣香肠加入购物车').elements()).toEqual([])

  const lines = world.cart.length
  await button('把柴火腊肉加入购物车').click()
  // Without exact, this name would also match the cards' own buttons, which end in the same words.
  await page.getByRole('button', { name: '加入购物车', exact: true }).click()
  await expect.element(page.getByText('添加成功')).toBeVisible()
  expect(world.cart).toHaveLength(lines + 1)

  await button('柴火腊肉 ¥52.80').click()
  await expect.poll(() => topPage.value?.route).toBe('package1/pages/goodsDetail/goodsDetail')
})
