/*
 * Checks the search page: its history, its suggestions and the way to the results. A visitor's
 * words are kept in the device's store, those of a signed-in user in the world, and the tests read
 * whichever applies. Requests are watched by wrapping transport.send, and answers are delayed or
 * lost to see how typing and loading behave meanwhile.
 */
import { expect, it } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import { back, getStore, open, openPages, transport } from '@/host'
import { openApp } from '@/testing'

const field = () => page.getByRole('searchbox')
const button = (name: string) => page.getByRole('button', { name, exact: true })
const top = () => openPages().at(-1)!
/**
 * Builds the expected address with URLSearchParams, so that words with spaces, signs or emoji are
 * compared in their encoded form.
 */
const resultsOf = (word: string) =>
  expect
    .poll(() => top().fullPath)
    .toBe(`/package2/pages/search/searchInfo?${new URLSearchParams({ searchKey: word })}`)
/**
 * The stored words, oldest first; a store without a history counts as an empty list.
 */
const remembered = () => (getStore('history') || []).map(({ key_word }) => key_word)

it('keeps the last ten words of a visitor on the device', async () => {
  const words = Array.from({ length: 10 }, (_, i) => ({ key_word: `词${i}`, his_id: i }))
  openApp('/package2/pages/search/search', { stored: { history: words } })
  await expect.element(field()).toHaveFocus()

  // Blanks alone are no search: the page must stay where it is and remember nothing.
  await userEvent.keyboard('   {Enter}')
  expect(top().route).toBe('package2/pages/search/search')

  // Signs that have a meaning in an address, and an emoji, must all survive the way there and
  // back. The blanks typed around them are cut off.
  const odd = 'A&B 100% +#?/"😀'
  await field().fill(`  ${odd} `)
  await userEvent.keyboard('{Enter}')
  await resultsOf(odd)
  await expect.element(page.getByText(odd).last()).toBeVisible()
  await back()
  await expect.element(field()).toHaveValue(odd)
  await button('词1').click()
  await resultsOf('词1')
  // From 词0 to 词9, the odd word pushes out 词0. Then 词1 is searched again and moves to the end
  // rather than being listed twice: 词2 to 词9, the odd word, 词1, ten in all.
  expect(remembered()).toEqual([...words.slice(2).map(({ key_word }) => key_word), odd, '词1'])

  await back()
  await button('清空搜索记录').click()
  await button('确定').click()
  await expect.element(page.getByText('暂无搜索历史')).toBeVisible()
  expect(remembered()).toEqual([])
})

it('shows the history that the server keeps, and empties it there', async () => {
  const { world } = openApp('/package2/pages/search/search', { as: 'buyer' })
  await button('老川茶').click()
  await resultsOf('老川茶')
  await expect.element(page.getByText('热门商品')).toBeVisible()
  await expect.poll(() => world.searches.at(-1)!.key_word).toBe('老川茶')
  await back()
  // The page offers this word already before the search; the second button is the history's.
  await expect.poll(() => button('老川茶').all().length).toBe(2)
  // For a signed-in user nothing may be left on the device as well.
  expect(getStore('history')).toBe('')

  await button('清空搜索记录').click()
  await button('确定').click()
  await expect.element(page.getByText('清除成功')).toBeVisible()
  expect(world.searches).toEqual([])
})

it('asks for suggestions when the typing pauses, and drops those for another text', async () => {
  const { answer } = openApp('/package2/pages/search/search')
  const asked: string[] = []
  const { send } = transport
  transport.send = async (request) => {
    // A request's body can be read once, so a copy is read here and the original is sent on.
    if (request.url.endsWith('/searchList')) asked.push((await request.clone().json()).name)
    return send(request)
  }
  // The answer for 蛋 is held for a second, long enough for the text to change before it comes.
  answer('/api/ma/common/searchList', { delay: 1000, code: 200, data: { goods: [{ name: '迟到的' }] } }, { times: 1 })
  await field().fill('蛋')
  await expect.poll(() => asked).toEqual(['蛋'])
  const input = field().element() as HTMLInputElement
  // Both texts are set within one turn, without a pause between them, so mi must never be asked
  // for.
  for (const text of ['mi', '新米']) {
    input.value = text
    input.dispatchEvent(new Event('input', { bubbles: true })) // at once, also on a busy machine
  }
  await expect.element(button('再生稻新米')).toBeVisible()
  // Leaves time for a further request or the late answer to turn up; neither may show.
  await new Promise((resolve) => setTimeout(resolve, 600))
  expect(asked).toEqual(['蛋', '新米'])
  await expect.element(button('迟到的')).not.toBeInTheDocument()

  await button('再生稻新米').click()
  await resultsOf('再生稻新米')
  await back()
  await button('清空').click()
  await expect.element(page.getByText('热门搜索')).toBeVisible()
})

it('can be used and tried again without a connection', async () => {
  const history = [{ key_word: '腊肉', his_id: 1 }]
  // Starts on another page so that the lost answer is in place before the search page opens and
  // asks.
  const { answer } = openApp('/package2/pages/search/moreSearch', { stored: { history } })
  answer('/api/search', { lost: true }, { times: 1 })
  open('/package2/pages/search/search')
  // The history comes from the device, so it has to show although the request was lost.
  await expect.element(button('腊肉')).toBeVisible()
  await button('没有加载出来，点这里再试').click()
  await expect.element(button('新米')).toBeVisible()
})

it('suggests goods for words that an input method has composed', async () => {
  openApp('/package2/pages/search/search')
  await expect.element(field()).toHaveFocus()
  // The cast is there because the session's type doesn't offer these commands of the browser's
  // debugging protocol.
  const keyboard = cdp() as unknown as { send(what: string, how: object): Promise<void> }
  // Leaves dao as an unfinished composition with the cursor behind its third letter. The next
  // command commits 稻 in its place, and suggestions have to follow from that text.
  await keyboard.send('Input.imeSetComposition', { text: 'dao', selectionStart: 3, selectionEnd: 3 })
  await keyboard.send('Input.insertText', { text: '稻' })
  await expect.element(field()).toHaveValue('稻')
  await expect.element(button('崇禾稻鸭香米')).toBeVisible()
})
