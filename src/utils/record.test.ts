/*
 * Drives `useRecord` with a `read` whose promises are settled by hand, so that answers can arrive
 * out of order. Each read adds an entry to `answers`, whose index is the order of asking.
 */
import { expect, it, vi } from 'vitest'
import { RequestError } from '@/host'
import { useRecord } from './record'

it('keeps what is shown while it is read anew, and lets no late answer win', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const answers: { give: (text?: string) => void; fail: () => void }[] = []
  const read = () =>
    new Promise<string | undefined>((give, fail) =>
      answers.push({ give, fail: () => fail(new RequestError('request:fail timeout')) }),
    )
  const { found, state, load, outdate } = useRecord(read)
  const shown = () => [state.value, found.value]

  const first = load()
  answers[0]!.fail()
  await first
  expect(shown()).toEqual(['failed', undefined])

  // The older load finds that `round` has moved on, drops "old" and gives what is found by then.
  const [late, later] = [load(), load()]
  expect(shown()).toEqual(['loading', undefined])
  answers[2]!.give('new')
  answers[1]!.give('old')
  expect(await Promise.all([late, later])).toEqual(['new', 'new'])

  const failing = load()
  expect(shown()).toEqual(['shown', 'new'])
  answers[3]!.fail()
  expect(await failing).toBeUndefined()
  expect(shown()).toEqual(['shown', 'new'])

  const overtaken = load()
  outdate()
  answers[4]!.give('from before the change')
  // `outdate` makes `load` drop the fifth answer and read again, so the sixth entry appears only
  // after that.
  await expect.poll(() => answers.length).toBe(6)
  answers[5]!.give()
  await overtaken
  expect(shown()).toEqual(['gone', undefined])
})
