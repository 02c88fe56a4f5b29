import type { MemberLevel } from '@/records/badges'
import { ask, type Lacking } from '@/utils/api'
import { askList, listIn, type PageRequest } from '@/utils/pager'
import { serverIcon } from '@/utils/settings'

declare module '@/utils/api' {
  interface Services {
    '/api/ma/farmMember/user/userMemberInfo': (sent: { farm_id: number }) => FarmMember | null
    '/api/ma/farmMember/user/getMemberTasksList': (sent: { farm_id: number }) => { items?: ToldTask[] }
    '/api/ma/farmMember/user/getMemberConfigByFarmId/:farm': (sent: { farm: number }) => {
      member_config?: MemberConfig
    }
    /** Empty for people who don't belong to the farm. */
    '/api/ma/farmMember/user/query/memberInfo/:user': (sent: {
      user: number
      farm_id: number
    }) => Partial<FarmMember> | null
    '/api/ma/farmMember/user/query/memberInfoList/:farm': (sent: {
      farm: number
      farm_id: number
      user_ids: number[]
    }) => FarmMember[]
    '/api/ma/farmMember/user/query/memberList': (
      sent: PageRequest & {
        farm_id: number
        search: {
          farm_id: number
          user_name: string
          level: null
          order_type: 'DESC'
          order_by: 'level' | 'total_order_money'
        }
      },
    ) => { items: FarmMember[] }
    /** The names of the farm's levels, from 0 on. */
    '/api/ma/farmMember/getLevelInfoFoFarm': (sent: { farm_id: number }) => { level_list: string[] }
  }
}

/** Somebody's membership of one farm. Every service sends a part of it. */
export interface FarmMember {
  /** Of the membership, which is also a badge to wear. */
  id?: number
  user_id: number
  farm_id?: number
  farm?: { farm_id: number; name: string; header: string }
  /** 0, or missing, while the member's rights are frozen; the level stays. */
  status?: number
  level_snapshot?: MemberLevel
  /** What the farm calls the level today; it goes before the snapshot. */
  level_info?: MemberLevel
  /** What the member has gathered for the next level, and what that takes. */
  exp?: number
  totalExp?: number
  max_level?: number
  /** Members pay this many tenths of the price; 0 for the whole. */
  discount_rate?: number
  user?: { user_name: string; header: string; info: string }
  user_tasks?: MemberTask[]
}

/** What a member does to reach the next level. */
export interface MemberTask {
  type: number
  /** "money" counts in fen. */
  exp_type: string
  current_number: number
  number: number
  exp: number
}

const nothingDone = { exp_type: '', current_number: 0, number: 0, exp: 0 }
/** A task as the services tell it, which may leave out what is nothing. */
export type ToldTask = Lacking<MemberTask, keyof typeof nothingDone>

/** The farm's member card. */
export interface MemberConfig {
  name: string
  logo: string
  background_image: string
}

export const levelOf = (member?: Partial<FarmMember> | null) => member?.level_snapshot?.level ?? 0
export const levelName = (level?: Partial<MemberLevel>) => level?.name || '预备役'

/** The farm's highest level, as far as this member can see. */
export const highestLevel = (member?: Partial<FarmMember> | null) => Math.max(member?.max_level || 1, levelOf(member))
export const isAtTop = (member?: Partial<FarmMember> | null) => levelOf(member) === (member?.max_level || 1)

export const discountText = (rate?: number) => (rate ? `${rate}折` : '无折扣')

const taskKinds: Record<number, { name: string; unit: string; place: string }> = {
  3: { name: '农场总消费金额', unit: '元', place: '农场任务' },
  4: { name: '关注农场总时间', unit: '天', place: '农场任务' },
  5: { name: '商店完成订单数', unit: '单', place: '商店任务' },
  6: { name: '餐厅完成订单数', unit: '单', place: '餐厅任务' },
  7: { name: '农场完成订单数', unit: '单', place: '农场任务' },
}
export const taskKind = ({ type }: Pick<MemberTask, 'type'>) =>
  taskKinds[type] ?? { name: '', unit: '', place: '农场任务' }

export const isDone = ({ current_number, number }: MemberTask) => current_number >= number

/** The tasks as they are shown: the money one in yuan. */
export function readTasks(told: ToldTask[]) {
  const tasks = told.map((task): MemberTask => {
    const { current_number, number, exp, ...kind } = { ...nothingDone, ...task }
    return { ...kind, current_number: Number(current_number), number: Number(number), exp: Number(exp) } // texts, for some
  })
  const money = tasks.findIndex(({ exp_type }) => exp_type === 'money')
  const inYuan = (task: MemberTask) => ({
    ...task,
    current_number: task.current_number / 100,
    number: task.number / 100,
  })
  return tasks.map((task, index) => (index === money ? inYuan(task) : task))
}

/** How far somebody has come with some tasks. */
export const taskProgress = (tasks: MemberTask[]) => ({
  done: tasks.filter(isDone).length,
  count: tasks.length,
  exp: tasks.filter(isDone).reduce((sum, { exp }) => Math.floor(sum + exp), 0),
  totalExp: Number(tasks.reduce((sum, { exp }) => sum + exp, 0).toFixed(2)),
})

/** The colours of a level's card: its ground from top to bottom, and its bar. */
export const memberLevelColours = [
  { top: '#86cb2a', bottom: '#29b7ae', bar: '#366A04' },
  { top: '#2BC767', bottom: '#11B5C2', bar: '#066D36' },
  { top: '#16C2BE', bottom: '#7D87ED', bar: '#045F65' },
  { top: '#6487FD', bottom: '#C569E5', bar: '#2136AE' },
  { top: '#F85A55', bottom: '#F05CB4', bar: '#A01922' },
  { top: '#FD8023', bottom: '#FEB311', bar: '#8D2C00' },
]
export const levelPicture = (kind: 'Img' | 'Bg' | 'Icon' | 'IconAct', level: number) =>
  serverIcon(`caro${kind}${level}.png`)

/** What somebody is to a farm; an empty record for people who don't belong to it. */
export const loadMemberOf = (farm_id: number | string, user: number) =>
  ask('/api/ma/farmMember/user/query/memberInfo/:user', { user, farm_id: Number(farm_id) })
/** What the viewer is to a farm. */
export const loadMembership = (farm_id: number | string) =>
  ask('/api/ma/farmMember/user/userMemberInfo', { farm_id: Number(farm_id) })
export async function loadTasks(farm_id: number | string) {
  const found = await ask('/api/ma/farmMember/user/getMemberTasksList', { farm_id: Number(farm_id) })
  const tasks = listIn(found, 'items')
  return tasks && readTasks(tasks)
}
export const loadMemberConfig = async (farm: number) =>
  (await ask('/api/ma/farmMember/user/getMemberConfigByFarmId/:farm', { farm }))?.member_config

/** The people of a farm, with the highest level or the most spent first. */
export async function listMembers(farm_id: number, order_by: 'level' | 'total_order_money', page: PageRequest) {
  const search = { farm_id, user_name: '', level: null, order_type: 'DESC', order_by } as const
  return askList('/api/ma/farmMember/user/query/memberList', { ...page, farm_id, search })
}

/** A farm as the sheets about its members name it. */
export interface FarmInfo {
  farm_id: number
  farm_name: string
  farm_header: string
}

/** Where on the farm's page a task is done: 1 in the shop, 2 in the restaurant, 0 anywhere. */
export const placeOf = ({ type }: Pick<MemberTask, 'type'>) => (type === 5 ? 1 : type === 6 ? 2 : 0)
