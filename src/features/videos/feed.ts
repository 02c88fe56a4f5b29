import { computed, reactive, ref } from 'vue'
import { onEvent } from '@/host'
import { isSameFollowed } from '@/records/follow'
import { ContentObjectType } from '@/records/likes'
import { keyOf, listFilms, listVillageFilms, type Film } from '@/records/videos'
import { submit } from '@/utils/api'
import { tellFailure } from '@/utils/failures'
import { isSameId } from '@/utils/ids'
import { eachOnce, usePager } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    '/api/ma/village/videoDetail': (sent: { video_id: number }) => unknown
    '/api/detailContent type=3': (sent: { object_id: number }) => unknown
    '/api/shearAddNew': (sent: { object_id: number; type: 6 }) => void
  }
}

/** Which videos: those of a village, a farm or an author, else all. */
export interface Filter {
  villageId?: string
  /** A farm's. */
  id?: string
  createId?: string
}

/** The two pages that show films one by one. */
export interface FeedLook {
  /** The first request brings everything up to the film that was asked for, and a page more. */
  isLong: boolean
  /** How many films may follow before more are asked for. */
  ahead: number
}

const size = 50

export const isVillages = ({ videoType }: Film) => videoType === 2
export const likedAs = (film: Film) =>
  isVillages(film)
    ? { type: ContentObjectType.villageVideo, id: film.id! }
    : { type: ContentObjectType.content, id: film.article_id! }

function loadFilms({ villageId, id, createId }: Filter, current_page: number, page_size: number) {
  const page = { current_page, page_size }
  if (villageId) return listVillageFilms({ ...page, village_id: villageId })
  return listFilms({ ...page, farm_id: id, create_id: createId })
}

/** How many pages the long first request brings. */
export function pagesAtOnce(start: number) {
  if (start < size - 1) return 1
  return Math.floor(start / size) + (start === size - 1 ? 3 : 2)
}

/** Films by their place in the feed, whichever page came first. */
export function useFeed(filter: Filter, start: number, { isLong, ahead }: FeedLook, isOwner: boolean) {
  const longPages = isLong ? pagesAtOnce(start) : 1
  /** The page with which the list below begins. */
  const first = ref(isLong ? 0 : Math.floor(start / size))

  const later = usePager<Film>(size, async ({ current_page, page_size }) => {
    const page = isLong ? current_page && longPages - 1 + current_page : first.value + current_page
    const rows = await loadFilms(filter, page, current_page ? page_size : longPages * page_size)
    // Pages of the long feed may be short: only an empty one ends it.
    return rows && { rows, more: !isOwner && rows.length >= (isLong ? 1 : page_size) }
  })
  const films = computed(() => eachOnce(later.rows, keyOf))
  /** Pages before it, as far as somebody went back. */
  const earlier = reactive(new Map<number, Film[] | 'loading' | 'failed'>())

  const offset = computed(() => first.value * size)
  const end = computed(() => offset.value + films.value.length)

  function filmAt(place: number): Film | undefined {
    if (place >= offset.value) return films.value[place - offset.value]
    const page = earlier.get(Math.floor(place / size))
    return Array.isArray(page) ? page[place % size] : undefined
  }

  async function loadEarlier(page: number) {
    if (page < 0 || page >= first.value || (earlier.has(page) && earlier.get(page) !== 'failed')) return
    earlier.set(page, 'loading')
    const rows = await loadFilms(filter, page, size).catch(tellFailure)
    earlier.set(page, rows ?? 'failed')
  }

  onEvent('essayUpdataItem', ({ name, value = 0, ...whom }) => {
    for (const film of [...later.rows, ...[...earlier.values()].filter(Array.isArray).flat()]) {
      const { farm_id, create_id: user_id } = film
      if (name === 'is_follow_farm' && isVillages(film) && isSameId(whom.user_id, user_id)) film.is_follow_farm = value
      if (name === 'is_fans' && !isVillages(film) && isSameFollowed(whom, { farm_id, user_id })) film.is_fans = value
    }
  })

  /** Where a film stands now: those that came or went since its card was made have moved it. */
  async function find(key: string) {
    const places = () => Array.from({ length: end.value }, (_, place) => place)
    const look = () => places().find((place) => isSameId(keyOf(filmAt(place) ?? {}), key))
    let place = look()
    if (place === undefined) await loadEarlier(first.value - 1)
    place ??= look()
    for (let pages = 3; place === undefined && pages && later.state === 'more'; pages--) {
      await later.loadMore()
      place = look()
    }
    return place
  }

  /** Gives the place of the film to begin with, the one of this key if it is still there; nothing when there is none. */
  async function open(key?: string) {
    // A short list that is read anew waits for its end, too: the first film must not.
    await (later.rows.length ? later.refresh() : later.loadMore())
    if (!later.rows.length && first.value && later.state === 'noMore') {
      first.value = 0 // an old card: there is no such page any more
      await later.refresh()
    }
    if (!later.rows.length) return
    const known = key && (await find(key))
    loadEarlier(first.value - 1)
    if (typeof known === 'number') return known
    if (filmAt(start)) return start
    return isLong ? end.value - 1 : offset.value
  }

  /** To be told which film is on screen: brings what comes next. */
  function loadAround(place: number) {
    if (end.value - place <= ahead) later.loadMore()
    if (place % size < ahead) loadEarlier(Math.floor(place / size) - 1)
    loadEarlier(Math.floor(place / size))
  }

  return reactive({
    filmAt,
    hasFailed: (place: number) => earlier.get(Math.floor(place / size)) === 'failed',
    end,
    open,
    loadAround,
    state: computed(() => later.state),
    isEmpty: computed(() => later.isEmpty),
  })
}

/** Tells the server that a film is watched. */
export const countView = (film: Film) =>
  (isVillages(film)
    ? submit('/api/ma/village/videoDetail', { video_id: film.id! }, { tell: 'refusals' })
    : submit('/api/detailContent type=3', { object_id: film.article_id! }, { tell: 'refusals' })
  ).catch(() => {})

/** Counts a share, here and on the server. */
export function countShare(film: Film) {
  film.share++
  const counted = isVillages(film)
    ? submit('/api/shearAddNew', { object_id: film.id!, type: 6 }, { tell: 'refusals' })
    : submit('/api/shearAdd', { article_id: film.article_id! }, { tell: 'refusals' })
  counted.catch(() => {})
}
