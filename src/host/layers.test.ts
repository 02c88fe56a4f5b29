import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp } from '@/testing'
import { confirm, open, openPages, previewImages } from '.'

const expectRoutes = (...names: string[]) =>
  expect.poll(() => openPages().map(({ route }) => route.replace(/.*\//, ''))).toEqual(names)
const dialog = (name: string) => page.getByRole('dialog', { name })
/** What the last press has closed takes the browser a step forward again; a press before that would get lost. */
async function pressBack() {
  await expect.poll(() => location.hash.slice(1)).toBe(openPages().at(-1)!.fullPath)
  history.back()
}

it('closes what lies on top of a page, and then the page', async () => {
  openApp('/pages/home/home', { as: 'buyer' })
  await open('/package3/pages/mimelist/editorial/editorial')
  const sex = page.getByRole('button', { name: /^性别/ })
  await sex.click()
  await expect.element(dialog('性别')).toHaveFocus()
  expect(sex.element().closest('[inert]')).not.toBeNull()

  const answer = confirm('提示', '确定吗？')
  await expect.element(page.getByText('确定吗？')).toBeVisible()
  await pressBack()
  expect(await answer).toBe(false)

  await open('/pages/shopCar/shopCar')
  await pressBack()
  await expectRoutes('home', 'editorial')
  await expect.element(dialog('性别')).toBeVisible()
  await pressBack()
  await expect.element(sex).toHaveFocus()

  await previewImages(['/static/logo.png'])
  await expect.element(page.getByText('1 / 1')).toBeVisible()
  await pressBack()
  await expect.element(page.getByText('1 / 1')).not.toBeInTheDocument()
  await expectRoutes('home', 'editorial')
  await pressBack()
  await expectRoutes('home')
})

it('closes a layer also where there is no page to go back to, and leaves no step behind', async () => {
  openApp('/pages/home/home', { as: 'buyer' })
  location.hash = '#/pages/mine/mine'
  const more = page.getByRole('button', { name: '更多' })
  for (const close of [pressBack, () => document.querySelector<HTMLElement>('.popup')!.click()]) {
    await more.click()
    await expect.element(dialog('设置')).toBeVisible()
    await close()
    await expect.element(dialog('设置')).not.toBeInTheDocument()
    await expectRoutes('mine')
  }
  await pressBack()
  await expectRoutes('home')
})

it('takes the second tap of a double tap for nothing once the first one has closed a question', async () => {
  openApp('/pages/mine/mine', { as: 'buyer' })
  const finger = { bubbles: true, cancelable: true, detail: 1, pointerType: 'touch', clientX: 200, clientY: 400 }
  const tap = (place: Element) => place.dispatchEvent(new PointerEvent('click', finger))
  const below = page.getByText('我的订单')
  await expect.element(below).toBeVisible()
  const answer = confirm('提示', '确定吗？')
  const no = page.getByRole('button', { name: '取消' })
  await expect.element(no).toBeVisible()
  expect(tap(no.element())).toBe(true)
  expect(tap(below.element())).toBe(false)
  expect(await answer).toBe(false)
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(tap(below.element())).toBe(true)
})
