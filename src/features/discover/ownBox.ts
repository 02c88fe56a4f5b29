import { ref, type Ref } from 'vue'
import { getStore } from '@/host'
import { ask } from '@/utils/api'
import { loadShownBadge, type WornBadge } from '@/utils/badges'
import type { ContentItem } from '@/utils/posts'
import { serverIcon } from '@/utils/settings'

/** What has become of the viewer's own posts. */
export interface DiscoverTips {
  /** Readers today, visitors of the own page, and new followers. */
  view_count: number
  viewer_count: number
  viewer_new: number
  user_info: { header: string; user_name: string }
}
export interface LatestTrend {
  string: string
}

declare module '@/utils/api' {
  interface Answers {
    '/api/tipss': DiscoverTips
    '/api/lasTrend': { list: LatestTrend[] }
  }
}

/** Until the server answers, the phone knows who is signed in. */
const nothingYet = (): DiscoverTips => ({
  view_count: 0,
  viewer_count: 0,
  viewer_new: 0,
  user_info: getStore('user_Info') || { header: serverIcon('morentou.png'), user_name: '未登录' },
})

/** What the discover tab tells its viewer before the posts begin. */
export function useOwnBox() {
  const tips = ref(nothingYet())
  const works = ref<ContentItem[]>([])
  const badge = ref<WornBadge | null>()
  const trends = ref<LatestTrend[] | undefined>(getStore('user_id') ? undefined : [])

  /** What does not arrive leaves what is shown; what arrives after the viewer has signed out is dropped. */
  async function take<Value>(place: Ref<Value>, work: (user_id: number) => Promise<Value | undefined>) {
    const user_id = getStore('user_id')
    if (!user_id) return
    const found = await work(user_id).catch(() => undefined)
    if (found !== undefined && getStore('user_id') === user_id) place.value = found
  }
  const quiet = { quiet: true }
  const own = { current_page: 0, page_size: 4, type: 0, cate: 0 }

  return {
    tips,
    works,
    badge,
    trends,
    loadTips: () => take(tips, () => ask('/api/tipss', {}, quiet)),
    loadTrends: () => take(trends, async () => (await ask('/api/lasTrend', {}, quiet))?.list),
    loadWorks: () => take(works, async (create_id) => (await ask('/api/artList', { ...own, create_id }, quiet))?.list),
    loadBadge: () => take(badge, loadShownBadge),
    forget() {
      tips.value = nothingYet()
      works.value = []
      badge.value = null
    },
  }
}
