import { expect, it } from 'vitest'
import { usePager } from './pager'

it.each<[string, object | null | undefined, string, number]>([
  ['rows', { list: [1, 2] }, 'more', 2],
  ['an answer without its list', { count: 0 }, 'noMore', 0],
  ['an answer that is null', null, 'noMore', 0],
  ['no answer', undefined, 'failed', 0],
])('reads %s', async (_, answer, state, length) => {
  const list = usePager(2, 'list', async () => answer as { list: number[] } | undefined)
  await list.loadMore()
  expect([list.state, list.rows.length]).toEqual([state, length])
})
