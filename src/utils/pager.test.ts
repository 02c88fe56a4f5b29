/*
 * Drives the pager with small loaders in place of a server, and checks its state and rows after
 * each step. The cases cover how answers are read, how a list ends, and what a reload does after a
 * refusal, in one request, or while somebody waits at the end.
 */
import { expect, it } from 'vitest'
import { listIn, untilEmpty, usePager, type PageRequest } from './pager'

it.each<[string, object | null | undefined, string, number]>([
  ['rows', { list: [1, 2] }, 'more', 2],
  ['an answer without its list', { count: 0 }, 'noMore', 0],
  ['an answer that is null', null, 'noMore', 0],
  ['no answer', undefined, 'failed', 0],
])('reads %s', async (_, answer, state, length) => {
  const list = usePager(2, async () => listIn(answer as { list: number[] } | undefined, 'list'))
  await list.loadMore()
  expect([list.state, list.rows.length]).toEqual([state, length])
})

// A reload forgets the last answer before it compares, so the same first page counts as new rows
// again.
it('goes on after a short page until nothing comes, and ends when a server repeats itself', async () => {
  const pages = [[1], [2, 3], []]
  const short = usePager(2, async ({ current_page }) => untilEmpty(pages[current_page]))
  for (const state of ['more', 'more', 'noMore']) {
    await short.loadMore()
    expect(short.state).toBe(state)
  }
  expect(short.rows).toEqual([1, 2, 3])

  const same = usePager(2, async () => [1, 2, 3])
  await same.loadMore()
  await same.loadMore()
  expect([same.state, same.rows]).toEqual(['noMore', [1, 2, 3]])
  await same.reload()
  expect(same.rows).toEqual([1, 2, 3])
})

it('keeps all its pages when they could not be read anew, and asks for all of them again', async () => {
  let isRefused = false
  const list = usePager(1, async ({ current_page }) => (isRefused ? undefined : [current_page]))
  for (let page = 0; page < 3; page++) await list.loadMore()
  isRefused = true
  await list.reload()
  // The second reload still asks for three pages, since a refusal leaves the page count alone. The
  // loadMore below then repeats pages 0 to 2, not page 3.
  await list.reload()
  expect([list.state, list.rows]).toEqual(['failed', [0, 1, 2]])
  isRefused = false
  await list.loadMore()
  expect([list.state, list.rows]).toEqual(['more', [0, 1, 2]])
})

it('reads all that is shown anew by one request, where a list wants it so', async () => {
  const asked: PageRequest[] = []
  const load = async (page: PageRequest) => {
    asked.push(page)
    return page.current_page ? [] : Array.from({ length: page.page_size }, (_, i) => i)
  }
  const list = usePager(2, load, { inOne: true })
  await list.loadMore()
  await list.loadMore()
  await list.reload()
  // Two pages of 2 are reread as one page of 4. The list had ended, so page 2 is asked for as
  // well, in the usual size.
  expect(asked.slice(2)).toEqual([
    { current_page: 0, page_size: 4 },
    { current_page: 2, page_size: 2 },
  ])
  expect(list.rows).toHaveLength(4)
})

it('goes on for whoever has reached its end while it was read anew', async () => {
  const list = usePager(2, async ({ current_page }) => [current_page, current_page + 0.5])
  await list.loadMore()
  const reloaded = list.reload()
  // This asks for nothing while the reload runs; it only notes that somebody waits, and the reload
  // then fetches page 1 without being awaited, hence the poll.
  void list.loadMore()
  await reloaded
  await expect.poll(() => list.rows).toEqual([0, 0.5, 1, 1.5])
  await list.reload()
  expect([list.state, list.rows.length]).toEqual(['more', 4])
})
