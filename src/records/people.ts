import { tellAll } from '@/host'
import { ask, submit, type Lacking } from '@/utils/api'

declare module '@/utils/api' {
  interface Services {
    '/api/userIndex': (sent: { target_id: number }) => { info?: Lacking<PersonProfile, keyof typeof untold> }
    '/api/farmerInfo': (sent: { farm_user_id: number; farm_id?: number }) => ToldSummary
    '/api/joinFarmer': (sent: { farm_user_id: number }) => void
    '/api/farmerFanDel': (sent: { farm_user_id: number }) => void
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

/** The farmer behind a farm; asked for a person alone, it tells of the person. */
interface FarmerSummary {
  /** When the farm was founded. */
  create_time: number
  /** How many follow the farm, and like what it publishes. */
  follow_count: number
  like_count: number
  /** The viewer follows the farm. */
  is_fans: boolean | number
  farm_header: string
  farm_name: string

  /** How many people follow the person, whom the person follows, and what the person has published. */
  follow_count_other_to_object: number
  follow_count_object_to_other: number
  works_count: number
  /** The person's public number. */
  farmer_fans_id: number
  /** The viewer follows the person. */
  is_follow_object: boolean | number
  info?: { user_id: number; header: string; user_name: string; info: string; birthday: string; sex: 0 | 1 | '' }
}

/** What people need not have told, and what may be left out where it is 0. */
const untold = {
  header: '',
  info: '',
  province_id: 0,
  city_id: 0,
  is_fans: 0,
  target_fans: 0,
  target_fans_other: 0,
  article_count: 0,
  sex: '' as const,
  birthday: '',
}

export async function loadPerson(target_id: number | string): Promise<PersonProfile | undefined> {
  const info = (await ask('/api/userIndex', { target_id: Number(target_id) }))?.info
  return info && { ...untold, ...info }
}

type ToldSummary = Lacking<FarmerSummary, keyof typeof uncounted>
const uncounted = {
  follow_count: 0,
  like_count: 0,
  follow_count_other_to_object: 0,
  follow_count_object_to_other: 0,
  works_count: 0,
  is_fans: 0,
  is_follow_object: 0,
}

export async function loadFarmer(whom: { farm_user_id: number; farm_id?: number }): Promise<FarmerSummary | undefined> {
  const found = await ask('/api/farmerInfo', whom)
  return found ? { ...uncounted, ...found } : undefined
}

/** Follows somebody from the own page of that person, or stops it; true when the server agreed. */
export async function followPerson(user_id: number, wanted: boolean) {
  const agreed = await submit(wanted ? '/api/joinFarmer' : '/api/farmerFanDel', { farm_user_id: user_id })
  if (agreed) tellAll('essayUpdataItem', { name: 'is_fans', value: wanted ? 1 : 0, user_id })
  return agreed
}
