/*
 * Lays out real cards of known heights in a scrolling box and reads from the page where they have
 * landed. `show` mounts the list, while `cards` and `columns` look at the document afresh at each
 * call, so the tests poll them until the layout has settled. The tests then change the reactive
 * list or the scroll position and compare again. They cover the choice of a column, the limit on
 * drawn cards, a steady view, repeated ids and cards that throw.
 */
import { expect, it, vi } from 'vitest'
import { h, reactive, type FunctionalComponent } from 'vue'
import { mount } from '@/testing/mount'
import Waterfall from './Waterfall.vue'

interface Card {
  id: number
  height: number
  /** Its server has left something out. */
  fault?: 'in the list' | 'in a part'
}
/**
 * A component of its own, so that its error comes from rendering a child and not from the slot
 * function, which throws by itself for 'in the list'.
 */
const Part: FunctionalComponent<{ fault?: unknown }> = ({ fault }) => {
  if (fault) throw new TypeError('a part lacks something')
}

/** A waterfall in a screen of 600 px, with cards of the given heights. */
function show(cards: Card[]) {
  const Screen = {
    render: () =>
      h('div', { style: 'height: 600px; overflow: auto', class: 'screen' }, [
        h(
          Waterfall<Card>,
          { items: cards, itemKey: ({ id }: Card) => id },
          {
            default: ({ item }: { item: Card }) => {
              if (item.fault === 'in the list') throw new TypeError('the row lacks something')
              return h('p', { style: `height: ${item.height}px`, 'data-id': item.id }, [item.id, h(Part, item)])
            },
          },
        ),
      ]),
  }
  mount(Screen)
  return document.querySelector<HTMLElement>('.screen')!
}

/**
 * Takes every card in the document, hidden ones too; callers that want the drawn ones filter with
 * `isVisible`.
 */
const cards = () => [...document.querySelectorAll<HTMLElement>('[data-id]')]
const isVisible = (card: HTMLElement) => getComputedStyle(card).visibility === 'visible'
/** The ids of the drawn cards, column by column, from the top. */
function columns() {
  // Cards with the same left edge form a column. Columns are then sorted by that edge and their
  // cards by their top, so the order of the elements doesn't matter.
  const sides = new Map<number, [top: number, id: number][]>()
  for (const card of cards().filter(isVisible)) {
    const { left, top } = card.getBoundingClientRect()
    sides.set(left, [...(sides.get(left) ?? []), [top, Number(card.dataset.id)]])
  }
  return [...sides].sort(([a], [b]) => a - b).map(([, side]) => side.sort(([a], [b]) => a - b).map(([, id]) => id))
}

it('puts each card under the shorter column, and lets it stay there when another grows or goes', async () => {
  // Card 1 makes the left column 300 high; 2, 3 and 4 bring the right one to 100, 200 and 350, so
  // 5 goes to the left.
  const list = reactive([300, 100, 100, 150, 100].map((height, i) => ({ id: i + 1, height })))
  show(list)
  await expect.poll(columns).toEqual([
    [1, 5],
    [2, 3, 4],
  ])
  // Placed afresh, card 3 would now go left, under 300 instead of 400. It has to stay on the right
  // and only move down.
  list[1]!.height = 400
  await expect.poll(() => cards()[2]!.getBoundingClientRect().top).toBeGreaterThan(400)
  expect(columns()).toEqual([
    [1, 5],
    [2, 3, 4],
  ])
  list.splice(2, 1)
  await expect.poll(columns).toEqual([
    [1, 5],
    [2, 4],
  ])
  // The left column is 300 + 100 = 400 high and the right one 400 + 150 = 550, so the new card
  // goes left.
  list.push({ id: 6, height: 50 })
  await expect.poll(columns).toEqual([
    [1, 5, 6],
    [2, 4],
  ])
})

it('draws only what is near the screen, however long the list is and wherever it is scrolled to', async () => {
  const screen = show(Array.from({ length: 1000 }, (_, id) => ({ id, height: 150 + ((id * 37) % 100) })))
  const isFilled = () => {
    const { top, bottom } = screen.getBoundingClientRect()
    const seen = cards().filter((card) => {
      const place = card.getBoundingClientRect()
      return isVisible(card) && place.top < bottom && place.bottom > top
    })
    // At least four cards must cross the screen, so it isn't blank, and fewer than 60 of the 1000
    // may exist, hidden ones included.
    return seen.length >= 4 && cards().length < 60
  }
  await expect.poll(isFilled).toBe(true)
  for (const part of [0.5, 1, 0.2, 0]) {
    screen.scrollTop = screen.scrollHeight * part
    await expect.poll(isFilled).toBe(true)
  }
  expect(columns()[0]![0]).toBe(0)
})

it('keeps the topmost card where it is while others come above it, and shows those at the beginning', async () => {
  const list = reactive(Array.from({ length: 60 }, (_, id) => ({ id, height: 100 + ((id * 37) % 100) })))
  const screen = show(list)
  // Gives `undefined` for a card that is hidden as well as for one that doesn't exist.
  const topOf = (id: number) => {
    const card = cards().find(({ dataset }) => dataset.id === String(id))
    return card && isVisible(card) ? card.getBoundingClientRect().top : undefined
  }
  await expect.poll(() => topOf(3)).toBeDefined()
  screen.scrollTop = 2000
  const seen = () => cards().filter((card) => isVisible(card) && card.getBoundingClientRect().bottom > 0)
  await expect.poll(() => seen().length).toBeGreaterThan(5)
  // The least id among the cards that reach below the upper edge stands for the topmost one.
  const id = Math.min(...seen().map((card) => Number(card.dataset.id)))
  const places = [topOf(id)]
  // Notes the place at each frame, so that a jump put right one frame later is still found.
  const watch = () => {
    places.push(topOf(id))
    frame = requestAnimationFrame(watch)
  }
  let frame = requestAnimationFrame(watch)
  list.unshift(...Array.from({ length: 41 }, (_, i) => ({ id: 100 + i, height: 150 })))
  // 41 cards of 150 px make each column about 3000 px longer, so the scroll position has to go
  // from 2000 to about 5000 for the view to stand still.
  await expect.poll(() => screen.scrollTop).toBeGreaterThan(4000)
  cancelAnimationFrame(frame)
  // One differing place, or an `undefined` from a frame in which the card was not drawn, makes the
  // sets differ.
  expect(new Set(places)).toEqual(new Set([places[0]]))

  screen.scrollTop = 0
  await expect.poll(() => topOf(100)).toBe(0)
  // At the very top the rule is the reverse: holding card 100 in its place would hide the new one
  // above the edge.
  list.unshift({ id: 99, height: 100 })
  await expect.poll(() => topOf(99)).toBe(0)
})

it('shows a card once that two pages of the list have brought', async () => {
  const list = reactive([1, 2, 3].map((id) => ({ id, height: 100 })))
  show(list)
  await expect.poll(columns).toEqual([[1, 3], [2]])
  // Without the repeated 3 the columns are 200 and 100 high, so 4 goes to the right. A second 3
  // would have taken that place first.
  list.push({ id: 3, height: 100 }, { id: 4, height: 100 })
  await expect.poll(columns).toEqual([
    [1, 3],
    [2, 4],
  ])
})

it('leaves a word in the place of a card that cannot be drawn, until the list brings it anew', async () => {
  const told = vi.spyOn(console, 'error').mockImplementation(() => {})
  const list = reactive<Card[]>([
    { id: 1, height: 100 },
    { id: 2, height: 100, fault: 'in the list' },
    { id: 3, height: 100, fault: 'in a part' },
    { id: 4, height: 100 },
  ])
  const screen = show(list)
  // Counts how often the words occur: text split at them has one piece more than there are
  // occurrences.
  const lost = () => screen.textContent.split('这一条没有显示出来').length - 1
  await expect.poll(() => [columns().flat().sort(), lost()]).toEqual([[1, 4], 2])
  // One report for each card that failed, whichever way it threw.
  expect(told).toHaveBeenCalledTimes(2)
  // Ids 2 and 3 stay the same; new objects without a fault take the place of the old ones.
  list.splice(1, 3, ...[2, 3, 4, 5].map((id) => ({ id, height: 100 })))
  await expect.poll(() => [columns().flat().sort(), lost()]).toEqual([[1, 2, 3, 4, 5], 0])
})
