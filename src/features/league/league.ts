import { back, openPages, replace, tellAll, withLoading } from '@/host'
import { ask, type AskOptions } from '@/utils/api'
import { useDraft, type Draft } from '@/utils/drafts'
import { askList } from '@/utils/pager'
import { sendOnce } from '@/utils/sendOnce'

declare module '@/utils/api' {
  interface Services {
    '/api/ally/applyList': (sent: { join_farm_id?: string }) => LeagueJoinType[]
    '/api/ally/allyApplyBusiness': (
      sent: LeagueApplyForm & { start_time: number; end_time: number; contract: '111' },
    ) => void
    '/api/ally/applyDetail': (sent: { apply_id?: string | number }) => { contract?: LeagueApplyContract }
    '/api/ally/allyApplyRetry': (sent: { apply_id?: string | number }) => void
    /** The ways to invest in a farm, and the project that stands for the whole of it. */
    '/api/ally/allyApplyInvestLegalType': (sent: { farm_id?: string }) => {
      farm_project: boolean
      farm_sub_project: boolean
      extra: { project_id?: number }
    }
    /** The application's id. */
    '/api/ally/allyApplyInvestSave': (
      sent: Omit<LeagueApplyForm, 'type'> & { apply_id: number | ''; type: 4; item_type: 1 | 2 },
    ) => number
    '/api/ally/allyApplyInvest': (sent: { apply_id?: number; type: 4 }) => void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** What somebody has told about themselves to join a farm; the next application starts from it. */
    applyForm: Draft<LeagueApplyForm>
    /** Somebody has just invested in a farm that they want to join. */
    uploadApply: 1
  }
}
declare module '@/host/events' {
  interface Events {
    /** An application to join a farm was sent, or begun anew. */
    uploadAudit: undefined
  }
}

/** A way to join a farm, and how far the user has come with it. */
export interface LeagueJoinType {
  /** 1 business, 4 investment; the app opens no others. */
  type: number
  name: string
  /** Whether the farm is open to it. */
  legal_apply: boolean
  apply?: { status?: number; apply_id?: number }
}

/** What an application is about. */
export interface LeagueApplyContract {
  /** The period in which business partners work together. */
  start_time?: number
  end_time?: number
  /** What investors put their money into: 1 the whole farm, 2 some of its projects. */
  item_type?: 1 | 2
  allyInvestorProjectItems?: InvestedProject[]
}

interface InvestedProject {
  project_id: number
  project_name: string
  /** Fen. */
  investor_money: number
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

export const applyPages = {
  1: '/league/pages/businessApply/businessApply',
  4: '/league/pages/investmentApply/investmentApply',
} as const

export const joinStatuses = [
  { text: '申请加盟', icon: 'right' },
  { text: '审核通过', icon: 'success' },
  { text: '审核拒绝', icon: 'fail' },
  { text: '农主审核中', icon: 'right' },
  { text: '未开放', icon: 'right' },
] as const

/** The place of a join type's status in `joinStatuses`. An application counts also where the farm has closed since. */
export const statusOf = ({ legal_apply, apply }: LeagueJoinType) => apply?.status || (legal_apply ? 0 : 4)

export const loadJoinTypes = (join_farm_id?: string) => askList('/api/ally/applyList', { join_farm_id })
/** The user's application to join a farm in one way: empty when there is none, nothing when the server didn't tell. */
export async function loadApplication(join_farm_id: string, wanted: 1 | 4) {
  const types = await loadJoinTypes(join_farm_id)
  return types && (types.find(({ type }) => type === wanted)?.apply ?? {})
}

/** What an application is about: empty when it doesn't tell, nothing when the server refused. */
export async function loadContract(apply_id: number | string | undefined, options?: AskOptions) {
  const found = await ask('/api/ally/applyDetail', { apply_id }, options)
  return found === undefined ? undefined : (found?.contract ?? {})
}

/** What the user has told about themselves; it outlives a sign-in that ends before the application is sent. */
export function useApplicant() {
  const draft = useDraft('applyForm', (): LeagueApplyForm | undefined => applicant)
  const applicant = draft.take()
  return applicant
}

const typesPage = '/league/pages/audit/audit'
/** From the end of an application back to the ways to join a farm, which tell how far it has come. */
export const showTypes = (id: string) =>
  openPages().at(-3)?.fullPath === `${typesPage}?id=${id}` ? back(2) : replace(typesPage, { id })

export type ApplyState = 'form' | 'review' | 'approved' | 'refused'
/** What an application's page shows, by the status in its address. */
export const stateOf = (status?: string | number): ApplyState =>
  status ? (({ 2: 'refused', 3: 'review' }[status] as ApplyState | undefined) ?? 'approved') : 'form'

/** Hands in an application to join a farm. When no answer comes, the ways to join it tell whether it is under review. */
export function handIn(send: () => Promise<boolean>, farm: string) {
  const deed = { name: '加盟申请', records: '加盟进度', address: typesPage, query: { id: farm } } as const
  return withLoading(sendOnce(deed, send)).finally(() => tellAll('uploadAudit'))
}
