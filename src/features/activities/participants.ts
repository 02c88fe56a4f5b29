import { handed } from '@/host'
import type { Participant } from './activity'

/** Who takes part, as the activity's page has left it. */
export function handedParticipants(): Participant[] | undefined {
  const left = handed('joinList')
  return left ? JSON.parse(left) : undefined
}
