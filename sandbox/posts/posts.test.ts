/*
 * Tests likes, comments and the visibility of posts through the sandbox's own fetch, as signed-in
 * people would use them. Each test calls start() for a new world and then posts as buyer, farmer
 * or newcomer. Refusals are read from the code field of the answer.
 */
import { expect, it, vi } from 'vitest'
import { createSandbox, signIn } from '../world.ts'

function start() {
  const { world, fetch } = createSandbox()
  // Signs in once and gives back a function that posts with that token, so one test can switch
  // between people.
  const as = (who: Parameters<typeof signIn>[1]) => {
    const { token } = signIn(world, who)
    return async (path: string, body: object = {}) => {
      const request = new Request(location.origin + path, {
        method: 'POST',
        body: JSON.stringify(body),
        headers: { Authorization: `Bearer ${token}` },
      })
      return (await fetch(request)).json()
    }
  }
  return { world, buyer: as('buyer'), farmer: as('farmer'), newcomer: as('newcomer') }
}

it('counts a like of two people twice and of one once, and tells each their own', async () => {
  const { buyer, newcomer } = start()
  const about = { type: 3, object_id: 32_002 }
  const read = async (who: typeof buyer) => (await who('/api/artDetail', { article_id: 32_002 })).data.article
  // The seed may have given the buyer a like already; taking it away first makes the count read
  // next a firm base.
  await buyer('/api/likeDel', about)
  const { like } = await read(newcomer)
  // Three requests from two people add 2, and the newcomer's likeDel takes 1 away, which leaves
  // like + 1.
  for (const who of [buyer, buyer, newcomer]) await who('/api/likeAdd', about)
  await newcomer('/api/likeDel', about)
  expect(await read(newcomer)).toMatchObject({ like: like + 1, has_like: null })
  expect((await buyer('/api/artList', { target_id: 1001, page_size: 99 })).data.list).toContainEqual(
    expect.objectContaining({ article_id: 32_002, like: like + 1, has_like: 1 }),
  )
})

it('keeps what answered a deleted reply, and takes the thread of a deleted first comment', async () => {
  const { buyer, farmer } = start()
  const about = { type: 3, object_id: 31_004 }
  const list = async () => (await buyer('/api/commentList', about)).data
  const { count } = await list()
  // A reply has type 7 and the id of the comment it answers. The author sent along must not count:
  // the list is expected to show the farmer's own name.
  const answer = async (who: typeof buyer, object_id: number, content: string) =>
    (await who('/api/commentAdd', { type: 7, object_id, content, author: '别人' })).data.comment_id
  const first = (await buyer('/api/commentAdd', { ...about, content: '一' })).data.comment_id
  const reply = await answer(farmer, first, '二')
  await answer(buyer, reply, '三')
  expect((await list()).list[0]).toMatchObject({
    content: '一',
    child: [{ author: '周大山', child: [{ content: '三' }] }],
  })

  expect(await buyer('/api/commentDel', { comment_id: reply })).toMatchObject({ code: 403 })
  await farmer('/api/commentDel', { comment_id: reply })
  // With the middle reply gone, its answer moves up one level instead of vanishing.
  expect((await list()).list[0]).toMatchObject({ content: '一', child: [{ content: '三' }] })
  await buyer('/api/commentDel', { comment_id: first })
  // The count is back where it began only if the remaining answer went with the thread.
  expect((await list()).count).toBe(count)
})

it('lets only the author change, hide or delete a post, and shows a new film to others after a minute', async () => {
  // The clock has to stand still before start(), so that the minute of waiting is moved by hand.
  vi.useFakeTimers({ now: Date.now() })
  const { buyer, newcomer } = start()
  const written = { tittle: '新米', content: '香', image: '/a.png', header: '/a.png' }
  const { article_id } = (await buyer('/api/artAdd', { ...written, cate_id: 5 })).data
  const sees = async (who: typeof buyer, id: number) => (await who('/api/artDetail', { article_id: id })).code === 200
  expect(await sees(newcomer, article_id)).toBe(true)
  for (const path of ['/api/artEdit', '/api/artDel'])
    expect(await newcomer(path, { article_id })).toMatchObject({ code: 403 })
  await buyer('/api/contentLimits', { type: 1, object_id: article_id, show: 0 })
  expect([await sees(newcomer, article_id), await sees(buyer, article_id)]).toEqual([false, true])

  const film = (await buyer('/api/articleAdd', { ...written, cate_id: 2, video: '/a.webm' })).data.article_id
  const films = async (who: typeof buyer, body = {}) =>
    (await who('/api/bodyContent', { cate_id: 2, page_size: 99, ...body })).data.list.map((one: any) => one.article_id)
  // Asked for by create_id, the film is there for its author at once; the general feed leaves it
  // out even for the author until the minute is over.
  expect(await films(buyer, { create_id: 1001 })).toContain(film)
  expect(await films(buyer)).not.toContain(film)
  vi.advanceTimersByTime(61_000)
  expect((await films(newcomer))[0]).toBe(film)
  vi.useRealTimers()
})
