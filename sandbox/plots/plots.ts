import type { PlotItem, PlotStatus } from '../../src/features/plots/project.ts'
import { find, lacking, newId, refuse, signedIn, sparse, type Domain, type User, type World } from '../domain.ts'
import { farmsOf } from '../farm/farms.ts'
import { projectLines } from './projectSeed.ts'
import { findProject, hasEnded, projectRecord, type Project } from './projects.ts'
import { payersOf } from './reservations.ts'

declare module '../domain.ts' {
  interface World {
    plots: Plot[]
  }
}

/** A piece of a project's land. Whether it is taken, its holdings tell. */
export interface Plot {
  item_id: number
  project_id: number
  name: string
  /** Fen; where several people rent it together, for each of them. */
  price: number
  /** How many people rent it together; 0 where one does. */
  group_size: number
  yield_number: number
  yield_unit: string
  is_resting: boolean
  shares: Share[]
}
export interface Share {
  slicing_id: number
  price: number
}
/** What somebody can rent: a whole plot, or a share of a split one. */
export interface Lot {
  plot: Plot
  share?: Share
}

const holdingsOf = (world: World, { item_id }: Plot) => world.holdings.filter((one) => one.item_id === item_id)

/** Who rented the plot to let it in shares. */
export const investmentIn = (world: World, plot: Plot) =>
  holdingsOf(world, plot).find(({ is_investment }) => is_investment)

const isShareSold = (world: World, { slicing_id }: Share) => world.holdings.some((one) => one.slicing_id === slicing_id)
export const soldShares = (world: World, { shares }: Plot) => shares.filter((share) => isShareSold(world, share)).length

/** How many more people can rent it. */
export function placesLeft(world: World, { plot, share }: Lot) {
  if (share) return isShareSold(world, share) ? 0 : 1
  if (plot.shares.length || plot.is_resting || investmentIn(world, plot)) return 0
  return Math.max(0, (plot.group_size || 1) - holdingsOf(world, plot).length)
}

function statusOf(world: World, plot: Plot): PlotStatus {
  if (plot.shares.length) return 2 // hides it from investors, who could only rent it whole
  if (plot.is_resting) return 0
  if (investmentIn(world, plot)) return 4
  if (!placesLeft(world, { plot })) return 3
  return holdingsOf(world, plot).length ? 2 : 1
}

function plotRecord(world: World, plot: Plot, isOver: boolean): PlotItem {
  const { item_id, project_id, name, price, yield_number, yield_unit, group_size, shares } = plot
  const count = shares.length ? soldShares(world, plot) || shares.length : holdingsOf(world, plot).length
  return {
    item_id,
    project_id,
    name,
    price,
    status: isOver ? 0 : statusOf(world, plot),
    type: Number(group_size > 0),
    spell_num: group_size || shares.length ? count : 0,
    spell_max: shares.length || group_size,
    team_id: '',
    yield_number,
    yield_unit,
    break: shares.length ? 1 : 0,
    break_info: shares.map((share) => ({ ...share, status: isOver || isShareSold(world, share) ? 3 : 1 })),
  }
}

export const plotsOf = (world: World, project_id: number) =>
  world.plots.filter((plot) => plot.project_id === project_id)
const plotRecords = (world: World, project: Project) =>
  plotsOf(world, project.project_id).map((plot) => sparse(plotRecord(world, plot, hasEnded(project)), 'status'))

/** Where something stands in the grid, as people read it there; investors see whole plots alone. */
export function gridNumber(world: World, { plot, share }: Lot, isInvesting = false) {
  const plots = plotsOf(world, plot.project_id)
  const ids = isInvesting
    ? plots.filter((one) => statusOf(world, one) !== 2).map(({ item_id }) => item_id)
    : plots.flatMap(({ item_id, shares }) => (shares.length ? shares.map(({ slicing_id }) => slicing_id) : item_id))
  return String(ids.indexOf(share?.slicing_id ?? plot.item_id) + 1).padStart(2, '0')
}

/** Divides a project's land: A1 to A6, B1 … */
export function addPlots(world: World, project: Project, count: number, yield_number: number) {
  const { project_id, name, price, yield_unit } = project
  const row = Math.max(6, Math.ceil(count / 26))
  for (let i = 0; i < count; i++)
    world.plots.push({
      item_id: newId(world),
      project_id,
      name: `${name}${String.fromCharCode(65 + Math.floor(i / row))}${(i % row) + 1}`,
      price,
      group_size: 0,
      yield_number,
      yield_unit,
      is_resting: false,
      shares: [],
    })
}

/** Shares of one price, the first ones a fen dearer where it doesn't divide. */
export function splitIntoShares(world: World, plot: Plot, count: number) {
  const each = Math.floor(plot.price / count)
  plot.shares = Array.from({ length: count }, (_, i) => ({
    slicing_id: newId(world),
    price: each + Number(i < plot.price % count),
  }))
}

/** Splits a plot for its farm, or for whoever has invested in it. */
export function splitPlot(world: World, me: User, item_id: unknown, count: number) {
  const plot = find(world.plots, 'item_id', item_id)
  const project = find(world.projects, 'project_id', plot.project_id)
  const { farm_id } = project
  const investor = investmentIn(world, plot)?.user_id
  const isOwn = investor ? investor === me.user_id : farmsOf(world, me.user_id).some((farm) => farm.farm_id === farm_id)
  if (!isOwn) throw refuse(403, investor ? '这块地已有人跟投，由投资人拆分' : '只能拆分自己农场的地块')
  if (hasEnded(project)) throw refuse(400, '项目已经结束，不能拆分')
  if (!Number.isInteger(count) || count < 2 || count > 10) throw refuse(400, '一块地可以拆成2到10份')
  if (soldShares(world, plot)) throw refuse(400, '已有份额售出，不能重新拆分')
  if (plot.is_resting || (!investor && holdingsOf(world, plot).length)) throw refuse(400, '这块地现在不能拆分')
  if (payersOf(world, [plot.item_id, ...plot.shares.map(({ slicing_id }) => slicing_id)]))
    throw refuse(400, '有人正在为这块地付款，请稍后再试')
  splitIntoShares(world, plot, count)
}

/** The farm of the radish field has told only what it is. */
function detailsOf(world: World, project: Project, me?: User) {
  const record = projectRecord(world, project, me)
  if (project.name !== '冬储萝卜地') return record
  return lacking(record, 'delivery', 'delivery_detail', 'farmer', 'seed_image', 'product', 'info_string', 'cycle_start')
}

export const plots: Domain = {
  seed(world) {
    world.plots = []
    world.holdings = []
    for (const [i, project] of world.projects.entries()) {
      const layout = projectLines[i].at(-1)!
      addPlots(world, project, layout.length, Number(projectLines[i].at(-2)!.split(' ')[0]))
      for (const [place, plot] of plotsOf(world, project.project_id).entries()) {
        const sign = layout[place]
        plot.price += [0, 3_050, -2_000, 0][place % 4] // a bit dearer by the water, cheaper in the shade
        plot.is_resting = sign === '-'
        if (sign.toLowerCase() === 'g') plot.group_size = 5
      }
    }
    return {}
  },

  services: {
    '/api/projectDetail': ({ world, me, body }) => {
      const project = findProject(world, me, body.project_id)
      return { project: detailsOf(world, project, me), list: plotRecords(world, project) }
    },
    '/api/projectDetailFarm': ({ world, me, body }) => {
      const project = findProject(world, me, body.project_id)
      return { project: detailsOf(world, project, me), detail: plotRecords(world, project) }
    },
    '/api/projectResourcesDetail': signedIn(({ world, me, body }) => {
      const project = findProject(world, me, body.project_id)
      return { project: detailsOf(world, project, me), list: plotRecords(world, project) }
    }),
  },
}
