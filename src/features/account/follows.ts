import { askList, type PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    '/api/farmerFollowList': (sent: PageRequest & { farm_user_id: number }) => { list: Account[] }
    '/api/farmerFansList': (sent: PageRequest & { farm_user_id: number }) => { list: Account[] }
  }
}

/** A followed or following account: a user, or a farm when `farm_id` is set. */
export interface Account {
  user_id: number
  farm_id: number | ''
  header: string
  user_name: string
  info: string
  /** The viewer follows this account. */
  is_fans: boolean
  /** This account follows the viewer. */
  is_fans_to_me: boolean
}

export async function loadAccounts(list: 'follows' | 'fans', farm_user_id: number, page: PageRequest) {
  const address = list === 'follows' ? '/api/farmerFollowList' : '/api/farmerFansList'
  return askList(address, { ...page, farm_user_id })
}
