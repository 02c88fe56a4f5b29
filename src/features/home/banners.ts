import type { BannerTarget } from '@/records/banner'
import { ask } from '@/utils/api'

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
    '/api/banner': (sent: { position: number; cate_id?: number }) => { list?: BannerRecord[] }
  }
}

export const loadBanners = async (position: number, cate_id?: number) =>
  (await ask('/api/banner', { position, cate_id }))?.list ?? []
