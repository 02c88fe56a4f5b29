import { tellAll, toast, topPage, withLoading } from '@/host'
import { change, submit } from '@/utils/api'
import { doubleTapTime } from '@/utils/oneAtATime'

declare module '@/utils/api' {
  interface Services {
    '/api/likeAdd': (sent: { type: MarkedType; object_id: number }) => void
    '/api/likeDel': (sent: { type: MarkedType; object_id: number }) => void
  }
}

/** What people like and collect, by the codes of the services. */
export const ContentObjectType = { project: 2, content: 3, activity: 4, comment: 7, villageVideo: 9 } as const
export type MarkedType = (typeof ContentObjectType)[keyof typeof ContentObjectType]

const likes = { count: 'like', add: '/api/likeAdd', remove: '/api/likeDel' } as const
const collections = { count: 'follow', add: '/api/followAdd', remove: '/api/followDel' } as const
/** Texts call the viewer's marks `has_…`, videos and comments `is_…`. */
const marks = { has_like: likes, is_like: likes, has_follow: collections, is_follow: collections }
export type Mark = keyof typeof marks

type Markable = { [mark in Mark]?: number | boolean } & { like?: number; follow?: number }

/** When each mark may be tapped again: after its answer, or once nobody would wait for that any longer. */
const free = new Map<string, number>()
const patience = 10_000

interface MarkOptions {
  type: MarkedType
  id: number
  /** Shows that the server is at work. */
  waits?: boolean
  /** Reads the thing anew, for a page about it: it may be gone. */
  reload?: () => unknown
}

/**
 * Likes something, collects it, or takes that back; true once the server has done so, and the item's mark and count
 * have changed. While its answer is awaited further taps do nothing, nor does the second one of a double tap.
 */
export async function toggleMark(item: Markable, mark: Mark, { type, id, waits = true, reload }: MarkOptions) {
  const { count, add, remove } = marks[mark]
  const key = `${count}/${type}/${id}`
  if (Date.now() < (free.get(key) ?? 0)) return false
  const pause = Date.now() + doubleTapTime
  const page = topPage.value
  free.set(key, Date.now() + patience)
  try {
    const isSet = Boolean(item[mark])
    const address = isSet ? remove : add
    const what = { type, object_id: id }
    const options = { mayLeave: true }
    const ask = () => (waits ? withLoading(submit(address, what, options)) : submit(address, what, options))
    if (!(await (reload ? change(address, what, reload, options) : ask()))) return false
    setMark(item, mark, !isSet)
    if (isSet && marks[mark] === collections) tellIfLeft(page, id)
    return true
  } finally {
    free.set(key, pause)
  }
}

/** A page that closes tells the collection what isn't in there; what it takes out of there later is told here. */
export const tellIfLeft = (page: typeof topPage.value, id: number) => topPage.value !== page && tellAll('delete_id', id)

/** Sets or clears the mark and counts it, once. */
export function setMark(item: Markable, mark: Mark, isSet: boolean) {
  if (Boolean(item[mark]) === isSet) return
  const { count } = marks[mark]
  item[mark] = Number(isSet)
  item[count] = Math.max(0, Number(item[count] ?? 0) + (isSet ? 1 : -1))
}

export const isMark = (name: string): name is Mark => name in marks

/** Nothing may be done with what the operator has not seen yet: says so. */
export function isUnderReview({ status }: { status?: number }) {
  if (status !== 0) return false
  toast('审核中', { icon: 'error', mask: true })
  return true
}
