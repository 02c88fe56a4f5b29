import { askList, type PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    /** The goods of a person's farm. */
    '/api/goodsList': (sent: PageRequest & { user_id: number; cate_id: string; key_word: string }) => {
      list: { goods_id: number; header: string; goods_name: string; create_time: number }[]
    }
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** The thing that an article shall belong to. */
    associationarr: number
  }
}

type IdField = 'article_id' | 'goods_id' | 'project_id' | 'farm_id' | 'activity_id'

/** Something that an article can belong to; every kind of thing has its own names. */
export type ContentAssociation = Partial<Record<IdField, number>> & {
  header?: string
  user_header?: string
  tittle?: string
  goods_name?: string
  name?: string
  create_time?: number
}

interface Kind {
  name: string
  id: IdField
  /** How the record of an article numbers it. */
  type: number
  /** What somebody may choose from. */
  load(page: PageRequest, create_id: number): Promise<ContentAssociation[] | undefined>
}
/** In the order in which the form numbers them, from 1. */
export const kinds: Kind[] = [
  {
    name: '动态',
    id: 'article_id',
    type: 3,
    load: (page, create_id) => askList('/api/bodyContent cate_id=1', { ...page, create_id }),
  },
  {
    name: '商品',
    id: 'goods_id',
    type: 5,
    load: (page, user_id) => askList('/api/goodsList', { ...page, user_id, cate_id: '', key_word: '' }),
  },
  {
    name: '项目',
    id: 'project_id',
    type: 2,
    load: (page) => askList('/api/porjectList', { ...page, cate_id: 0, key_word: '' }),
  },
  {
    name: '农场',
    id: 'farm_id',
    type: 1,
    load: (page, create_id) => askList('/api/bodyContent cate_id=4', { ...page, create_id }),
  },
  {
    name: '活动',
    id: 'activity_id',
    type: 4,
    load: (page, create_id) => askList('/api/bodyContent cate_id=3', { ...page, create_id }),
  },
]
