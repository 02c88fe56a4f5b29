import { ask } from '@/utils/api'
import { useRecord } from '@/utils/record'

declare module '@/utils/api' {
  interface Answers {
    /** The first level of a kind, and what stands under one of them. */
    '/api/getAccountType': { list?: LedgerCategory[] }
    '/api/getAccountEntry': { list?: LedgerCategory[] }
    /** Both levels, hidden ones too. */
    '/api/getEntryListPrivate': ManagedCategory[]
    '/api/getEntryList': IconGroup[]
    '/api/entryAdd': void
    '/api/entryEdit': void
    '/api/entryDel': void
    '/api/entryHide': void
    '/api/entrySort': void
  }
}

export interface LedgerCategory {
  entry_id: number
  name: string
  /** May be empty. */
  image: string
  level: 1 | 2
  parent_id: number
  type_id: number
  /** 0 expense, 1 income. */
  cate: 0 | 1
  /** The book whose people made it; 0 for those that every book has, which stay as they are. */
  account_id: number
}
export interface ManagedCategory extends LedgerCategory {
  child: (LedgerCategory & { is_hide: 0 | 1 })[]
}

interface IconGroup {
  name: string
  list: { image: string }[]
}

/** The pictures that a category can have. */
export const useIcons = () => useRecord(async () => (await ask('/api/getEntryList', {}, { quiet: true })) ?? [])

export const kinds = ['支出', '收入'] as const
