/*
 * Presses the browser's real back key while something is being sent and checks which pages remain.
 * `send` stacks home, question and apply, starts work under the loading indicator and returns a
 * function that settles it, so a test can act before the answer comes. Nothing fakes the clock:
 * the two seconds before the question appears really pass.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp } from '@/testing'
import { leave, open, openPages, toastThen, topPage, whileSent, withLoading } from '.'
import { openLayer } from './layers'

const routes = () => openPages().map(({ route }) => route.replace(/.*\//, ''))
const form = ['home', 'question', 'apply']
const question = page.getByText('还没有提交好，现在离开可能要重来。')
const tap = (name: string) => page.getByRole('button', { name }).click()
/** The phone's back key; what it must not close takes the browser a step forward again. */
async function pressBack(times = 1) {
  for (let press = 0; press < times; press++) history.back()
  // history.back() only queues the step, so a listener added after it still hears the popstate.
  await new Promise((resolve) => addEventListener('popstate', resolve, { once: true }))
  // When the page stays, the address has to come back to it; without this wait the next press
  // could start halfway.
  await expect.poll(() => location.hash.slice(1)).toBe(openPages().at(-1)!.fullPath)
}

/** Opens a form that is being sent, and that closes itself once this has succeeded. */
async function send(prepare = () => {}) {
  openApp('/pages/home/home')
  await open('/agreement/pages/question/question')
  await open('/agreement/pages/apply/apply')
  document.body.click() // whatever was left before is over
  prepare()
  let answer = (_isDone: boolean) => {}
  const sent = whileSent(new Promise<boolean>((resolve) => (answer = resolve)))
  const work = withLoading(sent).then((isDone): unknown => isDone && toastThen('已保存', leave, { duration: 100 }))
  await expect.element(page.getByText('加载中')).toBeVisible()
  return async (isDone: boolean) => {
    answer(isDone)
    await work
    // Gives a held press or a page change time to follow, so that finding the same pages
    // afterwards means something.
    await new Promise((resolve) => setTimeout(resolve, 100))
  }
}

it.each([
  { isDone: true, name: 'goes back once what a page sends has arrived', left: ['home', 'question'] },
  { isDone: false, name: 'stays on a page whose words were refused', left: form },
])('$name', async ({ isDone, left }) => {
  const end = await send()
  // Both presses fall within the two seconds, so no question comes up. After a success the form
  // leaves by itself, and the held press must not close the question page too.
  await pressBack(2)
  expect(routes()).toEqual(form)
  await end(isDone)
  await expect.poll(routes).toEqual(left)
})

it('stays for what a form asks for before it is sent', async () => {
  openApp('/pages/home/home')
  await open('/agreement/pages/question/question')
  let [go, end] = [() => {}, (_isDone: boolean) => {}]
  const prepared = withLoading(whileSent(new Promise<void>((resolve) => (go = resolve))))
  const sent = prepared.then(() => withLoading(whileSent(new Promise<boolean>((resolve) => (end = resolve)))))
  await expect.element(page.getByText('加载中')).toBeVisible()
  await pressBack()
  go()
  await prepared
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(routes()).toEqual(['home', 'question'])
  // Nothing calls `leave` here: the one press, held across both requests, closes the page now that
  // the second gives true.
  end(true)
  await sent
  await expect.poll(routes).toEqual(['home'])
})

it('asks whoever has waited for two seconds, until the end', async () => {
  const end = await send()
  await pressBack()
  // The button appears about two seconds after the press; choosing it lets the next press start a
  // new wait.
  await tap('继续等待')
  await pressBack()
  await expect.element(question).toBeVisible()
  await end(false)
  await expect.element(question).not.toBeVisible()
  expect(routes()).toEqual(form)
})

it('lets go whoever does not want to wait', async () => {
  const end = await send()
  await pressBack()
  await tap('离开')
  await expect.poll(routes).toEqual(['home', 'question'])
  await expect.element(page.getByText('加载中')).not.toBeVisible()
  // A late success must not close the page that the user went back to.
  await end(true)
  expect(routes()).toEqual(['home', 'question'])
})

it('closes the next form once it is sent, though what was left ends meanwhile', async () => {
  const end = await send()
  await pressBack()
  await tap('离开')
  await expect.poll(routes).toEqual(['home', 'question'])
  await open('/agreement/pages/apply/apply')
  document.body.click()
  let answer = () => {}
  const next = withLoading(whileSent(new Promise<boolean>((resolve) => (answer = () => resolve(true)))))
  const work = next.then(() => toastThen('已保存', leave, { duration: 30 }))
  await end(false)
  answer()
  await work
  await expect.poll(routes).toEqual(['home', 'question'])
})

it('closes what lies over the page, not the page', async () => {
  let isOpen = true
  // Runs before the work starts, so the layer is already on top when the back key is taken over.
  const end = await send(() => {
    const closed = openLayer(() => {
      isOpen = false
      void closed()
    }, topPage.value!.view)
  })
  await pressBack()
  expect(isOpen).toBe(true)
  await end(true)
  expect(isOpen).toBe(false)
  await expect.poll(routes).toEqual(['home', 'question']) // the form has closed by itself
})

it('does not wait for what is sent in the background', async () => {
  openApp('/pages/home/home')
  await open('/agreement/pages/question/question')
  void whileSent(new Promise<boolean>(() => {}))
  // Lets `whileSent` look for the indicator and find none before `withLoading` shows one for other
  // work.
  await new Promise((resolve) => setTimeout(resolve))
  void withLoading(new Promise(() => {}))
  history.back()
  await expect.poll(routes).toEqual(['home'])
})
