import { device, openPages, takeStore, topPage, usePage, type DeviceError, type Page } from '@/host'
import { serverIcon, settings } from './settings'

export interface ShareInfo {
  title: string
  /** The page with its query. */
  path: string
  imageUrl: string
}
interface PageCard extends ShareInfo {
  /** What the timeline opens the page with, where that differs from the path's query. */
  query?: string
}

declare module '@/host/storage' {
  interface Stored {
    /** A card that is handed over for the next share; its path is the page for a chat, the query for the timeline. */
    shareInfo: ShareInfo
  }
}

const cards = new WeakMap<Page, (to: 'chat' | 'timeline') => PageCard | undefined>()

/**
 * Says what the page's card shows; while there is none, it has the app's name and picture. `onChat` runs whenever it is
 * for a chat. Gives what the page's share button does.
 */
export function useShare(card: () => PageCard | undefined, onChat?: () => void) {
  cards.set(usePage(), (to) => {
    const own = card()
    if (own && to === 'chat') onChat?.()
    return own
  })
  return sharePage
}

const queryOf = (path: string) => /\?(.*)/s.exec(path)?.[1] ?? ''

/** The card with which the phone shares the page on screen, in a chat or on the timeline that all friends see. */
export function shareCard(to: 'chat'): ShareInfo
export function shareCard(to: 'timeline'): { title: string; query: string; imageUrl: string }
export function shareCard(to: 'chat' | 'timeline') {
  const handed = takeStore('shareInfo') || { title: '禾川汇', path: '', imageUrl: serverIcon('shareLogo.png') }
  const page = openPages().at(-1)?.fullPath ?? '/pages/home/home'
  const {
    title,
    path,
    imageUrl,
    query = queryOf(path),
  } = cards.get(topPage.value!)?.(to) ?? {
    ...handed,
    path: handed.path || page,
    query: handed.path || undefined,
  }
  return to === 'chat' ? { title, path, imageUrl } : { title, query, imageUrl }
}

/** Sends a card that opens a page of the mini program to a WeChat chat; fails when the user changes their mind. */
export function shareToWeChat({ title, path, imageUrl }: ShareInfo) {
  const miniProgram = { id: settings.MINI_PROGRAM_ID, path, type: 0, webUrl: settings.SHARE_WEB_URL } as const
  return device.shareToChat({ title, imageUrl, miniProgram }).catch((error: DeviceError) => {
    console.error('分享失败:', error.errMsg)
    throw error
  })
}

export const sharePage = () => shareToWeChat(shareCard('chat')).catch(() => {})
