/*
 * Walks through pages, sheets and questions of the running app to check two things: the back key
 * closes only what is on top, and a quick second tap doesn't hit what nobody could read yet.
 * `pressBack` goes through the browser's history, and the result of `tap` is read as whether the
 * tap got through. The pauses are chosen around the limits in `timeToRead`, so whoever changes
 * those must change these.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { find, fingerTap as tap, openApp } from '@/testing'
import { confirm, open, openPages, previewImages, withLoading } from '.'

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
  // The open sheet puts everything around it in its page out of reach, this button included.
  expect(sex.element().closest('[inert]')).not.toBeNull()

  const answer = confirm('提示', '确定吗？')
  await expect.element(page.getByText('确定吗？')).toBeVisible()
  // The question lies over the sheet, so it alone goes; going back counts as no agreement.
  await pressBack()
  expect(await answer).toBe(false)

  await open('/pages/shopCar/shopCar')
  // The sheet belongs to the page below and is covered with it, so this step leaves the cart and
  // the sheet stays open.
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
  // One step leads home, so neither way of closing has left an entry in the history.
  await pressBack()
  await expectRoutes('home')
})

/**
 * Real time has to pass, since the guard compares the time stamps of events with
 * `performance.now()`.
 */
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

it('drops the second tap on what the first one has opened or uncovered, until that could be read', async () => {
  openApp('/pages/mine/mine', { as: 'buyer' })
  const below = await find(page.getByText('我的订单'))
  tap(below)
  const answer = confirm('提示', '确定吗？')
  const no = await find(page.getByRole('button', { name: '取消' }))
  await pause(400)
  // The answer lies in another place than the first tap, so it needs 700 ms in sight: 400 are too
  // few, 900 enough.
  expect(tap(no)).toBe(false)
  await pause(500)
  expect(tap(no)).toBe(true)
  expect(await answer).toBe(false)

  await pause(400)
  expect(tap(below)).toBe(false)
  // When the indicator goes, the time in sight starts anew. Without that, the next tap would come
  // some 900 ms after the question and count.
  await withLoading(pause(400))
  await pause(100)
  expect(tap(below)).toBe(false) // it has just come out from under "加载中"
  await pause(700)
  expect(tap(below)).toBe(true)
})

it('asks where slower hands miss the answers, too, and all of a long text can be read', async () => {
  openApp('/pages/mine/mine', { as: 'buyer' })
  const below = await find(page.getByText('我的订单'))
  for (const finger of [innerHeight * 0.5, innerHeight * 0.7])
    for (const length of [4, 150]) {
      tap(below, 100, 20)
      // The question keeps away from the latest tap only, which is this one.
      tap(below, 200, finger)
      const answer = confirm('提示', '稻'.repeat(length))
      const no = await find(page.getByRole('button', { name: '取消' }))
      await pause(350)
      const { top, bottom } = no.getBoundingClientRect()
      // Within 24 px a tap counts as the second of a double tap, so the answer must lie farther
      // from the finger than that.
      expect(finger < top - 24 || finger > bottom + 24).toBe(true)
      expect(no.closest('.van-dialog')!.getBoundingClientRect().top).toBeGreaterThan(0)
      no.click()
      await answer
    }
})

it('lets every tap count that people mean, however quick they are', async () => {
  openApp('/pages/home/home', { as: 'buyer' })
  await open('/pages/mine/mine')
  const below = await find(page.getByText('我的订单'))
  await pause(100)
  tap(below, 300, 300)
  await withLoading(pause(20))
  expect(tap(below, 300, 300)).toBe(true) // the same once more, such as a plus
  expect(tap(below, 300, 400)).toBe(true)

  const more = page.getByRole('button', { name: '更多' })
  await more.click()
  const sheet = await find(dialog('设置'))
  await pause(350)
  expect(tap(sheet, 100, 600)).toBe(true) // elsewhere
  expect(tap(sheet.closest('.popup')!)).toBe(true)
  await expect.element(dialog('设置')).not.toBeInTheDocument()
  // After a tap beside a sheet 300 ms are enough for what it uncovers, not 700, so 350 pass.
  await pause(350)
  expect(tap(below)).toBe(true) // it was in sight beside the sheet

  await open('/package3/pages/mimelist/editorial/editorial')
  await open('/package3/pages/mimelist/balance/balance')
  for (const left of ['editorial', 'mine']) {
    // Both pages have a back button at the same spot. Since the label is the same, the second one
    // needs only 300 ms in sight, and people can go back quickly through several pages.
    await pause(350)
    expect(tap(await find(page.getByRole('button', { name: '返回' }).last()), 20, 20)).toBe(true)
    await expect.poll(() => openPages().at(-1)!.route).toContain(left)
  }
})
