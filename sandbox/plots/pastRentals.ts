/*
 * Fills the world with holdings, harvests, retrievals and gifts, changing it in place. The layout
 * text of each project decides who rents which plot, and the later steps look those holdings up by
 * user and project number. Rentals therefore come first, and harvests come before retrievals,
 * which pick holdings that still have a surplus. Users, projects, plots, orders and addresses must
 * be there already.
 */
import { addressLine } from '../addresses/addresses.ts'
import { day, find, now, type Domain, type User, type World } from '../domain.ts'
import { acceptGift, givePlot, revokeGift } from './gifts.ts'
import { harvest, rent, type Holding } from './holdings.ts'
import { plotsOf, splitIntoShares } from './plots.ts'
import { projectLines } from './projectSeed.ts'
import { retrieve } from './retrievals.ts'

/** Who has rented what so far, as the layouts of the projects say. */
function seedRentals(world: World) {
  // The gap skips the third user, who gets no rentals here. The users after that take turns in
  // somebody(); there must be at least one, or the remainder is NaN and the id undefined.
  const [buyer, farmer, , ...others] = world.users.map(({ user_id }) => user_id)
  let next = 0
  const somebody = () => others[next++ % others.length]
  for (const [i, { project_id }] of world.projects.entries()) {
    for (const [place, plot] of plotsOf(world, project_id).entries()) {
      // Row i describes project i and character place its plot, so this must run while both lists
      // still have their seeded order.
      const sign = projectLines[i].at(-1)![place]
      const inShares = () => {
        splitIntoShares(world, plot, 3)
        rent(world, somebody(), { plot, share: plot.shares[1] })
      }
      if (sign === 'x') rent(world, somebody(), { plot })
      if (sign === 'b') rent(world, buyer, { plot })
      if (sign === 's') inShares()
      if (sign === 'g') [buyer, somebody()].forEach((user_id) => rent(world, user_id, { plot }))
      if (sign === 'G') for (let n = 0; n < plot.group_size; n++) rent(world, somebody(), { plot })
      // An investor rents the whole plot before it is split; B and F then let one share of three
      // and leave two free.
      if (/[iBfF]/.test(sign)) rent(world, /[iB]/.test(sign) ? buyer : farmer, { plot }, true)
      if (/[BF]/.test(sign)) inShares()
    }
  }
  const { length } = world.holdings
  // Later entries are newer by half a day each: the last is (1 + 5) / 2 = 3 days old, and of 40
  // the first is 22.5 days old.
  for (const [i, holding] of world.holdings.entries()) holding.create_time = now() - (length - i + 5) * (day / 2)
}

/** What somebody has first rented of a project. */
function rented({ plots, holdings }: World, { user_id }: User, project_id: number) {
  const isIts = ({ item_id }: Holding) =>
    plots.some((plot) => plot.item_id === item_id && plot.project_id === project_id)
  // The layout must give this user a plot in the project, or the result is undefined in spite of
  // its type.
  return holdings.find((one) => one.user_id === user_id && isIts(one))!
}

/** Some of the buyer's harvests are in: one waits, one has been fetched, and the rice of a voucher lies in the barn. */
function seedHarvests(world: World) {
  const [buyer] = world.users
  harvest(world, rented(world, buyer, 5102), 46)
  const tea = rented(world, buyer, 5103)
  harvest(world, tea, 1)
  tea.stock!.surplus = 0

  const order = find(world.orders, 'goods_type', 2)
  const [rice] = order.farm.goods_list
  // Item id 0 keeps the copied holding from counting as a tenant of the rice plot it was copied
  // from.
  const voucher = {
    ...rented(world, buyer, 5101),
    detail_id: 58_001,
    farm_id: order.farm_id,
    item_id: 0,
    name: `${rice.goods_name}兑换券`,
    image: rice.goods_sku_image,
    product: rice.goods_name,
    unit: '袋',
    estimate: rice.qty,
    money: rice.unit_price * rice.qty,
    create_time: order.create_time,
    end_time: order.create_time + 365 * day,
  }
  harvest(world, voucher, rice.qty)
  world.holdings.push(voucher)
}

/** Some harvests were sent for already; those of the last minutes are still on their way. */
function seedRetrievals(world: World) {
  const [{ user_id }] = world.users
  // The tea has no surplus left and drops out; the voucher was added last, so it comes after the
  // vegetables.
  const [first, second] = world.holdings.filter(({ stock, ...one }) => one.user_id === user_id && stock?.surplus)
  const address = addressLine(world.addresses[0])
  for (const [holding, number, age, is_cancelled] of [
    [first, 4, 20 * day, false],
    [second, 1, 9 * day, false],
    [first, 3, 5 * day, true],
    [first, 2, 400, false],
    [first, 1, 0, false],
  ] as const) {
    const made = retrieve(world, holding, { number, address, fee: 0 })
    Object.assign(made, { create_time: now() - age, is_cancelled })
    // A cancelled retrieval gives its amount back, here 3.
    if (is_cancelled) holding.stock!.surplus += number
  }
}

/** Gifts of the buyer, one of them still open, and one from the farmer that waits for her. */
function seedGifts(world: World) {
  const [buyer, farmer, newcomer] = world.users
  givePlot(world, buyer, rented(world, buyer, 5104), newcomer.mobile)
  acceptGift(world, farmer, givePlot(world, buyer, rented(world, buyer, 5105), farmer.mobile))
  revokeGift(world, buyer, givePlot(world, buyer, rented(world, buyer, 5107), farmer.mobile))
  for (const project_id of [5111, 5112]) {
    const [plot] = plotsOf(world, project_id)
    const gift = givePlot(world, farmer, rent(world, farmer.user_id, { plot }), buyer.mobile)
    // The first plot is free in both layouts. The gift of 5111 is taken, that of 5112 stays open.
    if (project_id === 5111) acceptGift(world, buyer, gift)
  }
}

export const pastRentals: Domain = {
  seed(world) {
    seedRentals(world)
    seedHarvests(world)
    seedRetrievals(world)
    seedGifts(world)
    return {}
  },
}
