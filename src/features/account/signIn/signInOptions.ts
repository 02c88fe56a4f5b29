/*
 * Signs people in without typing, through the phone's carrier or through WeChat. Each way gets its
 * proof from the device first and then sends it to the server; the helpers of `signIn` judge the
 * answer and finish. Only WeChat has a third outcome besides success and refusal: it can lead to
 * registration in the mini program.
 */
import { device, DeviceError, isWeChatInstalled, toast, toastThen, withLoading } from '@/host'
import { apiRequest } from '@/utils/api'
import { settings } from '@/utils/settings'
import { accountIn, awaitReply, finishSignIn, signInBy, tellRefusal } from './signIn'

const carrierFaults: Record<number, string> = {
  30005: '手机号授权失败，请检查是否开启移动网络',
  20202: '未开启SIM流量，请开启设备流量',
}

/** The phone's carrier tells whose SIM card this is. */
export async function signInByCarrier() {
  try {
    const { openid: open_id, access_token } = await withLoading(device.signInWithCarrier())
    await signInBy(apiRequest('/api/login/app/oneClickLogin', { open_id, access_token }))
  } catch (error) {
    // Other errors go on to the caller, though `finally` still closes the carrier's page first. A
    // device error whose code isn't in `carrierFaults` ends silently.
    if (!(error instanceof DeviceError)) throw error
    const fault = carrierFaults[error.code!]
    if (fault) toast(fault)
  } finally {
    device.closeCarrierSignIn() // it covers whatever the app has to say
  }
}

/** WeChat tells who its user is; whoever is new registers in the mini program. */
export async function signInByWeChat() {
  const code = await device.signInWithWeChat().catch(() => undefined)
  if (!code) return
  const reply = await awaitReply(apiRequest('/api/login/app/loginWeChat', { code }, { tell: 'never' }))
  const account = accountIn(reply)
  // No code, or 200 without a usable account, is a refusal; any other code, such as 403, leads to
  // registration.
  if (account) finishSignIn(account)
  else if (!reply.code || reply.code === 200) tellRefusal(reply)
  else leadToRegistration()
}

const leadToRegistration = () =>
  toastThen('账号暂未注册，正在前往小程序注册', () => openMiniProgram('pages/login/login'), {
    duration: 2000,
    mask: false,
  })

async function openMiniProgram(path: string) {
  try {
    if (!(await isWeChatInstalled())) throw new DeviceError('未找到微信分享服务')
    await device.launchMiniProgram({ id: settings.MINI_PROGRAM_ID, path, type: 0 })
  } catch (error) {
    console.error('打开小程序失败:', (error as DeviceError).errMsg)
  }
}
