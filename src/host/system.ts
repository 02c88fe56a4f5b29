import type { Component } from 'vue'

interface HostSettings {
  /** The app store that the app came from, for example "vivo". */
  installChannel: string
  /** The payment service. */
  paymentUrl: string
  /** Loads what draws a map: it takes a centre, markers and a scale. */
  map?: () => Promise<Component>
}
export const hostSettings: HostSettings = { installChannel: '', paymentUrl: '/payments' }
/** Tells the phone what it can't know by itself; called once at the start. */
export const configureHost = (given: Partial<HostSettings>) => void Object.assign(hostSettings, given)

const agent = () => navigator.userAgent
const isIPad = () => /iPad/.test(agent()) || (/Macintosh/.test(agent()) && navigator.maxTouchPoints > 1)

export function systemInfo() {
  const isIos = isIPad() || /iPhone|iPod/.test(agent())
  const platform: 'android' | 'ios' = isIos ? 'ios' : 'android'
  const androidModel = /Android [^;)]*; ([^;)]+?)(?: Build\b[^;)]*)?[;)]/.exec(agent())?.[1] ?? ''
  return {
    platform,
    osName: platform,
    /** Browsers don't name an Android phone's maker, though many models do. */
    brand: isIos ? 'apple' : '',
    model: isIPad() ? 'iPad' : isIos ? 'iPhone' : androidModel,
    statusBarHeight: parseFloat(getComputedStyle(document.documentElement).getPropertyValue('--status-bar')) || 0,
    /** Of the column that the app fills. */
    windowWidth: document.body.clientWidth,
    windowHeight: innerHeight,
  }
}

/** The user wants things to appear and go without moving. */
export const isCalm = () => matchMedia('(prefers-reduced-motion: reduce)').matches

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
