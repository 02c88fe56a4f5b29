import { RequestError, toastThen, useLeave } from '@/host'
import { ask, type ApiResponse } from '@/utils/api'
import { formatTime } from '@/utils/format'
import type { Deed } from '@/utils/sendOnce'
import type { BankCard } from './bankCards'

export interface WithdrawalRecord {
  cash_id: number
  /** Fen. */
  money: number
  /** 0 asked for, 1 approved, 2 paid out, 3 refused. */
  status: 0 | 1 | 2 | 3
  add_time: number
  /** When the money reached the card; empty until then. */
  arrive: number | ''
  code_sn: string
  /** Why it was refused. */
  refuse: string
  bank_type: string
  code: string
  user: { user_name: string }
}

interface WithdrawalMonth {
  month: string
  /** Fen. */
  sum: number
  list: (Pick<WithdrawalRecord, 'cash_id' | 'money' | 'arrive' | 'code'> & { bank_card: { bank_type: string } })[]
}

declare module '@/utils/api' {
  interface Services {
    '/api/ma/cash/create': (sent: { card_id: number; money: number }) => void
    '/api/ma/cash/detail': (sent: { cash_id: string }) => WithdrawalRecord
    '/api/ma/cash/list': () => WithdrawalMonth[]
  }
}

export const withdrawals: Deed = {
  name: '提现',
  records: '提现记录',
  address: '/package3/pages/bankCard/withdrawalHistory/withdrawalHistory',
  replacesPage: true,
}

/** What keeps a withdrawal from being asked for. A balance that isn't known yet is left to the server. */
export function faultOf(card: BankCard | undefined, money: number | undefined, balance = Infinity) {
  if (!card) return '请选择银行卡'
  if (!money) return '请输入正确提现金额'
  if (money > balance) return '提现金额不能大于账户余额'
}

/** For what a page can't do without. When it does not come, says so and leaves the page. */
export async function loadOrLeave<Found>(asked: Promise<ApiResponse<Found | null>>) {
  const leave = useLeave()
  const reply = await asked.catch((error: unknown) => {
    if (error instanceof RequestError) return { code: 0, data: null, msg: '网络开小差了，请稍后再试', message: '' }
    throw error
  })
  if (reply.code === 200 && reply.data) return reply.data
  toastThen(reply.msg || reply.message || '获取失败', leave, { duration: 1000 })
}

export async function loadMonths() {
  const rows = await ask('/api/ma/cash/list')
  return rows && { rows, more: false }
}

/** Such as "5月03日 09:30". */
export const arrivalTime = (seconds: number | '') => formatTime(seconds, 'M月D日 h:m').replace(/^0/, '')

export const hasArrived = ({ status, arrive }: WithdrawalRecord) => status === 2 || Boolean(arrive)
