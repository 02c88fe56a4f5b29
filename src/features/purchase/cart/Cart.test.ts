/*
 * Runs the cart page against a seeded world and checks ticking, editing, deleting and settling,
 * both on the screen and in the world's own cart rows. openCart fills the cart, starts the app and
 * waits for the first line, so a test can tap at once. Changes made straight to the world stand
 * for other phones or sellers, and the page learns of them when it asks again, for instance after
 * tellAll('updataCar'). The `sandbox` and `world` variables are set anew by openCart and must not
 * be read before it.
 */
import { describe, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { nextTick } from 'vue'
import { back, getStore, open, openPages, tellAll, transport } from '@/host'
import { openApp, scrollTo, see } from '@/testing'
import { seed } from '../../../../sandbox/world'
import { joinFarms, type CartFarmGroup, type CartLine } from './cart'

type World = ReturnType<typeof seed>
let sandbox: ReturnType<typeof openApp>
let world: World

const button = (name: string) => page.getByRole('button', { name, exact: true })
const box = (name: string) => page.getByRole('checkbox', { name })
const route = () => openPages().at(-1)!.route

/** A variety by its goods' name, the first one in stock. */
const skuOf = ({ goods, skus }: World, name: string) => {
  const { goods_id } = goods.find((one) => one.name === name)!
  // More than 3 in stock leaves room to raise the opening quantity of 2 by one. Where no variety
  // qualifies the result is undefined despite the assertion, and soldBy below relies on that to
  // pass over such goods.
  return skus.find((sku) => sku.goods_id === goods_id && sku.stock > 3)!
}

/** Opens a cart with two of each of these goods, the first on top. */
async function openCart(names: string[], query = '') {
  world = seed()
  // Ids fall from 7300 and the rows are then reversed: three names give 7298, 7299, 7300. So
  // world.cart[0] belongs to the last name and world.cart.at(-1) to the first, which the tests
  // below depend on.
  world.cart = names.map((name, i) => ({
    shopping_cart_id: 7300 - i,
    user_id: world.users[0]!.user_id,
    goods_sku_id: skuOf(world, name).goods_sku_id,
    qty: 2,
    goods_service_id: null,
  }))
  world.cart.reverse()
  sandbox = openApp(`/pages/shopCar/shopCar${query as '?'}`, { as: 'buyer', world })
  await expect.element(box(names[0]!)).toBeVisible()
}

it('joins a farm that goes on over the next page, and lists no line twice', () => {
  const farm = (farm_id: number, ...ids: number[]): CartFarmGroup => ({
    farm_id,
    farm: { farm_id, name: '', header: '' },
    group: ids.map((shopping_cart_id) => ({ shopping_cart_id }) as CartLine),
  })
  expect(joinFarms([farm(1, 11), farm(2, 21, 22), farm(2, 22, 23), farm(3), farm(1, 12)])).toEqual([
    farm(1, 11, 12),
    farm(2, 21, 22, 23),
  ])
})

describe('ticked lines', () => {
  it('come from buying again, and go to the order page farm by farm', async () => {
    // These ids come from a separate seed, so the test relies on seed() giving the same ids each
    // time. In the query the array turns into a list joined by commas.
    const ids = ['高山绿茶', '野生榛蘑', '崇禾稻鸭香米'].map((name) => skuOf(seed(), name).goods_sku_id)
    await openCart(['崇禾稻鸭香米', '高山绿茶', '野生榛蘑', '鲫鱼'], `?skuIds=${ids}`)
    await expect.element(box('鲫鱼')).not.toBeChecked()
    await button('去结算(6)').click()
    await expect.poll(route).toBe('package1/pages/pay/pay')
    // The farms follow the order of the cart, not that of skuIds, where the tea comes first. The
    // ways to travel are sorted from the highest number down, hence [3, 1].
    expect(getStore('goodsPay')).toMatchObject([
      { fram_name: '崇禾生态农场', methodList: [3, 1], group: [{ goods: { name: '崇禾稻鸭香米' }, qty: 2 }] },
      { fram_name: '街子山茶坊', methodList: [1], group: [{ goods: { name: '高山绿茶' }, qty: 2 }] },
      { fram_name: '沙河子山货铺', methodList: [1], group: [{ goods: { name: '野生榛蘑' }, qty: 2 }] },
    ])
  })

  it('leave out what can no longer be bought, which can still be deleted', async () => {
    await openCart(['高山绿茶', '野生榛蘑'])
    Object.assign(skuOf(world, '高山绿茶'), { stock: 0 })
    tellAll('updataCar')
    await see('已下架')
    await expect.element(box('高山绿茶')).toBeDisabled()
    await box('全选').click()
    // Ticking everything passes over the line without stock, so 2 of the 4 pieces count.
    await expect.element(button('去结算(2)')).toBeEnabled()

    // Switching to edit mode clears the ticks and lets lines be ticked that cannot be bought, so
    // the farm's box now reaches the one without stock.
    await button('编辑').click()
    await box('街子山茶坊的全部商品').click()
    await button('删除').click()
    await button('确认').click()
    await see('删除成功')
    expect(world.cart).toHaveLength(1)
    await expect.element(box('高山绿茶')).not.toBeInTheDocument()
  })

  it('stay ticked while another is taken out, and no farm is missed on the next page', async () => {
    const all = seed()
    const soldBy = (id: number) =>
      all.goods.find(({ farm_id, status, name }) => farm_id === id && status && skuOf(all, name))
    const farms = all.farms.filter(({ farm_id }) => soldBy(farm_id))
    await openCart(farms.map(({ farm_id }) => soldBy(farm_id)!.name))
    // This is the first farm's row. At a quantity of 1 its line offers to be taken out, while the
    // tick goes to the second farm, whose 2 pieces must still be counted after the deletion.
    world.cart.at(-1)!.qty = 1
    tellAll('updataCar')
    await box(`${farms[1]!.name}的全部商品`).click()
    await button('移除').click()
    await button('确认删除').click()
    await see('删除成功')
    await expect.element(button('去结算(2)')).toBeEnabled()

    // With ten lines a page, taking one out moves the eleventh up to the tenth place. Going
    // straight on to page two would then skip it, so the headings are compared with all farms but
    // the first.
    await scrollTo('查看更多')
    await see('没有更多了')
    const listed = page.getByRole('heading', { level: 2 }).elements()
    expect(listed.map(({ textContent }) => textContent)).toEqual(farms.slice(1).map(({ name }) => name))
  })

  it('of one farm where they can be fetched are paid over the cart, which then no longer holds them', async () => {
    await openCart(['崇禾稻鸭香米', '稻田老鸭', '高山绿茶'])
    await box('崇禾生态农场的全部商品').click()
    await button('去结算(4)').click()
    await expect.element(page.getByText('到店速提')).toBeVisible()
    await page.getByText('余额支付').click()
    await see(/合计 ¥\d/)
    await button('确认支付').click()
    await page.getByRole('dialog', { name: '支付订单' }).getByText('确认支付').click()
    await expect.poll(route).toBe('package3/pages/order/order')
    // The two lines of the paid farm have left the cart, and the tea that was not ticked is still
    // there.
    expect(world.cart).toHaveLength(1)
    expect(getStore('goodsPay')).toBe('')
  })

  it('are settled part by part when a farm cannot send them all the same way', async () => {
    await openCart(['鲫鱼', '香辣小鱼干', '高山绿茶'])
    await box('全选').click()
    await button('去结算(6)').click()
    await see('请分开结算以下商品')
    await expect.element(page.getByText('三江鱼塘·商家自送')).toBeVisible()
    // The exact name leaves out the cart's own button, which also carries a number, so the index
    // counts the buttons of the separate parts. The third part is the dried fish, as the stored
    // group shows.
    await button('去结算').nth(2).click()
    await expect.poll(route).toBe('package1/pages/pay/pay')
    expect(getStore('goodsPay')).toMatchObject([{ methodList: [1], group: [{ goods: { name: '香辣小鱼干' } }] }])
  })

  it('of a farm that nobody delivers from are named, without a way to settle them', async () => {
    await openCart(['鲫鱼', '高山绿茶'])
    // An empty answer is not a failure: loadShipping gives a farm that is not in it empty lists,
    // so the farm is named but has nothing to settle.
    sandbox.answer('/api/ma/goods/getShippingMethodTypeGroup', { code: 200, data: [] })
    await box('三江鱼塘的全部商品').click()
    await button('去结算(2)').click()
    await expect.element(page.getByRole('dialog').getByText('三江鱼塘')).toBeVisible()
    await expect.element(button('去结算')).not.toBeInTheDocument()
  })
})

it('shows what another page has put into it, with the ticks as they were', async () => {
  await openCart(['高山绿茶'])
  await box('高山绿茶').click()
  await open('/package3/pages/goodsRecommend/goodsRecommend')
  // The row goes straight into the world, so the cart page can find it only by asking for the list
  // again on the way back.
  world.cart.push({ ...world.cart[0]!, shopping_cart_id: 7400, goods_sku_id: skuOf(world, '鲫鱼').goods_sku_id })
  await back()
  await expect.element(box('鲫鱼')).not.toBeChecked()
  await expect.element(box('高山绿茶')).toBeChecked()
})

it('goes on where a page ends within a farm, and ticks what is bought again wherever it lies', async () => {
  const last = '高山绿茶'
  await openCart(
    ['鲫鱼', ...Array<string>(10).fill('崇禾稻鸭香米'), last],
    `?skuIds=${skuOf(seed(), last).goods_sku_id}`,
  )
  // The wanted variety is still on the page that has not come, so nothing is ticked yet.
  await expect.element(button('去结算(0)')).toBeVisible()
  await scrollTo('查看更多')
  await expect.element(box(last)).toBeChecked()
  await see('没有更多了')
  expect(page.getByRole('heading', { level: 2 }).elements()).toHaveLength(3)
})

describe('a line', () => {
  it('keeps its service when its variety changes', async () => {
    await openCart(['高山绿茶'])
    // This is the world's own row, so later checks on it show what the server has saved.
    const line = world.cart[0]!
    await page.getByText('选购服务', { exact: true }).click()
    await page.getByText('礼盒包装', { exact: true }).click()
    await button('确定').click()
    await see('修改成功')
    await box('高山绿茶').click()
    // The service is paid once for the line, not for each piece: at a price of 1000 this is (2000
    // + 1200) / 100, shown as ¥32.00.
    await see(`¥${(skuOf(world, '高山绿茶').real_price * 2 + 1200) / 100}.00`)

    await page.getByText('100g', { exact: true }).click()
    await page.getByText('250g', { exact: true }).click()
    await button('确认').click()
    await expect.element(page.getByText('250g', { exact: true })).toBeVisible()
    expect(line).toMatchObject({ qty: 2, goods_service_id: expect.any(Number) })

    await page.getByText('服务 | 礼盒包装').click()
    // Tapping the chosen service again takes the choice back, and the row is saved with null.
    await page.getByText('礼盒包装', { exact: true }).click()
    await button('确定').click()
    await expect.element(page.getByText('选购服务', { exact: true })).toBeVisible()
    expect(line.goods_service_id).toBeNull()
  })

  it('shows its last change, though an older list arrives after it', async () => {
    await openCart(['高山绿茶'])
    let arrive = () => {}
    const delay = new Promise<void>((resolve) => (arrive = resolve))
    // The next list is held back until arrive() is called, so the tap on the plus button and its
    // edit overtake it.
    sandbox.answer('/api/ma/shoppingCart/list', { delay }, { times: 1 })
    tellAll('updataCar')
    await button('增加').click()
    await expect.element(button('数量3，点按修改')).toBeVisible()
    await expect.poll(() => world.cart[0]!.qty).toBe(3)
    arrive()
    // The end mark shows that the late list has been dealt with. Without this wait the quantity
    // could be checked before the list had a chance to overwrite it.
    await expect.element(page.getByText('没有更多了')).toBeVisible()
    await expect.element(button('数量3，点按修改')).toBeVisible()
  })

  it('is gone when it was taken out on another phone meanwhile', async () => {
    await openCart(['高山绿茶', '鲫鱼'])
    // The last row is the tea's, so the edit below names a line that the server no longer has. The
    // refusal makes the cart load its list again, without that line.
    world.cart.pop()
    await button('增加').first().click()
    await expect.element(box('高山绿茶')).not.toBeInTheDocument()
  })

  it('counts quick taps, and is settled with all of them', async () => {
    await openCart(['高山绿茶'])
    const line = world.cart[0]!
    skuOf(world, '高山绿茶').stock = 9
    tellAll('updataCar')
    await box('高山绿茶').click()
    const { send } = transport
    let edits = 0
    // Requests pass through unchanged; the wrapper just counts the edits.
    transport.send = (request) => {
      if (request.url.endsWith('/shoppingCart/edit')) edits++
      return send(request)
    }
    const more = button('增加').element() as HTMLButtonElement
    // Direct clicks keep the taps well within the 400 ms pause after which a count is sent, and
    // nextTick lets the page draw each new number before the next tap.
    for (let i = 0; i < 3; i++) {
      more.click()
      await nextTick()
    }
    await button('去结算(5)').click()
    await expect.poll(route).toBe('package1/pages/pay/pay')
    expect(getStore('goodsPay')).toMatchObject([{ group: [{ qty: 5 }] }])
    // The button shows 2 + 3 = 5 at once from the local count. Settling sends that count before
    // the order page opens, in one edit instead of three.
    expect([line.qty, edits]).toEqual([5, 1])

    await back()
    await button('减少').click()
    // Leaving the page sends a waiting count through onHide, so the tap is not lost with the page.
    await open('/pages/mimelist/morelist/aboutus/aboutus')
    await expect.poll(() => line.qty).toBe(4)
  })

  it('keeps its quantity when the connection breaks', async () => {
    await openCart(['高山绿茶'])
    sandbox.answer('/api/ma/shoppingCart/edit', { lost: true }, { times: 1 })
    await button('增加').click()
    await see('可能已经办好')
    await expect.element(button('数量2，点按修改')).toBeVisible()
    // This time the server does take the 3, unlike above, where the request itself was lost and 2
    // remained. The list asked for afterwards fails once too, and still the page must end at what
    // the server holds.
    sandbox.answer('/api/ma/shoppingCart/edit', { lost: 'answer' }, { times: 1 })
    sandbox.answer('/api/ma/shoppingCart/list', { lost: true }, { times: 1 })
    await button('增加').click()
    await see('可能已经办好')
    await expect.element(button('数量3，点按修改')).toBeVisible()
    expect(world.cart[0]!.qty).toBe(3)
  })
})
