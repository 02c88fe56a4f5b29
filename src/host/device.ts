import { DeviceError } from './deviceError'
import { alert } from './dialogs'
import { loadPart } from './parts'

export interface Position {
  latitude: number
  longitude: number
}
type LocationStatus = 'notDetermined' | 'restricted' | 'denied' | 'authorizedAlways' | 'authorizedWhenInUse'

/** What the server signs for a payment in the app. */
export interface WeChatPayParams {
  appid: string
  noncestr: string
  package: string
  partnerid: string
  prepayid: string
  timestamp: string | number
  sign: string
}
/** A payment that the server has signed in the form of web pages, with the order's number in `package`. */
export interface PaySignParams {
  appId: string
  timeStamp: string
  nonceStr: string
  package: string
  signType: string
  paySign: string
}

/** A page of WeChat's mini program. Type 0 is the released version. */
export interface MiniProgram {
  id: string
  path: string
  type: 0
}
/** A card in a chat that opens a page of the mini program; `webUrl` opens where that can't. */
export interface MiniProgramCard {
  title: string
  imageUrl: string
  miniProgram: MiniProgram & { webUrl: string }
}

export interface ScannedCode {
  text: string
  /** Such as "qr_code" or "ean_13". */
  kind: string
}

/** What only a phone can do. What doesn't happen, also because the user says no, fails with a `DeviceError`. */
export interface Device {
  /** Of the installed app, as its store lists it, for example "2.0.1"; empty in a browser, which always has the newest. */
  installedVersion(): Promise<string>
  /** Where the phone is, in WGS-84. */
  position(): Promise<Position>
  /** Opens an address in another app; fails when none took it. */
  openUrl(address: string): Promise<void>
  /** Whether an app is there: by its package on Android, by its scheme on iOS. */
  isInstalled(app: string): Promise<boolean>
  /** Opens a page of the system's settings; done when the user is back. */
  openSettings(page: string): Promise<void>
  /** Saves a picture to the album; of a document, opens it in another app. */
  handOver(file: File): Promise<void>

  /** Done when the order is paid. */
  pay(signed: WeChatPayParams | PaySignParams): Promise<void>
  /** Lets the user send a card to a chat. */
  shareToChat(card: MiniProgramCard): Promise<void>
  /** Reads a QR code or a barcode with the camera. */
  scan(): Promise<ScannedCode>
  /** A code with which the server learns from WeChat who the user is. */
  signInWithWeChat(): Promise<string>
  /** The code of `signInWithWeChat`, without a question to the user. */
  weChatCode(): Promise<string>
  /** The mobile number of the user's WeChat account, encrypted for the server. Fails with "getPhoneNumber:fail user deny". */
  askPhoneNumber(): Promise<{ encryptedData: string; iv: string }>
  /** Lets the carrier tell whose SIM card this is. Code 30005: no mobile network, 20202: no mobile data. */
  signInWithCarrier(): Promise<{ openid: string; access_token: string }>
  /** Closes the carrier's screen, which stays after the user's consent until the server has answered. */
  closeCarrierSignIn(): void
  launchMiniProgram(program: MiniProgram): Promise<void>
  /** Opens the conversation with the customer service in WeChat. */
  openServiceChat(): Promise<void>

  // Android
  apiLevel: number
  hasPermission(permission: string): Promise<boolean>
  requestPermissions(
    permissions: string[],
  ): Promise<{ granted: string[]; deniedPresent: string[]; deniedAlways: string[] }>

  // iOS
  isLocationOn(): Promise<boolean>
  locationStatus(): Promise<LocationStatus>
  /** 0 not determined, 1 restricted, 2 denied, 3 authorized, 4 limited. */
  photoStatus(): Promise<number>
  requestPhotos(): Promise<number>
}

/** What the user has told the browser: pictures need no consent, since the user hands them over one by one. */
async function consent(permission = 'LOCATION'): Promise<PermissionState> {
  if (!permission.includes('LOCATION') || !navigator.permissions) return 'granted'
  return (await navigator.permissions.query({ name: 'geolocation' })).state
}

type StandIns = typeof import('./standIns')
/** What plays a phone's own services comes when it is needed: a shell has better ones. */
const played = <Name extends keyof StandIns>(name: Name) =>
  (async (...given: unknown[]) => {
    const standIns = await loadPart(() => import('./standIns'))
    return (standIns[name] as (...given: unknown[]) => unknown)(...given)
  }) as StandIns[Name]

/**
 * The phone. In a browser these functions stand in for it: browsers know no permissions ahead of time, but ask when a
 * thing is used. A phone's shell, or a test, puts its own here.
 */
export const device: Device = {
  installedVersion: async () => '',

  position: () =>
    new Promise((found, fail) =>
      navigator.geolocation.getCurrentPosition(
        ({ coords: { latitude, longitude } }) => found({ latitude, longitude }),
        ({ code }) =>
          fail(new DeviceError(`getLocation:fail ${['', 'auth deny', 'no position', 'timeout'][code]}`, code)),
        { timeout: 15_000, maximumAge: 30_000 },
      ),
    ),

  async openUrl(address) {
    const { protocol } = new URL(address)
    if (protocol === 'javascript:') throw new DeviceError('openUrl:fail refused')
    if (protocol === 'https:' || protocol === 'http:') {
      const opened = window.open(address)
      if (!opened) throw new DeviceError('openUrl:fail blocked')
      opened.opener = null
      return
    }
    location.href = address
    await new Promise((opened, fail) => {
      addEventListener('blur', opened, { once: true }) // the other app, or the browser's question, came up
      setTimeout(() => {
        removeEventListener('blur', opened)
        fail(new DeviceError('openUrl:fail no app'))
      }, 1500)
    })
  },

  isInstalled: async () => true, // no browser tells, so the stand-ins serve
  openSettings: () => alert('开启权限', '请在浏览器的网站设置中，允许本站使用位置信息，然后回到这里。', '好的'),

  handOver: played('handOver'),
  pay: played('pay'),
  shareToChat: played('shareToChat'),
  scan: played('scan'),
  signInWithWeChat: played('signInWithWeChat'),
  weChatCode: played('weChatCode'),
  askPhoneNumber: played('askPhoneNumber'),
  signInWithCarrier: played('signInWithCarrier'),
  closeCarrierSignIn: played('closeCarrierSignIn'),
  launchMiniProgram: played('launchMiniProgram'),
  openServiceChat: played('openServiceChat'),

  apiLevel: 33,
  hasPermission: async (permission) => (await consent(permission)) === 'granted',
  async requestPermissions(permissions) {
    const answers = await Promise.all(permissions.map(consent))
    return {
      granted: permissions.filter((_, i) => answers[i] !== 'denied'),
      deniedPresent: [],
      deniedAlways: permissions.filter((_, i) => answers[i] === 'denied'),
    }
  },

  isLocationOn: async () => true,
  // Safari says "prompt" also when the place is allowed, and asks by itself when it isn't.
  locationStatus: async () => ((await consent()) === 'denied' ? 'denied' : 'authorizedWhenInUse'),
  photoStatus: async () => 3,
  requestPhotos: async () => 3,
}
