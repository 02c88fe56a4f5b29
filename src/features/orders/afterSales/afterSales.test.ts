/*
 * Follows after-sales requests through the form, the details and the pages for sending goods back,
 * against a sandbox world whose requests are read and changed directly. A test usually picks a
 * request by its step, opens the page for it and compares the same object afterwards. Restarts in
 * the middle show that what was entered survives, and lost answers show that a page finds out what
 * the server has done instead of doing it twice.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, open, openPages, setStore } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import type { World } from '../../../../sandbox/domain'
import type { Step } from '../../../../sandbox/orders/afterSales'

/**
 * A string must be the whole name; a pattern may fit a part of it, for buttons that also show a
 * value.
 */
const tap = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()
const detail = '/package3/pages/order/saleDetail/saleDetail'
/**
 * Gives the world's own object, so later checks see its changes. The sandbox must hold a request
 * at that step.
 */
const requestAt = ({ afterSales }: World, wanted: Step) => afterSales.find(({ step }) => step === wanted)!

it('asks for the money once, though the answer got lost, and keeps the words of what never arrived', async () => {
  const { world, answer } = openApp('/pages/home/home', { as: 'buyer' })
  const order = world.orders.find(({ status, farm }) => status === 3 && farm.goods_list.length === 2)!
  const { group_id } = order
  const id = order.farm.goods_list[0]!.item_id
  const before = world.afterSales.length
  await open('/package3/pages/mimelist/aftersales/returned/returned', { group_id, id })
  await page.getByRole('tab', { name: '退货/退款服务' }).click()
  await tap(/申请原因/)
  await page.getByText('商品瑕疵').click()
  await tap('确定')
  const words = page.getByRole('textbox', { name: '问题描述' })
  await words.fill('压扁了')
  await reopenApp()
  // Replaces the server's work too: nothing is filed, so the count stays and the words must remain
  // for another try.
  answer('/api/ma/goodsOrder/afterSale/apply', { code: 200, data: null }, { times: 1 })
  await tap('提交')
  await see('网络开小差了，请稍后再试')
  expect(world.afterSales.length).toBe(before)
  await expect.element(words).toHaveValue('压扁了')
  // This time the request is filed and only the reply is missing. The page must find it and open
  // its details; the count of exactly one more rules out a second filing.
  answer('/api/ma/goodsOrder/afterSale/apply', { lost: 'answer' }, { times: 1 })
  await tap('提交')
  await see('提交成功')
  await expect.poll(() => openPages().at(-1)!.route).toContain('saleDetail')
  expect(world.afterSales.length).toBe(before + 1)
  expect(world.afterSales.at(-1)).toMatchObject({ cause: '商品瑕疵', detail: '压扁了' })
})

it('asks for another reason with another type, and replaces the request that was refused', async () => {
  const { world } = openApp('/pages/home/home', { as: 'buyer' })
  const refused = requestAt(world, 'refused')
  const choose = async (reason: string) => {
    await tap(/申请原因/)
    await page.getByRole('dialog').getByText(reason).click()
    await tap('确定')
  }
  await open(detail, { id: refused.aftersale_id })
  await tap('修改申请')
  const refund = page.getByRole('tab', { name: '退货/退款服务' })
  await expect.element(refund).toHaveAttribute('aria-selected', 'true') // as it was asked for
  await page.getByRole('tab', { name: '换货服务' }).click()
  await choose('收到商品时有破损或胀包')
  await refund.click()
  // A reason belongs to its type, so the one chosen for the exchange is dropped on switching back.
  await see('请选择原因')
  await choose('拍错/多拍/不喜欢')
  await reopenApp()
  await tap('提交')
  await see('提交成功')
  const filed = { item_id: refused.item_id, serve_type: 2, cause: '拍错/多拍/不喜欢', step: 'applied' }
  // The old request is withdrawn and a new one is added at the end.
  expect([refused, world.afterSales.at(-1)]).toMatchObject([{ step: 'withdrawn' }, filed])
  const withdraw = page.getByRole('button', { name: '撤销申请' })
  await expect.element(withdraw).toBeVisible()
  // The details were opened with the old request's id, so a restart must still show the new one,
  // which can be withdrawn.
  await reopenApp()
  await expect.element(withdraw).toBeVisible()
  // No event tells of this change; the details have to load again when they show once more.
  world.afterSales.at(-1)!.step = 'refused'
  await open('/pages/shopCar/shopCar')
  await back()
  await expect.element(page.getByRole('button', { name: '修改申请' })).toBeVisible()
})

it('leads to the platform when the farm has refused the money', async () => {
  const { world } = openApp('/pages/home/home', { as: 'buyer' })
  await open(detail, { id: requestAt(world, 'rejected').aftersale_id, isLook: 1 })
  await tap(/平台介入/)
  await see('联系客服')
})

it('shows a parcel of which its courier has told nothing yet, and a history without any step', async () => {
  const { world, answer } = openApp('/pages/home/home', { as: 'buyer' })
  const checked = requestAt(world, 'checked')
  await open(detail, { id: checked.aftersale_id })
  await tap(new RegExp(checked.back!.num))
  await see('详情信息')
  await tap('关闭')
  answer('/api/ma/goodsOrder/afterSale/scheduleDetail/*', { code: 200, data: [] })
  await tap('进度详情')
  // The check below looks once without waiting, so loading must be over first; an empty history
  // must not pass for a missing request.
  await expect.element(page.getByText('加载中…')).not.toBeInTheDocument()
  expect(page.getByText(/已经不在了/).query()).toBeNull()
})

it('says where to send the goods while there is no parcel, and in the end all that has happened', async () => {
  const { world } = openApp('/pages/home/home', { as: 'buyer' })
  await open(detail, { id: requestAt(world, 'agreed').aftersale_id })
  await see('农场退货地址')
  expect(page.getByText(/^(发货物流|寄件详情)$/).query()).toBeNull()
  await open(detail, { id: requestAt(world, 'done').aftersale_id })
  await see('寄件详情')
  await tap('进度详情')
  await expect.poll(() => page.getByRole('article').all().length).toBe(6)
})

it('names no address for a withdrawn exchange, since the server has none', async () => {
  const { world } = openApp('/pages/home/home', { as: 'buyer' })
  const withdrawn = requestAt(world, 'withdrawn')
  // Turns the request into an exchange, the type that would otherwise come with an address for the
  // buyer.
  withdrawn.serve_type = 1
  await open(detail, { id: withdrawn.aftersale_id })
  await see('换货数量')
  expect(page.getByText('收货地址').query()).toBeNull()
})

it('offers nothing any more that was done although its answer got lost', async () => {
  const { world, answer } = openApp('/pages/home/home', { as: 'buyer' })
  const applied = requestAt(world, 'applied')
  await open(detail, { id: applied.aftersale_id })
  answer('/api/ma/goodsOrder/afterSale/undo/*', { lost: 'answer' }, { times: 1 })
  await tap('撤销申请')
  await tap('确认')
  await see('已撤销')
  await expect.element(page.getByRole('button', { name: '撤销申请' })).not.toBeInTheDocument()

  const agreed = requestAt(world, 'agreed')
  await open('/package3/pages/order/sendBack/sendBack', { id: agreed.aftersale_id })
  await tap(/配送方式/)
  await page.getByText('快递至商家').click()
  await tap('完成')
  await tap(/快递公司/)
  // Restarts inside the courier chooser, so the choice has to reach a form that was itself
  // restored.
  await reopenApp()
  await page.getByRole('button', { name: '京东快递' }).first().click()
  // The space at the end is meant: the world must receive the number without it.
  await page.getByPlaceholder('请填写快递单号').fill('JD00112233 ')
  await tap(/^寄/)
  await reopenApp()
  await page.getByText(/商鼎国际/).click()
  // Picking the address after another restart must not lose the courier chosen before.
  await expect.element(page.getByText('京东快递')).toBeVisible()
  await expect.element(page.getByText(/商鼎国际/)).toBeVisible()
  answer('/api/ma/goodsOrder/afterSale/sendBackGoods/*', { lost: 'answer' }, { times: 1 })
  await tap('确认寄回')
  // The parcel was recorded although the reply got lost, so the page says that nothing is to be
  // sent back any more.
  await see(/现在不用寄回商品/)
  expect(agreed).toMatchObject({ step: 'sentBack', back: { courier: '京东快递', num: 'JD00112233' } })
})

it('sends a parcel that was told on the old page with its courier, though the couriers don’t come after a reload', async () => {
  const { world, answer } = openApp('/pages/home/home', { as: 'buyer' })
  const agreed = requestAt(world, 'agreed')
  const address = { address_id: 1 }
  setStore('orderDetai', { order_id: 1, detail_id: agreed.item_id, ...address, address_info: address })
  await open('/package3/pages/mimelist/aftersales/oddnumbers/oddnumbers')
  await tap(/快递公司/)
  await page.getByText('京东快递').click()
  await tap('确认')
  await page.getByPlaceholder('请选择').fill('JD00112233')
  // Set before the restart, so the couriers can't be loaded again and the name must come from what
  // the page kept.
  answer('/api/logistics', { code: 500 })
  await reopenApp()
  await tap('提交')
  await see('提交成功')
  expect(agreed).toMatchObject({ step: 'sentBack', back: { courier: '京东快递', num: 'JD00112233' } })
})
