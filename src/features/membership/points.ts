/*
 * Asks the server for a member's points at one farm, as a balance and as a paged history, and
 * fills in what an answer may lack.
 */
import { ask, type Lacking } from '@/utils/api'
import { listIn, type PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    '/api/ma/farmMember/user/accountInfo/:farm': (sent: { farm: number }) => { total_integrals?: number }
    '/api/ma/farmMember/user/transactionList/:farm': (sent: PageRequest & { farm: number }) => {
      items?: Lacking<PointsTransaction, 'remark' | 'member_integrals'>[]
    }
  }
}

/** Points that a farm has given to a member, or taken back. */
interface PointsTransaction {
  remark: string
  create_time: number
  member_integrals: number
}

export async function loadPoints(farm: number) {
  const found = await ask('/api/ma/farmMember/user/accountInfo/:farm', { farm })
  // Undefined is passed on, so that a caller can tell it from a balance; a null answer or a
  // missing total becomes 0.
  return found === undefined ? undefined : (found?.total_integrals ?? 0)
}

/**
 * The defaults stand before the spread line, so they fill absent fields and give way to sent ones.
 */
export async function listTransactions(farm: number, page: PageRequest) {
  const found = await ask('/api/ma/farmMember/user/transactionList/:farm', { ...page, farm })
  return listIn(found, 'items')?.map((line): PointsTransaction => ({ remark: '', member_integrals: 0, ...line }))
}
