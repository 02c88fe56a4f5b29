/*
 * Holds back the answers to `useHistory` and releases them one by one, so that two readings of the
 * newest page overlap.
 */
import { expect, it } from 'vitest'
import { useHistory } from './history'
import type { ChatMessage } from './messages'

const said = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, i) => ({ id: from + i, text: `${from + i}` }) as ChatMessage)

it('keeps its lines in order when the newest are asked for twice at once', async () => {
  const answers: ((page: ChatMessage[]) => void)[] = []
  const { lines, readNewest } = useHistory<Partial<ChatMessage>>({
    load: () => new Promise((resolve) => answers.push(resolve)),
    arrived() {},
    ending: [{ text: '欢迎' }],
  })
  const texts = () => lines.value.map(({ text }) => text).join(' ')
  /** Twice: the page shows, and the phone has its network again. */
  async function readTwice(page: ChatMessage[]) {
    // Both calls begin with the same count of readings. Whichever is answered second finds it
    // changed and loads once more, so the poll has to go on answering until both are done.
    const done = Promise.all([readNewest(), readNewest()])
    let isOver = false
    void done.then(() => (isOver = true))
    await expect
      .poll(() => {
        answers.shift()?.(page.map((message) => ({ ...message })))
        return isOver
      })
      .toBe(true)
  }
  await readTwice(said(1, 3))
  expect(texts()).toBe('1 2 3 欢迎')
  lines.value.push(...said(4, 5))
  // This page shares 4 and 5 with the lines, so the older ones and the greeting stay and only 6 is
  // added. Without a shared id the page would replace them.
  await readTwice(said(4, 6))
  expect(texts()).toBe('1 2 3 欢迎 4 5 6')
})
