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
