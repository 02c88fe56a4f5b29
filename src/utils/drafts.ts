import { onUnmounted } from 'vue'
import { confirm, decide, getStore, leave, onHide, openPages, removeStore, setStore, toast, type Stored } from '@/host'
import { isSignInPage } from './session'
import { storedImage, type MediaResource } from './upload'

/** A form that is not finished yet, as the device keeps it. Whoever owns a form declares its key in `Stored`. */
export type Draft<Fields> = Fields & { /** Whose it is: nobody else gets to see it. */ user_id: number | '' }
type DraftKey = { [Key in keyof Stored]: Stored[Key] extends Draft<object> ? Key : never }[keyof Stored]
type FieldsOf<Key extends DraftKey> = Omit<Stored[Key], 'user_id'>

interface DraftOptions {
  /** The form changes something that is published: it leaves the draft of a new item alone, unless told otherwise. */
  isEdit?: boolean
  /** Whoever leaves the form without saving gives it up; only a sign-in that ends in the middle keeps it. */
  onlyWhenAsked?: boolean
}

/** For `useDraft`: a whole form, once it differs from what it is now. */
export function whenChanged<Form extends object>(form: Form) {
  const now = JSON.stringify(form)
  return () => (JSON.stringify(form) === now ? undefined : { ...form })
}

/**
 * The draft of a form, to be called in its page's setup. `fields` tells what to keep, or nothing while nothing is filled
 * in. It is kept by itself when the phone's back key closes the form, or another page or app covers it, and stays until
 * the form is published or given up.
 */
export function useDraft<Key extends DraftKey>(
  key: Key,
  fields: () => FieldsOf<Key> | undefined,
  { isEdit = false, onlyWhenAsked = false }: DraftOptions = {},
) {
  const author = getStore('user_id') || ''
  /** What the device keeps as far as this form knows: a sign-in that has ended empties the store. */
  let stored = getStore(key)
  const found = stored && (!stored.user_id || stored.user_id === author) ? (stored as FieldsOf<Key>) : undefined
  /** What is kept came from this form, or went into it. */
  let isOwn = false
  let isOver = false

  function save() {
    const filled = fields()
    if (!filled && !isOwn) return
    isOwn = Boolean(filled)
    stored = filled ? ({ ...filled, user_id: author } as Stored[Key]) : ''
    if (stored) setStore(key, stored)
    else removeStore(key)
  }

  function take() {
    isOwn = !isEdit
    return isEdit ? undefined : found
  }

  /** To be called once the form is published, or given up. A draft that somebody did not go on with stays. */
  function discard() {
    isOver = true
    if (isOwn) removeStore(key)
  }

  function keep(isSignedOut: boolean) {
    if (isOver) return
    if (!isEdit && (isSignedOut || !onlyWhenAsked)) save()
    if (isSignedOut && stored) setStore(key, stored) // it may be an older one, which the form did not go on with
  }
  onHide(() => keep(isSignInPage(openPages().at(-1)?.route)))
  onUnmounted(() => keep(false))

  return {
    /** An edit that is saved as a draft would replace the draft of something new. */
    isInTheWay: isEdit && Boolean(found),
    /** For a form that goes on with its draft without a word. */
    take,
    /** For a form that asks whether to go on with it. */
    offer: async () => (!isEdit && found && (await confirm('提示', '是否读取草稿?')) ? take() : undefined),
    save,
    /** For the button that saves it. */
    saveAndTell() {
      save()
      toast('保存成功!', { icon: 'success' })
    },
    discard,
    /** For the back arrow: asks whether to keep the form, then leaves. */
    async leave() {
      if (fields() || (!isEdit && stored)) {
        const isKept = await decide('提示', '是否保存当前页面数据?')
        if (isKept === undefined) return
        if (isKept) save()
        else discard()
        if (!isKept && !isEdit) removeStore(key) // also one that the form did not go on with
        isOver = true
      }
      leave()
    },
  }
}

/**
 * The pictures of a draft. A path on this phone ends with the app, so only those with an address come back; with
 * `showsFailed` the others stand there as failed, to be replaced.
 */
export const keptPictures = (pictures: MediaResource[], showsFailed = false): MediaResource[] =>
  pictures.flatMap((picture) => {
    if (picture.onlinePath) return storedImage(picture.onlinePath)
    return showsFailed ? { ...picture, uploadStatus: 3, uploadProgress: 0, errorMsg: '上传失败' } : []
  })

/** The same for the lists of a form that can only be sent with all its pictures. */
export const keptLists = <Key extends string>(form: Record<Key, MediaResource[]>, lists: Key[]) =>
  Object.fromEntries(lists.map((list) => [list, keptPictures(form[list], true)]))
