import { getStore, removeStore, setStore } from '@/host'
import { apiRequest } from '@/utils/api'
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
export async function forgetWords() {
  if (isSignedIn()) return (await apiRequest('/api/searchDel')).code === 200
  removeStore('history')
  return true
}

export async function loadWords() {
  const { data } = await apiRequest<{ history?: SearchHistoryEntry[]; hottips?: HotSearchWord[] } | null>('/api/search')
  return { history: isSignedIn() ? data?.history : undefined, hotWords: data?.hottips }
}

/** What others call what somebody is typing; nothing when the server has no answer. */
export async function suggestNames(name: string) {
  const path = '/api/ma/common/searchList'
  const { code, data } = await apiRequest<{ goods?: { name: string }[] } | null>(path, { name })
  return code === 200 ? (data?.goods ?? []).map((goods) => goods.name) : undefined
}
