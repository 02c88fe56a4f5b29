/*
 * Answers for the wallet behind a farm: its balances with this month's totals, and a paged list of
 * one month's movements. Both services pass through ownFarm, then changesIn picks the owner's
 * entries from world.walletChanges, and sums splits them into income and expenditure. An entry's
 * wallet_change_id is its place in the full record, given before filtering, so it holds only while
 * entries are appended and none removed.
 */
import type { WalletChange } from '../account/wallet.ts'
import { dateTime, now, onePage, signedIn, type Domain, type User, type World } from '../domain.ts'
import { ownFarm } from './farms.ts'

const monthOf = (time: number) => dateTime(time).slice(0, 7)

/** What happened to the wallet of a farm's owner in a month, such as "2025-03", the newest first. */
const changesIn = (world: World, { user_id }: User, month: string) =>
  world.walletChanges
    .map((change, i) => ({ ...change, wallet_change_id: i + 1 }))
    .filter((change) => change.user_id === user_id && monthOf(change.create_time) === month)
    .reverse()

/**
 * Gives both totals as positive numbers; a change of 0 counts in neither.
 */
function sums(changes: WalletChange[], type: 1 | 2) {
  const all = changes.filter(({ change_type }) => change_type === type).map(({ change_numer }) => change_numer)
  const total = (numbers: number[]) => numbers.reduce((sum, number) => sum + Math.abs(number), 0)
  return { income: total(all.filter((one) => one > 0)), expenditure: total(all.filter((one) => one < 0)) }
}

/** The wallet of a farm is its owner's. */
export const farmWallet: Domain = {
  services: {
    '/api/farmWallet': signedIn(({ world, me }) => {
      ownFarm(world, me)
      const changes = changesIn(world, me, monthOf(now()))
      // Beans are totalled apart from money, since the two are different change types.
      const beans = sums(changes, 2)
      return {
        balance: me.wallet.balance,
        beans: me.wallet.balance_nd,
        ...sums(changes, 1),
        income_beans: beans.income,
        expenditure_beans: beans.expenditure,
      }
    }),
    '/api/farmWalletList': signedIn(({ world, me, body }) => {
      ownFarm(world, me)
      const changes = changesIn(world, me, body.month).filter(({ change_type }) => change_type === 1)
      // The sign moves into cate, 1 for income and 2 for spending, so change_numer is sent without
      // it.
      const list = onePage(changes, body).map(({ wallet_change_id, title, change_numer, after, create_time }) => ({
        wallet_change_id,
        title,
        cate: change_numer > 0 ? (1 as const) : (2 as const),
        change_numer: Math.abs(change_numer),
        after,
        create_time,
      }))
      return { list, ...sums(changes, 1) }
    }),
  },
}
