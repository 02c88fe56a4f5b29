/*
 * Drives the pool of offers and the investment page in a browser as a farmer, by the labels that
 * people read, then looks into the world behind the app for the agencies, holdings and goods that
 * came of it. Most changes go through a button and a question that `confirm` answers. Their effect
 * arrives later, so the steps wait for a text, a route or a polled count before they go on. The
 * table at the end calls `stockOf` directly, without a page.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { openPages } from '@/host'
import { countRows, openApp, see } from '@/testing'
import { stockOf, type OfferedGoods } from './resources'

/**
 * Without `exact` a text also matches inside a longer label, so '02' finds a plot whose button
 * says more than that.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name })
const confirm = () => page.getByRole('button', { name: '确认', exact: true }).click()
const search = async (text: string) => {
  await page.getByRole('searchbox').fill(text)
  await button('搜索').click()
}

it('lets a farm sell a project for its owner, invest in it, and end both', async () => {
  const { world } = openApp('/manager/pages/resource/resource', { as: 'farmer' })
  await search('亲子')
  await expect.poll(countRows).toBe(1)
  const { project_id } = world.projects.find(({ name }) => name.includes('亲子'))!
  // A function, because the agencies have to be counted anew after the taps.
  const mine = () => world.agencies.filter((one) => one.farm_id === 201 && one.project_id === project_id).length
  await button('跟投地块').click()
  await button('申请代理').click()
  await confirm()
  await expect.element(button('取消代理')).toBeVisible()
  expect(mine()).toBe(1)

  await button('投资项目').click()
  // The second tap on 02 takes it back, so 03 and 04 stay chosen: the third and fourth plots
  // below.
  await button('02').click()
  await button('03').click()
  await button('02').click()
  await button('04').click()
  const plots = world.plots.filter((plot) => plot.project_id === project_id)
  const [, , third, fourth] = plots
  const total = ((third!.price + fourth!.price) / 100).toFixed(2)
  // Tapped twice in a row, yet one payment has to be enough to reach the property page.
  await userEvent.dblClick(button(`¥${total}`))
  await button('支付').click()
  await expect.poll(() => openPages().at(-1)!.route).toBe('package3/pages/property/property')
  const held = world.holdings.filter((one) => one.user_id === 1002 && one.is_investment)
  // Two in all, so neither plot may be held twice.
  expect(held.filter((one) => [third, fourth].some((plot) => plot!.item_id === one.item_id))).toHaveLength(2)
})

it('invests in whole plots alone, also where they were split into shares', async () => {
  const { world, answer } = openApp('/package1/pages/investment/investment?id=5107&resource=51507', { as: 'farmer' })
  const { item_id, project_id, name, price } = world.plots.filter((plot) => plot.project_id === 5107)[1]!
  const plot = { item_id, project_id, name, price, status: 1, type: 0, yield_number: 80, yield_unit: '斤' }
  // Two halves that could be had singly; the price button below must still ask for the whole plot.
  const break_info = [1, 2].map((slicing_id) => ({ slicing_id, status: 1, price: price / 2 }))
  const detail = [
    { ...plot, break: 1, break_info },
    { ...plot, item_id: 1, status: 2 },
  ]
  answer('/api/projectDetailFarm', { code: 200, data: { project: { project_id, name, images: '' }, detail } })
  await see('剩余数量：1块')
  await button('01').click()
  await button(`¥${(price / 100).toFixed(2)}`).click()
  await button('支付').click()
  await expect.poll(() => openPages().at(-1)!.route).toBe('package3/pages/property/property')
  // Matching against a list of one also rules out a second holding, such as one for each half.
  expect(world.holdings.filter((one) => one.item_id === item_id)).toMatchObject([{ money: price, is_investment: true }])
})

it('ends an investment after asking, and takes own entries out of the pool', async () => {
  const { world } = openApp('/manager/pages/resource/resource', { as: 'farmer' })
  const count = world.holdings.length
  await search('水蜜桃 ') // keyboards end a word with a blank
  await button('取消跟投').click()
  await see('是否取消跟投该项目?')
  await confirm()
  await see('已有份额售出')
  // The refusal must leave the holding where it was.
  expect(world.holdings).toHaveLength(count)
  await search('甜糯玉米')
  // The search word stays in force, so once its only match is gone the list says that it is empty.
  await button('下架资源').click()
  await confirm()
  await see('资源库里没有这样的项目')
})

it('puts other farms’ goods into the own shop, and takes them out', async () => {
  const { world } = openApp('/manager/pages/resource/resource', { as: 'farmer' })
  await page.getByRole('tab', { name: '精选商品' }).click()
  await page.getByRole('tab', { name: '茶饮蜂蜜' }).click()
  const count = world.goodsAgencies.length
  await button('加入商店').first().click()
  await confirm()
  await expect.poll(() => world.goodsAgencies.length).toBe(count + 1)
  // Only the count is compared, because the first entry that can be given up need not be the one
  // just added.
  await button('取消代理').first().click()
  await confirm()
  await expect.poll(() => world.goodsAgencies.length).toBe(count)
})

// Sizes may give numbers as texts: "3" and 4 make 7 sold, 5 and "7" leave 12, and 990 is the lower
// price. Without sizes the price is undefined, where a bare Math.min would give Infinity.
it.each([
  ['[{"price":1200,"sale":"3","stock":5},{"price":990,"sale":4,"stock":"7"}]', { price: 990, sale: 7, surplus: 12 }],
  ['', { price: undefined, sale: 0, surplus: 0 }],
])('works out the stock from %s', (agent_sizeList, stock) =>
  expect(stockOf({ agent_sizeList } as OfferedGoods)).toEqual(stock),
)
