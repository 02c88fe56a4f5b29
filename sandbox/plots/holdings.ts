import type { ServedPlot, Stock } from '../../src/features/plots/property.ts'
import { dateTime, day, find, newId, now, onePage, signedIn, sparse, type Domain, type World } from '../domain.ts'
import { soldShares, type Lot } from './plots.ts'

declare module '../domain.ts' {
  interface World {
    holdings: Holding[]
  }
}

/** What somebody has rented, or was given. */
export interface Holding {
  detail_id: number
  user_id: number
  /** Who tills the land, and sends what grows there. */
  farm_id: number
  /** The plot; 0 for what was bought in the barn. */
  item_id: number
  /** The share of a split plot; 0 for a whole one. */
  slicing_id: number
  /** Rented to let it to others in shares. */
  is_investment: boolean
  type: 0 | 1
  name: string
  image: string
  product: string
  unit: string
  estimate: number
  money: number
  create_time: number
  end_time: number
  /** What was harvested, and what is left of it. */
  actual: number
  stock?: Stock
  passon: 0 | 1 | 2
}

/** Gives somebody a plot or a share for what it costs. */
export function rent(world: World, user_id: number, { plot, share }: Lot, is_investment = false) {
  const project = find(world.projects, 'project_id', plot.project_id)
  const holding: Holding = {
    detail_id: newId(world),
    user_id,
    farm_id: project.farm_id,
    item_id: plot.item_id,
    slicing_id: share?.slicing_id ?? 0,
    is_investment,
    type: share || plot.group_size ? 1 : 0,
    name: plot.name,
    image: project.images,
    product: project.seed,
    unit: plot.yield_unit,
    estimate: Math.round((plot.yield_number / (share ? plot.shares.length : 1)) * 100) / 100,
    money: share?.price ?? plot.price,
    create_time: now(),
    end_time: project.operate_end,
    actual: 0,
    passon: 0,
  }
  world.holdings.push(holding)
  return holding
}

/** Brings the harvest in: from now on it can be sent for. */
export function harvest(world: World, holding: Holding, actual = Math.floor(holding.estimate)) {
  holding.actual = actual
  holding.stock = { assets_id: newId(world), surplus: actual, packing: 150, transport: 29 }
}

/** How many people have rented something of a project. */
export function signCount(world: World, project_id: number) {
  const ids = new Set(world.plots.filter((plot) => plot.project_id === project_id).map(({ item_id }) => item_id))
  return new Set(world.holdings.filter(({ item_id }) => ids.has(item_id)).map(({ user_id }) => user_id)).size
}

function saleOf(world: World, { is_investment, item_id }: Holding) {
  const plot = is_investment && find(world.plots, 'item_id', item_id)
  if (!plot || !plot.shares.length) return
  const count = plot.shares.length
  const sale = soldShares(world, plot)
  return { count, sale, sup: count - sale, price: plot.shares.at(-1)!.price }
}

/** What its owner reads of it. */
export function holdingRecord(world: World, holding: Holding, count: number): ServedPlot {
  const {
    item_id: _,
    slicing_id: __,
    user_id: ___,
    farm_id: ____,
    is_investment,
    stock,
    create_time,
    end_time,
    ...fields
  } = holding
  const break_info = saleOf(world, holding)
  return {
    ...fields,
    count,
    status: is_investment ? 4 : 1,
    harvest: stock ? 1 : 0,
    assets: stock ?? [],
    break: break_info ? 1 : 0,
    break_info,
    create_time: dateTime(create_time),
    end_date: dateTime(end_time).slice(0, 10),
    month_lonth: Math.max(1, Math.round((end_time - create_time) / (30 * day))),
    plant_unit: '块',
  }
}

export const holdings: Domain = {
  services: {
    '/api/property': signedIn(({ world, me, body }) => {
      const mine = world.holdings.filter(({ user_id }) => user_id === me.user_id).reverse()
      const held = mine.filter(({ passon }) => passon !== 2).length // others have become somebody else's
      return {
        list: onePage(mine, body).map((holding) => sparse(holdingRecord(world, holding, held), 'type', 'status')),
      }
    }),
    /** By hand: the harvest of a project comes in. */
    '/sandbox/harvest': ({ world, body }) => {
      const ids = world.plots
        .filter(({ project_id }) => project_id === Number(body.project_id))
        .map((one) => one.item_id)
      const ripe = world.holdings.filter(
        (one) => ids.includes(one.item_id) && !one.is_investment && !one.stock && one.passon < 2,
      )
      for (const holding of ripe) harvest(world, holding)
    },
  },
}
