import { ref, watch } from 'vue'
import {
  clearStore,
  getStore,
  hideToast,
  motion,
  onShow,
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

/** What outlives a sign-out, besides what the caller names. */
export const forgetUser = (...alsoKept: 'isOut'[]) => clearStore({ except: ['cap', 'system', ...alsoKept] })

export const isSignInPage = (route: string | undefined) => route?.startsWith('pages/login/') ?? false

/** Whose page is on screen, also once their sign-in has ended, with what it holds; nothing for a guest's. */
function pageOwner(): PageOwner | undefined {
  const user_id = getStore('user_id')
  const last = getStore('enterUser')
  const { id } = topPage.value!
  const owner = user_id ? { user_id, lastPage: id } : last && id <= last.lastPage && last
  return owner ? { ...owner, parts: partsOf(topPage.value!) } : undefined
}

/** The next sign-in leads back there: the page's owner, or anybody if it was opened since nobody is signed in. */
export function setEnterPage(fullPath: string, owner = pageOwner()) {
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
  forgetUser('isOut')
  setEnterPage(fullPath, owner)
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
  const page = takeStore('enterPage') || ''
  const owner = takeStore('enterUser')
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
