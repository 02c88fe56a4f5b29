import { device, openPages, prepareShare, takeStore, type DeviceError, type ShareRequest } from '@/host'
import { serverIcon, settings } from './settings'

export interface ShareInfo {
  title: string
  /** For a chat the page with its query, for the timeline the query alone. */
  path: string
  imageUrl: string
}

declare module '@/host/storage' {
  interface Stored {
    /** The card for the next share; a page stores it in its `onShare`. */
    shareInfo: ShareInfo
  }
}

/** The card with which the phone shares the page on screen. */
export function shareCard(to: 'chat', button?: ShareRequest['button']): ShareInfo
export function shareCard(to: 'timeline'): { title: string; query: string; imageUrl: string }
export function shareCard(to: ShareRequest['to'], button?: ShareRequest['button']) {
  prepareShare({ to, button })
  const { title, path, imageUrl } = takeStore('shareInfo') || {
    title: '禾川汇',
    path: '',
    imageUrl: serverIcon('shareLogo.png'),
  }
  const page = openPages().at(-1)?.fullPath ?? '/pages/home/home'
  if (to === 'chat') return { title, path: path || page, imageUrl }
  return { title, query: path || (/\?(.*)/s.exec(page)?.[1] ?? ''), imageUrl }
}

/** Sends a card that opens a page of the mini program to a WeChat chat; fails when the user changes their mind. */
export function shareToWeChat({ title, path, imageUrl }: ShareInfo) {
  const miniProgram = { id: settings.MINI_PROGRAM_ID, path, type: 0, webUrl: settings.SHARE_WEB_URL } as const
  return device.shareToChat({ title, imageUrl, miniProgram }).catch((error: DeviceError) => {
    console.error('分享失败:', error.errMsg)
    throw error
  })
}

/** What a page's own share button does: `item` is what it shares, where the page shows several. */
export const sharePage = (item?: unknown) => shareToWeChat(shareCard('chat', { item })).catch(() => {})
