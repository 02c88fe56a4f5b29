import { loadMember } from '@/records/member'
import { submit } from '@/utils/api'

export interface ProfileForm {
  header: string
  user_name: string
  sex: 0 | 1 | ''
  birthday: string
  mobile: string
  info: string
  /** The ids of province and city, joined by "-"; only the province's when there is no city. */
  region: string
}

declare module '@/utils/api' {
  interface Services {
    '/api/memberUpdate': (sent: Omit<ProfileForm, 'region'> & { province_id: string; city_id?: string }) => void
  }
}

export const sexes = ['男', '女']

/** Numbers that the mobile operators hand out. */
export const isOperatorNumber = (mobile: string) =>
  /^1(3\d|4[014-9]|5[0-35-9]|6[2567]|7[0-8]|8\d|9[0-35-9])\d{8}$/.test(mobile)

export async function loadOwnProfile(): Promise<ProfileForm | undefined> {
  const member = await loadMember()
  if (!member) return
  const { header = '', user_name, sex = '', birthday = '', mobile = '', info = '', province_id, city_id } = member
  const region = [province_id, province_id && city_id].filter(Boolean).join('-')
  return { header, user_name: user_name || '', sex, birthday, mobile, info, region }
}

/** True when the server has taken it over. */
export function saveProfile({ region, ...profile }: ProfileForm) {
  const [province_id = '', city_id] = region.split('-')
  return submit('/api/memberUpdate', { ...profile, province_id, city_id })
}
