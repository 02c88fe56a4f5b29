/*
 * Walks the goods page through one visit in the browser, each step resting on the state that the
 * one before it left. A category is chosen, scrolled on and searched. The search is then undone in
 * two ways, by its button and by emptying the field.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp } from '@/testing'

const names = () => Array.from(document.querySelectorAll('.goods-card .name'), (one) => one.textContent)
const field = page.getByRole('searchbox')
const search = page.getByRole('button', { name: '搜索' })
const area = () => document.querySelector('.scroll-area')!

it('lists goods by category and by name; what is only typed changes nothing', async () => {
  const { answer } = openApp('/pages/market/moreGoods')
  await expect.poll(names).toContain('崇禾稻鸭香米')
  area().scrollTop = 900
  await page.getByRole('tab', { name: '新鲜蔬菜' }).click()
  await expect.poll(() => names()[0]).toBe('甜糯玉米')
  expect(area().scrollTop).toBe(0)

  await field.fill('黄瓜')
  area().scrollTop = area().scrollHeight
  await expect.poll(names).toContain('蜜薯')

  // Refused just once, so the same search can be repeated. More than 2 names prove that the old
  // rows stayed, since the search itself finds 2.
  answer('/api/ma/goods/goodsList', { code: 403, message: '请稍后再搜' }, { times: 1 })
  await search.click()
  await expect.element(page.getByText('请稍后再搜')).toBeVisible()
  expect(names().length).toBeGreaterThan(2)
  await search.click()
  await expect.poll(names).toEqual(['带刺小黄瓜', '水果黄瓜'])

  await page.getByRole('button', { name: '清空' }).click()
  await expect.poll(names).toContain('沙瓤西红柿')
  await field.fill('飞机')
  await search.click()
  await expect.element(page.getByText('暂无更多')).toBeVisible()
  // An emptied field takes effect without a press of the search button.
  await field.fill('')
  await expect.poll(names).toContain('沙瓤西红柿')
})
