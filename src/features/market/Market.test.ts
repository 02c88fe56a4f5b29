/*
 * Plays the market page in a browser against a sandboxed world, from loading and scrolling to the
 * cart. Several tests open another page first and switch to the market only when `listen` or
 * `answer` is in place, since the first requests go out as soon as the market opens. The helpers
 * act on the document directly where a click of the test library would scroll the page or where a
 * finger is needed. The last cases need no page and call `barColours` with plain numbers.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, switchTab, topPage, transport } from '@/host'
import { goodsStore } from '@/records/goodsStore'
import { openApp, reopenApp } from '@/testing'
import { seed } from '../../../sandbox/world'
import { barColours } from './scrolling'

const area = () => document.querySelector<HTMLElement>('.scroll-area')!
/**
 * The lists of other categories stay in the document but are inert; without the filter their goods
 * would be counted too.
 */
const cards = () =>
  Array.from(document.querySelectorAll('.swipe-view:not([inert]) .goods-card .name'), (one) => one.textContent)
/** As a finger does: a click of the test's own first scrolls the page. */
const choose = async (name: string) => {
  const tab = page.getByRole('tab', { name })
  // Waits for the tab, because `element()` below does not wait and throws when there is none yet.
  await expect.element(tab).toBeInTheDocument()
  ;(tab.element() as HTMLElement).click()
}

/** A world with these categories only. */
function worldWith(...names: string[]) {
  const world = seed()
  world.categories = world.categories.filter(({ name }) => names.includes(name))
  return world
}

/** What is asked of a path from now on. */
function listen(path: string) {
  const asked: any[] = []
  // Keeps the sender that was in place, so requests still get their answers.
  const { send } = transport
  transport.send = async (request, ...more) => {
    // A body can be read only once, so a clone is read and the request itself goes on untouched.
    if (request.url.endsWith(path)) asked.push(await request.clone().json())
    return send(request, ...more)
  }
  // The array is still empty here and fills as requests go out, so callers look at it later or
  // poll it.
  return asked
}

/** Pulls the list down until it is made new. */
function pull() {
  const touch = (type: string, clientY: number) => {
    const touches = [new Touch({ identifier: 1, target: area(), clientX: 100, clientY })]
    // A lifted finger is no longer among `touches`, only among `changedTouches`.
    const list = type === 'touchend' ? [] : touches
    area()
      .querySelector('.van-pull-refresh__track')!
      .dispatchEvent(new TouchEvent(type, { touches: list, changedTouches: touches, bubbles: true, cancelable: true }))
  }
  touch('touchstart', 100)
  // Moves in steps, as a finger does: 10, 100 and at last 300 pixels below the start.
  for (const place of [110, 200, 400]) touch('touchmove', place)
  touch('touchend', 400)
}

it('asks for the first goods of each category once, whoever wants them first, and for coupons of new goods only', async () => {
  openApp('/agreement/pages/question/question', { world: worldWith('粮油米面', '新鲜蔬菜') })
  const asked = listen('/goodsList')
  const coupons = listen('/getMaxCoupon')
  switchTab('/pages/market/market')
  await choose('新鲜蔬菜')
  await expect.poll(cards).toContain('沙瓤西红柿')
  await new Promise((resolve) => setTimeout(resolve, 1200)) // all have had their turn
  // The hot goods have no category id and come first, then the chosen category, then the one
  // nobody opened. Three entries mean that none was asked for twice.
  expect(asked.map(({ search }) => search.goods_cate_id)).toEqual([undefined, 2, 1])

  await choose('热门商品')
  await expect.poll(cards).toContain('崇禾稻鸭香米')
  await expect.element(page.getByText('囤粮券').first()).toBeVisible()
  area().scrollTop = area().scrollHeight
  // One request for each of the three first lists, and a fourth for the goods that scrolling to
  // the end has brought.
  await expect.poll(() => coupons.length).toBe(4)
  const [first, , , more] = coupons.map(({ goods_ids }) => goods_ids)
  expect(more).toHaveLength(10)
  // Goods from the first page had their coupons already and must not be asked about again.
  expect(more).not.toContain(first[0])
})

it('keeps the place in each category, what shows of the head, and over a reload the category', async () => {
  openApp('/pages/market/market')
  await expect.poll(cards).toContain('崇禾稻鸭香米')
  await choose('新鲜蔬菜')
  await expect.poll(cards).toContain('沙瓤西红柿')
  expect(area().scrollTop).toBe(0)
  await choose('热门商品')
  await expect.poll(cards).toContain('崇禾稻鸭香米')
  area().scrollTop = 900
  const bar = document.querySelector<HTMLElement>('.categories')!
  await expect.poll(() => bar.style.getPropertyValue('--ground')).toBe('var(--green-deep)')

  await choose('新鲜蔬菜')
  // This category was left at its top, but the head has since been scrolled away. It therefore
  // starts just below the projects, so that the head does not jump back into view.
  await expect.poll(() => area().scrollTop).toBe(document.querySelector('.projects')!.clientHeight)
  await choose('热门商品')
  await expect.poll(() => area().scrollTop).toBe(900)

  await choose('新鲜蔬菜')
  await reopenApp()
  await expect.poll(cards).toContain('沙瓤西红柿')
  await expect.element(page.getByRole('tab', { name: '新鲜蔬菜' })).toHaveAttribute('aria-selected', 'true')
  const left = (name: string) => document.querySelector(name)!.getBoundingClientRect().left
  // Equal left edges mean that the swipe rests exactly on the restored category.
  await expect.poll(() => left('.swipe-view:not([inert])')).toBe(left('.swipe-views'))
})

it('shows the hot goods without the categories, and asks for those again with every new try', async () => {
  const { answer } = openApp('/agreement/pages/question/question')
  // Two failures cover the first load and the tap on "again", so only the tab of the hot goods is
  // there until the pull asks a third time.
  answer('/api/goodsCate', { code: 500 }, { times: 2 })
  const mend = answer('/api/ma/goods/goodsList', { lost: true })
  switchTab('/pages/market/market')
  const again = page.getByRole('button', { name: '没有加载出来，点这里再试' })
  await expect.element(again).toBeVisible()
  mend()
  ;(again.element() as HTMLElement).click() // at once: the page also tries by itself
  await expect.poll(cards).toContain('崇禾稻鸭香米')
  expect(page.getByRole('tab').elements()).toHaveLength(1)
  pull()
  await expect.poll(() => page.getByRole('tab').elements().length).toBe(10)
})

it('puts goods into the cart; sold-out ones leave the list, and the sheet closes with the page', async () => {
  const { world } = openApp('/pages/market/market', { as: 'buyer' })
  const rice = world.goods.find(({ name }) => name === '胚芽糙米')!
  // Empties each sku of the goods, so that no choice of it is left to buy.
  for (const sku of world.skus) if (sku.goods_id === rice.goods_id) sku.stock = 0
  await page.getByRole('button', { name: '把胚芽糙米加入购物车' }).click()
  await expect.element(page.getByText('商品已售罄')).toBeVisible()
  await expect.poll(cards).not.toContain('胚芽糙米')

  const cart = page.getByRole('button', { name: /^购物车/ })
  const lines = world.cart.length
  await expect.element(cart).toHaveTextContent(String(lines))
  await page.getByRole('button', { name: '把手工米粉加入购物车' }).click()
  // `exact` is needed, as the buttons on the cards contain these words too.
  await page.getByRole('button', { name: '加入购物车', exact: true }).click()
  await expect.element(cart).toHaveTextContent(String(lines + 1))

  await page.getByRole('button', { name: '把手工米粉加入购物车' }).click()
  await page.getByRole('button', { name: '查看详情' }).click()
  // The sheet is still open when the details are opened; after going back no dialog may be left.
  await expect.poll(() => topPage.value?.route).toBe('package1/pages/goodsDetail/goodsDetail')
  await back()
  await expect.poll(() => page.getByRole('dialog').elements()).toEqual([])
})

it('has no projects on the channel that hides them', async () => {
  openApp('/agreement/pages/question/question')
  // Sets the channel before the market opens, as the page must not even ask for the projects.
  goodsStore.getPlatform('vi')
  const asked = listen('/porjectList')
  switchTab('/pages/market/market')
  await expect.poll(cards).toContain('崇禾稻鸭香米')
  expect(page.getByText('更多云耕').query()).toBeNull()
  expect(asked).toEqual([])
})

// Each row has a title, how far the page is scrolled, the bar's ground and the chosen tab's
// colour. The orange has faded to 0.75 at 150; at 210 the ground is green and white stands at
// 0.75, which is full at 900.
it.each([
  ['at rest', 0, 'var(--page)', '254 167 56 / 1'],
  ['on its way', 150, 'var(--page)', '254 167 56 / 0.75'],
  ['close to the top', 210, 'var(--green-deep)', '255 255 255 / 0.75'],
  ['at the top', 900, 'var(--green-deep)', '255 255 255 / 1'],
])('draws the category bar %s', (_, top, ground, chosen) => {
  const colours = barColours(top, 220, 40)
  expect(colours).toContain(`--ground: ${ground}; --chosen: rgb(${chosen})`)
})
