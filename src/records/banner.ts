import { open } from '@/host'

/** What a banner, a recommendation card or a project link leads to. */
export interface BannerTarget {
  type: number | string
  type_id: number | string
}

const pages = {
  1: '/package3/pages/farm/farm',
  2: '/package1/pages/landDetail/landDetail',
  3: '/pages/particulars/article/article',
  4: '/package3/pages/activity/activity',
  5: '/package1/pages/goodsDetail/goodsDetail',
} as const

export function openBanner({ type, type_id: id }: BannerTarget) {
  const page = pages[type as keyof typeof pages]
  if (page) open(page, { id })
}
