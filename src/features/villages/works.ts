import { open } from '@/host'
import { ask } from '@/utils/api'
import type { PageRequest } from '@/utils/pager'
import { hasCover, type VillageAlbum } from './village'

interface AlbumWork extends VillageAlbum {
  type: 'album'
}
export interface VideoWork {
  type: 'video'
  id: number
  cover: string
  title: string
  description?: string
  views_count?: number
  /** Its place among the village's videos. */
  villagePosition: number
  width: number
  height: number
  duration: number
  /** The film, and the picture before it begins. */
  url: string
  header: string
}
/** An album or a video of a village. */
export type VillageWork = AlbumWork | VideoWork

declare module '@/utils/api' {
  interface Services {
    /** All works, unless a page is asked for. */
    '/api/ma/village/portfolio': (sent: Partial<PageRequest> & { village_id: string }) => {
      list?: VillageWork[]
      total_video?: number
    }
  }
}

export const loadWorks = (village_id: string, page?: PageRequest) =>
  ask('/api/ma/village/portfolio', { ...page, village_id })

export const isAlbum = (work: VillageWork): work is AlbumWork => work.type === 'album'
export const isVideo = (work: VillageWork): work is VideoWork => work.type === 'video'
/** An album without a cover is not shown. */
export const isShown = (work: VillageWork) => !isAlbum(work) || hasCover(work)

export const openAlbum = ({ id, name }: VillageAlbum, villageId: string) =>
  open('/package_country/pages/countryAlbum/index', { id, villageId, name })
