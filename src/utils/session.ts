import { ref, watch } from 'vue'
import {
  back,
  clearStore,
  getStore,
  hideToast,
  keepPartsAgain,
  motion,
  onShow,
  onStoredElsewhere,
  open,
  openAgain,
  openLink,
  openPages,
  pages,
  partsOf,
  relaunch,
  removeStore,
  setStore,
  takeStore,
  toast,
  topPage,
  type StoredKey,
} from '@/host'
import { isSameId } from './ids'

/** The signed-in user as the app keeps it. */
export interface UserInfo {
  /** Missing once the mine tab has refreshed the record: ask the key `user_id` instead. */
  user_id?: number
  /** By which the chat server knows the user, where it differs from the user's own id. */
  account_id?: number | string
  user_name: string
  header: string
  mobile: string
  info?: string
  token?: string
}

interface PageOwner {
  user_id: number
  lastPage: number
  /** What the page held, for when they come back to it. */
  parts: ReturnType<typeof partsOf>
}

declare module '@/host/storage' {
  interface Stored {
    user_Info: UserInfo
    /** Stored means signed in. */
    user_id: number
    openid: string
    /** Where a sign-in leads back to. */
    enterPage: string
    /** Whose page that is, where somebody was signed in; nobody else may see it, nor any page up to `lastPage`. */
    enterUser: PageOwner
    /** Whose sign-in has ended by itself, and what the pages of all tabs held: theirs again once they are back. */
    absentUser: { user_id: number; pages: Stored['pageParts'] }
    /** For a moment after a refused token, so that a burst of refusals asks for one sign-in only. */
    isOut: 1
  }
}

export const isSignedIn = () => Boolean(getStore('user_id'))
export const currentToken = () => (getStore('user_Info') || { token: '' }).token

/** Who is signed in, 0 for nobody, looked up whenever the page shows: a sign-in runs out, or somebody else takes the phone. */
export function useViewer() {
  const now = () => getStore('user_id') || 0
  const viewer = ref(now())
  onShow(() => (viewer.value = now()))
  return viewer
}

/** Forgets who is signed in and all that the phone has kept for them, but for what the caller names. */
export const forgetUser = (...alsoKept: StoredKey[]) => clearStore({ except: ['cap', 'system', ...alsoKept] })

export const isSignInPage = (route: string | undefined) => route?.startsWith('pages/login/') ?? false

/** Whose pages this tab still has although their sign-in has ended. */
let absent: Omit<PageOwner, 'parts'> | undefined

/** Whose page is on screen, also once their sign-in has ended, with what it holds; nothing for a guest's. */
function pageOwner(): PageOwner | undefined {
  const user_id = getStore('user_id')
  const last = absent ?? getStore('enterUser')
  const { id } = topPage.value!
  const owner = user_id ? { user_id, lastPage: id } : last && id <= last.lastPage && last
  return owner ? { ...owner, parts: partsOf(topPage.value!) } : undefined
}

/** What this tab has asked for a sign-in for, by the page's id: the store has what any tab has asked for last. */
let asked: { id: number; page: string; owner?: PageOwner } | undefined

/** The next sign-in leads back there: the page's owner, or anybody if it was opened since nobody is signed in. */
export function setEnterPage(fullPath: string, owner = pageOwner()) {
  asked = { id: topPage.value!.id, page: fullPath, owner }
  setStore('enterPage', fullPath)
  if (owner) setStore('enterUser', owner)
  else removeStore('enterUser')
}

/** Asks for a sign-in that leads back to `fullPath`. */
export function openSignIn(fullPath: string) {
  setEnterPage(fullPath)
  open('/pages/login/loginOption')
}

/** Forgets a user whose sign-in has ended by itself, but not what they were doing. */
export function endSignIn(fullPath: string) {
  const owner = pageOwner()
  absent = owner ?? absent
  const user_id = getStore('user_id')
  if (user_id) setStore('absentUser', { user_id, pages: takeStore('pageParts') || {} })
  forgetUser('isOut', 'absentUser', 'drafts', ...(getStore('drafts') || []))
  setEnterPage(fullPath, owner)
}

/** Keeps who has signed in; to whoever comes back, what their pages in other tabs held is there again. */
export function storeUser(user: UserInfo) {
  const last = takeStore('absentUser')
  if (last && isSameId(last.user_id, user.user_id))
    setStore('pageParts', { ...last.pages, ...(getStore('pageParts') || {}) })
  absent = undefined
  setStore('user_Info', user)
  setStore('user_id', user.user_id!)
}

/**
 * Hears who signs in or out in another tab of the browser. What somebody has left open in this one nobody else may see, or
 * send in their own name: it begins at home. Whoever is signed in again by the time they come back finds it as it was.
 */
export function followOtherTabs() {
  let hasChanged = false
  let before: number | undefined
  function look() {
    if (document.hidden) return
    if (!hasChanged) return void (absent || keepPartsAgain()) // another tab throws away what is older than a day
    hasChanged = false
    const owner = before ?? absent?.user_id
    before = undefined
    const user = getStore('user_id')
    const isOwners = !owner || isSameId(owner, user || (getStore('absentUser') || undefined)?.user_id)
    absent = !user && owner && isOwners ? { user_id: owner, lastPage: topPage.value!.id } : undefined
    if (!isOwners) relaunch('/pages/home/home')
    else if (user) goOn()
  }
  const stopListening = onStoredElsewhere('user_id', (last) => {
    if (!hasChanged) before = last // others may have come and gone since
    hasChanged = true
    look()
  })
  document.addEventListener('visibilitychange', look)
  return () => {
    stopListening()
    document.removeEventListener('visibilitychange', look)
  }
}

/** After a sign-in in another tab: nobody has to do it again here. */
function goOn() {
  keepPartsAgain()
  const all = openPages()
  if (!isSignInPage(all.at(-1)?.route)) return
  const others = all.filter(({ route }) => !isSignInPage(route))
  if (others.length) back(all.length - others.length)
  else relaunch('/pages/home/home')
}

let hasDeclined = false
let hasTapped = false
watch(topPage, (_, left) => {
  hasDeclined = motion.value === 'back' && (hasDeclined || isSignInPage(left?.route))
  hasTapped = false
})
addEventListener('click', () => (hasTapped = true), true)
/**
 * Whether the user has come back from a sign-in page, and has tapped nothing since on the page that shows: many read anew
 * as they show, and whoever doesn't want to sign in must be able to go on back.
 */
export const isLeavingSignIn = () => hasDeclined && !hasTapped

/** For an action that needs a user when nobody is signed in; the caller stops its action. */
export function promptLogin() {
  if (isLeavingSignIn()) return
  toast('请先登录!', { icon: 'error', duration: 1000 })
  const page = openPages().at(-1)!
  setTimeout(() => {
    hideToast()
    if (openPages().at(-1)?.fullPath === page.fullPath) openSignIn(page.fullPath)
  }, 1000)
}

/**
 * After a sign-in: back to the page that asked for it, unless it was somebody else's; else home. Whoever was signed in
 * before finds there what they were writing.
 */
export function returnToEnterPage() {
  const stored = { page: takeStore('enterPage') || '', owner: takeStore('enterUser') || undefined }
  const { page, owner } = asked && pages.value.some(({ id }) => id === asked!.id) ? asked : stored
  // It has gone on below the sign-in: a picture has been sent, a message has come back.
  const below = pages.value.filter(({ address, isRestored }) => address === page && !isRestored).at(-1)
  const isBack = owner
    ? isSameId(owner.user_id, getStore('user_id')) && openAgain(page, below ? partsOf(below) : owner.parts)
    : openLink(page, 'relaunch')
  if (!isBack) relaunch('/pages/home/home')
}

/** For what is stored once an answer has come: whether the same person is still signed in as when it was asked for. */
export function sameSignIn() {
  const token = currentToken()
  return () => token === currentToken()
}

/** For what a page leaves to others when it closes: whether nobody else has taken the phone since it was opened. */
export function sameUser() {
  const user = getStore('user_id')
  return () => !user || isSameId(user, getStore('user_id'))
}
