import { withLoading } from '@/host'
import { submit } from '@/utils/api'
import { askList } from '@/utils/pager'
import { sendOnce, unlessFound, type Deed } from '@/utils/sendOnce'

declare module '@/utils/api' {
  interface Services {
    /** The first level of a kind, and what stands under one of them. */
    '/api/getAccountType': (sent: { account_id: number; cate: 0 | 1 }) => { list?: FirstLevel[] }
    '/api/getAccountEntry': (sent: { entry_id?: string | number; account_id?: string | number }) => {
      list?: SecondLevel[]
    }
    /** Both levels, hidden ones too. */
    '/api/getEntryListPrivate': (sent: { account_id?: string; cate?: string }) => ManagedCategory[]
    '/api/getEntryList': () => IconGroup[]
    '/api/entryAdd': (sent: NewCategory & { level: 2 }) => void
    '/api/entryEdit': (sent: NewCategory & { level: 2; entry_id: number }) => void
    '/api/entryDel': (sent: { entry_id: number; account_id?: string }) => void
    '/api/entryHide': (sent: { account_id?: string; entry_id: number; hide: 0 | 1 }) => void
    /** The order as JSON: a list of `entry_id` and `sort`, which counts from 1. */
    '/api/entrySort': (sent: { account_id?: string; sort_detail: string }) => void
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
/** What an entry chooses from: of these less is told. */
export type FirstLevel = Pick<LedgerCategory, 'entry_id' | 'type_id' | 'name'>
export type SecondLevel = Pick<LedgerCategory, 'entry_id' | 'name' | 'image'>
export interface ManagedCategory extends LedgerCategory {
  child: (LedgerCategory & { is_hide: 0 | 1 })[]
}

interface IconGroup {
  name: string
  list: { image: string }[]
}

/** What a category of the second level has before it is made; links may lack the ids. */
export interface NewCategory {
  name: string
  image: string
  type_id: number | string | undefined
  parent_id: number | string | undefined
  account_id: number | string | undefined
  cate: number | string | undefined
}

/** Makes a category; when the answer gets lost, the others beside it tell whether it is there. */
export function addCategory(category: NewCategory, isPart = false) {
  const { parent_id: entry_id, account_id, cate } = category
  const isThere = async () =>
    (await askList('/api/getAccountEntry', { entry_id, account_id }))?.some(
      ({ name, image }) => name === category.name && image === category.image,
    )
  const address = '/accountBook/pages/manageType/manageType'
  const deed: Deed = { name: '分类', records: '分类管理', address, query: { account_id, cate }, isPart }
  const add = () => submit('/api/entryAdd', { ...category, level: 2 }).catch(unlessFound(isThere))
  return withLoading(sendOnce(deed, add))
}

export const kinds = ['支出', '收入'] as const
