import { alert } from './dialogs'

/** Something that only the phone can do went wrong; `errMsg` says what, `code` is the service's own. */
export class DeviceError extends Error {
  constructor(
    readonly errMsg: string,
    readonly code?: number,
  ) {
    super(errMsg)
  }
}

export interface Position {
  latitude: number
  longitude: number
}
export type LocationStatus = 'notDetermined' | 'restricted' | 'denied' | 'authorizedAlways' | 'authorizedWhenInUse'

/** What the user has told the browser: pictures need no consent, since the user hands them over one by one. */
async function consent(permission = 'LOCATION'): Promise<PermissionState> {
  if (!permission.includes('LOCATION') || !navigator.permissions) return 'granted'
  return (await navigator.permissions.query({ name: 'geolocation' })).state
}

/**
 * The phone's own system. In a browser these functions stand in for it: browsers know no permissions
 * ahead of time, but ask when a thing is used. A phone's web view, or a test, puts its own here.
 */
export const device = {
  /** Where the phone is, in WGS-84. */
  position: () =>
    new Promise<Position>((found, fail) =>
      navigator.geolocation.getCurrentPosition(
        ({ coords: { latitude, longitude } }) => found({ latitude, longitude }),
        ({ code }) =>
          fail(new DeviceError(`getLocation:fail ${['', 'auth deny', 'no position', 'timeout'][code]}`, code)),
        { timeout: 15_000, maximumAge: 30_000 },
      ),
    ),

  /** Opens an address in another app; fails when none took it. */
  async openUrl(address: string) {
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

  /** By the package on Android, by the scheme on iOS. No browser tells, so the app's own stand-ins serve. */
  isInstalled: async (_app: string) => true,

  /** Opens a page of the system's settings; done when the user is back. */
  openSettings: (_page: string) =>
    alert('开启权限', '请在浏览器的网站设置中，允许本站使用位置信息，然后回到这里。', '好的'),

  // Android
  apiLevel: 33,
  hasPermission: async (permission: string) => (await consent(permission)) === 'granted',
  async requestPermissions(permissions: string[]) {
    const answers = await Promise.all(permissions.map(consent))
    return {
      granted: permissions.filter((_, i) => answers[i] !== 'denied'),
      deniedPresent: [] as string[],
      deniedAlways: permissions.filter((_, i) => answers[i] === 'denied'),
    }
  },

  // iOS
  isLocationOn: async () => true,
  async locationStatus(): Promise<LocationStatus> {
    return ({ granted: 'authorizedWhenInUse', denied: 'denied', prompt: 'notDetermined' } as const)[await consent()]
  },
  /** 0 not determined, 1 restricted, 2 denied, 3 authorized, 4 limited. */
  photoStatus: async () => 3,
  requestPhotos: async () => 3,
}
