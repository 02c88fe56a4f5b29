import { day, find, now, type Domain, type World } from '../domain.ts'
import { harvest, rent } from './holdings.ts'
import { plotsOf, split } from './plots.ts'
import { projectLines } from './projectSeed.ts'

/** Who has rented what so far, as the layouts of the projects say. */
function seedRentals(world: World) {
  const [buyer, farmer, , ...others] = world.users.map(({ user_id }) => user_id)
  let next = 0
  const somebody = () => others[next++ % others.length]
  for (const [i, { project_id }] of world.projects.entries()) {
    for (const [place, plot] of plotsOf(world, project_id).entries()) {
      const sign = projectLines[i].at(-1)![place]
      const inShares = () => {
        split(world, plot, 3)
        rent(world, somebody(), { plot, share: plot.shares[1] })
      }
      if (sign === 'x') rent(world, somebody(), { plot })
      if (sign === 'b') rent(world, buyer, { plot })
      if (sign === 's') inShares()
      if (sign === 'g') [buyer, somebody()].forEach((user_id) => rent(world, user_id, { plot }))
      if (sign === 'G') for (let n = 0; n < plot.group_size; n++) rent(world, somebody(), { plot })
      if (/[iBfF]/.test(sign)) rent(world, /[iB]/.test(sign) ? buyer : farmer, { plot }, true)
      if (/[BF]/.test(sign)) inShares()
    }
  }
  const { length } = world.holdings
  for (const [i, holding] of world.holdings.entries()) holding.create_time = now() - (length - i + 5) * (day / 2)
}

/** Some of the buyer's harvests are in: one waits, one has been fetched, and the rice of a voucher lies in the barn. */
function seedHarvests(world: World) {
  const [{ user_id }] = world.users
  const mine = (project_id: number) => {
    const ids = plotsOf(world, project_id).map(({ item_id }) => item_id)
    return world.holdings.find((one) => one.user_id === user_id && ids.includes(one.item_id))!
  }
  harvest(world, mine(5102), 46)
  harvest(world, mine(5103), 1)
  mine(5103).stock!.surplus = 0

  const order = find(world.orders, 'goods_type', 2)
  const [rice] = order.farm.goods_list
  const voucher = {
    ...mine(5101),
    detail_id: 58_001,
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

export const pastRentals: Domain = {
  seed(world) {
    seedRentals(world)
    seedHarvests(world)
    return {}
  },
}
