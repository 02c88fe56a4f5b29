import { getStore, relaunch, setStore, toast, toastThen, useOnTop, withLoading } from '@/host'
import { isUnreadable, type ApiResponse } from '@/utils/api'
import { returnToEnterPage, storeUser, type UserInfo } from '@/utils/session'

declare module '@/host/storage' {
  interface Stored {
    /** Somebody has signed in since the discover tab was last seen, which sees by itself who it is: for others that read the storage. */
    isCom: 1
  }
}

/** A person's account and the token of a new sign-in. */
interface LoginResult {
  token?: string
  /** Missing or 0 when the server knows no such account. */
  role_id?: number
  role_info: UserInfo | null
  openid?: string
}
export type Account = LoginResult & { role_info: UserInfo }
interface NewPassword {
  password: string
  sms_code: string
  mobile: string
}

declare module '@/utils/api' {
  interface Services {
    '/api/login/loginPassword': (sent: { mobile: string; password: string }) => LoginResult
    /** Registers whoever is new. */
    '/api/login/loginSms': (sent: { mobile: string; code: string }) => LoginResult
    '/api/login/app/oneClickLogin': (sent: { open_id: string; access_token: string }) => LoginResult
    '/api/login/app/loginWeChat': (sent: { code: string }) => LoginResult
    '/api/login/loginWeChat': (sent: { code: string; mobile: string | 0; unionid: string }) => LoginResult
    '/api/login/registerWeChat': (sent: { openid: string; mobile: string; unionid: string }) => LoginResult
    '/api/login/passwordUpdate': (sent: NewPassword) => void
    '/api/login/retrievePassword': (sent: NewPassword) => void
    '/api/loginSms': (sent: { code: string; mobile: string }) => {
      user_info: UserInfo
      token?: string
      openid?: string
    }
  }
}

/**
 * Waits for the answer to what was sent to sign somebody in. One that can't be read says that the server rests, but counts
 * as lost where `isOnce`: what was sent serves only once.
 */
export const awaitReply = <Data>(sent: Promise<ApiResponse<Data | null>>, isOnce = false) =>
  withLoading(sent).catch((error): ApiResponse<Data | null> => {
    if (isUnreadable(error) && !isOnce) return { code: 0, data: null, message: '' }
    throw error
  })

/** The account in an answer. A service that registers whoever is new need not tell the role. */
export const accountIn = ({ code, data }: ApiResponse<LoginResult | null>, { registers = false } = {}) =>
  code === 200 && data?.role_info?.user_id && (registers || data.role_id) ? (data as Account) : undefined

/** Says why nobody is signed in, unless the client says it: it passes on the messages of codes 400 and 403. */
export function tellRefusal({ code, message }: ApiResponse) {
  if (!code) return toast('服务器维护中，请稍后重试', { duration: 2000 })
  const clientSpeaks = message && (code === 400 || code === 403)
  if (!clientSpeaks) toast((code !== 200 && message) || '登录失败', { mask: true, duration: 1000 })
}

/**
 * Shows the home page to whoever has signed in on this page, or what they were writing when their sign-in ended; who has
 * left it before the answer came stays there.
 */
export function useHome() {
  const isOnTop = useOnTop()
  return () => {
    if (!isOnTop()) toast('登录成功', { icon: 'success', duration: 2000 })
    else if (getStore('enterUser')) returnToEnterPage()
    else relaunch('/pages/home/home')
  }
}

/** Keeps the person who has signed in, and leads back to the page that asked for it. */
export function finishSignIn({ role_info, token, openid = '' }: Account) {
  storeUser({ ...role_info, token })
  setStore('openid', openid)
  setStore('isCom', 1)
  toastThen('登录成功', returnToEnterPage, { icon: 'success', duration: 2000, after: 1000 })
}

/** Signs in and goes on, or says why not. */
export async function signInBy(
  sent: Promise<ApiResponse<LoginResult | null>>,
  { registers = false, isOnce = false } = {},
) {
  const reply = await awaitReply(sent, isOnce)
  const account = accountIn(reply, { registers })
  if (account) finishSignIn(account)
  else tellRefusal(reply)
  return Boolean(account)
}
