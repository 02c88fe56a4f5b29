import { defineComponent, ref } from 'vue'
import { expect, it } from 'vitest'
import { back, getStore, open } from '@/host'
import { openApp, see } from '@/testing'
import { mount } from '@/testing/mount'
import { useDraft } from './drafts'

it('leaves no draft of what was sent after a reload, also when a picture had arrived under another page', async () => {
  openApp('/package2/pages/farmPrivilege/pointsRules')
  await see('积分规则说明')
  const text = ref('')
  let draft!: ReturnType<typeof useDraft<'comment'>>
  const begin = () =>
    mount(
      defineComponent(() => {
        draft = useDraft('comment', () => ({ about: '', text: text.value }))
        text.value = draft.take()?.text ?? ''
        return () => []
      }),
    )
  begin()
  text.value = 'on its way'
  await open('/agreement/pages/question/question')
  await expect.poll(() => getStore('comment')).toMatchObject({ text: 'on its way' })
  text.value = 'arrived'
  dispatchEvent(new Event('pagehide'))
  await back()
  begin()
  expect(text.value).toBe('arrived')
  draft.discard()
  expect(getStore('comment')).toBe('')
})
