import { device, setStore, toast, toastThen, withLoading } from '@/host'
import { ask } from '@/utils/api'
import { returnToEnterPage } from '@/utils/session'
import { accountIn, postSignIn, storeUser, tellRefusal, type Account } from './signIn'

/** What the server knows of the phone's WeChat; its key opens the mobile number. */
export interface WeChatSessionReply {
  session_key: string
  unionid: string
  openid: string
}

declare module '@/utils/api' {
  interface Answers {
    '/api/wechat/getSessionKey': WeChatSessionReply
    '/api/wechat/decryptData': { phoneNumber: string }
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

function welcome({ role_info, token }: Account) {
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
export const signInByPhoneNumber = (...phone: Parameters<typeof signInBy>) => withLoading(signInBy(...phone), '登录中')
async function signInBy(
  { iv, encryptedData }: { iv: string; encryptedData: string },
  { session_key = '', unionid = '', openid = '' }: Partial<WeChatSessionReply> = {},
) {
  const sealed = { iv, encryptedData, session: session_key }
  const mobile = (await ask('/api/wechat/decryptData', sealed, { tell: 'never' }))?.phoneNumber || 0 // the server may know the person without it

  const code = await device.weChatCode()
  const reply = await postSignIn('/api/login/loginWeChat', { code, mobile, unionid })
  const account = accountIn(reply)
  if (account) return welcome(account)
  if (reply.code !== 200) return tellRefusal(reply)
  if (!mobile) return toast('没有获取到手机号，无法注册新账号，请重试', { duration: 2000 })

  setStore('openid', openid)
  const registered = await postSignIn('/api/login/registerWeChat', { openid, mobile, unionid })
  const newAccount = accountIn(registered, { registers: true })
  if (newAccount) welcome(newAccount)
  else tellRefusal(registered)
}
