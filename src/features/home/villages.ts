import { ask } from '@/utils/api'

declare module '@/host/events' {
  interface Events {
    /** Somebody has subscribed to a village on its page, or no longer does. */
    refreshFollowVillage: undefined
  }
}

export interface VillageCard {
  id: number
  name: string
  /** Its cover. */
  header?: string
  manifesto?: string
  city?: string
}
export interface RecommendedVillages {
  villageHot?: VillageCard[]
  villageFollow?: VillageCard[]
  villageList?: VillageCard[]
}

declare module '@/utils/api' {
  interface Services {
    '/api/ma/village/recommend': () => RecommendedVillages
  }
}

export const loadVillages = () => ask('/api/ma/village/recommend')

export const shortManifesto = (text = '') => (text.length > 15 ? `${text.slice(0, 15)}...` : text)
