import {
  clearStore,
  getStore,
  hideToast,
  open,
  openLink,
  openPages,
  relaunch,
  setStore,
  takeStore,
  toast,
} from '@/host'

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

declare module '@/host/storage' {
  interface Stored {
    user_Info: UserInfo
    /** Stored means signed in. */
    user_id: number
    openid: string
    /** Where a sign-in leads back to. */
    enterPage: string
    /** For a moment after a refused token, so that a burst of refusals asks for one sign-in only. */
    isOut: 1
  }
}

export const isSignedIn = () => Boolean(getStore('user_id'))
export const currentToken = () => (getStore('user_Info') || { token: '' }).token

/** What outlives a sign-out, besides what the caller names. */
export const forgetUser = (...alsoKept: 'isOut'[]) => clearStore({ except: ['cap', 'system', ...alsoKept] })

export const isSignInPage = (route: string | undefined) => route?.startsWith('pages/login/') ?? false

/** Asks for a sign-in that leads back to `fullPath`. */
export function openSignIn(fullPath: string) {
  setStore('enterPage', fullPath)
  open('/pages/login/loginOption')
}

/** For an action that needs a user when nobody is signed in; the caller stops its action. */
export function promptLogin() {
  toast('请先登录!', { icon: 'error', duration: 1000 })
  const page = openPages().at(-1)!
  setTimeout(() => {
    hideToast()
    if (openPages().at(-1)?.fullPath === page.fullPath) openSignIn(page.fullPath)
  }, 1000)
}

/** After a sign-in: back to the page that asked for it, else home. */
export function returnToEnterPage() {
  if (!openLink(takeStore('enterPage') || '', 'relaunch')) relaunch('/pages/home/home')
}
