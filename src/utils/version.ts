import { installChannel, loadPart, systemInfo } from '@/host'
import { ask } from './api'
import { settings } from './settings'

/** A version of the app that the server offers. */
export interface VersionInfo {
  version: string
  /** What is new in it. */
  value: string
  /** Other than 0: nobody may go on without it. */
  update: number
}

declare module './api' {
  interface Services {
    /** Beside the version for everybody, those that the stores offer. */
    '/api/getVersion1': () => VersionInfo & { [channel: string]: string | number }
  }
}

const channels = ['huawei', 'xiaomi', 'oppo', 'vivo', 'honor', 'yyb', 'google']

/** The version that people get who installed the app from the same store; nothing when the server doesn't tell. */
export async function offeredVersion(): Promise<VersionInfo | undefined> {
  const offered = (await ask('/api/getVersion1')) ?? undefined
  const channel = installChannel()
  return offered && channels.includes(channel) ? { ...offered, version: String(offered[channel] || '2.0.1') } : offered
}

/** Versions are told apart by what follows "2.0."; without that, none is newer. */
const numberOf = (version: string) => Number(version.split('2.0.')[1])
export const isNewer = (offered: string, installed: string) => numberOf(offered) > numberOf(installed)

const androidStores = [
  { brand: /huawei|honor/i, model: /HUAWEI|HW-/, link: 'appmarket://details?id=' },
  { brand: /xiaomi|redmi/i, model: /MI |Redmi/, link: 'mimarket://details?id=' },
  { brand: /oppo/i, model: /OPPO/, link: 'oppomarket://details?packagename=' },
  { brand: /vivo/i, model: /vivo/, link: 'vivomarket://details?id=' },
  { brand: /samsung/i, model: /SM-/, link: 'samsungapps://ProductDetail/' },
]

/** Where the phone's app store shows this app; when the first address can't be opened, the next may. */
export function storeLinks({
  platform,
  brand,
  model,
}: Pick<ReturnType<typeof systemInfo>, 'platform' | 'brand' | 'model'>) {
  if (platform === 'ios') {
    const page = `${settings.APP_STORE_URL}/cn/app/id${settings.APP_STORE_ID}`
    return [page.replace(/^https?/, 'itms-apps'), page]
  }
  const store = androidStores.find((one) => one.brand.test(brand)) ?? androidStores.find((one) => one.model.test(model))
  return [(store?.link ?? 'market://details?id=') + settings.ANDROID_PACKAGE_NAME]
}

/** Opens the app's page in the phone's store; false when that can't be opened. */
export async function openStore() {
  const { openUrl } = await loadPart(() => import('@/host/apps')) // the first screen checks for a new version, too
  for (const link of storeLinks(systemInfo())) {
    const opened = await openUrl(link).then(
      () => true,
      () => false,
    )
    if (opened) return true
  }
  return false
}
