/*
 * Exercises the variety sheet in a real browser page, with an in-memory world in place of the
 * server. openSheet starts the app on an unrelated page, mounts the sheet beside it and hands back
 * an open function, so a test first shapes stock and prices and then opens. The results are read
 * from the screen, from the world's cart and from the goodsPay store that the order page reads.
 * The shared `world` is replaced by every openSheet call, so it has to be touched after that call.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { getStore, openPages } from '@/host'
import { openApp, see } from '@/testing'
import { mount } from '@/testing/mount'
import SkuSheet from './SkuSheet.vue'

const button = (name: string) => page.getByRole('button', { name, exact: true })
const variety = (name: string) => page.getByRole('button', { name })

let world: ReturnType<typeof openApp>['world']
/** Some goods with two varieties, over a page that the buyer looks at. */
function openSheet({ as = 'buyer', name = '高山绿茶', onSoldOut = () => {} } = {}) {
  // Any value other than 'buyer' starts the app without `as`, which is how 'nobody' becomes a
  // visitor.
  const { answer, ...sandbox } = openApp('/agreement/pages/question/question', as === 'buyer' ? { as } : {})
  world = sandbox.world
  const goods = world.goods.find((one) => one.name === name)!
  const farm = world.farms.find(({ farm_id }) => farm_id === goods.farm_id)!
  const skus = world.skus.filter(({ goods_id }) => goods_id === goods.goods_id)
  const sheet = mount(SkuSheet)
  return { goods, skus, answer, open: () => sheet.openSkuSheet({ ...goods, farm }, onSoldOut) }
}

it('starts with what is in stock, and shows the price that holds for the variety', async () => {
  const { skus, open } = openSheet()
  const [small, large] = skus as [(typeof skus)[0], (typeof skus)[0]]
  world.farmMembers.find((one) => one.user_id === 1001 && one.farm_id === 203)!.level = 1
  // With the first variety at zero, the sheet has to preselect the second. Of its prices 1200,
  // 1000 and 900 the member price holds, shown as 9.00 beside the original 12.00.
  small.stock = 0
  Object.assign(large, { stock: 5, real_price: 1200, marketing_real_price: 1000, farm_member_real_price: 900 })
  await open()
  await expect.element(variety('250g')).toHaveAttribute('aria-pressed', 'true')
  await expect.element(variety('100g')).toBeDisabled()
  for (const text of ['9.00', '会员价', '原价￥12.00', '库存：5']) await see(text)
})

it('puts a variety into the cart, as many as were typed', async () => {
  const { skus, open } = openSheet()
  skus[1]!.stock = 8
  world.cart = []
  await open()
  await variety('250g').click()
  await button('数量1，点按修改').click()
  // One more than the stock of 8 is refused and the dialog stays open, so 7 can be typed next. A
  // single tap then reaches 8, where the plus button must stop.
  await page.getByRole('textbox', { name: '数量' }).fill('9')
  await button('确认').click()
  await see('库存不足')
  await page.getByRole('textbox', { name: '数量' }).fill('7')
  await button('确认').click()
  await button('增加').click()
  await expect.element(button('增加')).toBeDisabled()
  await button('加入购物车').click()
  await see('添加成功')
  expect(world.cart).toMatchObject([{ goods_sku_id: skus[1]!.goods_sku_id, qty: 8, goods_service_id: null }])
  await expect.element(button('加入购物车')).not.toBeInTheDocument()
})

it('does not offer to put goods into the cart once more when the answer got lost, nor what others have bought', async () => {
  const { skus, answer, open } = openSheet()
  skus[0]!.stock = 5
  world.cart = []
  await open()
  // The world carries the request out and just the reply is lost, so a second tap would add the
  // goods twice. The sheet must therefore close.
  answer('/api/ma/shoppingCart/add', { lost: 'answer' }, { times: 1 })
  await button('加入购物车').click()
  await see('网络中断，可能已经办好，请核对后再操作')
  await expect.element(button('加入购物车')).not.toBeInTheDocument()
  expect(world.cart).toMatchObject([{ qty: 1 }])

  await open()
  for (let tap = 0; tap < 3; tap++) await button('增加').click()
  // The sheet still counts 4 of 5 when the stock falls to 2, so the refusal must bring the new
  // stock and lower the quantity to 2.
  skus[0]!.stock = 2
  world.skus.reverse() // the farm has sorted its varieties anew
  await button('加入购物车').click()
  await see('库存不足')
  await see('库存：2')
  await expect.element(button('数量2，点按修改')).toBeVisible()
})

it('says that goods are sold out, and tells their list', async () => {
  const drop = vi.fn()
  const { skus, open } = openSheet({ onSoldOut: drop })
  for (const sku of skus) sku.stock = 0
  await open()
  await see('商品已售罄')
  expect(drop).toHaveBeenCalled()
})

it('hands what is bought at once to the order page', async () => {
  const { goods, skus, open } = openSheet()
  await open()
  await button('增加').click()
  await button('立即购买').click()
  await expect.poll(() => openPages().at(-1)!.route).toBe('package1/pages/pay/pay')
  // Both price fields carry the sum for the whole quantity, not for one piece: 1200 with a
  // quantity of 2 gives 2400.
  const amount = skus[0]!.real_price * 2
  expect(getStore('goodsPay')).toMatchObject([
    {
      farm_id: goods.farm_id,
      methodList: [1],
      group: [{ goods_id: goods.goods_id, qty: 2, unit_price: amount, goods_sku_real_price: amount, serveObj: null }],
    },
  ])
})

it('opens the checkout over the list where the goods can be fetched', async () => {
  const { skus, open } = openSheet({ name: '再生稻新米' })
  skus[0]!.stock = 5
  await open()
  await button('增加').click()
  await button('立即购买').click()
  await expect.element(page.getByText('到店速提')).toBeVisible()
  await expect.element(button('数量2，点按修改').last()).toBeVisible()
  expect(getStore('goodsPay')).toBe('')
})

it('asks visitors to sign in before they buy', async () => {
  await openSheet({ as: 'nobody' }).open()
  await button('立即购买').click()
  await see('请先登录!')
  await expect.poll(() => openPages().at(-1)!.route).toBe('pages/login/loginOption')
  expect(getStore('enterPage')).toBe('')
})
