import {
  DeviceError,
  getStore,
  hideLoading,
  openPages,
  relaunch,
  removeStore,
  request,
  RequestError,
  setStore,
  toast,
  type Reply,
} from '@/host'
import { currentToken, forgetUser, isSignInPage, openSignIn } from './session'
import { settings } from './settings'

/** What every answer of the main server looks like. */
export interface ApiResponse<Data = unknown> {
  code: number
  data: Data
  message: string
  msg?: string
  warning_code?: number
  warning_msg?: string
  /** Why an order was refused. */
  err_content?: { err_type: string; err_data: unknown }
}

/** Work that ends here without a word: the user has been told already, or need not be. */
export class HandledError extends Error {}

/** Sent without saying who asks. */
const loginFreePaths = ['/api/getPhone', '/api/loginWeChat', '/api/getSessionKey', '/api/registerWeChat']

const bearer = () => {
  const token = currentToken()
  return token ? `Bearer ${token}` : ''
}
const identity = () => ({ user_id: getStore('user_id'), token: currentToken() })

/** Sends people away from a main server that keeps failing. */
export const serverErrorGuard = {
  errors: [] as number[],
  alerted: false,
  handle5xxError() {
    const now = Date.now()
    this.errors = [...this.errors, now].filter((time) => now - time <= 3000)
    if (this.errors.length >= 5 && !this.alerted) {
      this.alerted = true
      relaunch('/pages/login/loginOption', { err: 1 })
      setTimeout(() => (this.alerted = false), 5000)
    }
    return this.alerted
  },
}

/** The server wants a sign-in: say so, forget the user and lead to the sign-in page, once for a burst of refusals. */
function askForSignIn(sentToken: string | undefined) {
  hideLoading()
  if (sentToken !== currentToken() || getStore('isOut')) return // the answer belongs to an earlier sign-in
  setStore('isOut', 1)
  setTimeout(() => removeStore('isOut'), 2000)
  const page = openPages().at(-1)!
  if (isSignInPage(page.route)) return
  toast('请先登录!', { icon: 'error', mask: true })
  forgetUser('isOut')
  setTimeout(() => isSignInPage(openPages().at(-1)?.route) || openSignIn(page.fullPath), 1000)
}

const timedOut = 'request:fail timeout'

async function post(path: `/${string}`, data: object) {
  const sentToken = currentToken()
  const header = {
    Accept: 'application/json',
    'Content-Type': 'application/json',
    'X-Client-Version': '1.0.0',
    Authorization: bearer(),
    'X-Client-Role': 'vmr_user',
    'X-Client-Channel': 'APP',
  }
  const body = loginFreePaths.includes(path) ? data : { ...identity(), ...data }
  const reply = await request<ApiResponse>(settings.BASE_URL + path, { method: 'POST', header, data: body }).catch(
    (error: RequestError) => {
      hideLoading()
      console.error(path, error.errMsg)
      if (error.errMsg === timedOut) toast('请求超时!', { mask: true })
      throw error
    },
  )
  if (reply.statusCode >= 500 && reply.statusCode < 600) serverErrorGuard.handle5xxError()

  const envelope = reply.data
  const code: unknown = envelope?.code
  if (code === 401) {
    askForSignIn(sentToken)
    throw new HandledError('sign-in required')
  }
  if (code === 0) {
    hideLoading()
    throw new HandledError('stopped by the server')
  }
  if (code === 400 || code === 403) {
    hideLoading()
    const { message } = envelope
    if (message) setTimeout(() => toast(message, { mask: true }), 50) // pages that have more to say speak right after it
  }
  if (typeof code === 'string' && /^\d+$/.test(code)) envelope.code = Number(code)
  return reply
}

/**
 * Asks the main server. Every answer comes back, refused ones too (their message is shown already);
 * the caller goes on when `code` is 200. Where a sign-in is needed, the call ends with a `HandledError`.
 */
export function apiRequest<Data = unknown>(path: `/${string}`, data?: object): Promise<ApiResponse<Data>>
/** The same, with the headers of the answer. */
export function apiRequest<Data = unknown>(
  path: `/${string}`,
  data: object,
  options: { fullResponse: true },
): Promise<Reply<ApiResponse<Data>>>
export async function apiRequest(path: `/${string}`, data = {}, { fullResponse = false } = {}) {
  const reply = await post(path, data)
  return fullResponse ? reply : reply.data
}

/** Asks the chat server, or the order-together rooms; the caller looks at the answer itself. */
export async function imRequest<Body>(
  path: `/${string}`,
  data: object = {},
  method = 'GET',
  base = settings.IM_BASE_URL,
) {
  const header = {
    Accept: 'application/json',
    'Content-Type': 'application/json',
    Authorization: bearer(),
    'X-Client-Role': 'vmr_user',
    'X-Client-Channel': 'WECHAT',
  }
  return (await request<Body>(base + path, { method, header, data })).data
}

/** What needs no further word: it has been said, or the user has cancelled something on the phone. */
function isTold(error: unknown) {
  if (error instanceof DeviceError) return error.errMsg.includes('cancel')
  return error instanceof HandledError || (error instanceof RequestError && error.errMsg === timedOut)
}

/** For work that failed and that nobody else speaks for, such as whatever nobody has caught. */
export function tellFailure(error: unknown) {
  if (isTold(error)) return
  console.error(error)
  hideLoading()
  toast(error instanceof RequestError ? '网络开小差了，请稍后再试' : '出了点问题，请再试一次')
}
