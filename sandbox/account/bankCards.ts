/*
 * Plays the bank cards and withdrawals of the sandbox's users. A request takes the money from the
 * wallet at once and records a withdrawal with a time to pay out; when that time has come, the
 * event from `due` marks it as paid and notifies the user. A withdrawal copies the bank and number
 * of its card, so it stays complete after the card is unbound.
 */
import { notify } from '../chat/messages.ts'
import { calendar, day, find, now, onePage, refuse, signedIn, type Domain } from '../domain.ts'
import { changeWallet } from './wallet.ts'

declare module '../domain.ts' {
  interface World {
    bankCards: BankCard[]
    withdrawals: Withdrawal[]
  }
}

interface BankCard {
  card_id: number
  user_id: number
  code: string
  /** The bank; old cards don't tell it. */
  bank_type: string
  /** Its branch. */
  bank_name: string
  name: string
  idCard: string
  mobile: string
}

interface Withdrawal {
  cash_id: number
  user_id: number
  /** Fen. */
  money: number
  /** 0 asked for, 1 approved, 2 paid out, 3 refused. */
  status: 0 | 1 | 2 | 3
  add_time: number
  /**
   * Seconds, like `add_time`; empty until the money is paid out.
   */
  arrive: number | ''
  code_sn: string
  refuse: string
  bank_type: string
  code: string
  /** When the platform pays out what was asked for here. */
  due?: number
}

/** A withdrawal as its user sees it. */
const withdrawalRecord = ({ due: _, ...withdrawal }: Withdrawal) => withdrawal

/**
 * The year belongs to the key: a list that reaches back 365 days can touch the same month of two
 * years, and these must stay two groups.
 */
const monthOf = (seconds: number) => {
  const { year, month } = calendar(seconds)
  return `${year}年${month}月`
}

export const bankCards: Domain = {
  seed({ users: [buyer, farmer], walletChanges }) {
    const card = (
      card_id: number,
      { user_id, user_name: name, mobile }: typeof buyer,
      bank_type: string,
      bank_name: string,
      code: string,
    ) => ({ card_id, user_id, code, bank_type, bank_name, name, idCard: '11010519491231002X', mobile })
    const bankCards = [
      card(6_101, buyer, '中国建设银行', '成都金牛支行', '6217003810026896707'),
      card(6_102, buyer, '', '崇州支行', '6228480469871234566'),
      card(6_103, farmer, '中国农业银行', '崇州桤泉支行', '6228480469876543210'),
    ]

    const withdrawals = [buyer, farmer].flatMap(({ user_id }) => {
      const mine = walletChanges.filter((change) => change.user_id === user_id)
      const taken = mine.filter(({ title }) => title === '提现').reverse()
      return taken.map(({ change_numer, create_time }, i): Withdrawal => {
        // A return is matched by its amount: a withdrawal of -5000 counts as returned if the same
        // user has a return of 5000.
        const returned = mine.find((change) => change.title === '提现退回' && change.change_numer === -change_numer)
        // Without a return, the place in the reversed list decides: the first is asked for (0),
        // the second approved (1), and those after them are paid out (2).
        const status = returned ? 3 : i > 1 ? 2 : (i as 0 | 1)
        // Takes the user's first card. For the buyer that is 6101, which tells its bank; with 6102
        // in front, the seeded withdrawals would have none.
        const { bank_type, code } = bankCards.find((one) => one.user_id === user_id)!
        // The id joins user and place: the first withdrawal of user 1001 gets 100 + 7001 = 7101,
        // that of user 1002 gets 7201. This leaves room for a hundred each.
        return {
          cash_id: (user_id % 1000) * 100 + 7_001 + i,
          user_id,
          money: -change_numer,
          status,
          add_time: create_time,
          arrive: status === 2 ? create_time + day + 3_723 : '',
          code_sn: `TX${create_time}${user_id}`,
          refuse: returned ? '收款户名与银行卡不一致，请核对后重新申请' : '',
          bank_type,
          code,
        }
      })
    })
    return { bankCards, withdrawals }
  },

  due: (world) =>
    world.withdrawals.flatMap((withdrawal) => {
      const { due: at, status, user_id, cash_id: object_id } = withdrawal
      // Seeded withdrawals carry no time and stay as they are. One that was paid out keeps its
      // time, so its status has to keep it from happening again.
      if (!at || status) return []
      const happen = () => {
        Object.assign(withdrawal, { status: 2, arrive: now() })
        notify(world, { user_id, type: 9, object_id, step: 2, tittle: '提现提醒', content: '您的提现已到账' })
      }
      return { at, happen }
    }),

  services: {
    '/api/ma/bankCard/list': signedIn(({ world, me, body }) =>
      onePage(
        world.bankCards.filter(({ user_id }) => user_id === me.user_id),
        body,
      ),
    ),
    '/api/ma/bankCard/create': signedIn(({ world, me, body }) => {
      const { code, bank_type, bank_name, name, idCard, mobile } = body
      if (!/^\d{16,19}$/.test(code) || !bank_type || !bank_name || !name) throw refuse(400, '银行卡信息有误，请核对')
      // Only the user's own cards are compared, so two users may bind the same number.
      if (world.bankCards.some((card) => card.user_id === me.user_id && card.code === code))
        throw refuse(400, '这张银行卡已经绑定过了')
      const card_id = Math.max(...world.bankCards.map((card) => card.card_id)) + 1
      world.bankCards.push({ card_id, user_id: me.user_id, code, bank_type, bank_name, name, idCard, mobile })
    }),
    '/api/ma/bankCard/delete': signedIn(({ world, me, body }) => {
      const card = find(world.bankCards, 'card_id', body.card_id)
      if (card.user_id !== me.user_id) throw refuse(403, '只能解绑自己的银行卡')
      world.bankCards = world.bankCards.filter((one) => one !== card)
    }),
    '/api/accountPasswordVerifyCustomer': signedIn(({ me, body }) => {
      if (body.password !== me.password) throw refuse(400, '密码错误')
    }),

    '/api/ma/cash/create': signedIn(({ world, me, body }) => {
      const card = find(world.bankCards, 'card_id', body.card_id, '请选择银行卡')
      const money = Number(body.money)
      // An old card that doesn't tell its bank, such as the seeded 6102, can be listed but not
      // paid out to.
      if (card.user_id !== me.user_id || !card.bank_type) throw refuse(403, '这张银行卡不能提现')
      // Fen can't be split: 12.5 is refused, and so are 0 and text that is no number, which became
      // NaN above.
      if (!Number.isInteger(money) || money <= 0) throw refuse(400, '提现金额有误')
      if (money > me.wallet.balance) throw refuse(400, '提现金额不能大于账户余额')
      // Stands after all the checks, so that a refused request leaves the wallet untouched.
      changeWallet(world, me, '提现', { money: -money })
      const cash_id = Math.max(...world.withdrawals.map((one) => one.cash_id)) + 1
      const { user_id } = me
      notify(world, { user_id, type: 9, object_id: cash_id, tittle: '提现提醒', content: '您的提现申请已受理' })
      // `due` lies 60 seconds ahead, and the status then goes from 0 straight to 2.
      world.withdrawals.push({
        cash_id,
        user_id,
        money,
        status: 0,
        add_time: now(),
        arrive: '',
        code_sn: `TX${now()}${me.user_id}`,
        refuse: '',
        bank_type: card.bank_type,
        code: card.code,
        due: now() + 60,
      })
    }),
    '/api/ma/cash/detail': signedIn(({ world, me, body }) => {
      const withdrawal = find(world.withdrawals, 'cash_id', body.cash_id)
      if (withdrawal.user_id !== me.user_id) throw refuse(403, '只能查看自己的提现')
      return { ...withdrawalRecord(withdrawal), user: { user_name: me.user_name } }
    }),
    '/api/ma/cash/list': signedIn(({ world, me }) => {
      const mine = world.withdrawals
        .filter(({ user_id, add_time }) => user_id === me.user_id && add_time > now() - 365 * day)
        .sort((a, b) => b.add_time - a.add_time)
      // The set keeps the order in which months first appear, so they come newest first like the
      // sorted records. Withdrawals of 3 May, 20 April and 2 April give May with one and April
      // with two.
      return [...new Set(mine.map(({ add_time }) => monthOf(add_time)))].map((month) => {
        const list = mine.filter(({ add_time }) => monthOf(add_time) === month)
        return {
          month,
          sum: list.reduce((sum, { money }) => sum + money, 0),
          list: list.map(withdrawalRecord).map(({ bank_type, ...one }) => ({ ...one, bank_card: { bank_type } })),
        }
      })
    }),
  },
}
