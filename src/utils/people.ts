import { ask } from './api'

declare module './api' {
  interface Answers {
    '/api/userIndex': { info: PersonProfile }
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
}

export const loadProfile = async (target_id: number | string, options?: { quiet?: boolean }) =>
  (await ask('/api/userIndex', { target_id: Number(target_id) }, options))?.info
