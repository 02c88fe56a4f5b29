import { apiRequest } from '@/utils/api'
import type { BannerTarget } from '@/utils/banner'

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

export async function loadBanners(position: number, cate_id?: number) {
  const { data } = await apiRequest<{ list?: BannerRecord[] } | null>('/api/banner', { position, cate_id })
  return data?.list ?? []
}
