import { DeviceError } from '../deviceError'
import { ownNumber } from './owner'
import { showStandIn } from './show'

// Without a phone's own services, whoever signs in is told by their mobile number: it is the code.

/** Shows the question and gives the owner's number; fails with the phone's error code when there is none. */
const askOwner = (question: object) =>
  new Promise<string>((onOwner, fail) =>
    showStandIn<number>(() => import('./OwnerSheet.vue'), { ...question, onOwner }).then(
      (code) => fail(new DeviceError('login:fail', code)),
      fail,
    ),
  )

export const signInWithWeChat = () =>
  askOwner({ title: '微信登录', question: '禾川汇想使用你的微信账号登录', agree: '允许' })

/** Fails when nobody uses WeChat here yet. */
export async function weChatCode() {
  const number = ownNumber()
  if (!number) throw new DeviceError('login:fail')
  return number
}

export const askPhoneNumber = () =>
  askOwner({ title: '微信手机号', question: '禾川汇想获取你的手机号', agree: '允许' }).then(
    (encryptedData) => ({ encryptedData, iv: 'none' }),
    () => {
      throw new DeviceError('getPhoneNumber:fail user deny')
    },
  )

let closeScreen = () => {}
export const closeCarrierSignIn = () => closeScreen()

export async function signInWithCarrier() {
  const closed = new Promise<void>((close) => (closeScreen = close))
  const faults = [
    { name: '没有移动网络', code: 30005 },
    { name: '没有开启流量', code: 20202 },
  ]
  const question = '由本机号码的运营商确认身份'
  const number = await askOwner({ title: '本机号码登录', question, agree: '一键登录', faults, closed })
  return { openid: number, access_token: number }
}
