import type { BannerTarget } from '@/records/banner'
import { ask } from '@/utils/api'

/** What shows banners: 1 and 2 the recommendations, 3 travels, 4 farms, 5 goods, 6 articles. */
export type BannerPosition = 1 | 2 | 3 | 4 | 5 | 6
export interface BannerRecord extends BannerTarget {
  banner_id: number
  name: string
  /** The picture. */
  url: string
  /** Of a place to travel to. */
  address?: string
  /** The video that stands in the picture's place, when there is one. */
  detail?: {
    article_id?: number | ''
    video?: string
    poster?: string
    width?: number
    height?: number
    /** Its place in the feed of all videos. */
    postion?: number
  }
}

declare module '@/utils/api' {
  interface Services {
    '/api/banner': (sent: { position: BannerPosition; cate_id?: 1 | 2 | 4 }) => { list?: BannerRecord[] }
  }
}

export const loadBanners = async (position: BannerPosition, cate_id?: 1 | 2 | 4) =>
  (await ask('/api/banner', { position, cate_id }))?.list ?? []
