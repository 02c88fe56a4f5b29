import type { AskOptions, Lacking } from '@/utils/api'
import { yuan } from '@/utils/money'
import type { Month } from '@/utils/months'
import { askList, type PageRequest } from '@/utils/pager'

// Money is in fen. A month is written "2025-3" everywhere, except where the book's budget of a month is asked for.

declare module '@/utils/api' {
  interface Services {
    '/api/accountList': () => { list?: Lacking<LedgerBook, 'color' | 'is_onwer'>[] }
    '/api/accountType': () => { list?: { type_id: number; name: string }[] }
    '/api/getAccountName': (sent: { type_id: number }) => { account_name: string }
    /** `member_id` names its people, joined by ",". */
    '/api/createAccount': (sent: BookFields & { member_id: string }) => void
    '/api/accountEdit': (sent: BookFields & { account_id: number }) => void
    '/api/accountDel': (sent: { account_id: number }) => void
    '/api/saveAccountUserMap': (sent: { id_map: number[] }) => void

    '/api/accountMember': (sent: { account_id: number }) => { list?: LedgerMember[] }
    '/api/detailContent type=6': (sent: { object_id: number }) => { data: LedgerMember }
    /** Takes several people, too, joined by ",". */
    '/api/memberAdd': (sent: { member_user_id: number | string; account_id?: number | string }) => void
    '/api/memberDel': (sent: { member_user_id: number; account_id: number }) => void
    '/api/ally/member/alliesList': (sent: PageRequest) => { list: { user?: LedgerMember }[] }

    '/api/accountIndex': (sent: { account_id: number }) => { overview: LedgerOverview }
    '/api/getAccountListAdd': (sent: {
      entry_id: number
      account_id: number
      money: number
      remark: string
      account_date: string
      type: 0 | 1
    }) => void
    '/api/accountDelList': (sent: { account_id: number; list_id: number }) => void
    '/api/accountPutOut': (sent: { account_id: number; start: string; end: string }) => { filename: string }
  }
}

/** What people choose of a book. */
interface BookFields {
  name: string
  type_id: number
  /** Its place in `bookColours`. */
  color: number
}

/** A book as its reader sees it, in the reader's own order. */
export interface LedgerBook extends BookFields {
  account_id: number
  /** 1 the reader owns it. */
  is_onwer: 0 | 1
}

export const loadBooks = async (options?: AskOptions) =>
  (await askList('/api/accountList', {}, options))?.map((book): LedgerBook => ({
    color: 0,
    is_onwer: 0,
    ...book,
  }))

export interface LedgerMember {
  user_id: number
  user_name: string
  header: string
  /** The book's owner. */
  woner?: boolean
}

export interface LedgerRecord {
  list_id: number
  /** Always above 0; the kind gives the sign. */
  money: number
  /** 0 expense, 1 income. */
  type: 0 | 1
  remark: string
  create_time: number
  /** Of its category. */
  name: string
  image: string
  user_name: string
  is_me: 0 | 1
}

/** Sums may come as text, or not at all. */
export type Sum = number | string
export const fenIn = (sum: Sum = 0) => Number(sum)
export interface LedgerOverview {
  income?: Sum
  expenditure?: Sum
  balance?: Sum
  budget?: Sum
  /** How much of the budget is left, in percent. */
  yoy?: Sum
}

declare module '@/host/events' {
  interface Events {
    /** 1 records have changed, 2 a book was made or edited, 3 the books' order or number has changed. */
    updateData: 1 | 2 | 3
  }
}

export const bookColours = [
  { name: '品牌橙', label: '#f99a21', swatch: '#fea738, #ffc53e' },
  { name: '天然绿', label: '#38a73f', swatch: '#43a140, #58c63d' },
  { name: '天空蓝', label: '#4d97d5', swatch: '#38b4fe, #38e3fe' },
  { name: '品味红', label: '#f38565', swatch: '#fd8869, #ffc093' },
  { name: '清新绿', label: '#22c593', swatch: '#5ee38f, #7cefa6' },
  { name: '甜蜜桃', label: '#ef8997', swatch: '#f8919f, #fdcad0' },
]

export const monthText = ({ year, month }: Month) => `${year}-${month}`

/** Sums are shown with two decimals. */
export const amountText = (sum?: Sum) => yuan(fenIn(sum))

/** A sum of a month, "--" until it is known. */
export const sumOf = (overview: LedgerOverview | undefined, name: keyof LedgerOverview) =>
  overview ? amountText(overview[name]) : '--'
/** How much of its budget is left. */
export const restOf = (overview: LedgerOverview | undefined) => (overview ? `${overview.yoy ?? 0}%` : '--')

/** An amount that was calculated, in whole fen; nothing for what is no finite number. */
export function fenOf(amount: number) {
  const fen = Math.round(Number(amount.toFixed(2)) * 100)
  return Number.isFinite(fen) ? fen : undefined
}
