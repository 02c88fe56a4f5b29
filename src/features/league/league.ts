import { ask } from '@/utils/api'

declare module '@/utils/api' {
  interface Answers {
    '/api/ally/applyList': JoinType[]
    '/api/ally/allyApplyBusiness': void
    '/api/ally/applyDetail': { contract: BusinessContract | null }
    '/api/ally/allyApplyRetry': void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** What somebody has told about themselves to join a farm; the next application starts from it. */
    applyForm: LeagueApplyForm
  }
}
declare module '@/host/events' {
  interface Events {
    /** An application to join a farm was sent, or begun anew. */
    uploadAudit: undefined
  }
}

/** A way to join a farm, and how far the user has come with it. */
export interface JoinType {
  /** 1 is business; the app opens no others. */
  type: number
  name: string
  /** Whether the farm is open to it. */
  legal_apply: boolean
  apply?: { status?: number; apply_id?: number }
}

/** The period of cooperation. */
export interface BusinessContract {
  start_time: number
  end_time: number
}

export interface LeagueApplyForm {
  name: string
  mobile: string
  id_card: string
  /** The ids of province, city and district, joined by ",". */
  address: string
  address_detail: string
  type: string
  /** The farm that the applicant manages, if any. */
  farm_id: number | ''
  join_farm_id: string
}

export const joinStatuses = [
  { text: '申请加盟', icon: 'right' },
  { text: '审核通过', icon: 'success' },
  { text: '审核拒绝', icon: 'fail' },
  { text: '农主审核中', icon: 'right' },
  { text: '未开放', icon: 'right' },
] as const

/** The place of a join type's status in `joinStatuses`. An application counts also where the farm has closed since. */
export const statusOf = ({ legal_apply, apply }: JoinType) => apply?.status || (legal_apply ? 0 : 4)

export const loadJoinTypes = (join_farm_id: string) => ask('/api/ally/applyList', { join_farm_id }, { quiet: true })
