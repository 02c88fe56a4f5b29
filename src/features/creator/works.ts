import { open, setStore } from '@/host'
import { managedFarm } from '@/records/managedFarm'
import { listArticles, listTrends, picturesOf } from '@/records/posts'
import { listFilms } from '@/records/videos'
import type { PageRequest } from '@/utils/pager'

/** What a creator has published, as the list shows it. */
export interface Work {
  article_id?: number
  header: string
  image?: string
  tittle: string
  content?: string
  /** 0 while it is under review. */
  status: number
}

interface Kind {
  name: string
  /** Shows whether it has been reviewed. */
  isReviewed: boolean
  load(page: PageRequest & { create_id: number }): Promise<Work[] | undefined>
  /** Opens a work for its author, by its place in the list. */
  open(work: Work, index: number, createId: number): unknown
}

export const kinds: Kind[] = [
  {
    name: '视频',
    isReviewed: true,
    load: listFilms,
    open: ({ article_id }, index, createId) =>
      open('/package1/pages/video/video', { createId, index, film: article_id, isOwner: 1 }),
  },
  {
    name: '文章',
    isReviewed: true,
    load: listArticles,
    open: ({ article_id }) => open('/pages/particulars/article/article', { id: article_id, isOwner: 1 }),
  },
  {
    name: '动态',
    isReviewed: false,
    load: async (page) => listTrends({ ...page, farm_user_id: await managedFarm() }),
    open(work) {
      setStore('space', JSON.stringify(work))
      return open('/package1/pages/spaceDetail/spaceDetail', { id: work.article_id, isOwner: 1 })
    },
  },
]

export const pictureOf = ({ header, image }: Work) => header || picturesOf(image)[0]
