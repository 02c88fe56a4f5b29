/*
 * Answers the start page of a farm's back office with the newest resources on offer, the owner's
 * balances beside the month's totals, and a paged list of wallet movements. Both wallet services
 * call ownFarm first, so somebody without a farm is refused. They then cut world.walletChanges
 * down to one owner and one month, and sums totals what is left by change_type.
 */
import type { LatestResource } from '../../src/features/farmOffice/hub.ts'
import type { WalletChange } from '../account/wallet.ts'
import { dateTime, find, now, onePage, signedIn, type Domain, type User, type World } from '../domain.ts'
import { regionName } from '../places/regions.ts'
import { cateName } from '../plots/farmProjects.ts'
import { offeredProjects } from '../plots/projectPool.ts'
import { ownFarm } from './farms.ts'

/**
 * Months are compared as text, so body.month has to come in the same form, such as "2025-03".
 */
const monthOf = (time: number) => dateTime(time).slice(0, 7)

/** What happened to the wallet of a farm's owner in a month, such as "2025-03", the newest first. */
const changesIn = (world: World, { user_id }: User, month: string) =>
  world.walletChanges
    .map((change, i) => ({ ...change, wallet_change_id: i + 1 }))
    .filter((change) => change.user_id === user_id && monthOf(change.create_time) === month)
    .reverse()

/**
 * Amounts are signed, and both totals come out positive: 500, -200 and -50 give income 500 and
 * expenditure 250.
 */
function sums(changes: WalletChange[], type: 1 | 2) {
  const all = changes.filter(({ change_type }) => change_type === type).map(({ change_numer }) => change_numer)
  const total = (numbers: number[]) => numbers.reduce((sum, number) => sum + Math.abs(number), 0)
  return { income: total(all.filter((one) => one > 0)), expenditure: total(all.filter((one) => one < 0)) }
}

/** The newest projects and goods that farms offer each other. */
function latestResources(world: World): LatestResource[] {
  const placeOf = (farm_id: number) => regionName(find(world.farms, 'farm_id', farm_id).district_id)
  const projects = offeredProjects(world).map((project) => ({
    resources_id: project.resources_id,
    type: 2,
    object: {
      header: project.header,
      name: project.name,
      cate_name: cateName(project),
      address: placeOf(project.farm_id),
    },
  }))
  const goods = world.goodsPool.map(({ resources_id, goods_id }) => {
    const { header, name, goods_cate_id, farm_id } = find(world.goods, 'goods_id', goods_id)
    const cate_name = find(world.categories, 'cate_id', goods_cate_id).name
    return { resources_id, type: 1, object: { header, name, cate_name, address: placeOf(farm_id) } }
  })
  // Sorts in place, which is harmless here because both lists were freshly built by map.
  const newest = (list: LatestResource[]) =>
    list.sort((one, other) => other.resources_id - one.resources_id).slice(0, 3)
  // At most six entries, projects before goods; the two kinds are not merged by age.
  return [...newest(projects), ...newest(goods)]
}

/** What the start page of the back office shows. The wallet of a farm is its owner's. */
export const farmHub: Domain = {
  services: {
    '/api/resources': signedIn(({ world }) => ({ list: latestResources(world) })),
    '/api/farmWallet': signedIn(({ world, me }) => {
      // Called for its refusal alone; the farm_id it returns is not needed.
      ownFarm(world, me)
      const changes = changesIn(world, me, monthOf(now()))
      const beans = sums(changes, 2)
      return {
        balance: me.wallet.balance,
        beans: me.wallet.balance_nd,
        ...sums(changes, 1),
        income_beans: beans.income,
      }
    }),
    '/api/farmWalletList': signedIn(({ world, me, body }) => {
      ownFarm(world, me)
      // Beans, change_type 2, are left out before paging, so they take up no room on a page.
      const changes = changesIn(world, me, body.month).filter(({ change_type }) => change_type === 1)
      const list = onePage(changes, body).map(({ wallet_change_id, title, change_numer, after, create_time }) => ({
        wallet_change_id,
        title,
        cate: change_numer > 0 ? (1 as const) : (2 as const),
        change_numer: Math.abs(change_numer),
        after,
        create_time,
      }))
      // The totals cover the whole month, not just the page in list.
      return { list, ...sums(changes, 1) }
    }),
  },
}
