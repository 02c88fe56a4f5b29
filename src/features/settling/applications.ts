import { reactive } from 'vue'
import { refill, removeStore, tellAll, useLeaveQuestion } from '@/host'
import { submit } from '@/utils/api'
import { useDraft, whenChanged, type Draft } from '@/utils/drafts'
import type { Check } from '@/utils/forms'
import { sendOnce } from '@/utils/sendOnce'
import { isIdCard, isPhone } from '@/utils/validate'

declare module '@/utils/api' {
  interface Services {
    /** Refuses a farm's name that is taken. */
    '/api/cooperateCheck': (sent: { name: string }) => void
    '/api/cooperateAdd': (sent: SettleInApplication) => void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** What somebody has filled in whose sign-in had ended. */
    settlingForm: Draft<SettlingForm>
  }
}
declare module '@/host/events' {
  interface Events {
    /** An application to settle in has left the phone. */
    settleInSent: undefined
  }
}

/** Who applies, and answers for the farm or the village. */
export interface Applicant {
  name: string
  mobile: string
  idcard: string
}

const noApplicant: Applicant = { name: '', mobile: '', idcard: '' }

export interface SettlingPlace {
  /** As the map names it. */
  address: string
  /** The ids from the province down, joined by ",", and the names, joined by "-"; empty where the region is not known. */
  address_ids: string
  address_text: string
  address_detail: string
  coordinate: [] | [longitude: number, latitude: number]
}
const noPlace: SettlingPlace = {
  address: '',
  address_ids: '',
  address_text: '',
  address_detail: '',
  coordinate: [],
}

interface SettlingForm {
  applicant: Applicant
  place: SettlingPlace
}

/** What all forms ask for, and `more`. It lives as long as its page, also over a new sign-in. */
export function useSettlingForm<More extends object>(more: More) {
  const form = reactive({ applicant: { ...noApplicant }, place: { ...noPlace }, ...more }) as SettlingForm & More
  const written = whenChanged(() => form)
  useLeaveQuestion(() => Boolean(written()))
  const draft = useDraft('settlingForm', () => form, { onlyWhenAsked: true })
  refill<object>(form, draft.take())
  removeStore('settlingForm')
  return form
}

/** One without a type is a farm that has neither a name nor a place on the map yet. */
export type SettleInApplication = Applicant & { cate_id: 1 } & (
    | (SettlingPlace & { type: 0; farm_name: string; header: string })
    | (SettlingPlace & { type: 1; village_name: string; union: string; village: string })
    | (Omit<SettlingPlace, 'coordinate'> & { type?: undefined })
  )

export const isFilled = (...texts: string[]) => texts.every((text) => text.trim())

export const consentCheck = (agreed: boolean): Check => [!agreed, '请先阅读并同意以下协议']
export const numberChecks = ({ mobile, idcard }: Applicant): Check[] => [
  [!isPhone(mobile), '请填写正确手机号码', { label: '联系方式' }],
  [!isIdCard(idcard), '请填写正确身份证号码', { label: '身份证号' }],
]

const progress = '/package2/pages/settled/settledType/settledType'

/** True once the platform has the application. */
export async function sendApplication(application: SettleInApplication) {
  const deed = { name: '入驻申请', records: '入驻进度', address: progress } as const
  try {
    return await sendOnce(deed, () => submit('/api/cooperateAdd', application))
  } finally {
    tellAll('settleInSent')
  }
}

/** A unified social credit code: 18 digits or letters, without those letters that look like digits. */
export const isCreditCode = (text: string) => /^[\dA-HJ-NP-RTUWXY]{18}$/i.test(text.replace(/\s/g, ''))

/** A code as far as it may be typed: 18 characters, between which blanks don't count. */
export const cutCode = (text: string) => /^(\s*\S){0,18}/.exec(text)![0]
