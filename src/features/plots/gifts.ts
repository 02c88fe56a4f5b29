import type { PageRequest } from '@/utils/pager'
import { settings } from '@/utils/settings'

declare module '@/utils/api' {
  interface Services {
    '/api/passonAdd': (sent: { detail_id: number; mobile: string }) => void
    '/api/passonList': (sent: PageRequest) => { list: PassonRecord[] }
    '/api/getPasson': (sent: { code: string }) => { passon: { passon_id: number } }
    '/api/passonAccept': (sent: { passon_id: number }) => void
    '/api/passonEdit': (sent: { passon_id: number }) => void
    '/api/passonDel': (sent: { passon_id: number }) => void
  }
}

/** A plot that somebody gives to somebody else. */
export interface PassonRecord {
  passon_id: number
  /** Whoever receives the plot types or scans it. */
  code: string
  name: string
  /** Addresses joined by commas. */
  image: string
  product: string
  /** 1 sent by the user, 2 received. */
  type: 1 | 2
  /** 1 not accepted yet, 2 accepted, 3 revoked. */
  status: 1 | 2 | 3
}

export const giftStates = { 1: '未接收', 2: '已接收', 3: '已撤销' }

/** The code of a gift as its QR code holds it: bare, or at the end of a link. */
export const codeOf = (scanned: string) => scanned.replace(`${settings.PASSON_LINK_BASE}/passonscantest/`, '')
