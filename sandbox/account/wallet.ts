import {
  chance,
  day,
  find,
  now,
  onePage,
  refuse,
  signedIn,
  startOfDay,
  type Domain,
  type User,
  type World,
} from '../domain.ts'
import { prepay } from './payments.ts'

declare module '../domain.ts' {
  interface World {
    /** What happened to the wallets, the oldest first. */
    walletChanges: WalletChange[]
  }
}

export interface WalletChange {
  user_id: number
  /** 1 money, in fen; 2 farm beans. */
  change_type: 1 | 2
  title: string
  change_numer: number
  /** What was in the wallet afterwards. */
  after: number
  create_time: number
}

/**
 * Puts money (fen) and farm beans into somebody's wallet, or takes them when they are below 0, and writes the rows of
 * the history. Refuses, and changes nothing, when the wallet holds too little and may not owe.
 */
export function changeWallet(world: World, user: User, title: string, { money = 0, beans = 0, mayOwe = false }) {
  const { wallet } = user
  if (wallet.balance + money < 0 && !mayOwe) throw refuse(400, '账户余额不足')
  if (wallet.balance_nd + beans < 0) throw refuse(400, '农豆不足')
  wallet.balance += money
  wallet.balance_nd += beans
  const write = (change_type: 1 | 2, change_numer: number, after: number) =>
    change_numer &&
    world.walletChanges.push({ user_id: user.user_id, change_type, title, change_numer, after, create_time: now() })
  write(1, money, wallet.balance)
  write(2, beans, wallet.balance_nd)
}

type Step = [title: string, change: number]

/** One step a week. */
const weekly = (left: number) => now() - left * 7 * day + (left % 7) * 1777

/** The last three steps are today's; the further back, the fewer there are. */
function oftener(left: number) {
  const midnight = startOfDay()
  return left < 4 ? now() - Math.floor(((now() - midnight) * left) / 4) : Math.floor(midnight - (left - 3) ** 1.3 * day)
}

/** The past of a wallet, which begins with a first payment and ends at what is in it now. */
function past({ user_id, wallet }: User, change_type: 1 | 2, steps: Step[] = [], when = weekly) {
  const has = change_type === 1 ? wallet.balance : wallet.balance_nd
  const first = has - steps.reduce((sum, [, change]) => sum + change, 0)
  const all: Step[] = [[change_type === 1 ? '账户充值' : '充值农豆', first], ...steps]
  let after = 0
  return all
    .filter(([, change]) => change)
    .map(([title, change_numer], i) => {
      after += change_numer
      return { user_id, change_type, title, change_numer, after, create_time: when(all.length - i) }
    })
}

function seedChanges([buyer, farmer, ...others]: User[]) {
  const luck = chance('wallet')
  const pick = (...steps: Step[]) => steps[luck(steps.length)]
  const steps = (count: number, step: (i: number) => Step) => Array.from({ length: count }, (_, i) => step(i))
  const spent = steps(41, (i) => {
    if (i === 14) return ['提现退回', 30_000]
    if (i % 9 === 4 || i % 9 === 5) return ['提现', i === 13 ? -30_000 : -(10 + luck(50)) * 1_010]
    return pick(
      ['购买农产品', -990 - luck(9_000)],
      ['餐厅消费', -4_800 - luck(20_000)],
      ['订单退款', 500 + luck(3_000)],
    )
  })
  const sales = ['餐厅订单', '活动报名', '商品销售', '餐厅订单', '云耕签约']
  const earned = steps(60, (i) => (i % 8 === 6 ? ['提现', -100_000] : [sales[i % 5], 2_000 + luck(30_000)]))
  const beans = steps(24, (i) =>
    i % 11 === 7 ? ['充值农豆', 1_000] : pick(['购物抵扣', -10 - luck(300)], ['评价奖励', 20]),
  )
  return [
    ...past(buyer, 1, spent),
    ...past(buyer, 2, beans),
    ...past(farmer, 1, earned, oftener),
    ...past(farmer, 2),
    ...others.flatMap((user) => [...past(user, 1), ...past(user, 2)]),
  ]
}

/** A bean is worth one fen; larger plans give some on top. */
const plans = [
  { plan_id: 51, beans: 1_000, amount: 1_000 },
  { plan_id: 52, beans: 3_050, amount: 3_000 },
  { plan_id: 53, beans: 5_120, amount: 5_000 },
  { plan_id: 54, beans: 10_300, amount: 10_000 },
  { plan_id: 55, beans: 20_800, amount: 20_000 },
]

export const wallet: Domain = {
  seed: ({ users }) => ({ walletChanges: seedChanges(users) }),

  services: {
    '/api/planList': () => ({ list: plans }),
    '/api/walletList': signedIn(({ world, me, body }) => {
      const mine = world.walletChanges.filter(
        ({ user_id, change_type }) => user_id === me.user_id && change_type === Number(body.change_type),
      )
      return { list: onePage(mine.reverse(), body) }
    }),
    '/api/getPayment': signedIn(({ world, me, body }) => {
      const { amount, beans } = find(plans, 'plan_id', body.plan_id, '请选择充值数量')
      const onPaid = () => changeWallet(world, me, '充值农豆', { beans })
      return { payment: prepay(world, { amount, title: '禾川汇农豆充值', onPaid }).web }
    }),
  },
}
