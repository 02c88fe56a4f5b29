/*
 * Plays a farmer's work on dish groups in a browser page: a group is added, dragged to the top,
 * and a group that still has dishes is kept from deletion. Answers set for a single call make a
 * step fail once, and the steps build on each other, since the group added first is the one
 * dragged later.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp, see } from '@/testing'

const cards = () => [...document.querySelectorAll('.group-card')]
const groupNames = () => cards().map((card) => card.textContent)

/** Presses a card until it lifts, and draws it to the place of another. */
async function drag(from: number, to: number) {
  const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time))
  const [card, aim] = [from, to].map((place) => cards().at(place)!)
  const middle = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect()
    return { clientX: left + width / 2, clientY: top + height / 2 }
  }
  const touch = (type: string, at: object) =>
    card!.dispatchEvent(new PointerEvent(type, { ...at, bubbles: true, cancelable: true, pointerType: 'touch' }))
  // Measured before the card lifts, so that a list that shifts during the drag can't move the aim.
  const end = middle(aim!)
  touch('pointerdown', middle(card!))
  await wait(350)
  // Two moves reach the aim, the first 20 pixels lower: for a middle at y 100 they go to 120, then
  // to 100.
  touch('pointermove', { ...end, clientY: end.clientY + 20 })
  await wait(150)
  touch('pointermove', end)
  await wait(150)
  touch('mouseup', end)
}

it('adds a group, lets it be dragged to the top, and puts it back when the server refuses', async () => {
  const { world, answer } = openApp('/manager/pages/canteen/group/group', { as: 'farmer' })
  await see('田园套餐')
  await page.getByRole('button', { name: '新建分组' }).click()
  await page.getByPlaceholder('请输入分组名称').fill('春节特价')
  answer('/api/cateringTypeAdd', { lost: 'answer' }, { times: 1 })
  await page.getByRole('button', { name: '确认' }).click()
  await see('春节特价')
  expect(groupNames().at(-1)).toBe('春节特价')

  await page.getByRole('button', { name: '编辑' }).click()
  answer('/api/cateringTypeEdit', { code: 400, message: '稍后再试' }, { times: 1 })
  await drag(-1, 0)
  await see('稍后再试')
  expect(groupNames().at(-1)).toBe('春节特价')
  // The refusal was set for one call, so the same drag from last to first now goes through.
  await drag(-1, 0)
  await expect.poll(() => groupNames()[0]).toBe('春节特价')
  expect(world.dishGroups.find(({ name }) => name === '春节特价')!.sort).toBe(8)

  await page.getByRole('button', { name: '删除田园套餐' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await see('分组里还有菜品')
})
