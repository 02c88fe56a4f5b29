import { changeWallet } from '../account/wallet.ts'
import { refuse, type Domain, type User, type World } from '../domain.ts'
import { payFarm } from '../farm/earnings.ts'
import { farmsOf } from '../farm/farms.ts'
import { plotsOf, soldShares } from './plots.ts'
import { hasEnded, type Project } from './projects.ts'
import { plotById, rentOut } from './renting.ts'
import { payersOf } from './reservations.ts'

declare module '../domain.ts' {
  interface World {
    /** Which farms sell other farms' projects. */
    agencies: { farm_id: number; project_id: number }[]
  }
}

/** What somebody has rented of a project to let it in shares. */
export const investmentsOf = (world: World, user_id: number, project_id: number) => {
  const ids = plotsOf(world, project_id).map(({ item_id }) => item_id)
  return world.holdings.filter((one) => one.is_investment && one.user_id === user_id && ids.includes(one.item_id))
}

/** Rents plots of another farm's project, to let them in shares; answers with the payment. */
export function invest(world: World, me: User, project: Project, item_ids: unknown[], money: number) {
  if (farmsOf(world, me.user_id).some(({ farm_id }) => farm_id === project.farm_id))
    throw refuse(400, '不能跟投自己农场的项目')
  if (!project.invest || !project.resources_id) throw refuse(400, '该项目不接受跟投')
  const lots = item_ids.map((id) => plotById(world, id))
  return rentOut(world, me, project, lots, money, true)
}

/** Ends what somebody has invested in a project: the money comes back, and the plots are free again. */
export function endInvestment(world: World, me: User, project: Project) {
  const ended = investmentsOf(world, me.user_id, project.project_id)
  const plots = plotsOf(world, project.project_id).filter((plot) => ended.some((one) => one.item_id === plot.item_id))
  if (!ended.length) throw refuse(400, '您没有跟投这个项目')
  if (hasEnded(project)) throw refuse(400, '项目已经结束，不能取消跟投')
  if (plots.some((plot) => soldShares(world, plot))) throw refuse(400, '已有份额售出，不能取消跟投')
  const shares = plots.flatMap((plot) => plot.shares.map(({ slicing_id }) => slicing_id))
  if (payersOf(world, shares)) throw refuse(400, '有人正在为您的份额付款，请稍后再试')
  const money = ended.reduce((sum, one) => sum + one.money, 0)
  payFarm(world, project.farm_id, 'plots', -money, '跟投退款')
  changeWallet(world, me, '跟投退款', { money })
  world.holdings = world.holdings.filter((one) => !ended.includes(one))
  for (const plot of plots) plot.shares = []
}

export const investments: Domain = {
  // 周大山 sells the vegetables and the tea of his neighbours too.
  seed: () => ({
    agencies: [
      { farm_id: 201, project_id: 5102 },
      { farm_id: 201, project_id: 5104 },
    ],
  }),
}
