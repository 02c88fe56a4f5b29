/*
 * Lets plots and plot shares, either against payment or for a gift card. A paid order is checked,
 * reserved and handed to prepay; only its onPaid callback, which repeats the check and frees the
 * reservation, credits the seller and then calls rent. Redeeming needs neither payment nor
 * reservation, but also credits the seller before it calls rent. A Lot is a plot with an optional
 * share, and the share's id and price win over the plot's.
 */
import { prepay } from '../account/payments.ts'
import { changeWallet } from '../account/wallet.ts'
import { find, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { payFarm } from '../farm/earnings.ts'
import { farmsOf } from '../farm/farms.ts'
import { rent } from './holdings.ts'
import { gridNumber, investmentIn, placesLeft, plotsOf, type Lot } from './plots.ts'
import { findProject, hasEnded, isOnSale, projectsOnSale, type Project } from './projects.ts'
import { payersOf, reserve } from './reservations.ts'

const idOf = ({ plot, share }: Lot) => share?.slicing_id ?? plot.item_id
const priceOf = ({ plot, share }: Lot) => share?.price ?? plot.price
const priceOfAll = (lots: Lot[]) => lots.reduce((sum, lot) => sum + priceOf(lot), 0)

/** Pays whoever lets it: the farm, or who has invested in the plot. */
function paySeller(world: World, project: Project, lot: Lot) {
  // Read before rent runs, so it sees the plot as it was before this sale. Without an investor the
  // project's farm is credited; an investor who has farms is paid through the first one, and one
  // without gets the money in the wallet.
  const investor = investmentIn(world, lot.plot)?.user_id
  if (!investor) return payFarm(world, project.farm_id, 'plots', priceOf(lot), '云耕签约')
  const [farm] = farmsOf(world, investor)
  if (farm) payFarm(world, farm.farm_id, 'plots', priceOf(lot), '跟投份额售出')
  else changeWallet(world, find(world.users, 'user_id', investor), '跟投份额售出', { money: priceOf(lot) })
}

/**
 * Prepares the payment for some plots or shares, and keeps them while it is made. `money` is what the buyer has seen;
 * who can't have one of them reads which.
 */
export function rentOut(world: World, me: User, project: Project, lots: Lot[], money: number, isInvesting = false) {
  const { user_id } = me
  const name = (lot: Lot) => `${gridNumber(world, lot, isInvesting)}号地块`
  function check() {
    if (hasEnded(project)) throw refuse(400, '项目已经结束，不能签约')
    if (!isOnSale(project)) throw refuse(400, '项目已下架，不能签约')
    for (const lot of lots) {
      if (lot.plot.shares.length && !lot.share) throw refuse(400, `${lot.plot.name}刚被拆分，已从您的选择中去掉`)
      const places = placesLeft(world, lot)
      if (!places) throw refuse(400, `${name(lot)}已被别人选走，请取消选择它`)
      // Other people's running payments count against the places: with 2 places left, one other
      // payer still lets this buyer in, two don't. The buyer's own reservations are left out, so
      // they don't block a second try.
      if (places <= payersOf(world, [idOf(lot)], user_id)) throw refuse(400, `${name(lot)}有人正在付款，请先选别的`)
    }
  }
  // The sizes differ when a lot is named twice; check looks at the lots one by one and wouldn't
  // notice that both want the same place.
  if (!lots.length || new Set(lots.map(idOf)).size < lots.length) throw refuse(400, '请选择地块')
  if (lots.some(({ plot }) => plot.project_id !== project.project_id)) throw refuse(400, '只能选择同一个项目的地块')
  check()
  if (Number(money) !== priceOfAll(lots)) throw refuse(400, '价格有变化，请重新进入页面查看')
  const free = reserve(world, user_id, lots.map(idOf))
  const { web } = prepay(world, {
    amount: priceOfAll(lots),
    title: project.name,
    onPaid() {
      // Payment can arrive after the reservation has run out, so the lots are tested again, before
      // the seller is credited or anything is rented.
      check()
      free()
      for (const lot of lots) {
        paySeller(world, project, lot)
        rent(world, user_id, lot, isInvesting)
      }
    },
    onCancelled: free,
  })
  return { appId: web.appId, payment: web }
}

/** What a gift card for a plot brings: the first one that is free. */
export function redeemPlot(world: World, me: User) {
  for (const project of projectsOnSale(world)) {
    const plot = plotsOf(world, project.project_id).find((plot) => !plot.group_size && placesLeft(world, { plot }))
    if (!plot) continue
    paySeller(world, project, { plot })
    return rent(world, me.user_id, { plot })
  }
  throw refuse(400, '地块已经选完了，请过些日子再来兑换')
}

export const plotById = (world: World, id: unknown): Lot => ({
  plot: find(world.plots, 'item_id', id, '地块不存在'),
})
function shareById(world: World, id: string): Lot {
  const plot = world.plots.find(({ shares }) => shares.some(({ slicing_id }) => slicing_id === Number(id)))
  const share = plot?.shares.find(({ slicing_id }) => slicing_id === Number(id))
  if (!plot || !share) throw refuse(400, '这份地块已重新拆分，请重新进入页面查看')
  return { plot, share }
}

export const renting: Domain = {
  seed: () => ({ reservations: [] }),

  services: {
    '/api/signAdd': signedIn(({ world, me, body }) => {
      // A single id, a list or nothing at all becomes a list; nothing gives an empty one, which
      // rentOut refuses.
      const lots = [body.items ?? []].flat().map((id: unknown) => plotById(world, id))
      return rentOut(world, me, findProject(world, me, body.project_id), lots, body.money)
    }),
    '/api/signChildAdd': signedIn(({ world, me, body }) => {
      const lots = String(body.slicing_id ?? '')
        .split(',')
        .map((id) => shareById(world, id))
      return rentOut(world, me, findProject(world, me, body.project_id), lots, body.money)
    }),
  },
}
