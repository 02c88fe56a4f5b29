import './theme.css' // before the styles of the parts, which may differ from it
import { createApp } from 'vue'
import {
  closeFinished,
  configureHost,
  device,
  getStore,
  hasAnswered,
  onNetworkChange,
  removeStore,
  restartApp,
  setStore,
  startPages,
  systemInfo,
} from '@/host'
import PageStack from '@/host/PageStack.vue'
import { startStore } from '@/records/goodsStore'
import { tellFailure } from '@/utils/failures'
import { recallUnanswered } from '@/utils/sendOnce'
import { followOtherTabs } from '@/utils/session'
import { settings } from '@/utils/settings'
import { routes } from './routes'
import './iconfont.css'
import './vantIcons.css'
import './wheels'

declare module '@/host/storage' {
  interface Stored {
    /** Measures of the bars that pages draw themselves, in px. */
    cap: { statusBarHeight: number; capHeight: number }
    /** For others that read the storage; the app's own pages ask `systemInfo`. */
    system: 'android' | 'ios'
    appVersion: string
    CommonNetConnected: boolean
  }
}

/** What the pages read about the phone. */
function launch() {
  const { statusBarHeight, platform } = systemInfo()
  setStore('cap', { statusBarHeight, capHeight: 40 })
  setStore('system', platform)
  device.installedVersion().then((version) => setStore('appVersion', version))
  startStore()
  if (platform !== 'ios') return
  keepZoom()
  followTextSize()
}

/** iPhones zoom into a field with small letters, and stay there. Two fingers zoom all the same. */
function keepZoom() {
  const viewport = document.querySelector<HTMLMetaElement>('[name=viewport]')!
  if (!viewport.content.includes('maximum-scale')) viewport.content += ', maximum-scale=1'
}

/** iPhones tell their text size by this font alone, which usually has 17px. */
function followTextSize() {
  const sample = document.body.appendChild(document.createElement('span'))
  sample.style.font = '-apple-system-body'
  const size = parseFloat(getComputedStyle(sample).fontSize)
  sample.remove()
  document.documentElement.style.setProperty('--letters', `clamp(1, ${size / 17}, 1.3)`)
}

/**
 * An iPhone asks whether the app may use the network only after the app has tried, and fails until then:
 * the first change starts the app anew. Not once an answer has come, or somebody loses what they are typing.
 */
function watchNetwork() {
  return onNetworkChange(() => {
    const isFirst = !getStore('CommonNetConnected')
    setStore('CommonNetConnected', true)
    if (isFirst && systemInfo().platform === 'ios' && !hasAnswered()) setTimeout(restartApp, 1000)
  })
}

/** Starts the app in an element of the page; the returned function ends it. */
export function startApp(place: Element) {
  removeStore('isOut') // left over when the app ended right after a refused token
  configureHost({
    paymentUrl: settings.PAYMENT_URL,
    installChannel: settings.INSTALL_CHANNEL,
    map: () => import('@/components/MapView.vue').then((part) => part.default),
  })
  launch()
  const stopWatching = watchNetwork()
  const stopFollowing = followOtherTabs()
  const onRejection = (event: PromiseRejectionEvent) => {
    event.preventDefault()
    tellFailure(event.reason)
  }
  addEventListener('unhandledrejection', onRejection)

  startPages(routes, '/pages/home/home')
  const app = createApp(PageStack)
  app.config.errorHandler = tellFailure
  app.mount(place)
  closeFinished()
  void recallUnanswered()
  setTimeout(() => document.fonts.load('1em iconfont').catch(() => {}), 2000) // a toast may need it when the line is gone
  return () => {
    app.unmount()
    stopWatching()
    stopFollowing()
    removeEventListener('unhandledrejection', onRejection)
  }
}
