import { ask } from '@/utils/api'
import { askList, type PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    /** The rows of one kind, or how many there are of each when none is asked for. */
    '/api/activityList': (
      sent: Partial<PageRequest> & { customer: Role; type?: ListType },
    ) => Partial<ActivityCounts> & { list?: ActivityListItem[] }
  }
}

export interface ActivityCounts {
  all: number
  /** Under review. */
  examine: number
  join: number
  ending: number
}

export interface ActivityListItem {
  activity_id: number
  /** Addresses joined by commas. */
  image: string
  /** 1 under review, 2 joined, 3 over. */
  cate: number
  tittle: string
  address: string
  start_time: number
  /** An activity begins when its sign-up ends. */
  end_time: number
  begin_time?: number
}

/** 0 the organizer of activities, 1 somebody who takes part. */
export type Role = 0 | 1

/** Of somebody's activities 0 all, 1 those under review, 2 those with participants or joined, 3 those that are over. */
type ListType = 0 | 1 | 2 | 3

/** `id` names the tabs in addresses. */
const tabs: { id: number; name: string; type: ListType }[] = [
  { id: 1, name: '全部', type: 0 },
  { id: 2, name: '待审核', type: 1 },
  { id: 3, name: '已参加', type: 2 },
  { id: 4, name: '已结束', type: 3 },
]
/** Only organizers wait for a review. */
export const tabsFor = (customer: Role) => tabs.filter(({ id }) => !customer || id !== 2)

export const countActivities = (customer: Role) => ask('/api/activityList', { customer })
export const listActivities = (type: ListType, customer: Role, page: PageRequest) =>
  askList('/api/activityList', { type, ...page, customer })
