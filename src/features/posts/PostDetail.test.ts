/*
 * Tests the page of one post, above all where things go wrong: double taps, broken connections,
 * and posts or comments that vanish while somebody reads. `answer` bends what one endpoint does:
 * with `lost: true` the request has no effect, with `lost: 'answer'` it is carried out but the
 * page doesn't hear of it. `times: 1` spends that on a single request, so that the next one gets
 * through. Counting records in the world then tells a repeated deed from one that was found again.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { back, listen, open, openPages, transport } from '@/host'
import { openApp, reopenApp, scrollTo, see } from '@/testing'
import { seed } from '../../../sandbox/world'

const address = '/package1/pages/spaceDetail/spaceDetail'
const onScreen = (name: string | RegExp) => page.getByRole('button', { name })
/**
 * The field has to be open already, by way of 想说点什么 or a tap on a comment; whom the text answers
 * depends on which of them it was.
 */
const type = async (text: string) => {
  await page.getByRole('textbox', { name: '说点什么' }).fill(text)
  await onScreen('发送').click()
}
/** The threads on the screen, each as one text. */
const said = () => Array.from(document.querySelectorAll('.thread'), (thread) => thread.textContent!.replace(/\s+/g, ''))

function told(name: 'essayUpdataItem' | 'addCount') {
  const news: unknown[] = []
  onTestFinished(listen(name, (change) => news.push(change)))
  return news
}

it('likes once however often it is tapped, and tells the lists', async () => {
  const { world, answer } = openApp(`${address}?id=32002&index=0`, { as: 'newcomer' })
  const news = told('essayUpdataItem')
  const counts = told('addCount')
  const like = onScreen(/^点赞 \d+$/).last()
  await expect.element(like).toHaveAttribute('aria-pressed', 'false')
  // The delay keeps the first request under way while the second tap comes. Both taps are
  // dispatched without waiting in between, so the button can't have settled before the second.
  answer('/api/likeAdd', { delay: 100 }, { times: 1 })
  like.element().dispatchEvent(new MouseEvent('click', { bubbles: true }))
  like.element().dispatchEvent(new MouseEvent('click', { bubbles: true }))
  await expect.element(like).toHaveAttribute('aria-pressed', 'true')
  expect(world.likes.filter(({ user_id }) => user_id === 1003)).toHaveLength(1)
  expect(news).toEqual([{ name: 'has_like', value: 1, id: 32_002 }])
  expect(counts).toEqual([{ typeName: '点赞', index: '0', num: 1 }])
})

it('shows a typed text with its lines, and lets people talk in threads', async () => {
  openApp(`${address}?id=32002`, { as: 'newcomer' })
  await see(/孩子问：/)
  // The raw text is read because a search by text treats a line break like a space and would pass
  // without it.
  expect(page.getByText(/孩子问：/).element().textContent).toContain('晚饭多吃了一碗。\n孩子问')
  await expect.poll(said).not.toHaveLength(0)
  const { length } = said()
  await onScreen('想说点什么').click()
  await type('第一句')
  await expect.poll(said).toHaveLength(length + 1)
  expect(said()[0]).toMatch(/李小满第一句/)

  await page.getByText('第一句').click()
  await type('回你')
  await expect.element(page.getByText('回你')).toBeVisible()
  await page.getByText('回你').click()
  await expect.element(page.getByText('回复李小满：')).toBeVisible()
  await page.getByRole('textbox', { name: '说点什么' }).fill('再回')
  await reopenApp()
  await expect.element(page.getByText('回复李小满：')).toBeVisible()
  await expect.element(page.getByRole('textbox', { name: '说点什么' })).toHaveValue('再回')
  // After reopening, the thread has to be back before the reply is sent, or the order checked next
  // could not be seen.
  await expect.poll(() => said()[0]).toMatch(/回你/)
  await onScreen('发送').click()
  await expect.poll(() => said()[0]).toMatch(/第一句.*回你.*回复李小满：.*再回/)
  // The heading counts replies too, while `said` counts threads: one comment and two replies make
  // three more. With 4 threads at first it says 7, and 4 again once the comment is deleted, as its
  // replies go with it.
  await expect.element(page.getByRole('heading', { name: `评论(${length + 3})` })).toBeVisible()

  page
    .getByText('第一句')
    .element()
    .dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }))
  await onScreen('确认').click()
  await expect.element(page.getByRole('heading', { name: `评论(${length})` })).toBeVisible()
})

it('keeps what was typed when the line breaks, and finds a comment that had arrived', async () => {
  const { answer, world } = openApp(`${address}?id=32002`, { as: 'newcomer' })
  await onScreen('想说点什么').click()
  answer('/api/commentAdd', { lost: true }, { times: 1 })
  await type('别丢了')
  await see('网络开小差了，请稍后再试')
  await expect.element(page.getByRole('textbox', { name: '说点什么' })).toHaveValue('别丢了')
  // This time the comment is stored though the page gets no answer. It has to be found among the
  // comments and not sent once more, hence exactly one record.
  answer('/api/commentAdd', { lost: 'answer' }, { times: 1 })
  await onScreen('发送').click()
  await expect.poll(() => said()[0]).toMatch(/别丢了/)
  expect(world.comments.filter(({ content }) => content === '别丢了')).toHaveLength(1)

  await page.getByText('别丢了').click()
  answer('/api/commentAdd', { lost: true }, { times: 1 })
  await type('别丢了') // the same words, but an answer
  await see('网络开小差了，请稍后再试')
  await expect.element(page.getByRole('textbox', { name: '说点什么' })).toHaveValue('别丢了')
})

it('keeps what somebody was saying about one post while they read another', async () => {
  // Starts on another page so that `back` has somewhere to return to between the two posts.
  openApp('/agreement/pages/question/question', { as: 'newcomer' })
  const input = page.getByRole('textbox', { name: '说点什么' })
  async function read(id: number) {
    await open(address, { id })
    await onScreen('想说点什么').click()
  }
  await read(32_002)
  await input.fill('还没说完')
  await back()
  await read(32_015)
  await expect.element(input).toHaveValue('')
  await back()
  await read(32_002)
  await expect.element(input).toHaveValue('还没说完')
})

it('says the same thing twice for whoever wants to, also when the first time was long in doubt', async () => {
  const { answer, world } = openApp(`${address}?id=32002`, { as: 'newcomer' })
  const sent = () => world.comments.filter(({ content }) => content === '真好').length
  await onScreen('想说点什么').click()
  answer('/api/commentAdd', { lost: 'answer' }, { times: 1 })
  // As long as the list can't be read either, the page has no way to find out whether the comment
  // arrived. `mend` ends that.
  const mend = answer('/api/commentList', { lost: true })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await type('真好')
  const read = page.getByRole('button', { name: '知道了' })
  // Each poll moves the faked timers on by a second, so the page's long waiting passes quickly
  // until its message shows. Only the timeouts are faked, and they are real again before the test
  // goes on.
  await expect.poll(() => vi.advanceTimersByTimeAsync(1000).then(() => read.elements().length)).toBe(1)
  vi.useRealTimers()
  mend()
  await read.click()
  await onScreen('发送').click()
  await expect.poll(() => said()[0]).toMatch(/真好/)
  // Sending again after the doubt finds the first comment, so there is still one. The same words
  // typed afresh are meant as a second comment and make two.
  expect(sent()).toBe(1)
  await onScreen('想说点什么').click()
  await type('真好')
  await expect.poll(sent).toBe(2)
})

it('no longer answers a comment that was deleted meanwhile, and keeps what was typed', async () => {
  const { world } = openApp(`${address}?id=32015`, { as: 'newcomer' })
  await page.getByText('回复').first().click()
  await see(/^回复\S+：$/)
  // The newest comment stands first on the screen but last in the world, so this is the one whose
  // 回复 was tapped. Its replies are removed with it.
  const { comment_id } = world.comments.filter((one) => one.object_id === 32_015 && !one.parent_id).at(-1)!
  world.comments = world.comments.filter((one) => one.comment_id !== comment_id && one.parent_id !== comment_id)
  await type('说得对')
  await see('该评论已删除')
  await expect.poll(() => page.getByText(/^回复\S+：$/).query()).toBeNull()
  // Sent without typing again: the words must have stayed in the field, now as a comment of their
  // own.
  await onScreen('发送').click()
  await expect.poll(() => said()[0]).toMatch(/说得对/)
})

it('lists every comment once, also after a new one has moved the pages', async () => {
  const world = seed()
  const first = world.comments.filter((one) => one.object_id === 32_015 && !one.parent_id)
  for (const [i, comment] of first.entries()) comment.content = `第${i}条`
  openApp(`${address}?id=32015`, { as: 'newcomer', world })
  await expect.poll(said).not.toHaveLength(0)
  await onScreen('想说点什么').click()
  // The new comment pushes every older one down a place. With n to a page, the nth becomes the
  // first of the next page and would be listed twice if pages were simply joined.
  await type('第新条')
  await expect.poll(() => said()[0]).toMatch(/第新条/)

  const seen = new Set<string>()
  function scrollOn() {
    const now = said().map((text) => /第.+?条/.exec(text)![0])
    expect(new Set(now).size).toBe(now.length)
    for (const one of now) seen.add(one)
    document.querySelector('.page:not([inert]) > .view')!.scrollBy({ top: 400 })
    // Gives 0 until the end of the list shows, so the poll can't succeed early; `seen` gathers
    // comments over all steps of the scrolling. One more than the seeded ones is expected, for the
    // new comment.
    return page.getByText('暂无更多').query() ? seen.size : 0
  }
  await expect.poll(scrollOn).toBe(first.length + 1)
})

it('ends where the service repeats its last comments', async () => {
  const { answer } = openApp(`${address}?id=32015`, { as: 'newcomer' })
  const list = Array.from({ length: 10 }, (_, i) => ({ comment_id: i + 1, user_id: 1002, content: `第${i}条` }))
  // Every page gets the same ten comments, so a list that only stops at an empty page would ask
  // forever. The limit of five requests catches that.
  answer('/api/commentList', { code: 200, data: { list, count: 10 } })
  const send = vi.spyOn(transport, 'send')
  await scrollTo('暂无更多')
  expect(send.mock.calls.filter(([{ url }]) => url.endsWith('/api/commentList')).length).toBeLessThan(5)
})

it('gives a post its first title', async () => {
  const world = seed()
  const post = world.articles.find(({ article_id }) => article_id === 32_017)!
  Object.assign(post, { tittle: '', address: '' })
  openApp(`${address}?id=32017`, { as: 'buyer', world })
  await onScreen('编辑').click()
  await onScreen('编辑内容').click()
  await page.getByRole('textbox', { name: '标题' }).fill('自己的米')
  await onScreen('确认发布').click()
  await expect.poll(() => post.tittle).toBe('自己的米')
})

it('lets the author alone change or delete it, whatever the address says', async () => {
  const { world } = openApp(`${address}?id=32017&isEdit=1`, { as: 'newcomer' })
  // Waits for the loaded page first: `query` looks just once, and on a page still loading a
  // missing button would prove nothing.
  await expect.element(onScreen('关注')).toBeVisible()
  expect(onScreen('编辑').query()).toBeNull()
  expect(world.articles.some(({ article_id }) => article_id === 32_017)).toBe(true)
})

it('leaves with a post that was deleted, and tells the lists', async () => {
  const { world } = openApp(`${address}?id=32017`, { as: 'buyer' })
  const news = told('essayUpdataItem')
  await onScreen('编辑').click()
  await onScreen('删除').click()
  await onScreen('删除').click()
  await see('删除成功')
  expect(world.articles.some(({ article_id }) => article_id === 32_017)).toBe(false)
  expect(news).toEqual([{ name: 'remEssayItem', id: 32_017 }])
  // The post was the first page opened, so there is none to go back to and home takes its place.
  await expect.poll(() => openPages().at(-1)!.route).toBe('pages/home/home')
})

it('shows that a post is gone whose deletion got no answer, and tells the lists', async () => {
  const { answer } = openApp(`${address}?id=32017`, { as: 'buyer' })
  const news = told('essayUpdataItem')
  answer('/api/artDel', { lost: 'answer' }, { times: 1 })
  await onScreen('编辑').click()
  await onScreen('删除').click()
  await onScreen('删除').click()
  await see(/这条动态已被删除/)
  // The lists must hear of it although the request itself seemed to fail.
  expect(news).toEqual([{ name: 'remEssayItem', id: 32_017 }])
})

it('no longer offers a post that its author deleted while somebody read it', async () => {
  const { world } = openApp(`${address}?id=32017`, { as: 'newcomer' })
  // The post has to be on the screen before it is removed from the world, or this would only test
  // opening a missing one.
  await expect.element(onScreen(/^收藏/)).toBeVisible()
  world.articles = world.articles.filter(({ article_id }) => article_id !== 32_017)
  await onScreen(/^点赞/).last().click()
  await see(/这条动态已被删除/)
})

it('says that a post is gone, and asks again for one that did not arrive', async () => {
  const { answer } = openApp(`${address}?id=1`)
  await see(/这条动态已被删除/)
  answer('/api/artDetail', { lost: true }, { times: 1 })
  // Changing the hash opens another post in the running app. Its first request is the one that
  // gets lost, so 再试一次 succeeds.
  location.hash = `#${address}?id=32002`
  await onScreen('再试一次').click()
  await expect.element(page.getByRole('heading', { name: '带孩子下了一次田' })).toBeVisible()
})
