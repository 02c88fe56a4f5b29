/*
 * Turns what several services tell of a user's collection into one shape, `Item`, and takes things
 * out of it again. An entry of `kinds` stands for a tab: its `load` asks a service for a page of
 * rows and maps them to items that carry their own way to be opened. The `type` and `id` of an
 * item are what `removeFromCollection` later needs to pick a service, so the mappers must set them
 * as that service knows them. Nothing is kept here between calls.
 */
import { open } from '@/host'
import { openBanner } from '@/records/banner'
import { ContentObjectType } from '@/records/likes'
import { plainText } from '@/records/posts'
import { openVideo } from '@/records/videos'
import { ask, change } from '@/utils/api'
import { formatDate, timeAgo } from '@/utils/format'
import { yuan } from '@/utils/money'
import { listIn, type PageRequest } from '@/utils/pager'

/**
 * Goods have services of their own, so on removal this number just selects their branch and is not
 * sent.
 */
const goodsType = 5

interface Collected<Row> {
  list: Row[]
  /** How many there are in all. */
  count: number
}
interface Thing {
  header: string
  /** It was deleted since. */
  is_deleted?: number | boolean
}
/** Of a village's video `videoType` is 2, and its `id` takes the place of the `article_id`. */
interface CollectedPost extends Thing {
  article_id?: number
  id?: number
  videoType?: number
  cate_id?: number
  tittle: string
  cover?: string
  description?: string
  author: string
  author_header: string
  create_time: number
  /** The place among all videos. */
  postion: number
}
interface CollectedProject extends Thing {
  project_id: number
  name: string
  delivery?: string
  delivery_detail?: string
}
interface CollectedActivity extends Thing {
  activity_id: number
  tittle: string
  content: string
  start_time: number
  end_time: number
  address: string
}
interface CollectedGoods {
  goods_id: number
  header: string
  name: string
  follow?: number
  real_price: number
}

declare module '@/utils/api' {
  interface Services {
    '/api/followList type=2': (sent: PageRequest) => Collected<CollectedProject>
    '/api/followList type=3': (sent: PageRequest & { cate_id: 1 | 2 }) => Collected<CollectedPost>
    '/api/followList type=4': (sent: PageRequest) => Collected<CollectedActivity>
    /** `object_id` has their ids, joined by commas. */
    '/api/followDelAll': (sent: { type: 2 | 3 | 4; object_id: string }) => void
    '/api/ma/goods/user/goodsCollectList': (sent: PageRequest) => {
      items: CollectedGoods[]
      pageInfo: { total: number }
    }
    '/api/ma/goods/user/unCollectGoods': (sent: { goods_ids: number[] }) => void
  }
}

/** Anything that somebody has collected, as a list shows it. */
export interface Item {
  /** How the services know it. */
  type: 2 | 3 | 4 | typeof goodsType | typeof ContentObjectType.villageVideo
  /**
   * For a village's video this is the row's `id`, for other posts the `article_id`; the two may
   * coincide, so an id means something only together with its `type`.
   */
  id: number
  picture?: string
  title: string
  text?: string
  lines?: { icon: string; text: string }[]
  price?: string
  author?: { name: string; portrait: string; time: string }
  isDeleted?: boolean
  /** Missing for what can't be read any more. */
  open?: () => unknown
}

export interface Kind {
  tab: string
  pageSize: number
  /** Asks before one goes. */
  isGoods?: boolean
  /**
   * Gives undefined when no list came, which differs from an empty list: that one gives no items
   * and a count.
   */
  load(page: PageRequest): Promise<{ items: Item[]; count: number } | undefined>
}

/**
 * Awaits the answer and maps its rows. An empty array is truthy, so a collection with nothing in
 * it still gives `{ items: [], count }`; only an answer without a list ends as undefined.
 */
async function itemsOf<Row>(asking: Promise<Collected<Row> | null | undefined>, item: (row: Row) => Item) {
  const found = await asking
  const items = listIn(found, 'list')?.map(item)
  return items && { items, count: found?.count ?? 0 }
}

/**
 * What films and texts have in common; the callers add `open`. The fallbacks use `||` and not
 * `??`, so that an empty `header` gives way to the cover and an empty `tittle` to the plain text
 * of the description.
 */
function postItem(row: CollectedPost): Item {
  const isVillages = row.videoType === 2
  return {
    type: isVillages ? ContentObjectType.villageVideo : ContentObjectType.content,
    id: isVillages ? row.id! : row.article_id!,
    picture: row.header || row.cover,
    title: row.tittle || plainText(row.description),
    author: { name: row.author, portrait: row.author_header, time: timeAgo(row.create_time) },
    isDeleted: Boolean(row.is_deleted),
  }
}

const openArticle = (id?: number) => open('/pages/particulars/article/article', { id })

/**
 * The row's own `cate_id` decides, not the one in the request: a row of 1 opens as an article even
 * in the list of videos. The others open in the player, which needs their `postion` to start at
 * the right film.
 */
function filmItem(row: CollectedPost): Item {
  if (row.cate_id === 1)
    return { ...postItem(row), open: row.is_deleted ? undefined : () => openArticle(row.article_id) }
  return { ...postItem(row), open: () => openVideo(row, row.postion) }
}

/**
 * Here `cate_id` 6 leads to the page of articles and any other number to `spaceDetail`. A deleted
 * post gets no `open` at all, while `isDeleted` from `postItem` still marks it.
 */
function textItem(row: CollectedPost): Item {
  const { article_id: id, cate_id, is_deleted } = row
  const show = () => (cate_id === 6 ? openArticle(id) : open('/package1/pages/spaceDetail/spaceDetail', { id }))
  return { ...postItem(row), open: is_deleted ? undefined : show }
}

export const kinds: Kind[] = [
  {
    tab: '视频',
    pageSize: 7,
    load: (page) => itemsOf(ask('/api/followList type=3', { cate_id: 2, ...page }), filmItem),
  },
  {
    tab: '项目',
    pageSize: 15,
    // The region loses its hyphens and the detail follows without a space: "A-B" and "C" become
    // "ABC". Either may be missing and then adds nothing, so the text is never "undefined".
    load: (page) =>
      itemsOf(ask('/api/followList type=2', page), (row) => ({
        type: ContentObjectType.project,
        id: row.project_id,
        picture: row.header,
        title: row.name,
        lines: [{ icon: 'dw.png', text: (row.delivery ?? '').replaceAll('-', '') + (row.delivery_detail ?? '') }],
        isDeleted: Boolean(row.is_deleted),
        open: () => openBanner({ type: 2, type_id: row.project_id }),
      })),
  },
  {
    tab: '动态',
    pageSize: 7,
    load: (page) => itemsOf(ask('/api/followList type=3', { cate_id: 1, ...page }), textItem),
  },
  {
    tab: '活动',
    pageSize: 15,
    load: (page) =>
      itemsOf(ask('/api/followList type=4', page), (row) => ({
        type: ContentObjectType.activity,
        id: row.activity_id,
        picture: row.header,
        title: row.tittle,
        text: plainText(row.content),
        lines: [
          { icon: 'z1.png', text: `${formatDate(row.start_time)}-${formatDate(row.end_time)}` },
          { icon: 'z2.png', text: row.address },
        ],
        isDeleted: Boolean(row.is_deleted),
        open: () => openBanner({ type: 4, type_id: row.activity_id }),
      })),
  },
  {
    tab: '商品',
    pageSize: 10,
    isGoods: true,
    // Does by hand what `itemsOf` does for the others, because this service names its rows `items`
    // and puts the total into `pageInfo`. Goods without a `follow` count as collected by 0 people.
    async load(page) {
      const found = await ask('/api/ma/goods/user/goodsCollectList', page)
      const items = listIn(found, 'items')?.map(({ goods_id, header, name, follow = 0, real_price }): Item => ({
        type: goodsType,
        id: goods_id,
        picture: header,
        title: name,
        text: `${follow}人收藏`,
        price: yuan(real_price),
        open: () => openBanner({ type: 5, type_id: goods_id }),
      }))
      return items && { items, count: found?.pageInfo.total ?? 0 }
    },
  },
]

/**
 * Tells items apart across types: goods 12 are "5/12", and a project with the same id gets another
 * key.
 */
export const keyOf = ({ type, id }: Item) => `${type}/${id}`

/**
 * Takes things out of the collection; true once all of them are out. Those of a type go by one request, but videos of
 * villages one by one: no service takes several.
 */
export async function removeFromCollection(items: Item[], isOne: boolean, reload: () => unknown) {
  const byType = new Map<Item['type'], number[]>()
  // Gathers the ids by type, in the order in which they come: goods 4, goods 9 and one project
  // give two entries, the first with [4, 9].
  for (const { type, id } of items) byType.set(type, [...(byType.get(type) ?? []), id])
  const options = { mayLeave: true }
  // The requests go one after another and the first that fails ends it with false. What went
  // before stays removed, so false does not mean that nothing has changed.
  for (const [type, ids] of byType) {
    if (type === goodsType) {
      // Comes before the look at `isOne`, since goods go through their own service even when there
      // is just one.
      if (!(await change('/api/ma/goods/user/unCollectGoods', { goods_ids: ids }, reload, options))) return false
    } else if (isOne || type === ContentObjectType.villageVideo) {
      // `followDel` takes a single id, so several videos of villages cost one request each.
      for (const object_id of ids)
        if (!(await change('/api/followDel', { type, object_id }, reload, options))) return false
    } else if (!(await change('/api/followDelAll', { type, object_id: ids.join(',') }, reload, options))) return false
  }
  // Also reached with no items at all, as the loop then has nothing to do.
  return true
}
