/*
 * Walks through the farm page as a buyer, a newcomer and a guest, in a sandbox world. `openApp`
 * starts the app with that world, and `enter` closes the menu that lies over the page. With
 * `answer` a test delays, replaces or loses single replies, often to force an order of events that
 * would otherwise depend on speed. What the taps have done is then read from the screen, from the
 * page stack or from `world` itself.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { type Address, back, open, openPages, tellAll } from '@/host'
import { shareCard } from '@/utils/share'
import { openApp, reopenApp, scrollTo, see } from '@/testing'
import { seed } from '../../../sandbox/world'

const farm = (query: string) => `/package3/pages/farm/farm?${query}` as `${Address}?${string}`
/**
 * A string has to be the whole label, so 关注 doesn't hit 已关注. A pattern is for labels of which only
 * a part is known.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })
const top = () => openPages().at(-1)!.fullPath
/**
 * Gives back an unfinished expectation: without a matcher such as `toBeVisible()` behind it,
 * nothing is checked.
 */
const isShown = (name: string) => expect.element(page.getByRole('tab', { name }))

/** Farms without films: a machine that runs many tests has no time to play them. */
const quietWorld = () => {
  const world = seed()
  world.articles = world.articles.filter(({ cate_id }) => cate_id !== 2)
  return world
}

/** The menu greets everybody; most tests go on behind it. */
async function enter() {
  await expect.element(page.getByRole('dialog', { name: '农场欢迎您' })).toBeVisible()
  await button('关闭').click()
}

it('greets with the farm’s entries, and leads to its shop, land, activities and to the farmer', async () => {
  openApp(farm('id=201'), { as: 'buyer', world: quietWorld() })
  await expect.element(page.getByRole('dialog', { name: '农场欢迎您' })).toBeVisible()
  ;(button('进入商店').last().element() as HTMLElement).click() // it never stands still
  await isShown('农场商品').toBeVisible()
  await page.getByRole('tab', { name: '云耕项目' }).click()
  await see('认购价格: 680 元/块')
  await reopenApp()
  // No tap comes between the reopening and this check, so the app itself must have kept the tab.
  await see('认购价格: 680 元/块')
  await button('活动推荐').last().click()
  await see('费用： 免费')
  // The `^` binds only to 费用, while 元/人 and 免费 may stand anywhere in the label. An activity counts
  // however its price is worded, and at most five may be listed.
  expect(page.getByRole('button', { name: /^费用|元\/人|免费/ }).all().length).toBeLessThanOrEqual(5)
  await button(/聊天/).click()
  await button('展开工具').click()
  await button(/农场动态/).click()
  await expect.poll(top).toBe('/package1/pages/farmers/farmers?id=201&userId=1002')
})

it('does not come with its menu between somebody and what they have begun', async () => {
  const { answer, world } = openApp(farm('id=201'), { as: 'buyer', world: quietWorld() })
  const views = world.farmViews.get(201) ?? 0
  // A placeholder until the promise below is made. Its executor runs at once, so `arrive` already
  // releases the reply when the test calls it.
  let arrive = () => {}
  answer('/api/farmDetailView', { delay: new Promise((resolve) => (arrive = resolve)) }, { times: 1 })
  await button('请输入您想说的话').click()
  arrive()
  // A missing dialog proves nothing while the reply is still on its way, so the test first waits
  // until the view has been counted.
  await expect.poll(() => world.farmViews.get(201)).toBe(views + 1)
  expect(page.getByRole('dialog', { name: '农场欢迎您' }).query()).toBeNull()
})

it('sorts and groups the goods, drops what is sold out, and keeps a piece for later', async () => {
  const { world } = openApp(farm('id=201&open=1'), { as: 'buyer', world: quietWorld() })
  await enter()
  const vegetables = page.getByRole('tab', { name: '新鲜蔬菜' })
  // A function rather than a list, so that `expect.poll` reads the cards anew at each try, in the
  // order they have on the page.
  const names = () =>
    page
      .getByRole('article')
      .all()
      .map((card) => card.element().querySelector('.name')!.textContent)
  await button('价格').click()
  await expect.poll(() => names()[0]).toBe('手工米粉')
  // The second tap turns the order round and another item leads. The pattern allows the label to
  // say more than 价格 by then.
  await button(/^价格/).click()
  await expect.poll(() => names()[0]).toBe('再生稻新米')
  await vegetables.click()
  await expect.poll(names).toEqual(['甜糯玉米'])
  world.goods = world.goods.filter(({ goods_cate_id }) => goods_cate_id !== 1) // its group goes, too
  await reopenApp()
  await expect.poll(names).toEqual(['甜糯玉米'])
  await expect.element(page.getByRole('tab', { name: '粮油米面' })).not.toBeInTheDocument()
  // The choice has to stick to the group itself, not to its place in the row, which may change
  // when another group disappears.
  await expect.element(vegetables).toHaveAttribute('aria-selected', 'true')

  const lines = world.cart.length
  await button('把甜糯玉米加入购物车').click()
  await see('加购成功')
  expect(world.cart).toHaveLength(lines + 1)
  // The stock runs out after the list was loaded, so the card is still there to be tapped. Only
  // the tap finds out, and the card must go afterwards.
  for (const sku of world.skus) sku.stock = 0
  await page.getByRole('article').click()
  await see('商品已售罄')
  await expect.poll(names).toEqual([])
})

it('still shows the shop when the app was closed after a purchase', async () => {
  openApp(farm('id=201&open=1'), { as: 'buyer', world: quietWorld() })
  await enter()
  const vegetables = page.getByRole('tab', { name: '新鲜蔬菜' })
  await vegetables.click()
  await page.getByRole('article').click()
  // A total with a digit in it shows that the price is there before the test pays.
  await see(/合计：￥\d/)
  await button('立即支付').click()
  await page.getByRole('dialog', { name: '微信支付' }).getByRole('button', { name: '支付' }).click()
  await expect.poll(top).toContain('/order/order')
  await back()
  await reopenApp()
  await expect.element(vegetables).toHaveAttribute('aria-selected', 'true')
})

it('opens no shop whose papers are being renewed, and then no menu either', async () => {
  openApp(farm('id=204&open=1'), { as: 'buyer', world: quietWorld() })
  await see('商家资质更新中')
  await button('返回页面').click()
  expect(page.getByRole('dialog').query()).toBeNull()
})

it('lets everybody in while nobody can tell whether the papers are valid', async () => {
  const { answer } = openApp(farm('id=204&open=1'), { as: 'buyer', world: quietWorld() })
  // Farm 204 is turned away in the test above. Here the check itself fails, and that must not
  // close the shop.
  answer('/api/ma/farmBusinessProfile/qualificationStatus', { status: 502 })
  await enter()
  await isShown('农场商品').toBeVisible()
})

it('opens the shop while the restaurant keeps silent, which is offered once it answers', async () => {
  const { answer } = openApp(farm('id=201&open=1'), { as: 'buyer', world: quietWorld() })
  let arrive = () => {}
  answer('/api/farmCatering', { delay: new Promise((resolve) => (arrive = resolve)) }, { times: 1 })
  await enter()
  await isShown('农场商品').toBeVisible()
  // The shop is already up, so the button is missing because the restaurant's reply is held back,
  // not because the page is still loading.
  expect(button('在线预订').query()).toBeNull()
  arrive()
  await expect.element(button('在线预订').last()).toBeVisible()
})

it('asks for the papers of activities only where they would open by themselves', async () => {
  const world = quietWorld()
  // Changed before `openApp`, so the page meets the farm's parts in reverse order from the start.
  world.farmTemplates.get(202)!.decoration_data.reverse()
  const { answer } = openApp(farm('id=202&open=all'), { as: 'buyer', world })
  // Without `times` this reply stays in force. If the tap on 来菜地玩 asked for the papers again, the
  // notice would return in place of 热度.
  answer('/api/ma/farmBusinessProfile/qualificationStatus', { code: 200, data: { status: 1 } })
  await see('商家资质更新中')
  await button('返回页面').click()
  await button('来菜地玩').click()
  await expect.element(button('热度')).toBeVisible()
})

it('asks a guest to sign in only where somebody must be known', async () => {
  openApp(farm('shareId=201'), { world: quietWorld() })
  await enter()
  await isShown('农场商品').toBeVisible()
  await page.getByRole('tab', { name: '贡献' }).click()
  await scrollTo('暂无更多')
  // A guest has read the contributions to their end and is still on the same page; only the chat
  // leads to the sign-in.
  expect(top()).toBe(farm('shareId=201'))
  await page.getByRole('tab', { name: '聊天' }).click()
  await expect.poll(top).toBe('/pages/login/loginOption')
})

it('follows once for two taps, and counts what happens on the farmer’s page', async () => {
  const { answer, world } = openApp(farm('id=206'), { as: 'newcomer', world: quietWorld() })
  await enter()
  const followers = () => world.follows.filter((one) => one.type === 1 && one.object_id === 206).length
  const before = followers()
  // The delay keeps the first request under way while the second tap comes.
  answer('/api/ma/farmMember/user/followFarm', { delay: 50 }, { times: 1 })
  // The element is looked up once and clicked natively, so both taps fall into the same turn. A
  // locator's `click` would wait and search again, perhaps after the label has changed.
  const tap = button(/关注$/).element() as HTMLButtonElement
  tap.click()
  tap.click()
  await see(`${before + 1}人关注`)
  await expect.element(button('已关注')).toBeVisible()

  open('/package1/pages/farmers/farmers', { id: 206 })
  await button('取消关注').click()
  await button('确认').click()
  await expect.element(button('关注农场')).toBeVisible()
  await back()
  await see(`${before}人关注`)
  expect(followers()).toBe(before)
  // Only the second message concerns this farm. If `before` is 3, the page has to end at 4;
  // counting both would give 5.
  tellAll('change', { fan: true, farm_id: 201 })
  tellAll('change', { fan: true, farm_id: 206 })
  await see(`${before + 1}人关注`)
})

it('shows the shop to tasks of its own farm only, when another farm’s page lies below', async () => {
  openApp(farm('id=201'), { as: 'buyer', world: quietWorld() })
  await enter()
  open('/package3/pages/farm/farm', { id: 202 })
  await enter()
  // Both farm pages are on the stack when this is sent, and only the upper one may react.
  tellAll('setTabIndex', 1)
  await isShown('农场商品').toBeVisible()
  await back()
  // Either button shows that the lower page is back; only then does it mean something that the
  // shop's tab is missing.
  await expect.element(button('成为禾友').or(button('我的禾友徽章'))).toBeVisible()
  expect(page.getByRole('tab', { name: '农场商品' }).query()).toBeNull()
})

it('recovers by a tap from having been opened without a network', async () => {
  const { answer } = openApp('/pages/mine/mine', { as: 'buyer', world: quietWorld() })
  // `answer` returns a function that ends the override. Until `mend` is called, every request
  // under `/api/` is lost.
  const mend = answer('/api/*', { lost: true })
  open('/package3/pages/farm/farm', { id: 201 })
  await see('农场没有加载出来')
  mend()
  await button('再试一次').click()
  await expect.element(page.getByRole('heading', { name: '崇禾生态农场' })).toBeVisible()
  await enter()
})

// An unknown number, a word instead of a number, an encoded link whose own `id` is no number, and
// no query at all.
it.each(['id=999', 'id=abc', 'q=https%3A%2F%2Fexample.com%2F%3Fid%3Dnone', ''])(
  'says that there is no farm at “%s”',
  async (query) => {
    openApp(farm(query))
    await see('没有找到这个农场')
  },
)

it('shares the farm so that it opens as it is seen', async () => {
  openApp(farm(`q=${encodeURIComponent('https://example.com/?id=201')}`), { as: 'buyer' })
  await enter()
  expect(shareCard('chat')).toMatchObject({ title: '崇禾生态农场', path: farm('id=201') })
  await button('进入商店').first().click()
  await isShown('农场商品').toBeVisible()
  // `shareId` is the form that opens at the shop, as the guest's test above shows; the timeline
  // keeps the plain `id`.
  expect(shareCard('chat').path).toBe(farm('shareId=201'))
  expect(shareCard('timeline').query).toBe('id=201')
})

it('shows who somebody is, whatever an earlier tap still brings, and follows whom it shows', async () => {
  const { answer, world } = openApp(farm('id=201'), { as: 'newcomer', world: quietWorld() })
  await enter()
  await page.getByRole('tab', { name: '禾友' }).click()
  const [first, second] = world.farmMembers.filter((one) => one.farm_id === 201 && one.level === 5)
  const rowOf = ({ user_id }: { user_id: number }) =>
    page.getByRole('button', { name: world.users.find((one) => one.user_id === user_id)!.user_name })
  await expect.element(rowOf(second!)).toBeVisible()

  answer(`/api/ma/farmMember/user/query/memberInfo/${first!.user_id}`, { delay: 300 }, { times: 1 })
  // Both rows are found before either is tapped, and native clicks don't wait for a free target,
  // so the first card can't stop the second tap.
  const taps = [first!, second!].map((one) => rowOf(one).element() as HTMLElement)
  taps.forEach((row) => row.click())
  // The first member's details come after 300 ms, so by 500 ms they are there. A page that let
  // them replace the second member's would follow the wrong person below.
  await new Promise((resolve) => setTimeout(resolve, 500))
  const card = page.getByRole('dialog')
  await card.getByRole('button', { name: '关注', exact: true }).click()
  await see('关注成功')
  // In a follow of type 6 `object_id` is a user, in those of type 1 above it is a farm.
  expect(world.follows.at(-1)).toMatchObject({ user_id: 1003, type: 6, object_id: second!.user_id })
  await card.getByRole('button', { name: /徽章墙/ }).click()
  await expect.poll(top).toContain(`badgeWall?targetId=${second!.user_id}`)
})
