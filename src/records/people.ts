import { emit } from '@/host'
import { ask, submit } from '@/utils/api'

declare module '@/utils/api' {
  interface Answers {
    '/api/userIndex': { info?: PersonProfile }
    '/api/joinFarmer': void
    '/api/farmerFanDel': void
  }
}

/** What anybody may know of a person. */
export interface PersonProfile {
  user_id: number
  header: string
  user_name: string
  info: string
  province_id: number
  city_id: number
  /** The viewer follows this person. */
  is_fans: boolean | number
  /** How many follow this person, and how many people and farms this person follows. */
  target_fans: number
  target_fans_other: number
  /** How many posts and articles this person has published. */
  article_count: number
  /** 0 man, 1 woman; anything else is not told. */
  sex: 0 | 1 | ''
  /** Such as "1990-05-12"; empty when it is not told. */
  birthday: string
}

export const loadProfile = async (target_id: number | string, options?: { quiet?: boolean }) =>
  (await ask('/api/userIndex', { target_id: Number(target_id) }, options))?.info

/** Follows somebody from the own page of that person, or stops it; true when the server agreed. */
export async function followPerson(user_id: number, wanted: boolean) {
  const agreed = await submit(wanted ? '/api/joinFarmer' : '/api/farmerFanDel', { farm_user_id: user_id })
  if (agreed) emit('essayUpdataItem', { name: 'is_fans', value: wanted ? 1 : 0, user_id })
  return agreed
}
