import { ref, shallowRef } from 'vue'
import { onEvent, remember } from '@/host'
import { listPosts, takeOverChange } from '@/records/posts'
import { askList, usePager, type PageRequest } from '@/utils/pager'
import { isSignedIn } from '@/utils/session'

/** A farm (type 1) or a person (6) whom the viewer follows; of a farm, `user_id` is its owner. */
export interface FollowedAuthor {
  type: number
  object_id: number
  user_id: number
  header?: string
  user_name?: string
  farm_header?: string
  farm_name?: string
  /** There is something that the viewer has not looked at. */
  un_view: number | boolean
}

declare module '@/utils/api' {
  interface Services {
    '/api/noticer': (sent: PageRequest) => { list?: FollowedAuthor[] }
  }
}

/** A farm and its owner may both be followed. */
export const authorKey = ({ type, object_id }: FollowedAuthor) => `${type}/${object_id}`

/** The orders of the feed, by the numbers of the service. */
export const sorts = [
  { cate: 2, name: '推荐' },
  { cate: 1, name: '最热' },
  { cate: 0, name: '最新' },
] as const

type Order = (typeof sorts)[number]['cate']

/** The posts of everybody, and those of whom the viewer follows: all of them, or one. */
export function useFeeds() {
  const cate = ref<Order>(2)
  remember('sort', cate)
  const posts = usePager(10, (page) => listPosts({ ...page, type: 0, cate: cate.value }))
  function sortBy(wanted: Order) {
    cate.value = wanted
    return posts.restart()
  }

  const selected = shallowRef<FollowedAuthor>()
  remember('author', selected)
  const isSelected = (author: FollowedAuthor) =>
    selected.value !== undefined && authorKey(author) === authorKey(selected.value)
  const authors = usePager(10, async (page) => (isSignedIn() ? await askList('/api/noticer', page) : []))
  const followed = usePager(10, async (page) => {
    if (!isSignedIn()) return []
    const { type, object_id, user_id } = selected.value ?? {}
    return listPosts({ ...page, type: 1, ...(type && (type === 1 ? { farm_id: object_id } : { create_id: user_id })) })
  })

  /** Shows the posts of one author, or of all. */
  function select(author?: FollowedAuthor) {
    selected.value = author
    if (author?.un_view) {
      author.un_view = 0
      authors.outdate()
    }
    return followed.restart()
  }

  /** An author who has gone further back in the strip is still there. */
  async function deselectGone() {
    const isThere = () => !selected.value || authors.rows.some(isSelected)
    while (!isThere() && authors.state === 'more') await authors.loadMore()
    if (!isThere() && authors.state === 'noMore') select()
  }

  /** Asks for the authors and their posts again; what is shown keeps its place. */
  async function renewFollowed() {
    const renewed = selected.value ? undefined : followed.reload()
    await authors.reload()
    await deselectGone()
    await renewed
  }

  onEvent('essayUpdataItem', (change) => {
    if (change.name === 'updataNewList') return void sortBy(0)
    for (const list of [posts, followed]) {
      const { length } = list.rows
      takeOverChange(list.rows, change)
      if (list.rows.length < length)
        list.reload() // the others have moved up
      else list.outdate()
    }
    if (change.name === 'is_fans') renewFollowed()
  })

  return { cate, posts, sortBy, authors, followed, selected, isSelected, select, renewFollowed }
}
export type Feeds = ReturnType<typeof useFeeds>
