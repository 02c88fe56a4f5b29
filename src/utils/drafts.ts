import { computed, customRef, onMounted, onUnmounted, ref } from 'vue'
import {
  confirm,
  decide,
  getStore,
  leave,
  onHide,
  openPages,
  remember,
  removeStore,
  setStore,
  toast,
  useBackKey,
  usePage,
  type Stored,
} from '@/host'
import { isSignInPage } from './session'

/** A form that is not finished yet, as the device keeps it. Whoever owns a form declares its key in `Stored`. */
export type Draft<Fields> = Fields & { /** Whose it is: nobody else gets to see it. */ user_id: number | '' }
type DraftKey = { [Key in keyof Stored]: Stored[Key] extends Draft<object> ? Key : never }[keyof Stored]
type FieldsOf<Key extends DraftKey> = Omit<Stored[Key], 'user_id'>

interface DraftOptions<Fields> {
  /** The form changes something that is published: it leaves the draft of a new item alone, unless told otherwise. */
  isEdit?: boolean
  /** Whoever leaves the form without saving gives it up; only a sign-in that ends in the middle keeps it. */
  onlyWhenAsked?: boolean
  /** The phone's back key, too, asks before it gives corrections up. */
  guardsEdit?: boolean
  /** Whether a draft is of the same thing as this form, such as of one template. Others don't come back, and stay. */
  fits?: (draft: Fields) => boolean
}

/** For `useDraft`: a whole form, once it differs from what it is now. */
export function whenChanged<Form extends object>(form: Form) {
  const now = JSON.stringify(form)
  return () => (JSON.stringify(form) === now ? undefined : { ...form })
}

/**
 * The draft of a form, to be called in its page's setup. `fields` tells what to keep, or nothing while nothing is filled
 * in. It is kept by itself when the phone's back key closes the form, or another page or app covers it, and stays until
 * the form is published or given up. After a reload the form has its fields back without a question, also an edit.
 */
export function useDraft<Key extends DraftKey>(
  key: Key,
  fields: () => FieldsOf<Key> | undefined,
  { isEdit = false, onlyWhenAsked = false, guardsEdit = false, fits = () => true }: DraftOptions<FieldsOf<Key>> = {},
) {
  const author = getStore('user_id') || ''
  /** Where a form writes by itself that did not go on with the draft: both stay. */
  const beside = `${key}Beside` as Key
  /** What the device keeps as far as this form knows: a sign-in that has ended empties the store. */
  const stored = new Map([beside, key].map((place) => [place, getStore(place)]))
  function find(place: Key) {
    const kept = stored.get(place)
    return kept && (!kept.user_id || kept.user_id === author) ? (kept as FieldsOf<Key>) : undefined
  }
  const found = find(key)
  let place = key
  /** What is kept came from this form, or went into it. */
  let isOwn = false
  const isOver = ref(false)

  /** What the form held when the app was closed; it has asked about drafts then, also when there is nothing in it. */
  let held: { filled?: FieldsOf<Key>; place: Key; isOwn: boolean } | undefined
  let hasBegun = false
  const holding = customRef<typeof held>(() => ({
    get: () => (hasBegun ? { filled: fields(), place, isOwn } : undefined),
    set: (value) => (held = value),
  }))
  if (remember(key, holding)) {
    place = held!.place
    const asKept = JSON.stringify({ ...held!.filled, user_id: author })
    isOwn = held!.isOwn || asKept === JSON.stringify(stored.get(place)) // it was kept right after that
  }

  function put(filled: FieldsOf<Key> | undefined) {
    const draft = filled && ({ ...filled, user_id: author } as Stored[Key])
    stored.set(place, draft ?? '')
    if (draft) setStore(place, draft)
    else removeStore(place)
  }

  function save() {
    const filled = fields()
    if (!filled && !isOwn) return
    isOwn = Boolean(filled)
    put(filled)
  }

  /** For the button that saves it. */
  function saveAndTell() {
    save()
    toast('保存成功!', { icon: 'success' })
  }

  /** An edit that is saved as a draft would replace the draft of something new. */
  const isInTheWay = isEdit && Boolean(found)
  /** Saves it because its user has said so; false when they would rather keep the draft that is in the way. */
  async function saveInstead() {
    const question = '您还有一份没有发布的草稿，要用现在的内容替换它吗？'
    if (isInTheWay && !isOwn && !(await confirm('提示', question))) return false
    save()
    return true
  }

  function take() {
    hasBegun = true
    const kept = held ? held.filled : isEdit ? undefined : found
    if (kept && !fits(kept)) return void (isOwn = false)
    if (!held) isOwn = !isEdit
    return kept
  }

  /** For a form that asks whether to go on with it. */
  async function offer() {
    const chosen = held || isEdit ? held?.filled : await choose()
    hasBegun = true
    return chosen
  }
  async function choose() {
    let question = '是否读取草稿?'
    for (const from of [beside, key]) {
      const kept = find(from)
      if (!kept || !fits(kept)) continue
      isOwn = await confirm('提示', question)
      if (isOwn) {
        place = from
        return kept
      }
      question = '还有一份草稿，是否读取?'
    }
    if (find(key)) place = beside
  }

  /** To be called once the form is published, or given up. A draft that somebody did not go on with stays. */
  function discard() {
    isOver.value = true
    if (isOwn) removeStore(place)
  }

  function keep(isSignedOut: boolean) {
    if (isOver.value) return
    if (!isEdit && (isSignedOut || !onlyWhenAsked)) save()
    if (isSignedOut) for (const [place, draft] of stored) if (draft) setStore(place, draft) // older ones, too
  }
  onHide(() => keep(isSignInPage(openPages().at(-1)?.route)))
  onUnmounted(() => keep(false))

  /** Asks whether to keep the form, then leaves. */
  async function leaveForm() {
    if (fields() || (!isEdit && stored.get(key))) {
      const isKept = await decide('提示', '是否保存当前页面数据?', '存为草稿', '不保存')
      if (isKept === undefined || (isKept && !(await saveInstead()))) return
      if (!isKept) discard()
      if (!isKept && !isEdit) removeStore(key) // also one that the form did not go on with
      isOver.value = true
    }
    leave()
  }
  if (isEdit && guardsEdit) {
    const page = usePage()
    const before = ref<string>()
    onMounted(() => (before.value = held ? '' : JSON.stringify(fields())))
    const isCorrected = () => before.value !== undefined && JSON.stringify(fields()) !== before.value
    useBackKey(
      computed(() => (!isOver.value && isCorrected() && page.view) || null),
      leaveForm,
    )
  }

  return {
    isInTheWay,
    /** For a form that goes on with its draft without a word. */
    take,
    offer,
    save,
    saveAndTell,
    saveInstead,
    discard,
    /** For the back arrow. */
    leave: leaveForm,
  }
}
