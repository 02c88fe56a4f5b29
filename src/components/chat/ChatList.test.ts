/*
 * Tests the list of a chat, its input and its time labels. The tests of the list mount it in a box
 * 400 px high, change the reactive lines or the scroll position, wait for `painted` and compare
 * where lines lie on the screen. The test of the input calls `useChatInput` directly and plays the
 * server's part by calling `arrived`, `putBack` and `ended` in various orders. The last test
 * compares labels for times in seconds and in milliseconds.
 */
import { defineComponent, h, reactive } from 'vue'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp, see } from '@/testing'
import { mount } from '@/testing/mount'
import ChatList from './ChatList.vue'
import { useChatInput } from './input'
import { timeLabel } from './times'

interface Line {
  id: number
  height: number
}
/**
 * The height follows from the id, 40 to 120 px, so neighbouring lines differ while a line measures
 * the same in every run.
 */
const linesOf = (from: number, to: number): Line[] =>
  Array.from({ length: to - from + 1 }, (_, i) => ({ id: from + i, height: 40 + ((from + i) % 5) * 20 }))

function show(lines: Line[]) {
  const told: string[] = []
  const list = reactive(lines)
  const Chat = defineComponent(() => () => [
    h('div', { style: 'display: flex; flex-direction: column; height: 400px' }, [
      h(ChatList as never, { lines: list, onOldest: () => told.push('oldest') }, ({ line }: { line: Line }) =>
        h('p', { style: { height: `${line.height}px` } }, `第${line.id}行`),
      ),
    ]),
  ])
  mount(Chat)
  const view = page.getByRole('log').element()
  return { list, view, told }
}
/**
 * The second callback runs a frame after the first, so what the first frame laid out has been
 * painted by then.
 */
const painted = () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))
const placeOf = (id: number) => page.getByText(`第${id}行`, { exact: true }).element().getBoundingClientRect()

it('hangs from its newest line, and moves nothing that somebody reads', async () => {
  const { list, view } = show(linesOf(31, 60))
  await painted()
  const end = view.getBoundingClientRect().bottom
  expect(placeOf(60).bottom).toBeCloseTo(end, 0)
  list.push(...linesOf(61, 62))
  await painted()
  expect(placeOf(62).bottom).toBeCloseTo(end, 0)

  // Scrolling counts from the lower end: 0 shows the newest line, and negative values lead back to
  // older ones.
  view.scrollTop = -700
  await painted()
  const before = placeOf(48).top
  list.push(...linesOf(63, 65))
  await painted()
  expect(placeOf(48).top).toBeCloseTo(before, 0)
  list.unshift(...linesOf(11, 30))
  await painted()
  expect(placeOf(48).top).toBeCloseTo(before, 0)
  for (const id of [20, 40, 64]) list.find((line) => line.id === id)!.height += 130 // pictures that have loaded
  await painted()
  expect(placeOf(48).top).toBeCloseTo(before, 0)
})

it('asks for older lines at its far end, once for each arrival, and when there is too little to scroll', async () => {
  // These three lines are 100, 120 and 40 px high, 260 together, so they don't fill the 400 px and
  // the list has to ask without being scrolled.
  const { list, view, told } = show(linesOf(58, 60))
  await expect.poll(() => told).toHaveLength(1)
  list.unshift(...linesOf(30, 57))
  await painted()
  expect(told).toHaveLength(1)
  for (const arrival of [2, 3]) {
    view.scrollTop = -view.scrollHeight
    await expect.poll(() => told).toHaveLength(arrival)
    // Leaves the far end again, so that the next round counts as a new arrival.
    view.scrollTop = 0
    await painted()
  }
})

it('reads back as far as there are lines, ten at a time', async () => {
  const { list, view, told } = show(linesOf(191, 200))
  // Begins with 191 as the oldest line and ends by adding 1 to 10, after 19 rounds.
  for (let oldest = 191; oldest > 1; oldest -= 10) {
    await expect
      .poll(() => {
        // Scrolls again at each try, as the far end may have moved since the last one.
        view.scrollTop = -view.scrollHeight
        return told.length
      })
      .toBeGreaterThan(0)
    told.length = 0
    list.unshift(...linesOf(oldest - 10, oldest - 1))
    await painted()
  }
  // The assignment yields a negative number, which is truthy, so `&&` goes on to look for the
  // first line.
  await expect
    .poll(() => (view.scrollTop = -view.scrollHeight) && page.getByText('第1行', { exact: true }).query())
    .toBeTruthy()
})

it('lets only the lines near the screen exist, and moves none of them when others come and go', async () => {
  const { list, view, told } = show(linesOf(1, 2000))
  await painted()
  const count = () => view.querySelectorAll('li').length
  // The first line in the document whose lower edge is below the upper edge of the view: the one a
  // reader sees at the top.
  const topLine = () =>
    [...view.querySelectorAll('p')].find(
      (line) => line.getBoundingClientRect().bottom > view.getBoundingClientRect().top,
    )!
  for (const way of [-1, 1]) {
    for (let step = 0; step < 30; step++) {
      const before = topLine()
      const { top } = before.getBoundingClientRect()
      view.scrollTop += way * 300
      await painted()
      // The same element must have moved by exactly the 300 px scrolled, so lines that are added
      // or dropped around it may not shift it.
      expect(before.getBoundingClientRect().top).toBeCloseTo(top - way * 300, 0)
      expect(count()).toBeLessThan(100)
    }
    // New lines come while the view is 9000 px back, so the way down also crosses lines that
    // weren't there on the way up.
    if (way < 0) list.push(...linesOf(2001, 2050))
  }
  while (view.scrollTop > -9000) {
    view.scrollTop -= 2000
    await painted()
  }
  view.scrollTop = -4000 // a swipe that runs faster than the lines come
  await painted()
  // The top line begins at or above the edge of the view, so there is no gap over it after the
  // jump.
  expect(topLine().getBoundingClientRect().top).toBeLessThanOrEqual(view.getBoundingClientRect().top)
  // 2000 lines of 80 px on average are about 160,000 px long, so the far end was never near.
  expect(told).toHaveLength(0)
})

it('gives a typed text back, with its quote, unless it has arrived', async () => {
  openApp('/package2/pages/farmPrivilege/pointsRules')
  await see('积分规则说明')
  let input!: ReturnType<typeof useChatInput<string>>
  // Calls `useChatInput` within a component's setup and hands its result out; the component itself
  // draws nothing.
  mount(defineComponent(() => (input = useChatInput<string>({ room: '', giveUp() {} })) && (() => [])))
  const say = (text: string, quote?: string) => {
    Object.assign(input, { text, quote })
    return input.take()
  }
  say('到了')
  const second = say('几点送', '明天有菜')
  say('谢谢')
  expect(input).toMatchObject({ text: '', quote: undefined })
  input.arrived('到了')
  input.text = '还有'
  // The text goes before what was typed since. Only `ended` raises the doubt, so `isInDoubt` stays
  // false here.
  input.putBack(second)
  expect(input).toMatchObject({ text: '几点送\n还有', quote: '明天有菜', isInDoubt: false })
  // Of the three texts one has arrived and one was put back, so only the last is still on its way
  // and returns.
  expect(input.ended()).toBe(true)
  expect(input).toMatchObject({ text: '谢谢\n几点送\n还有', isInDoubt: true })
  expect(input.ended()).toBe(false)
  // Does nothing, as this text is no longer on its way; otherwise it would stand in the input
  // twice.
  input.putBack(second)
  // Only texts that came back through `ended` leave the input again. This one came through
  // `putBack`, so it stays.
  input.arrived('几点送') // somebody else says the same
  input.arrived('谢谢') // it had been sent after all
  expect(input.text).toBe('几点送\n还有')

  say('这菜真贵 ')
  input.arrived('这菜真*')
  // Without `isLive` a text that matches nothing is ignored, as in the line above. With it, the
  // oldest text on its way counts as arrived, so nothing is left to come back.
  input.arrived('这菜真*', true) // the server has hidden a word
  expect(input.ended()).toBe(false)

  input.text = ''
  say('在吗')
  // `underway` returns a copy, so what is said next isn't part of it and `ended` brings back only
  // the first text.
  const sent = input.underway()
  say('三点到') // on the next connection, while the old one's end is looked into
  expect(input.ended(sent)).toBe(true)
  expect(input.text).toBe('在吗')
})

it('labels what comes after more than half an hour, whatever unit the times are in', () => {
  // Months count from 0, so 2 is March. The date is in local time, like the label.
  const sent = new Date(2024, 2, 5, 9, 7).getTime()
  expect(timeLabel(sent, sent - 1_800_000)).toBe('')
  expect(timeLabel(sent, sent - 1_800_001)).toBe('3月5日 09:07')
  expect(timeLabel(sent / 1000, sent - 60_000)).toBe('')
  expect(timeLabel(sent / 1000, sent - 7_200_000)).toBe('3月5日 09:07')
  // Without an earlier time to compare with there is no label.
  expect(timeLabel(sent)).toBe('')
})
