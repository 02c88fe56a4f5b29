import { getStore, removeStore, setStore } from '@/host'
import { ask, change } from '@/utils/api'
import { unlessRefused } from '@/utils/failures'
import { listIn } from '@/utils/pager'
import { isSignedIn } from '@/utils/session'

/** A word that somebody has searched for. */
export interface SearchHistoryEntry {
  key_word: string
  his_id: number
}
/** A word that many search for. */
export interface HotSearchWord {
  hot_id: number
  name: string
}

declare module '@/utils/api' {
  interface Services {
    '/api/search': () => { history?: SearchHistoryEntry[]; hottips?: HotSearchWord[] }
    '/api/searchDel': () => void
    '/api/ma/common/searchList': (sent: { name: string }) => { goods?: { name: string }[] }
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** What visitors have searched for, the latest last; the server keeps it for everybody else. */
    history: SearchHistoryEntry[]
  }
}

export const visitorHistory = () => getStore('history') || []

export function rememberWord(key_word: string) {
  if (isSignedIn()) return
  const others = visitorHistory().filter((entry) => entry.key_word !== key_word)
  setStore('history', [...others, { key_word, his_id: Math.floor(Math.random() * 1000) }].slice(-10))
}

/** Whether the history is gone. */
export async function forgetWords(reload: () => unknown) {
  if (isSignedIn()) return change('/api/searchDel', {}, reload)
  removeStore('history')
  return true
}

export async function loadWords() {
  const words = unlessRefused(await ask('/api/search'))
  return { history: isSignedIn() ? words?.history : undefined, hotWords: words?.hottips }
}

/** What others call what somebody is typing; nothing when the server has no answer. */
export async function suggestNames(name: string) {
  const found = await ask('/api/ma/common/searchList', { name })
  return listIn(found, 'goods')?.map((goods) => goods.name)
}
