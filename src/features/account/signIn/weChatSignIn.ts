import { device, setStore, toastThen, withLoading } from '@/host'
import { apiRequest, ask } from '@/utils/api'
import { returnToEnterPage, storeUser } from '@/utils/session'
import { accountIn, awaitReply, tellRefusal, type Account } from './signIn'

/** What the server knows of the phone's WeChat; its key opens the mobile number. */
export interface WeChatSessionReply {
  session_key: string
  unionid: string
  openid: string
}

declare module '@/utils/api' {
  interface Services {
    '/api/wechat/getSessionKey': (sent: { type: 1; code: string }) => WeChatSessionReply
    '/api/wechat/decryptData': (sent: { iv: string; encryptedData: string; session: string }) => { phoneNumber: string }
  }
}

/** Asks who uses WeChat on this phone, and keeps their `openid` for payments. Nobody, when WeChat doesn't tell. */
export async function getSessionKey() {
  const code = await device.weChatCode().catch(() => undefined)
  if (!code) return
  const session = (await ask('/api/wechat/getSessionKey', { type: 1, code })) ?? undefined
  if (session) setStore('openid', session.openid)
  return session
}

/** Unlike `finishSignIn`, it keeps the `openid` that WeChat has told. */
function finishWeChatSignIn({ role_info, token }: Account) {
  storeUser({ ...role_info, token })
  toastThen(
    '登录成功',
    () => {
      setStore('isCom', 1)
      returnToEnterPage()
    },
    { icon: 'success' },
  )
}

/** Signs in whoever the mobile number of their WeChat account belongs to; registers a number that is new. */
export const signInByPhoneNumber = (...phone: Parameters<typeof signIn>) => withLoading(signIn(...phone), '登录中')
async function signIn(
  { iv, encryptedData }: { iv: string; encryptedData: string },
  { session_key = '', unionid = '', openid = '' }: Partial<WeChatSessionReply> = {},
) {
  const phone = await awaitReply(apiRequest('/api/wechat/decryptData', { iv, encryptedData, session: session_key }))
  if (!phone.code) return tellRefusal(phone)
  const mobile = phone.data?.phoneNumber || 0 // the server may know the person without it

  const code = await device.weChatCode()
  const reply = await awaitReply(apiRequest('/api/login/loginWeChat', { code, mobile, unionid }))
  const account = accountIn(reply)
  if (account) return finishWeChatSignIn(account)
  if (reply.code !== 200) return tellRefusal(reply)
  if (!mobile) return tellRefusal(phone) // nobody could sign in to an account without a number

  setStore('openid', openid)
  const registered = await awaitReply(apiRequest('/api/login/registerWeChat', { openid, mobile, unionid }))
  const newAccount = accountIn(registered, { registers: true })
  if (newAccount) finishWeChatSignIn(newAccount)
  else tellRefusal(registered)
}
