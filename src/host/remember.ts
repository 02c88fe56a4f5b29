import { inject, isRef, onUnmounted, provide, shallowRef, watch, type InjectionKey, type Ref } from 'vue'
import { onShow, usePage } from './pageEvents'
import { leave, pages, reopen, stack, topPage, type Page } from './pages'
import { getStore, removeStore, setStore, takeStore, type Stored, type StoredKey } from './storage'

// Cheap phones throw the app out of memory while somebody takes a photo. It then loads anew with its stack of pages,
// and each finds here what it held.

declare module './storage' {
  interface Stored {
    /** What the open pages held when they were last hidden, by their ids in the browser's history. */
    pageParts: Record<number, KeptPage>
  }
}
interface KeptPage {
  /** In ms. */
  at: number
  parts: Record<string, unknown>
  /** All that it held was sent, and it was about to close. */
  isOver?: boolean
}
type Kept = Stored['pageParts']

/** What a closed window left goes after a day. */
const longest = 86_400_000

interface Part {
  read(): unknown
  /** It was sent with these contents: they must not come back, to be sent again. */
  sent?: string
}
/** The parts of the living pages, by the pages' ids. */
const living = new Map<number, Map<string, Part>>()

const isOpen = (id: number) => [...stack.value, ...pages.value].some((page) => page.id === id)

function update(change: (kept: Kept) => void) {
  const kept = getStore('pageParts') || {}
  const before = JSON.stringify(kept)
  change(kept)
  if (JSON.stringify(kept) !== before) setStore('pageParts', kept)
}

/** Brings what is kept of a page up to date. */
function readInto(kept: KeptPage['parts'], id: number) {
  for (const [name, { read, sent }] of living.get(id) ?? []) {
    const value = read()
    if (JSON.stringify(value) === sent) delete kept[name]
    else kept[name] = value
  }
  return kept
}

/** A page writes only into its own entry. A sign-out takes that away, so that nobody's words reach the next person. */
function writeParts(kept: Kept) {
  for (const [id, parts] of living) {
    const entry = kept[id]
    if (!entry) continue
    entry.at = Date.now()
    readInto(entry.parts, id)
    const isSent = [...parts.values()].some(({ sent }) => sent !== undefined) && !Object.keys(entry.parts).length
    const page = pages.value.find((one) => one.id === id)
    if (page) entry.isOver = isSent && page.isLeaving
  }
}
/** For a part that is stored elsewhere, too, before the page is hidden: after a reload neither is older. */
export const keepParts = () => void (living.size && update(writeParts))

document.addEventListener('visibilitychange', () => document.hidden && keepParts())
addEventListener('pagehide', keepParts)
watch(
  [stack, pages],
  (_, [before]) => {
    const closed = [...before.map(({ id }) => id), ...living.keys()].filter((id) => !isOpen(id))
    for (const id of closed) living.delete(id)
    if (!closed.length) return keepParts()
    update((kept) => {
      for (const id of closed) delete kept[id]
      writeParts(kept)
    })
  },
  { flush: 'post' },
)

/** For whoever comes back to this tab: what its pages hold may have gone by a sign-out in another one. */
export function keepPartsAgain() {
  update((kept) => {
    for (const id of living.keys()) kept[id] ??= { at: 0, parts: {} }
    writeParts(kept)
  })
}

/** Gives a page its entry, with which it may begin to write. */
function begin({ id }: Page) {
  living.set(id, new Map())
  update((kept) => {
    for (const [other, { at }] of Object.entries(kept))
      if (Date.now() - at > longest && !isOpen(Number(other))) delete kept[Number(other)]
    kept[id] ??= { at: Date.now(), parts: {} }
  })
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : value && typeof value === 'object' ? 'record' : '')
/** Whether what was kept can stand in the place of `now`; an older release may have kept something else there. */
const fits = (kept: unknown, now: unknown) => kept !== undefined && kindOf(kept) === kindOf(now ?? kept)

/** Fills a form with what the phone has kept of it, but for what doesn't fit: that stays as it is. */
export function refill<Form extends object>(form: Form, kept: Partial<Form> = {}) {
  for (const [name, value] of Object.entries(kept) as [keyof Form, Form[keyof Form]][])
    if (fits(value, form[name])) form[name] = value
}

const ownerKey: InjectionKey<() => unknown> = Symbol('owner')
/**
 * To be called in a setup whose components hold parts of one thing, such as a purchase: `id` names it, and the parts
 * don't come back for the next one.
 */
export const rememberFor = (id: () => unknown) => provide(ownerKey, id)

/**
 * Keeps a part of the page over a reload: a reactive form, or a ref with a chosen address, a step, an open sheet. To be
 * called in a setup, once the part is what it begins as; true when it came back. What is not there yet must be
 * undefined. What a sheet remembers goes when the sheet closes.
 */
export function remember(partName: string, part: Ref<unknown> | object) {
  const page = usePage()
  const owner = inject(ownerKey, undefined)?.()
  const name = owner === undefined ? partName : `${partName} ${owner}`
  if (!living.has(page.id)) begin(page)
  const found = (getStore('pageParts') || {})[page.id]?.parts[name]
  const isBack = fits(found, isRef(part) ? part.value : part)
  if (isBack && isRef(part)) part.value = found
  else if (isBack) {
    if (Array.isArray(part)) part.length = 0 // it may have begun with more, such as another window's order
    refill(part, found as object)
  }
  living.get(page.id)!.set(name, { read: () => (isRef(part) ? part.value : part) })

  onUnmounted(() => {
    if (!pages.value.includes(page)) return
    living.get(page.id)?.delete(name)
    update((kept) => delete kept[page.id]?.parts[name])
  })
  return isBack
}

/** To be called once what a page holds was sent: after a reload it comes back only as far as it has changed since. */
export function forget({ id }: Page) {
  for (const part of living.get(id)?.values() ?? []) part.sent = JSON.stringify(part.read())
  keepParts()
}

/** What a page holds, also once its user is no longer signed in. */
export const partsOf = ({ id }: Page) => readInto((getStore('pageParts') || {})[id]?.parts ?? {}, id)

/** Opens a page anew, alone, with what it held before; false when there is no such page. */
export const openAgain = (address: string, parts: KeptPage['parts']) =>
  reopen(address, (id) => update((kept) => (kept[id] = { at: Date.now(), parts })))

/** For the start of the app: nobody comes back to the empty form of what they have just sent. */
export function closeFinished() {
  if ((getStore('pageParts') || {})[topPage.value?.id ?? 0]?.isOver) void leave()
}

/** Takes a hand-over in a setup, as `takeStore` does; a reload finds it again. */
export function handed<Key extends StoredKey>(key: Key) {
  const record = shallowRef<Stored[Key]>()
  if (!remember(key, record)) record.value = takeStore(key) || undefined
  return record.value
}

/** Hears what a page above left under this key when it closed. To be called in a setup. */
export function onHandedBack<Key extends StoredKey>(key: Key, take: (value: Stored[Key]) => void) {
  const { isRestored } = usePage()
  if (!isRestored) removeStore(key) // it was left for somebody else
  onShow(async () => {
    if (isRestored) await new Promise((resolve) => setTimeout(resolve)) // the draft comes back first, and is older
    const left = takeStore(key)
    if (left) take(left)
  })
}
