/*
 * Lets a farmer see and manage the projects that concern their farm. `projectsOf` joins three
 * sources into one list, and the services change what it shows. Whether a project is on the shelf
 * is kept in two places: a farm's own project carries the flag itself, while for other farms'
 * projects `hiddenProjects` notes who has taken them off. `projectsInShop` relies on the same
 * notes, so both must keep the same meaning.
 */
import type { FarmProjectItem } from '../../src/features/farmProjects/farmProjects.ts'
import {
  find,
  lacking,
  newId,
  onePage,
  refuse,
  signedIn,
  sparse,
  type Domain,
  type User,
  type World,
} from '../domain.ts'
import { ownFarm } from '../farm/farms.ts'
import { signCount } from './holdings.ts'
import { investmentsOf } from './investments.ts'
import { splitPlot } from './plots.ts'
import { hasEnded, projectsOnSale, type Project } from './projects.ts'

declare module '../domain.ts' {
  interface World {
    /** Other farms' projects that a farm has taken off its own shelf. */
    hiddenProjects: { farm_id: number; project_id: number }[]
  }
}

const isIn = (list: { farm_id: number; project_id: number }[], farm_id: number, { project_id }: Project) =>
  list.some((one) => one.farm_id === farm_id && one.project_id === project_id)

export const cateName = ({ cate_id }: Project) => (cate_id === 2 ? '禽畜' : '农作物')

/** What the shop of a farm lets: its own land, and that of others which it sells for them. */
export const projectsInShop = (world: World, farm_id: number) =>
  projectsOnSale(world).filter(
    (project) =>
      project.farm_id === farm_id ||
      (isIn(world.agencies, farm_id, project) && !isIn(world.hiddenProjects, farm_id, project)),
  )

/** Its farm has told only what it must. */
export const isModest = ({ name }: Pick<Project, 'name'>) => name === '川西小院菜畦'

/** A farm's own projects, those that it sells for others, and those in which its owner has invested. */
function projectsOf(world: World, me: User) {
  const farm_id = ownFarm(world, me)
  // Type 1 is the farm's own project, 0 one that it sells for another farm, 2 one in which the
  // user has invested. Only type 1 reads the project's own flag; the others are on the shelf
  // unless this farm has hidden them.
  const whole = (type: 0 | 1 | 2, project: Project): FarmProjectItem => ({
    project_id: project.project_id,
    name: project.name,
    cate_name: cateName(project),
    sign_count: signCount(world, project.project_id),
    image: project.header,
    header: project.header,
    type,
    delivery: project.delivery,
    delivery_detail: project.delivery_detail,
    seed: project.seed,
    resources: project.resources_id > 0,
    shelves: type === 1 ? project.is_on_shelf : !isIn(world.hiddenProjects, farm_id, project),
  })
  const record = (type: 0 | 1 | 2) => (project: Project) => {
    const told = sparse(whole(type, project), 'type', 'sign_count')
    return isModest(project) ? lacking(told, 'delivery', 'delivery_detail', 'seed') : told
  }
  // A project can appear twice with different types: farm 201 sells 5102 for another farm, so if
  // its owner also invests there, 5102 comes once as type 0 and once as type 2.
  return [
    ...world.projects.filter((project) => project.farm_id === farm_id).map(record(1)),
    ...world.projects.filter((project) => isIn(world.agencies, farm_id, project)).map(record(0)),
    ...world.projects.filter(({ project_id }) => investmentsOf(world, me.user_id, project_id).length).map(record(2)),
  ]
}

/**
 * Guards the changes that only the project's own farm may make. `putOnShelf` doesn't use it,
 * because there other farms' projects are allowed.
 */
function ownProject(world: World, me: User, project_id: unknown) {
  const project = find(world.projects, 'project_id', project_id)
  if (project.farm_id !== ownFarm(world, me)) throw refuse(403, '只能管理自己农场的项目')
  return project
}

/** Own projects leave every list, others only the shop of this farm. */
function putOnShelf(world: World, me: User, project_id: unknown, isOn: boolean) {
  const farm_id = ownFarm(world, me)
  const project = find(world.projects, 'project_id', project_id)
  // Only putting on is refused after the end; an ended project can still be taken off.
  if (isOn && hasEnded(project)) throw refuse(400, '项目已经结束，不能上架')
  if (project.farm_id === farm_id) return void (project.is_on_shelf = isOn)
  // Any earlier note is dropped first, so hiding the same project twice leaves one note, and
  // putting it back needs nothing more.
  world.hiddenProjects = world.hiddenProjects.filter(
    (one) => one.farm_id !== farm_id || one.project_id !== project.project_id,
  )
  if (!isOn) world.hiddenProjects.push({ farm_id, project_id: project.project_id })
}

export const farmProjects: Domain = {
  seed: () => ({ hiddenProjects: [] }),

  services: {
    '/api/projectListFarm': signedIn(({ world, me, body }) => ({ list: onePage(projectsOf(world, me), body) })),
    '/api/projectShelves': signedIn(({ world, me, body }) => putOnShelf(world, me, body.project_id, true)),
    '/api/projectShelvesDel': signedIn(({ world, me, body }) => putOnShelf(world, me, body.project_id, false)),
    '/api/joinResources type=2': signedIn(({ world, me, body }) => {
      // An id that is already there stays, so joining again changes nothing.
      ownProject(world, me, body.type_id).resources_id ||= newId(world)
    }),
    '/api/outResources type=2': signedIn(({ world, me, body }) => {
      // 0 means not joined, and `invest` then refuses the project; investments made before are not
      // touched.
      ownProject(world, me, body.type_id).resources_id = 0
    }),
    '/api/itemSlicing': signedIn(({ world, me, body }) => splitPlot(world, me, body.item_id, Number(body.number))),
  },
}
