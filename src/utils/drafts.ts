import { customRef, nextTick, onUnmounted, ref, watch } from 'vue'
import {
  askOnBackKey,
  confirm,
  decide,
  getStore,
  keepParts,
  leave,
  onHide,
  onShow,
  openPages,
  remember,
  removeStore,
  toast,
} from '@/host'
import { isSignInPage } from './session'
import { storedDrafts, type DraftKey, type FieldsOf } from './storedDrafts'

export type { Draft } from './storedDrafts'

interface DraftOptions<Fields> {
  /** Words about this thing, or in this room: they wait there, beside those elsewhere. */
  about?: string
  /** The form corrects something that is published: what has this id. Its correction has a place of its own. */
  isEdit?: boolean
  id?: number | string
  /** Whoever leaves the form without saving gives it up; only a sign-in that ends in the middle keeps it. */
  onlyWhenAsked?: boolean
  /** So it is with corrections, and the phone's back key, too, asks before it gives them up. */
  guardsEdit?: boolean
  /** Whether a draft is of the same thing as this form, such as of one template. Others don't come back, and stay. */
  fits?: (draft: Fields) => boolean
  /** Too little to take the place of another draft by itself. */
  isSlight?: (draft: Fields) => boolean
}

/** For `useDraft`: all that a form holds, once it differs from what it is now. */
export function whenChanged<Fields extends object>(read: () => Fields) {
  const now = JSON.stringify(read())
  return () => (JSON.stringify(read()) === now ? undefined : { ...read() })
}

/**
 * The draft of a form, to be called in its page's setup. `fields` tells what to keep, or nothing while nothing is filled
 * in, or corrected. It is kept by itself when the phone's back key closes the form, or another page or app covers it, and
 * stays until the form is published or given up. After a reload the form has its fields back without a question.
 */
export function useDraft<Key extends DraftKey>(
  key: Key,
  fields: () => FieldsOf<Key> | undefined,
  {
    about,
    isEdit = false,
    id,
    onlyWhenAsked = false,
    guardsEdit = false,
    fits = () => true,
    isSlight = () => false,
  }: DraftOptions<FieldsOf<Key>> = {},
) {
  const isGuarded = isEdit && guardsEdit
  const home = (isEdit ? `${key} ${id}` : about ? `${key} ${about}` : key) as Key
  /** Where a new form writes by itself that did not go on with the draft: both stay. */
  const beside = isEdit || about ? home : (`${key}Beside` as Key)
  const places = new Set([beside, home])
  const drafts = storedDrafts<Key>(places)
  const { find, isOthers } = drafts
  let place = home
  /** What is kept came from this form, or went into it. */
  let isOwn = false
  const isOver = ref(false)

  /** What the form held when the app was closed; it has asked about drafts then, also when there is nothing in it. */
  let held: { filled?: FieldsOf<Key>; place: Key; isOwn: boolean; isKept?: boolean } | undefined
  let hasBegun = false
  const holding = customRef<typeof held>(() => ({
    get: () => (hasBegun ? { filled: fields(), place, isOwn, isKept: drafts.isKnown(place, fields()) } : undefined),
    set: (value) => (held = value),
  }))
  if (remember(about ? home : key, holding)) {
    if (places.has(held!.place)) place = held!.place // other releases may have had others
    isOwn = held!.isOwn || drafts.isStored(place, held!.filled) // it was kept right after that
    if (held!.isKept) drafts.know(place, held!.filled)
  }

  function save() {
    const filled = fields()
    if (!filled && !isOwn) return
    isOwn = Boolean(filled)
    if (filled) drafts.write(place, filled)
    else removeStore(place)
    if (document.hidden) keepParts() // a picture has arrived in the background, where phones close the app
  }

  /** Before it is saved: both drafts stay. */
  function stepAside() {
    if (place === beside || !isOthers(place)) return
    place = beside
    isOwn = false
  }

  /** For the button that saves it. */
  function saveAndTell() {
    stepAside()
    save()
    toast('保存成功!', { icon: 'success' })
  }

  function saveByItself() {
    const filled = fields()
    if (filled && drafts.hasChanged(place) && drafts.isKnown(place, filled)) return // what is there is newer
    stepAside()
    const other = isOwn ? undefined : find(place)
    if (!filled || !other || !isSlight(filled) || isSlight(other)) save()
  }

  function take() {
    hasBegun = true
    if (!held && !find(home) && find(beside)) place = beside
    const kept = held ? held.filled : find(place)
    if (kept && !fits(kept)) return void (isOwn = false)
    if (!held) isOwn = Boolean(kept)
    return kept
  }

  /**
   * Fills in what waits, also when another page about the same thing, such as a second chat with a farm, has gone on with
   * it or has sent it. In another window both may have been typed.
   */
  function follow(fill: (kept?: FieldsOf<Key>) => void) {
    fill(take())
    const asText = (words?: FieldsOf<Key>) => JSON.stringify(words ?? '')
    let left = held ? undefined : asText(fields())
    onHide(() => (left = asText(fields())))
    onShow(async () => {
      await nextTick() // the page that showed before has kept its own
      const kept = find(home)
      if (asText(fields()) !== left || asText(kept) === left) return
      if (kept && fields() && !drafts.isOfThisWindow(home)) return
      isOwn = Boolean(kept)
      fill(kept)
    })
  }

  /** For a form that asks whether to go on with it. */
  async function offer() {
    const chosen = held ? held.filled : await choose()
    hasBegun = true
    return chosen
  }
  async function choose() {
    let question = '是否读取草稿?'
    for (const from of places) {
      const kept = find(from)
      if (!kept || !fits(kept)) continue
      isOwn = await confirm('提示', question)
      if (isOwn) {
        place = from
        return kept
      }
      question = '还有一份草稿，是否读取?'
    }
    if (find(home)) place = beside
  }

  /** To be called once the form is published, or given up. Another draft of something new stays. */
  function discard() {
    isOver.value = true
    if ((isOwn || isEdit) && !isOthers(place)) removeStore(place)
  }

  function keep(isSignedOut: boolean) {
    if (isOver.value || (drafts.hasAuthorChanged() && getStore(place))) return
    if (isSignedOut || !(onlyWhenAsked || isGuarded)) saveByItself()
  }
  onHide(() => keep(false))
  watch(
    () => isSignInPage(openPages().at(-1)?.route), // also above a page that covers the form
    (isSignedOut) => isSignedOut && keep(true),
  )
  onUnmounted(() => keep(false))

  /** Asks whether to keep the form, then leaves. */
  async function leaveForm() {
    const hasOlder = () => Boolean(find(home)) && !isOthers(home)
    if (fields() || hasOlder()) {
      const isKept = await decide('提示', '是否保存当前页面数据?', '存为草稿', '不保存')
      if (isKept === undefined) return
      if (isKept) {
        stepAside()
        save()
      } else {
        discard()
        if (hasOlder()) removeStore(home) // also one that the form did not go on with
      }
      isOver.value = true
    }
    leave()
  }
  if (isGuarded) askOnBackKey(() => !isOver.value && Boolean(fields()), leaveForm)

  return {
    /** For a form that goes on with its draft without a word. */
    take,
    follow,
    offer,
    /** For one that asks only before a correction takes the place of what is published. */
    resume: async (fill: (kept?: FieldsOf<Key>) => void) => fill(isEdit ? await offer() : take()),
    save,
    saveByItself,
    saveAndTell,
    discard,
    /** For the back arrow. */
    leave: leaveForm,
  }
}
