/*
 * Takes drafts through the ways a form can be left, covered, reloaded or given up, partly in the
 * app's own forms and partly in small components that call `useDraft` in their setup. Each test
 * starts the app with `openApp` and then plays the other side by writing to the store directly:
 * another window, another user or an older release. Mounting a component again stands for the form
 * after a reload or a return. User ids decide much here: the buyer's drafts carry 1001 and the
 * farmer's 1002, and a draft with the other id must be neither shown nor removed.
 */
import { defineComponent, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { back, getStore, open, openPages, refill, setStore, topPage, type Address, type Stored } from '@/host'
import { openApp, see } from '@/testing'
import { mount } from '@/testing/mount'
import { useDraft } from './drafts'
import { openSignIn, returnToEnterPage } from './session'

it('leaves no draft of what was sent after a reload, also when a picture had arrived under another page', async () => {
  openApp('/package2/pages/farmPrivilege/pointsRules')
  await see('积分规则说明')
  const text = ref('')
  let draft!: ReturnType<typeof useDraft<'comment'>>
  const begin = () =>
    mount(
      defineComponent(() => {
        draft = useDraft('comment', () => ({ text: text.value }))
        text.value = draft.take()?.text ?? ''
        return () => []
      }),
    )
  begin()
  text.value = 'on its way'
  await open('/agreement/pages/question/question')
  await expect.poll(() => getStore('comment')).toMatchObject({ text: 'on its way' })
  // The form is covered already, so no hiding saves this text. The store still has the older
  // words, and only what is kept on `pagehide` can bring these back.
  text.value = 'arrived'
  dispatchEvent(new Event('pagehide'))
  await back()
  // The new form gets back the held text together with `isOwn`. Without that mark `discard` would
  // take the stored text, which differs from the held one, for a draft that isn't its own and
  // leave it there.
  begin()
  expect(text.value).toBe('arrived')
  draft.discard()
  expect(getStore('comment')).toBe('')
})

it('leaves no draft of a form that a picture had reached below the sign-in, or in the background', async () => {
  openApp('/agreement/pages/question/question', { as: 'farmer' })
  await open('/package2/pages/create/imagetext/imagetext')
  const title = page.getByPlaceholder('请输入动态标题')
  await title.fill('半篇')
  const field = title.element() as HTMLInputElement
  openSignIn(openPages().at(-1)!.fullPath)
  await expect.poll(() => getStore('articleAdd')).toMatchObject({ tittle: '半篇' })
  // The sign-in page lies on top, so the value is set on the element found earlier, and the input
  // event is sent by hand to tell the form.
  field.value = '更多'
  field.dispatchEvent(new Event('input'))
  returnToEnterPage()
  await expect.poll(openPages).toHaveLength(1)
  await expect.element(title).toHaveValue('更多')
  await page.getByRole('button', { name: '首页' }).last().click()
  await page.getByRole('button', { name: '不保存' }).click()
  await expect.poll(() => openPages()[0]!.route).toBe('pages/home/home')
  expect(getStore('articleAdd')).toBe('')

  const text = ref('半篇')
  let draft!: ReturnType<typeof useDraft<'comment'>>
  const setup = () => {
    draft = useDraft('comment', () => ({ text: text.value }))
    // Until `take` has run, `hasBegun` is false and the form hands over nothing to be held, so
    // `pagehide` below would keep no text.
    draft.take()
    return () => []
  }
  mount(defineComponent(setup))
  dispatchEvent(new Event('pagehide'))
  // `save` calls `keepParts` only while the document is hidden. No second `pagehide` follows, so
  // without that call the kept parts would still hold the text from before.
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  text.value = '更多'
  draft.saveByItself()
  hidden.mockRestore()
  expect(JSON.stringify(getStore('pageParts'))).toContain('更多') // phones close the app without a word
})

it('gives a visitor’s draft back without saying whose it is, as forms send all that they hold', () => {
  openApp('/agreement/pages/question/question', { as: 'buyer' })
  setStore('comment', { text: '好看', user_id: '' })
  const kept = vi.fn()
  // Setup passes the draft to the spy and returns an empty render. The user id in the store serves
  // to tell whose draft it is, and must not get into the fields.
  mount(defineComponent(() => (kept(useDraft('comment', () => undefined).take()), () => [])))
  expect(kept).toHaveBeenCalledWith({ text: '好看' })
})

it('takes over what an older release has kept as far as it fits, and keeps it in its own place', () => {
  openApp('/agreement/pages/question/question', { as: 'buyer' })
  // "newsDraft" is not among the places of this form, which are "comment" and "commentBeside". So
  // the text is taken over, but the place stays "comment", and saving writes there.
  const parts = { comment: { filled: { text: '好看' }, place: 'newsDraft', isOwn: true } }
  setStore('pageParts', { [topPage.value!.id]: { at: Date.now(), parts } })
  const form = { text: '', pictures: [] as string[], place: { name: '' } }
  const begin = () => {
    const draft = useDraft('comment', () => ({ text: form.text }))
    // The list comes as text and the object as null, which don't fit the form. `refill` has to
    // keep the form's own values for them and take only the text.
    refill<object>(form, { ...draft.take(), pictures: 'a.png,b.png', place: null })
    draft.save()
    return () => []
  }
  mount(defineComponent(begin))
  expect(form).toMatchObject({ text: '好看', pictures: [], place: { name: '' } })
  expect([getStore('comment'), getStore('newsDraft')]).toEqual([{ text: '好看', user_id: 1001 }, ''])
})

it('neither replaces nor throws away what another window, or somebody else, has written meanwhile', () => {
  openApp('/agreement/pages/question/question', { as: 'buyer' })
  const elsewhere = (text: string, user_id = 1001) => setStore('comment', { text, user_id })
  const begin = () => {
    const text = ref('')
    let draft!: ReturnType<typeof useDraft<'comment'>>
    const setup = () => {
      draft = useDraft('comment', () => (text.value ? { text: text.value } : undefined))
      text.value = draft.take()?.text ?? ''
      return () => []
    }
    mount(defineComponent(setup))
    return { text, draft }
  }
  const first = begin()
  // The form has begun with an empty store, so it owns nothing. As the draft that appears now is
  // another user's, `saveByItself` steps aside and writes to "commentBeside".
  elsewhere('他的', 1002)
  first.text.value = '第一个'
  first.draft.saveByItself()
  expect(getStore('comment')).toMatchObject({ text: '他的' })
  // For this user nothing is found at home, so `take` goes on with the draft beside it. Discarding
  // then removes that one only.
  const next = begin()
  expect(next.text.value).toBe('第一个')
  next.draft.discard()

  elsewhere('第二个')
  const same = begin()
  // This form took the text before it was changed here. It still holds the words it knows while
  // the store has newer ones, so saving returns early, and discarding must not remove them either.
  elsewhere('第二个，改过')
  same.draft.saveByItself()
  same.draft.discard()
  expect(getStore('comment')).toMatchObject({ text: '第二个，改过' })
})

it('leaves what somebody is saying when they say something else there in another window', async () => {
  openApp('/agreement/pages/question/question', { as: 'buyer' })
  const text = ref('')
  const setup = () => {
    const draft = useDraft('comment', () => (text.value ? { text: text.value } : undefined), { about: '3/1' })
    draft.follow((kept) => void (text.value = kept?.text ?? ''))
    return () => []
  }
  mount(defineComponent(setup))
  text.value = '这边'
  await open('/package2/pages/farmPrivilege/pointsRules')
  await see('积分规则说明')
  // The place of a draft with `about` is the key, a space and those words. The cast is needed
  // because such a composed key is not among the typed ones.
  setStore('comment 3/1' as 'comment', { text: '那边', user_id: 1001 })
  await back()
  // Showing the page again starts work that waits a tick. Polling for an unchanged text would pass
  // at once, so the test gives a wrong refill time to happen first.
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(text.value).toBe('这边')
})

it('neither asks about a draft of somebody else who uses the phone, nor throws it away', async () => {
  const draft = { tittle: '他的', content: '', user_id: 1001 }
  openApp('/agreement/pages/question/question', { as: 'farmer', stored: { articleAdd: draft as never } })
  await open('/package2/pages/create/imagetext/imagetext')
  await expect.element(page.getByPlaceholder('请输入动态标题')).toHaveValue('')
  await page.getByRole('button', { name: '返回' }).last().click()
  await expect.poll(openPages).toHaveLength(1)
  expect(getStore('articleAdd')).toEqual(draft)

  await open('/package2/pages/create/imagetext/imagetext')
  await page.getByPlaceholder('请输入动态标题').fill('我的')
  await page.getByRole('button', { name: '返回' }).last().click()
  await page.getByRole('button', { name: '不保存' }).click()
  await expect.poll(openPages).toHaveLength(1)
  // Giving up one's own words goes through `discard` and the look for an older draft. Both have to
  // pass over the one with the other user's id.
  expect(getStore('articleAdd')).toEqual(draft)
})

it('asks before the phone’s back key gives up corrections, and stays when it is pressed again', async () => {
  const article = {
    article_id: 1,
    tittle: '旧的',
    content: '旧的',
    address: '',
    header: '',
    image: '',
    cate_id: 1,
    type: 1,
  }
  openApp('/agreement/pages/question/question', { as: 'farmer' })
  const title = page.getByPlaceholder('请输入动态标题')
  const question = page.getByText('是否保存当前页面数据?')
  const correct = async () => {
    setStore('articleDetail', JSON.stringify(article))
    await open('/package2/pages/create/imagetext/imagetext', { edit: 1 })
    await expect.element(title).toHaveValue('旧的')
  }
  await correct()
  // Nothing is corrected yet, so `fields` gives nothing and the key leaves without a question.
  history.back()
  await expect.poll(openPages).toHaveLength(1)

  await correct()
  await title.fill('新的')
  history.back()
  await expect.element(question).toBeVisible()
  await expect.poll(() => location.hash.slice(1)).toBe(openPages().at(-1)!.fullPath) // a press before that would get lost
  // Pressing again closes the question without an answer. `decide` then gives undefined, and
  // `leaveForm` returns before it saves, discards or leaves.
  history.back()
  await expect.element(question).not.toBeVisible()
  await expect.element(title).toHaveValue('新的')
  history.back()
  await page.getByRole('button', { name: '不保存' }).click()
  await expect.poll(openPages).toHaveLength(1)

  await correct()
  await title.fill('又新的')
  await open('/package2/pages/farmPrivilege/pointsRules')
  await open('/pages/login/loginOption') // the sign-in has ended on a page above
  // Being covered by the rules page did not save this guarded correction; the sign-in on top did.
  // The draft of a correction lies under the key and the id, here "articleAdd 1".
  await expect.poll(() => getStore('articleAdd 1' as 'articleAdd')).toMatchObject({ tittle: '又新的' })
})

const [image, area_id] = ['/static/logo.png', '510000,510100,510184']
// Each row has the form's address, the store key of its drafts, the key through which the
// published thing is handed over, and further fields for that form.
it.each<[Address, keyof Stored, keyof Stored, edited: object]>([
  ['/package2/pages/activity/release/release', 'releaseAdd', 'activeDetail', { area_id, start_time: 1, end_time: 2 }],
  ['/package2/pages/create/imagetext/imagetext', 'articleAdd', 'articleDetail', { cate_id: 1, type: 1, type_id: 1 }],
  ['/package2/pages/create/trends/trends', 'trendsAdd', 'space', { book: [] }],
  ['/package2/pages/create/video/video', 'videoAdd', 'videoDetail', { video: '/media/field.mp4' }],
])('offers a correction at %s where that thing is edited, and nowhere else', async (form, key, handedOver, more) => {
  const draft = { tittle: '新的', content: '新的', user_id: 1002 }
  openApp('/agreement/pages/question/question', { as: 'farmer', stored: { [key]: draft } })
  const field = page.getByRole('textbox').first()
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  const edit = (id: number) => {
    // The same number goes under all three id names, so that one object serves every form in the
    // table.
    const ids = { activity_id: id, article_id: id, trends_id: id }
    const published = { tittle: '旧的', content: '旧的', address: '', header: image, image, ...ids, ...more }
    setStore(handedOver, JSON.stringify(published))
    return open(form, { edit: 1 })
  }
  // Without an answer no question may appear: it would hold the form open, and the wait for a
  // single page would fail.
  const leave = async (answer?: string) => {
    await tap('返回')
    if (answer) await tap(answer)
    await expect.poll(openPages).toHaveLength(1)
  }
  await edit(1)
  await field.fill('改过的')
  await leave('存为草稿')
  // The saved correction lies under the key with id 1. Id 2 has a place of its own, so the form
  // shows what is published.
  await edit(2)
  await expect.element(field).toHaveValue('旧的')
  await leave()
  await edit(1)
  await see('是否读取草稿?')
  await tap('确认')
  await expect.element(field).toHaveValue('改过的')
  await leave('不保存')
  await edit(1)
  await expect.element(field).toHaveValue('旧的')
  await leave()
  // The draft of something new lies under the plain key. Saving, reading and giving up corrections
  // must not have touched it.
  expect(getStore(key)).toEqual(draft)
})
