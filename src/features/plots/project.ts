import { ask, type Lacking } from '@/utils/api'
import { formatTime } from '@/utils/format'
import { useRecord } from '@/utils/record'

/** Land that a farm tills for the people who rent it. Money is in fen, times in seconds, lists of pictures are joined by commas. */
export interface CloudProject {
  project_id: number
  farm_id: number
  name: string
  header: string
  images: string
  /** Names of the regions, joined by "-". */
  delivery: string
  delivery_detail: string
  operate_start: number
  /** Also when a plot's lease ends. */
  operate_end: number
  /** A `Farmer` as JSON. */
  farmer: string
  seed: string
  seed_image: string
  plant_number: number | string
  plant_unit: string
  /** What all of it should yield. */
  yield_number: number | string
  yield_unit: string
  profit: number
  price: number
  cycle_start: number
  /** 0 where nothing grows in cycles. */
  cycle_end: number
  /** Percent of the cycle. */
  schedule: number
  /** Pictures of the packaging. */
  product: string
  /** HTML; where it is empty, the text and the pictures tell about the project. */
  info: string
  info_string: string
  info_images: string
  is_follow: boolean | 0 | 1
}

export interface Farmer {
  header: string
  name: string
  sex: string
  age: string | number
  introduce: string
}

/** 0 not for rent, 1 free, 2 shared and not full yet, 3 taken, 4 taken by an investor. */
export type PlotStatus = 0 | 1 | 2 | 3 | 4

export interface PlotItem {
  item_id: number
  project_id: number
  name: string
  price: number
  status: PlotStatus
  /** 1 where several people rent the plot together. */
  type: number
  /** How many of them there are, and should be; of a split plot the shares, see `break`. */
  spell_num?: number
  spell_max?: number
  team_id: string
  yield_number: number | string
  yield_unit: string
  /** 1 when the plot was split into shares. */
  break: 0 | 1
  break_info?: PlotShare[]
}

interface PlotShare {
  slicing_id: number
  /** 3 when it is taken. */
  status: number
  price: number
}

declare module '@/utils/api' {
  interface Services {
    '/api/projectDetail': (sent: { project_id: string }) => ServedProject
    /** As its farm sees it. */
    '/api/projectDetailFarm': (sent: { project_id: string; farm_id?: string }) => {
      project?: ServedProject['project']
      detail?: ServedProject['list']
    }
    /** As other farms find it in the resource centre. */
    '/api/projectResourcesDetail': (sent: { project_id: string; farm_id?: string }) => ServedProject
  }
}

/** What a farm need not have told of a project. */
const untold = {
  delivery: '',
  delivery_detail: '',
  farmer: '',
  seed: '',
  seed_image: '',
  product: '',
  info: '',
  info_string: '',
  info_images: '',
  operate_start: 0,
  operate_end: 0,
  cycle_start: 0,
  cycle_end: 0,
  schedule: 0,
}
interface ServedProject {
  project?: Lacking<CloudProject, keyof typeof untold>
  list?: Lacking<PlotItem, 'status'>[]
}
type Served = Promise<ServedProject | null | undefined>

/** A project with its plots, as farms see it. The page says when there is none. */
export async function loadFarmView(project_id: string, farm_id?: string): Served {
  const found = await ask('/api/projectDetailFarm', { project_id, farm_id })
  return found && { project: found.project, list: found.detail }
}
/** A project with its plots, as buyers see it, or as the farm does that is named. */
export const loadProject = (project_id: string, farm_id?: string): Served =>
  farm_id ? loadFarmView(project_id, farm_id) : ask('/api/projectDetail', { project_id })

/** What a page about one project is made from. */
export function useProject(load: () => Served) {
  const record = useRecord(async () => {
    const { project, list = [] } = (await load()) ?? {}
    return (
      project && {
        project: { ...untold, ...project } satisfies CloudProject,
        list: list.map((plot): PlotItem => ({ status: 0, ...plot })),
      }
    )
  })
  void record.load()
  return record
}

/** The farmer of a project; nothing where the record can't be read. */
export function readFarmer({ farmer }: Pick<CloudProject, 'farmer'>): Partial<Farmer> | undefined {
  try {
    const read: unknown = JSON.parse(farmer)
    return read && typeof read === 'object' ? read : undefined
  } catch {
    return undefined
  }
}

/** How long something grows, as exactly as it is told; 0 where nothing is planned. */
export const growthDays = ({ cycle_start, cycle_end }: Pick<CloudProject, 'cycle_start' | 'cycle_end'>) =>
  cycle_start && cycle_end && (cycle_end - cycle_start) / 86_400

/** The leases are over. */
export const hasEnded = ({ operate_end }: CloudProject) => operate_end > 0 && operate_end * 1000 <= Date.now()

export const projectPeriod = ({ operate_start, operate_end }: CloudProject) =>
  [operate_start, operate_end].map((time) => formatTime(time, 'Y年M月D日')).join('-')

/** Growth is told by months, which begin in UTC. */
export const growthMonths = ({ cycle_start, cycle_end }: CloudProject) =>
  [cycle_start, cycle_end]
    .filter(Boolean)
    .map((time) => new Date(time * 1000).toISOString().replace(/^(\d+)-(\d+).*/, '$1年$2月'))
    .join('-')
