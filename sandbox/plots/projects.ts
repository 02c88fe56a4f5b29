import type { CloudProject } from '../../src/features/plots/project.ts'
import { isFollowed } from '../account/follows.ts'
import { find, now, onePage, type Domain, type User, type World } from '../domain.ts'
import { farmsOf } from '../farm/farms.ts'
import { seedProjects } from './projectSeed.ts'

declare module '../domain.ts' {
  interface World {
    projects: Project[]
  }
}

/** Land that people rent for a season: the farm tills it for them and sends what grows there. */
export interface Project extends Omit<CloudProject, 'schedule' | 'is_follow'> {
  /** 1 plants, 2 animals. */
  cate_id: 1 | 2
  /** What other farms get for selling it, in percent; 0 when they can't. */
  agent: number
  /** 1 when other farms may rent plots to let them in shares. */
  invest: 0 | 1
  /** Its entry in the resource centre, where other farms find it; 0 while it has none. */
  resources_id: number
  is_on_shelf: boolean
  /** When the platform is, or will be, through with its review. */
  reviewed_at: number
}

const isReviewed = ({ reviewed_at }: Project) => reviewed_at <= now()
/** Its leases are over. One without an end goes on. */
export const hasEnded = ({ operate_end }: Project) => operate_end > 0 && operate_end <= now()
export const isOnSale = (project: Project) => project.is_on_shelf && isReviewed(project) && !hasEnded(project)

/** What buyers find in lists. */
export const projectsOnSale = (world: World) => world.projects.filter(isOnSale)

/** The project that a request names; before its review is over, only its farm finds it. */
export function findProject(world: World, me: User | undefined, project_id: unknown) {
  const own = me ? farmsOf(world, me.user_id).map(({ farm_id }) => farm_id) : []
  const visible = world.projects.filter((project) => isReviewed(project) || own.includes(project.farm_id))
  return find(visible, 'project_id', project_id, '项目不存在或已删除')
}

/** What everybody may know of the farmer. */
function publicFarmer(farmer: string) {
  try {
    const { phone: _, idCard: __, ...known } = JSON.parse(farmer)
    return JSON.stringify(known)
  } catch {
    return ''
  }
}

export function projectRecord(world: World, project: Project, me?: User): CloudProject {
  const { is_on_shelf: _, reviewed_at: __, cycle_start, cycle_end, ...fields } = project
  const share = cycle_end > cycle_start ? (now() - cycle_start) / (cycle_end - cycle_start) : 0
  return {
    ...fields,
    cycle_start,
    cycle_end,
    schedule: Math.round(Math.min(1, Math.max(0, share)) * 1000) / 10,
    farmer: publicFarmer(project.farmer),
    is_follow: isFollowed(world, me?.user_id, 2, project.project_id),
  }
}

export const projects: Domain = {
  seed: (world) => ({ projects: seedProjects(world) }),

  services: {
    '/api/porjectList': ({ world, me, body }) => {
      const found = projectsOnSale(world).filter(({ name }) => name.includes(String(body.key_word ?? '')))
      return { list: onePage(found, body).map((project) => projectRecord(world, project, me)) }
    },
  },
}
