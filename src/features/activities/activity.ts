import { ref } from 'vue'
import { listGoods, type GoodsOnSale } from '@/features/goods/goods'
import { loadFarm, type FarmProfile } from '@/records/farms'
import { ask, type Lacking } from '@/utils/api'
import { useRecord } from '@/utils/record'

declare module '@/utils/api' {
  interface Services {
    '/api/detailContent type=4': (sent: { object_id: string }) => { data?: ToldActivity | null }
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** Who takes part in an activity, and its title, for the page that lists them; the former as JSON. */
    joinList: string
    activeName: string
    /** The activity to be edited, as JSON. */
    activeDetail: string
  }
}

/** Something that a farm invites people to. Times are in seconds, money in fen. */
export interface ActivityRecord {
  activity_id: number
  farm_id: number
  cate_id: number
  tittle: string
  /** The cover, and the pictures joined by commas. */
  header: string
  image: string
  content: string
  content_body: string
  /** For each person; 0 is free. */
  reality: number
  /** Places, 0 for as many as come, and how many are taken. */
  number: number
  already: number
  /** When people can sign up. */
  start_time: number
  end_time: number
  begin_time: number
  /** Missing for an activity of one day. */
  stop_time?: number | ''
  /** Province, city and district: ids and names, joined by commas. */
  area_id: string
  area_string?: string
  address: string
  explain_json?: string | null
  join_list: ActivityParticipant[]
  has_join: number | boolean
  like: number
  has_like: number | boolean
  follow: number
  has_follow: number | boolean
  comment: number
  /** 0 private, 1 public. */
  show: number
}

export interface ActivityParticipant {
  user_id: number
  activity_id: number
  create_time: number
  /** The name and number that somebody signed up with reach the organizer alone. */
  user: { header: string; user_name: string; name?: string; mobile?: string }
}

type ToldParticipant = Omit<ActivityParticipant, 'user'> & { user?: Partial<ActivityParticipant['user']> }
/** An activity as the server tells it, which may leave out what there is none of. */
type ToldActivity = Lacking<Omit<ActivityRecord, 'join_list'>, keyof typeof unsaid> & { join_list?: ToldParticipant[] }

const unsaid = {
  image: '',
  content: '',
  content_body: '',
  area_id: '',
  address: '',
  reality: 0,
  number: 0,
  already: 0,
  has_join: 0,
  like: 0,
  has_like: 0,
  follow: 0,
  has_follow: 0,
  comment: 0,
}

const readActivity = (told: ToldActivity): ActivityRecord => ({
  ...unsaid,
  ...told,
  join_list: (told.join_list ?? []).map((one) => ({
    ...one,
    user: { header: '', user_name: '匿名用户', ...one.user },
  })),
})

/** What the fee includes, or what people pay besides. */
export interface ExpenseNotes {
  title: string
  arr: { name: string; content: string }[]
}

/** The notes that there are; "0", nothing and nonsense are none. */
export function expenseNotes({ explain_json }: Pick<ActivityRecord, 'explain_json'>): ExpenseNotes[] {
  try {
    const groups: unknown = JSON.parse(explain_json || '0')
    return Array.isArray(groups) ? groups.filter((group) => group?.arr?.length) : []
  } catch {
    return []
  }
}

/** How long an activity takes: every day that it touches counts. */
export function activityDays(begin: number, stop?: number | '') {
  if (!stop) return '1天'
  const [first, last] = [begin, stop].map((time) => new Date(time * 1000).setHours(0, 0, 0, 0)) as [number, number]
  return `${Math.round((last - first) / 86_400_000) + 1}天`
}

/** Why nobody can sign up, or nothing when people can. */
export function closedBecause({ end_time, number, already, has_join }: ActivityRecord) {
  if (end_time * 1000 <= Date.now()) return '已截止'
  if (number && already >= number) return '已满人'
  if (has_join) return '已参加'
}

/** An activity, the farm that runs it and some of its goods. */
export function useActivity(activity_id: string | undefined) {
  const farm = ref<FarmProfile>()
  const goods = ref<GoodsOnSale[]>([])
  /** Both are here, or don't come: what stands below them shows only then, and so never moves. */
  const isWhole = ref(false)
  const record = useRecord(async () => {
    if (!activity_id) return
    const told = (await ask('/api/detailContent type=4', { object_id: activity_id }, { tell: 'never' }))?.data
    if (!told) return
    const activity = readActivity(told)
    loadSurroundings(activity)
    return activity
  })

  async function loadSurroundings({ farm_id }: ActivityRecord) {
    const nothing = () => undefined
    const [organizer, offered] = await Promise.all([
      loadFarm(farm_id).catch(nothing),
      listGoods({ current_page: 0, page_size: 8 }, { farm_id }).catch(nothing),
    ])
    farm.value = organizer ?? farm.value
    goods.value = offered ?? goods.value
    isWhole.value = true
  }

  return { record, farm, goods, isWhole }
}
