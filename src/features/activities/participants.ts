import { takeStore } from '@/host'
import type { Participant } from './activity'

/** Who takes part, as the activity's page has left it; nothing after a reload. */
export function handedParticipants(): Participant[] | undefined {
  const left = takeStore('joinList')
  return left ? JSON.parse(left) : undefined
}
