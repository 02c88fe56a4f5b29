import { ref } from 'vue'
import { getStore } from '@/host'
import { loadShownBadge, type WornBadge } from '@/records/badges'
import { listPosts, type ContentItem } from '@/records/posts'
import { ask } from '@/utils/api'
import { useOwnFigures } from '@/utils/ownFigures'
import { askList } from '@/utils/pager'
import { recordIn } from '@/utils/record'

/** Readers today, visitors of the own page, and new followers. */
interface Figures {
  view_count: number
  viewer_count: number
  viewer_new: number
}
/** What has become of the viewer's own posts; the figures are missing until they are known. */
export interface DiscoverTips extends Partial<Figures> {
  user_info: { header: string; user_name: string }
}
export interface LatestTrend {
  string: string
}

declare module '@/utils/api' {
  interface Services {
    '/api/tipss': () => Partial<DiscoverTips>
    '/api/lasTrend': () => { list: LatestTrend[] }
  }
}

const none: Figures = { view_count: 0, viewer_count: 0, viewer_new: 0 }
/** Until the server answers, the phone knows who is signed in. */
const nothingYet = (): DiscoverTips => ({
  ...(!getStore('user_id') && none),
  user_info: getStore('user_Info') || { header: '', user_name: '未登录' },
})

/** What the discover tab tells its viewer before the posts begin; what is undefined isn't known yet. */
export function useOwnBox() {
  const tips = ref(nothingYet())
  const works = ref<ContentItem[] | undefined>(getStore('user_id') ? undefined : [])
  const badge = ref<WornBadge | null>()
  const trends = ref<LatestTrend[] | undefined>(getStore('user_id') ? undefined : [])

  const take = useOwnFigures()
  const latest = { current_page: 0, page_size: 4, type: 0, cate: 0 } as const

  return {
    tips,
    works,
    badge,
    trends,
    loadTips: () =>
      take(tips, async () => {
        const found = recordIn(await ask('/api/tipss'))
        return found && { ...nothingYet(), ...none, ...found }
      }),
    loadTrends: () => take(trends, () => askList('/api/lasTrend')),
    loadWorks: () => take(works, () => listPosts({ ...latest, create_id: getStore('user_id') || undefined })),
    loadBadge: () => take(badge, () => loadShownBadge(getStore('user_id') || 0)),
    forget() {
      tips.value = nothingYet()
      works.value = getStore('user_id') ? undefined : []
      badge.value = null
    },
  }
}
