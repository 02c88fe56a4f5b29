/** What the app's start tells the phone's stand-ins. */
export const hostSettings = {
  installedVersion: '',
  installChannel: '',
  /** Where payments are reported to. */
  paymentUrl: '/payments',
}
export const configureHost = (given: Partial<typeof hostSettings>) => void Object.assign(hostSettings, given)

/** Something that only the phone can do went wrong; `errMsg` says what, `code` is the service's own. */
export class DeviceError extends Error {
  constructor(
    readonly errMsg: string,
    readonly code?: number,
  ) {
    super(errMsg)
  }
}

const isIPad = () =>
  /iPad/.test(navigator.userAgent) || (/Macintosh/.test(navigator.userAgent) && navigator.maxTouchPoints > 1)
const isIos = () => /iPhone|iPod/.test(navigator.userAgent) || isIPad()

function modelName() {
  if (isIos()) return isIPad() ? 'iPad' : 'iPhone'
  return /Android [^;)]*; ([^;)]+?)(?: Build[^;)]*)?[;)]/.exec(navigator.userAgent)?.[1] ?? ''
}

export function systemInfo() {
  const platform: 'android' | 'ios' = isIos() ? 'ios' : 'android'
  return {
    platform,
    osName: platform,
    /** Browsers don't tell an Android phone's maker; some put it into the model. */
    brand: isIos() ? 'apple' : '',
    model: modelName(),
    statusBarHeight: parseFloat(getComputedStyle(document.documentElement).getPropertyValue('--status-bar')) || 0,
    /** Of the column that the app fills. */
    windowWidth: document.body.clientWidth,
    windowHeight: innerHeight,
  }
}

export const installedVersion = async () => hostSettings.installedVersion
export const installChannel = () => hostSettings.installChannel
export const restartApp = () => location.reload()

/** Runs whenever the phone gains or loses its network; the returned function ends it. */
export function onNetworkChange(run: (connected: boolean) => void) {
  const tell = () => run(navigator.onLine)
  addEventListener('online', tell)
  addEventListener('offline', tell)
  return () => {
    removeEventListener('online', tell)
    removeEventListener('offline', tell)
  }
}
