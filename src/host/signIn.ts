import { DeviceError } from './device'
import { ownNumber } from './standIns/owner'
import { showStandIn } from './standIns/show'

// Without a phone's own services, whoever signs in is told by their mobile number: it is the code.

/** Shows the question and gives the owner's number; fails with the phone's error code when there is none. */
const askOwner = (question: object) =>
  new Promise<string>((onOwner, fail) =>
    showStandIn<number>(() => import('./standIns/OwnerSheet.vue'), { ...question, onOwner }).then(
      (code) => fail(new DeviceError('login:fail', code)),
      fail,
    ),
  )

/** A code with which the server learns from WeChat who the user is; fails when they refuse. */
export const signInWithWeChat = () =>
  askOwner({ title: '微信登录', question: '禾川汇想使用你的微信账号登录', agree: '允许' })

/** The same code without a question, as mini programs get it; fails when nobody uses WeChat here yet. */
export async function weChatCode() {
  const number = ownNumber()
  if (!number) throw new DeviceError('login:fail')
  return number
}

/** The mobile number bound to the user's WeChat account, encrypted for the server. */
export const askPhoneNumber = () =>
  askOwner({ title: '微信手机号', question: '禾川汇想获取你的手机号', agree: '允许' }).then(
    (encryptedData) => ({ errMsg: 'getPhoneNumber:ok', encryptedData, iv: 'none' }),
    () => ({ errMsg: 'getPhoneNumber:fail user deny', encryptedData: '', iv: '' }),
  )

let closeScreen = () => {}
/** Closes the carrier's screen, which stays after the user's consent until the server has answered. */
export const closeCarrierSignIn = () => closeScreen()

/** Lets the carrier tell whose SIM card this is. Fails with code 30005 without a mobile network, 20202 without mobile data. */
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
