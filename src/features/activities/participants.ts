import { handed } from '@/host'
import type { ActivityParticipant } from './activity'

/** Who takes part, as the activity's page has left it. */
export function handedParticipants(): ActivityParticipant[] | undefined {
  const left = handed('joinList')
  return left ? JSON.parse(left) : undefined
}
