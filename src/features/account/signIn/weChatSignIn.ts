import { setStore, showLoading, toast, toastThen, weChatCode } from '@/host'
import { apiRequest } from '@/utils/api'
import { returnToEnterPage } from '@/utils/session'
import { accountIn, postSignIn, storeUser, tellRefusal, type LoginResult } from './signIn'

/** What the server knows of the phone's WeChat; its key opens the mobile number. */
export interface WeChatSessionReply {
  session_key: string
  unionid: string
  openid: string
}

/** Asks who uses WeChat on this phone, and keeps their `openid` for payments. Nobody, when WeChat doesn't tell. */
export async function getSessionKey() {
  const code = await weChatCode().catch(() => undefined)
  if (!code) return
  const reply = await apiRequest<WeChatSessionReply | null>('/api/wechat/getSessionKey', { type: 1, code })
  if (reply.code !== 200 || !reply.data) return
  setStore('openid', reply.data.openid)
  return reply.data
}

function welcome({ role_info, token }: LoginResult) {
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
export async function signInByPhoneNumber(
  { iv, encryptedData }: { iv: string; encryptedData: string },
  { session_key = '', unionid = '', openid = '' }: Partial<WeChatSessionReply> = {},
) {
  showLoading('登录中')
  const decrypted = await apiRequest<{ phoneNumber: string } | null>('/api/wechat/decryptData', {
    iv,
    encryptedData,
    session: session_key,
  })
  if (!decrypted.code) return tellRefusal(decrypted)
  const mobile = (decrypted.code === 200 && decrypted.data?.phoneNumber) || 0 // the server may know the person without it

  const code = await weChatCode()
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
