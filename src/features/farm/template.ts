import { ask } from '@/utils/api'

declare module '@/utils/api' {
  interface Services {
    '/api/farmDetailView': (sent: { farm_id: number }) => { room_library_data?: Partial<FarmDecorationTemplate> | null }
    '/api/notice': (sent: { farm_id: number }) => { notice?: FarmNotice | null }
    '/api/ma/user/farmViewAdd': (sent: { farm_id: number }) => void
    /** Whether the shop's papers are in order, and those for activities: 2 is yes. */
    '/api/ma/farmBusinessProfile/qualificationStatus biz_type=1': (sent: { farm_id: number }) => { status: number }
    '/api/ma/farmBusinessProfile/qualificationStatus biz_type=3': (sent: { farm_id: number }) => { status: number }
  }
}

/** What a farm's page can open: 1 the shop, 2 the restaurant, 3 the activities, 4 the farmer's own page. */
export type FarmPanelRight = 1 | 2 | 3 | 4

/** Leads to one of the farm's views. */
export interface DecorationEntry {
  rights: FarmPanelRight
  tabName: string
  /** Icons before and after the name, by their class; empty for none. */
  leftImg: string
  rightImg: string
}

/** How a farm has set up its page. */
export interface FarmDecorationTemplate {
  /** What the farm has switched on. */
  rights: FarmPanelRight[]
  tab_background_color: string
  decoration_data: DecorationEntry[]
  title: string
}

/** What a farm says at the top of its page. */
export interface FarmNotice {
  notice_id?: number
  content: string
  /** Of the letters: their size in px, their weight, their colour and that of their outline. */
  size: number
  width: number
  color: string
  boder_width: number
  boder_color: string
  /** The text runs, this many px a second. */
  roll: boolean | number
  speed: number
  /** 0: the first colour alone. */
  is_gradual_change?: number
  background_color_primary?: string
  background_color_secondary?: string
}

export const blankTemplate: FarmDecorationTemplate = {
  rights: [],
  tab_background_color: '#f6f8fa',
  decoration_data: [],
  title: '默认模版',
}

const entry = (rights: FarmPanelRight, tabName: string): DecorationEntry => ({
  rights,
  tabName,
  leftImg: '',
  rightImg: '',
})
const defaultEntries = [entry(1, '进入商店'), entry(2, '在线预订'), entry(3, '活动推荐')]

/** For farms that have set up nothing. */
function defaultTemplate(isBookable: boolean): FarmDecorationTemplate {
  const decoration_data = defaultEntries.filter(({ rights }) => rights !== 2 || isBookable)
  const rights = decoration_data.map((one) => one.rights)
  return { title: '默认模版', tab_background_color: '#fea738', rights, decoration_data }
}

/** The farm’s template, of which only what is switched on shows; the usual one where the server tells half of it. */
export function readTemplate(served: Partial<FarmDecorationTemplate> | null | undefined, isBookable: boolean) {
  const { rights, decoration_data } = served ?? {}
  if (!rights || !decoration_data) return defaultTemplate(isBookable)
  const entries = decoration_data.filter((one) => rights.includes(one.rights))
  return { ...blankTemplate, ...served, rights, decoration_data: entries }
}

/** The menu that greets visitors: the template's entries and the farmer's page, which stands before the activities. */
export function entryMenu({ decoration_data }: FarmDecorationTemplate) {
  const order = [1, 2, 4, 3]
  return [...decoration_data, entry(4, '动态')].sort(
    (one, other) => order.indexOf(one.rights) - order.indexOf(other.rights),
  )
}

/** A farm that is known for its restaurant. */
const restaurantFarm = '33'

/** How a farm's page was asked for. */
export interface Opening {
  farm_id: string
  /** What the address wants: "1" the shop, "2" the restaurant, anything else the first view. */
  open?: string
  isShared: boolean
  isGuest: boolean
}

/** Whether a view opens over the chat: 0 none, 1 some view, 2 the restaurant. */
export function openFlag({ farm_id, open, isShared, isGuest }: Opening, isBookable: boolean) {
  if (isBookable && (open === '2' || farm_id === restaurantFarm)) return 2
  if (isShared || (open && open !== '2')) return 1
  if (isGuest) return farm_id === restaurantFarm ? 2 : 1
  return 0
}

/** The view that opens by itself: the one asked for if the farm has it, else its first. */
export function firstRight({ decoration_data }: FarmDecorationTemplate, opening: Opening, isBookable: boolean) {
  const flag = openFlag(opening, isBookable)
  if (!flag) return
  const wanted = flag === 2 ? 2 : opening.open === '1' ? 1 : undefined
  return (decoration_data.find(({ rights }) => rights === wanted) ?? decoration_data[0])?.rights
}

/** The notice of a farm that has written none. */
export const blankNotice: FarmNotice = {
  size: 16,
  width: 700,
  roll: false,
  speed: 50,
  color: '#fff',
  boder_color: '#fff',
  content: '欢迎来到我的农场',
  boder_width: 0,
}

export async function loadNotice(farm_id: number) {
  const notice = (await ask('/api/notice', { farm_id }))?.notice
  return notice?.notice_id ? notice : undefined
}
