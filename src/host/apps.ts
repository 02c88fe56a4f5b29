import { device } from './device'
import { alert } from './dialogs'
import { systemInfo } from './system'

/** Opens an address in another app or in the browser; fails when none took it. */
export const openUrl = (address: string) => device.openUrl(address)

/** Calls a number; where nothing can, it shows the number. */
export const callPhone = (number: string) =>
  openUrl(`tel:${number.replace(/[^\d+]/g, '')}`).catch(() => alert('拨打电话', number))

export const isWeChatInstalled = () =>
  device.isInstalled(systemInfo().platform === 'android' ? 'com.tencent.mm' : 'weixin://')
