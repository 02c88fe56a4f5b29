/*
 * Drives the restaurant owner's pages in a browser: dish groups, tables, dishes, the draft of a
 * set meal, and bookings. Each test opens the app for itself and compares the screen with the
 * sandbox world behind it, which some tests also change directly, as guests would from elsewhere.
 * `answer` makes a single call slow, lost or refused, so it has to be set before the click that
 * sends the call. What arrives later is polled for, or waited for with `see`.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, getStore, removeStore, topPage } from '@/host'
import { find, openApp, scrollTo, see } from '@/testing'
import { formatDateTime } from '@/utils/format'
import { storedImage } from '@/utils/upload'
import type { Booking } from '../../../sandbox/bookings/bookings'
import { now } from '../../../sandbox/domain'
import { priceWanted, type Dish } from '../../../sandbox/restaurant/dishes'
import { seed } from '../../../sandbox/world'

/**
 * Read from the page at each call, because the order of the cards is what a drag changes.
 */
const cards = () => [...document.querySelectorAll('.group-card')]
const groupNames = () => cards().map((card) => card.textContent)

/** Presses a card until it lifts, and draws it to the place of another. */
async function drag(from: number, to: number) {
  const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time))
  // `at` also counts from the end, so `drag(-1, 0)` takes the last card to the first place. Both
  // elements are fixed before anything moves.
  const [card, aim] = [from, to].map((place) => cards().at(place)!)
  const middle = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect()
    return { clientX: left + width / 2, clientY: top + height / 2 }
  }
  // Events go to the lifted card even when their coordinates lie over another one; they bubble, so
  // listeners further up get them too.
  const touch = (type: string, at: object) =>
    card!.dispatchEvent(new PointerEvent(type, { ...at, bubbles: true, cancelable: true, pointerType: 'touch' }))
  const end = middle(aim!)
  touch('pointerdown', middle(card!))
  await wait(350)
  // The aim is reached in two moves, first 20 pixels below its middle and then exactly there, with
  // a pause after each for the page to follow.
  touch('pointermove', { ...end, clientY: end.clientY + 20 })
  await wait(150)
  touch('pointermove', end)
  await wait(150)
  // The release is sent under the name `mouseup`; a listener for `pointerup` would not hear it.
  touch('mouseup', end)
}

it('adds a group, lets it be dragged to the top, and puts it back when the server refuses', async () => {
  const { world, answer } = openApp('/manager/pages/canteen/group/group', { as: 'farmer' })
  await see('田园套餐')
  await page.getByRole('button', { name: '新建分组' }).click()
  await page.getByPlaceholder('请输入分组名称').fill('春节特价')
  // The group is made although the page gets no answer, so it must show up in the list all the
  // same.
  answer('/api/cateringTypeAdd', { lost: 'answer' }, { times: 1 })
  await page.getByRole('button', { name: '确认' }).click()
  await see('春节特价')
  expect(groupNames().at(-1)).toBe('春节特价')

  await page.getByRole('button', { name: '编辑' }).click()
  // Only the first change of order is refused; the second drag below goes through.
  answer('/api/cateringTypeEdit', { code: 400, message: '稍后再试' }, { times: 1 })
  await drag(-1, 0)
  await see('稍后再试')
  await expect.poll(() => groupNames().at(-1)).toBe('春节特价')
  // Adding the group may have left this mark already. Without clearing it, the check for 1 below
  // could pass before the drag has set anything.
  removeStore('typeUpdate')
  await drag(-1, 0)
  // Groups stand by falling `sort`, so a group moved to the top needs a higher number than those
  // below it.
  await expect.poll(() => world.dishGroups.find(({ name }) => name === '春节特价')!.sort).toBe(8)
  expect(groupNames()[0]).toBe('春节特价')
  await expect.poll(() => getStore('typeUpdate')).toBe(1) // the dishes below follow

  await page.getByRole('button', { name: '删除田园套餐' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await see('分组里还有菜品')
})

it('adds tables of one kind, and deletes those that are marked', async () => {
  const world = seed()
  const known = world.tables.find(({ farm_id }) => farm_id === 201)!
  // Twenty more kinds, with ids 79001 to 79020, make the list long; the new kind has to be found
  // among them.
  world.tables.push(...Array.from({ length: 20 }, (_, i) => ({ ...known, table_id: 79001 + i })))
  openApp('/manager/pages/canteen/diningTable/diningTable', { as: 'farmer', world })
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click()
  await press('添加餐桌')
  await page.getByLabelText('餐桌名称').fill('竹林雅间')
  await page.getByLabelText('最少人数').fill('6')
  // Equal limits are refused: 6 to 6 gives the message, 6 to 8 is accepted.
  await page.getByLabelText('最多人数').fill('6')
  await page.getByLabelText('餐桌数量').fill('2')
  await press('确认')
  await see('人数填写错误')
  await page.getByLabelText('最多人数').fill('8')
  await press('确认')
  await see('6-8人桌')
  const added = world.tables.at(-1)!
  // Two tables of one kind are a single record with `number` 2, not two records.
  expect(added).toMatchObject({ farm_id: 201, name: '竹林雅间', min: 6, max: 8, number: 2 })

  await press('编辑')
  await press(/竹林雅间/)
  await press('删除餐桌')
  await press('确认')
  await see('删除成功')
  await expect.element(page.getByText('竹林雅间')).not.toBeInTheDocument()
  // A deleted kind stays in the world and is marked `isGone`; comparing the whole list shows that
  // none of the copies went with it.
  expect(world.tables.filter(({ isGone }) => isGone)).toEqual([added])
})

it('shows the dishes of the group that was tapped last, and keeps its place when one is changed', async () => {
  const { world, answer } = openApp('/manager/pages/canteen/canteen', { as: 'farmer' })
  await see('一家三口套餐')
  // Holds back the dishes of the group tapped first, so that they arrive after those of the
  // second.
  answer('/api/cateringList', { delay: 400 }, { times: 1 })
  await page.getByRole('button', { name: '爽口凉菜' }).click()
  await page.getByRole('button', { name: '招牌热菜' }).click()
  await see('稻田鸭烧魔芋')
  await scrollTo('水煮牛肉') // on the second page
  // Waits as long as the delay, since the late answer must have had its chance to replace the list
  // before the dish is looked for.
  await new Promise((resolve) => setTimeout(resolve, 400))
  await expect.element(page.getByText('拍黄瓜')).not.toBeInTheDocument()

  const dish = page.getByRole('article').filter({ hasText: '水煮牛肉' })
  await dish.getByRole('button', { name: '售罄' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await see('修改成功')
  await expect.element(dish.getByText('已售罄')).toBeInViewport()
  const kept = world.dishes.find(({ name }) => name === '水煮牛肉')!
  // Selling out empties `surplus`, what is left, but not `number`, which the stock field shows
  // again below.
  expect(kept.surplus).toBe(0)

  await dish.getByRole('button', { name: '库存' }).click()
  await expect.element(page.getByPlaceholder('请输入库存')).toHaveValue(String(kept.number))
  await page.getByRole('button', { name: '取消' }).click()
  await dish.getByRole('button', { name: '编辑' }).click()
  await page.getByRole('textbox', { name: /菜品名称/ }).fill('麻辣水煮牛肉')
  await page.getByRole('button', { name: '提交申请' }).click()
  await see('提交成功')
  // The dish came with the second page, so it is only in view if the list keeps its length and its
  // place after the change.
  await expect.element(page.getByText('麻辣水煮牛肉')).toBeInViewport()
})

it('goes on with the draft of a set meal, which buyers can then order', async () => {
  const world = seed()
  const { type_id } = world.dishGroups.find(({ name }) => name === '时令野菜')!
  // Holds values as they are typed: '19.9' yuan become 1990 fen, and '1.5' hours become 90 in the
  // saved dish.
  const menuDraft = {
    user_id: 1002,
    coverList: [storedImage('/images/1f958.svg')],
    cate_id: 2 as const,
    name: '踏青套餐',
    material: '荠菜饺子、香椿煎蛋',
    type_id: 1,
    price: '19.9',
    number: '8',
    reserve: 0 as const,
    reserve_time: '1.5',
  }
  openApp('/manager/pages/canteen/uploadMenu/uploadMenu', { as: 'farmer', world, stored: { menuDraft } })
  await see('是否读取草稿?')
  await page.getByRole('button', { name: '确认' }).click()
  const send = page.getByRole('button', { name: '提交申请' })
  await page.getByRole('switch', { name: '是否需要预订' }).click()
  const edge = (part: Element | null, side: 'top' | 'bottom') => part!.getBoundingClientRect()[side]
  const hours = page.getByLabelText('需提前')
  // The switch brings up the field for the hours, which has to end above the foot of the page
  // instead of behind it; the poll allows for scrolling.
  await expect.poll(() => edge(hours.query(), 'bottom')).toBeLessThan(edge(document.querySelector('.foot'), 'top'))
  await send.click()
  await see('请选择菜品分组') // the draft's own is gone
  await page.getByRole('button', { name: '菜品分组' }).click()
  await page.getByRole('button', { name: '时令野菜' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  // Two quick clicks must save one dish; the list of one expected below would not match two.
  await send.dblClick()
  await see('提交成功')

  const added = world.dishes.filter(({ name }) => name === '踏青套餐')
  expect(added).toMatchObject([{ type_id, price: 1990, reserve_time: 90, images: ['/images/1f958.svg'] }])
  const [{ catering_id, detail }] = added as [Dish]
  // Orders one portion of the first item in the meal's first part, named by its `detail_id`.
  const portions = { [detail[0]!.items[0]!.detail_id]: 1 }
  const wanted = { catering_id, sku_id: 0, action_id: [], material_id: [], portions, number: 1 }
  expect(priceWanted(world, wanted).price).toBe(1990)
})

it('sees guests in and out, here and on their own page; whoever cancels meanwhile leaves the list', async () => {
  const { world } = openApp('/manager/pages/order/history/history', { as: 'farmer' })
  const first = page
    .getByRole('article')
    .filter({ has: page.getByRole('button', { name: '确认到店' }) })
    .first()
  await expect.element(first).toBeVisible()
  const isExpected = ({ dinner_time }: Booking) => dinner_time > Date.now() / 1000 - 4 * 3600
  // Sorted by dinner time, so that `expected[0]` is the card that `first` finds.
  const expected = world.bookings
    .filter((booking) => booking.farm_id === 201 && booking.status === 1 && isExpected(booking))
    .sort((one, other) => one.dinner_time - other.dinner_time)
  const goOn = async (name: string) => {
    await first.getByRole('button', { name }).click()
    await page.getByRole('button', { name: '确认', exact: true }).click()
  }
  // Cancelled behind the page's back: the card still offers the step, and only the server's
  // refusal tells of it.
  expected[0]!.status = 4
  await goOn('确认到店')
  await see('预订已取消')
  // `first` is looked up anew, so once the cancelled booking has left it means the next one.
  await expect.element(first).toHaveTextContent(formatDateTime(expected[1]!.dinner_time))
  await goOn('确认到店')
  await expect.poll(() => expected[1]!.status).toBe(7)

  // Found by its time, because the button that `first` looks for is gone after the step.
  const served = page.getByRole('article').filter({ hasText: formatDateTime(expected[1]!.dinner_time) })
  await served.getByRole('button', { name: '查看详情' }).click()
  await see('到店人数')
  await page.getByRole('button', { name: '用餐完成' }).click()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  // After the meal the status is 3, for which `nextStep` finds no step, so no button is left.
  await expect.element(page.getByRole('button', { name: '用餐完成' })).not.toBeInTheDocument()
  // This one is cancelled while the booking's own page is open, so the list has to be read again
  // on the way back.
  expected[2]!.status = 4
  await back()
  topPage.value!.view!.scrollTo(0, 0) // whoever has been served may stand further down by now
  await expect.element(first).toHaveTextContent(formatDateTime(expected[3]!.dinner_time))
  await expect.element(served.getByRole('button', { name: '用餐完成' })).not.toBeInTheDocument()
  await scrollTo(formatDateTime(world.bookings.find(({ farm_id }) => farm_id === 201)!.dinner_time)) // on the third page
})

it('sees guests in also when the list comes anew behind the question', async () => {
  const { answer } = openApp('/manager/pages/order/history/history', { as: 'farmer' })
  const arrived = page.getByRole('button', { name: '确认到店' }).first()
  // A piece of the card's text serves to find it again, as `arrived` may mean another card after
  // the step. The last eight characters are left out.
  const time = (await find(page.getByRole('article').filter({ has: arrived }).first())).textContent!.slice(-40, -8)
  const card = page.getByRole('article').filter({ hasText: time })
  await card.getByRole('button', { name: '查看详情' }).click()
  await see('到店人数')
  answer('/api/farmCateringOrderList', { delay: 500 }, { times: 1 })
  await back()
  await arrived.click()
  // Longer than the delay of 500, so the list is replaced while the question is still open, and
  // the answer must still reach the right booking.
  await new Promise((resolve) => setTimeout(resolve, 1000))
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await expect.element(card).toHaveTextContent('用餐完成')
})

it('shows who has booked meanwhile once guests are seen in or out, whose card stays where it was tapped', async () => {
  const { world } = openApp('/manager/pages/order/history/history', { as: 'farmer' })
  const expected = page.getByRole('button', { name: '确认到店' })
  // Takes the second expected card, so that a booking could slip in above it, and notes its
  // position now to compare at the end.
  const { ariaPosInSet, textContent } = await find(page.getByRole('listitem').filter({ has: expected }).nth(1))
  const tapped = page.getByRole('listitem').filter({ hasText: /预订时间:.{16}/.exec(textContent)![0] })
  // A copy, so that it keeps status 1 even if the original is the card that is moved on.
  const known = structuredClone(world.bookings.find(({ farm_id, status }) => farm_id === 201 && status === 1)!)
  const steps = { 确认到店: now() - 3.5 * 3600, 用餐完成: now() + 1860 } // before everybody, and after some
  for (const [name, dinner_time] of Object.entries(steps)) {
    // Added after the list was loaded; the page can only learn of it by loading again after the
    // step.
    world.bookings.push({ ...known, order_id: ++world.lastId, dinner_time })
    await tapped.getByRole('button', { name }).click()
    await page.getByRole('button', { name: '确认', exact: true }).click()
    await see(formatDateTime(dinner_time))
  }
  // `keepPlaces` puts new bookings below the card tapped last: with that card at index 1, the
  // early booking goes in at index 2, although its time is before all others.
  await expect.element(tapped).toHaveAttribute('aria-posinset', ariaPosInSet!)
  await expect.element(tapped.getByRole('button', { name: '用餐完成' })).not.toBeInTheDocument()
})
