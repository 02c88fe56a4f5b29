import { getStore } from '@/host'
import { ask, type Lacking } from '@/utils/api'
import { jsonList } from '@/utils/jsonList'
import { askList, usePager, type PageRequest } from '@/utils/pager'

interface Named {
  name: string
}
interface PictureRecord {
  url?: string
}

/** A village as its own page shows it. */
export interface VillageRecord {
  id: number
  name: string
  /** The viewer subscribes to it. */
  is_follow: boolean | number
  /** Labels joined by commas. */
  tag?: string
  /** HTML. */
  introduction?: { content?: string } | null
  /** A list of `VillageFeature` as JSON. */
  features?: { detail?: string } | null
  /** Longitude and latitude. */
  coordinate?: [number | string, number | string]
  province?: Named
  city?: Named
  address?: string
  manifesto?: string
  first_image?: PictureRecord | null
  /** The latest subscribers. */
  follows?: VillageSubscriber[]
  follows_count?: number
  /** How many are in its chat room now. */
  chart_room_count?: number
  album?: VillageAlbum[]
}
export interface VillageFeature {
  id: number
  imageUrl: string
  name: string
}
export interface VillageSubscriber {
  user_id: number
  user: { header: string; user_name: string }
  create_time?: number
}
type Subscription = Lacking<VillageSubscriber, 'user'>
type ToldVillage = Omit<VillageRecord, 'follows'> & { follows?: Subscription[] }
export interface VillageAlbum {
  id: number
  name: string
  cover_image?: PictureRecord | null
  images_count?: number
}
export interface VillagePhoto {
  id: number
  url: string
}

export interface VillageNotice {
  id: number
  tittle?: string
  /** Where its PDF lies. */
  url?: string
  type_id: number
  create_time?: number
}
export interface VillageNoticeType {
  id: number
  name: string
  remark?: string
  notice?: VillageNotice[]
}

export interface NearbyFarm {
  farm_id: number
  image: string
  name: string
  province_name: string
  /** Kilometres from the village. */
  distance: number | string
}
export interface NearbyContent {
  id: number
  type: string
  data: {
    activity_id?: number
    article_id?: number
    header: string
    tittle: string
    content?: string
    /** Fen for each person. */
    reality?: number
    create_time?: number
  }
}

declare module '@/utils/api' {
  interface Services {
    '/api/ma/village/index': (sent: { village_id: string }) => ToldVillage
    /** Photos by month, or by whatever the server groups them. */
    '/api/ma/village/imageList': (sent: { village_id: string; album_id?: string }) => Record<string, VillagePhoto[]>
    '/api/ma/village/noticeTypeList': (sent: { village_id: string }) => VillageNoticeType[]
    '/api/ma/village/periphery': (sent: { village_id: string }) => {
      farms?: NearbyFarm[]
      recommended?: NearbyContent[]
    }
    /** Without the village where it has gone. */
    '/api/ma/village/followList': (sent: PageRequest & { name: string }) => { village?: VillageRecord }[]
    '/api/ma/village/followUsers': (sent: PageRequest & { village_id: string }) => Subscription[]
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** The village that was opened last: its face, whose face that is, and its name. */
    villageAvatar: string
    villageAvatarOf: string
    villageName: string
  }
}
declare module '@/host/events' {
  interface Events {
    /** An album is gone. */
    countryAlbumDel: number | string
  }
}

/** Whose account is gone has no name any more. */
const known = (subscribers: Subscription[] = []) =>
  subscribers.filter((one): one is VillageSubscriber => Boolean(one.user))
export async function loadVillage(village_id: string): Promise<VillageRecord | null | undefined> {
  const found = await ask('/api/ma/village/index', { village_id })
  return found && { ...found, follows: known(found.follows) }
}
export async function loadSubscribers(village_id: string, page: PageRequest) {
  const found = await askList('/api/ma/village/followUsers', { ...page, village_id })
  return found && { rows: known(found), more: found.length >= page.page_size }
}

/** The kinds of a village's notices, each with its notices. */
export function useNoticeTypes(village_id: string) {
  const types = usePager(20, async () => {
    const rows = await ask('/api/ma/village/noticeTypeList', { village_id })
    return rows && { rows, more: false }
  })
  types.loadMore()
  return types
}

export const hasCover = ({ cover_image }: VillageAlbum) => Boolean(cover_image?.url)

export const featuresOf = ({ features }: VillageRecord) => jsonList<VillageFeature>(features?.detail)

/** The face of a village that was on screen before; another village's is of no use. */
export const knownAvatar = (village_id: string) =>
  (getStore('villageAvatarOf') === village_id && getStore('villageAvatar')) || undefined

/** Such as "浙江·杭州"; of a city that is a province, its name alone. */
export function placeOf({ province, city }: Pick<VillageRecord, 'province' | 'city'>) {
  const [region, town] = [province?.name ?? '', city?.name ?? '']
  if (region.includes('市')) return region
  const short = region.includes('自治州') ? region.replace('自治州', '') : region.replace(/省$/, '')
  return [short, town.replace(/市$/, '')].filter(Boolean).join('·')
}
