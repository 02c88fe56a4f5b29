/*
 * Turns a farm's application into a project with plots, and keeps templates from which similar
 * ones can be published. Both go through readApplication, which checks the values, drops unknown
 * fields and fills in defaults. Requests are also refused outright when they carry a field that
 * isn't known. A submitted project joins the world at once but is reviewed a minute later, and
 * until then only its own farm finds it. Templates are looked up within the caller's farm alone.
 */
import type { ProjectApplication, ProjectTemplate } from '../../src/features/farmProjects/application.ts'
import { find, lacking, newId, now, onePage, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { ownFarm } from '../farm/farms.ts'
import { keepTemplate } from '../farm/templates.ts'
import { isModest } from './farmProjects.ts'
import { addPlots } from './plots.ts'
import type { Project } from './projects.ts'

declare module '../domain.ts' {
  interface World {
    /** What farms publish similar projects from, the newest first. */
    projectTemplates: (ProjectTemplate & { farm_id: number })[]
  }
}

type Needed = 'images' | 'name' | 'price' | 'number'
/** A project as a farm sends it in: whatever else it leaves out is empty. */
type Fields = Partial<ProjectApplication> & Pick<ProjectApplication, Needed>

/**
 * The type demands a default for each field outside Needed, so a new field of the application
 * won't compile until it has one here.
 */
const empty: Omit<ProjectApplication, Needed> = {
  cate_id: 1,
  farmer: '',
  seed: '',
  seed_image: '',
  cycle_start: 0,
  cycle_end: 0,
  plant_number: '',
  plant_unit: '',
  yield_number: '',
  yield_unit: '',
  profit: 0,
  operate_start: 0,
  operate_end: 0,
  delivery: '',
  delivery_id: '',
  delivery_detail: '',
  product: '',
  info_string: '',
  info_images: '',
  agent: 0,
  invest: 0,
  model: 0,
}

/**
 * Decides both what a request may contain and what readApplication keeps. A field added to Needed
 * has to be added here by hand.
 */
const fieldNames = [...Object.keys(empty), 'images', 'name', 'price', 'number', 'producer_detail']

/** A template also names its farm and its id, which are nobody's to send. */
function refuseOthers(body: object, ...more: string[]) {
  const known = [...fieldNames, 'user_id', 'token', ...more]
  const other = Object.keys(body).find((name) => !known.includes(name))
  if (other) throw refuse(400, `没有这个字段：${other}`)
}

/** What a request tells about a project; refuses what nobody could rent. */
function readApplication(body: Fields): ProjectApplication {
  const { name, images, price, number, agent = 0 } = body
  if (!String(name ?? '').trim()) throw refuse(400, '请填写项目名称')
  // Refuses a missing list and also any gap in it, such as "a,,b".
  if (
    !String(images ?? '')
      .split(',')
      .every(Boolean)
  )
    throw refuse(400, '请上传封面图')
  if (!Number.isSafeInteger(price) || price <= 0) throw refuse(400, '发布价格错误')
  // The number may be text or a number, but digits only: "12" passes, "1.5" and "-3" don't. At
  // 500, addPlots makes rows of 20, so the plot names get no further than the letter Y.
  if (!/^\d+$/.test(String(number)) || +number < 1 || +number > 500) throw refuse(400, '发布数量应为1到500的整数')
  // Written as a negation so that NaN, which fails every comparison, is refused too.
  if (!(agent >= 0 && agent <= 100)) throw refuse(400, '代理佣金应在0到100之间')
  const known = Object.fromEntries(Object.entries(body).filter(([key]) => fieldNames.includes(key)))
  return { ...empty, ...known } as ProjectApplication
}

/** Offers land to rent, with all its plots. */
export function publishProject(world: World, farm_id: number, fields: Fields, reviewed_at = now()) {
  // Everything is checked before the world changes. The fields taken out here aren't stored with
  // the project; number lives on as its count of plots.
  const { number, delivery_id: _, model: __, producer_detail: ___, ...application } = readApplication(fields)
  const project: Project = {
    ...application,
    project_id: newId(world),
    farm_id,
    header: application.images.split(',')[0],
    info: '',
    resources_id: 0,
    is_on_shelf: true,
    reviewed_at,
  }
  // Newest first. This shifts the positions of the seeded projects, so nothing may match them to
  // their seed rows by index afterwards.
  world.projects.unshift(project)
  // A yield that isn't a number, such as "about 60", counts as 0.
  addPlots(world, project, Number(number), Number(application.yield_number) || 0)
  return project
}

/** Offers land to rent, after the platform has looked at it for a minute. */
const submitProject = (world: World, farm_id: number, fields: Fields) =>
  publishProject(world, farm_id, fields, now() + 60)

function ownTemplate(world: World, me: User, model_id: unknown) {
  const farm_id = ownFarm(world, me)
  // Another farm's template gets the same answer as a missing one. The template found is the
  // stored object itself, which editing changes in place and deleting compares by identity.
  const own = world.projectTemplates.filter((template) => template.farm_id === farm_id)
  return find(own, 'model_id', model_id, '模板不存在或已删除')
}

/** 周大山 keeps what he has published before. */
function seedTemplates({ projects, farms }: World) {
  return projects
    .filter(({ farm_id }) => farm_id === 201)
    .map((project, i) => {
      const { province_id, city_id, district_id } = find(farms, 'farm_id', project.farm_id)
      // The seeded image lists have gaps, which readApplication would refuse, so they are closed
      // first. It also drops what only a project has, such as project_id.
      const template = readApplication({
        ...project,
        images: project.images.split(',').filter(Boolean).join(','),
        plant_number: String(project.plant_number),
        yield_number: String(project.yield_number),
        delivery_id: [province_id, city_id, district_id].join(','),
        number: '12',
        model: 1,
      })
      const known = isModest(project)
        ? lacking(template, 'farmer', 'seed', 'delivery', 'delivery_id', 'delivery_detail', 'product', 'info_string')
        : template
      // Both ids are added last because readApplication removes them.
      return { ...known, name: project.name, model_id: 67_001 + i, farm_id: project.farm_id }
    })
}

export const publishing: Domain = {
  seed: (world) => ({ projectTemplates: seedTemplates(world) }),

  services: {
    '/api/projectApply': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      refuseOthers(body)
      // A missing or zero end is refused as well, although hasEnded treats 0 as a project that
      // goes on.
      if (!(body.operate_end > now())) throw refuse(400, '项目时间已经过去，请重新选择')
      // Throws on a bad application before anything is stored, so no template is kept of a project
      // that was refused.
      submitProject(world, farm_id, body)
      const template = { ...readApplication(body), model_id: newId(world), farm_id }
      if (body.model) world.projectTemplates = keepTemplate(world.projectTemplates, template)
    }),
    '/api/projectModelList': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      const own = world.projectTemplates.filter((template) => template.farm_id === farm_id)
      return { list: onePage(own, body) }
    }),
    '/api/projectModelDetail': signedIn(({ world, me, body }) => ({ model: ownTemplate(world, me, body.model_id) })),
    '/api/projectModelEdit': signedIn(({ world, me, body }) => {
      refuseOthers(body, 'model_id')
      // Fields left out of the request go back to their defaults instead of keeping their old
      // values. The template's farm and id stay, since readApplication never returns them.
      Object.assign(ownTemplate(world, me, body.model_id), readApplication(body))
    }),
    '/api/projectModelDel': signedIn(({ world, me, body }) => {
      const gone = ownTemplate(world, me, body.model_id)
      world.projectTemplates = world.projectTemplates.filter((template) => template !== gone)
    }),
  },
}
