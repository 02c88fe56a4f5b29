/*
 * Mounts the card with offers on and reads its price text without blanks, so 900 fen must show as
 * ￥9.
 */
import { expect, it } from 'vitest'
import { mount } from '@/testing/mount'
import GoodsCard from './GoodsCard.vue'

it.each([
  [{ farm_member_real_price: 900, marketing_real_price: 1000 }, '￥9会员价'],
  [{ farm_member_real_price: 1100, marketing_real_price: 1000 }, '￥10折后价'],
  [{ farm_member_real_price: 0, marketing_real_price: 0 }, '￥12.05'],
  [{ goods_sku_min_real_price: 1250 }, '￥12.5'],
])('shows for %j the price %s', (prices, text) => {
  // The case is spread last, so its 1250 replaces the default of 1205.
  const goods = { goods_id: 1, name: '米', header: '', goods_sku_min_real_price: 1205, ...prices }
  mount(GoodsCard, { goods, offers: true })
  expect(document.querySelector('.price')!.textContent.replace(/\s/g, '')).toBe(text)
})
