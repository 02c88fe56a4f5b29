import { ask, change, type Lacking } from '@/utils/api'
import { formatViewCount } from '@/utils/format'
import { listIn, type PageRequest } from '@/utils/pager'

/** A project that a farm runs, sells for its owner, or has rented plots of. */
export interface FarmProjectItem {
  project_id: number
  name: string
  cate_name: string
  /** How many people have signed up. */
  sign_count: number
  image: string
  header: string
  /** A place in `kinds`. */
  type: 0 | 1 | 2
  /** Names of the regions, joined by "-". */
  delivery: string
  delivery_detail: string
  seed: string
  /** Other farms find it in the resource centre. */
  resources: boolean
  shelves: boolean
}

declare module '@/utils/api' {
  interface Services {
    '/api/projectListFarm': (sent: PageRequest & { farm_id?: number }) => {
      list?: Lacking<FarmProjectItem, keyof typeof untold>[]
    }
    '/api/joinResources type=2': (sent: { type_id: number }) => void
    '/api/outResources type=2': (sent: { type_id: number }) => void
    '/api/projectShelves': (sent: { project_id: number }) => void
    '/api/projectShelvesDel': (sent: { project_id: number }) => void
  }
}

/** What a farm need not have told of a project, and what a service may leave out for 0. */
const untold = { type: 0 as const, sign_count: 0, delivery: '', delivery_detail: '', seed: '' }

export const kinds = [
  { name: '代理', colour: 'var(--blue)' },
  { name: '自营', colour: 'var(--green-deep)' },
  { name: '跟投', colour: 'var(--accent-deep)' },
]
export const agencyType = 0
export const ownType = 1

export async function loadFarmProjects(page: PageRequest & { farm_id?: number }) {
  const found = await ask('/api/projectListFarm', page)
  return listIn(found, 'list')?.map((project): FarmProjectItem => ({ ...untold, ...project }))
}

/** 12345 people are "1.23万". */
export const peopleCount = (count: number) => formatViewCount(count).replace('w', '万')

export const placeOf = ({ delivery, delivery_detail }: FarmProjectItem) =>
  delivery.replaceAll('-', '') + delivery_detail

/** What a farm can turn on and off for its projects: what the button says, and the service that does it. */
export const switches = {
  resources: {
    label: ({ resources }: FarmProjectItem) => (resources ? '撤销资源' : '加入资源'),
    change: ({ resources, project_id }: FarmProjectItem, reload: () => unknown) =>
      change(resources ? '/api/outResources type=2' : '/api/joinResources type=2', { type_id: project_id }, reload),
  },
  shelves: {
    label: ({ shelves }: FarmProjectItem) => (shelves ? '下架项目' : '上架项目'),
    change: ({ shelves, project_id }: FarmProjectItem, reload: () => unknown) =>
      change(shelves ? '/api/projectShelvesDel' : '/api/projectShelves', { project_id }, reload),
  },
} as const
