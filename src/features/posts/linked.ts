import { open } from '@/host'
import { plainText, type ArticleDetail } from '@/records/posts'
import { yuan } from '@/utils/money'

/** What an article is linked to, as its page shows it. */
export interface Linked {
  kind: string
  picture: string
  name: string
  /** Something about it, and what it costs or where it is. */
  facts: string[]
  text: string
  isPlace?: boolean
  open(): void
}

interface Project {
  project_id: number
  name: string
  header: string
  info_string?: string
  /** Fen for each mu. */
  price: number
}
interface Post {
  article_id: number
  cate_id: number
  header: string
  tittle: string
  content?: string
  address?: string
}
interface Activity {
  activity_id: number
  tittle: string
  header: string
  content?: string
  /** Fen for each person; 0 is free. */
  reality: number
}
interface Goods {
  goods_id: number
  name: string
  header: string
  goods_cate?: string
  goods_sku_count?: number
  /** Fen. */
  price: number
}

const kinds: Record<number, (other: never) => Linked> = {
  2: ({ project_id, name, header, info_string, price }: Project) => ({
    kind: '项目',
    picture: header,
    name,
    facts: [info_string ?? ''],
    text: `认购价格：${yuan(price)}元/亩`,
    open: () => open('/package1/pages/landDetail/landDetail', { id: project_id }),
  }),
  3: ({ article_id: id, cate_id, header, tittle, content, address }: Post) => ({
    kind: '动态',
    picture: header,
    name: tittle,
    facts: [plainText(content)],
    text: address || '暂无地址',
    isPlace: true,
    open: () =>
      cate_id === 6
        ? open('/pages/particulars/article/article', { id })
        : open('/package1/pages/spaceDetail/spaceDetail', { id }),
  }),
  4: ({ activity_id, tittle, header, content, reality }: Activity) => ({
    kind: '活动',
    picture: header,
    name: tittle,
    facts: [plainText(content)],
    text: `费用：${reality ? `${yuan(reality)}元/人` : '免费'}`,
    open: () => open('/package3/pages/activity/activity', { id: activity_id }),
  }),
  5: ({ goods_id, name, header, goods_cate, goods_sku_count, price }: Goods) => ({
    kind: '商品',
    picture: header,
    name,
    facts: [`品类${goods_cate ?? ''}`, `规格：${goods_sku_count ?? 0}`],
    text: `价格：￥${yuan(price)}`,
    open: () => open('/package1/pages/goodsDetail/goodsDetail', { id: goods_id }),
  }),
}

/** What an article is linked to; nothing when that is nothing, or nothing that this version knows. */
export function linkedTo({ type = 0, other }: ArticleDetail) {
  return type in kinds && other && !Array.isArray(other) ? kinds[type]!(other as never) : undefined
}
