import { ref } from 'vue'
import { onEvent } from '@/host'
import { loadMember, type MemberInfo } from '@/records/member'
import { tellFailure } from '@/utils/failures'

export const settlingStatuses = { none: 0, approved: 1, waiting: 3, refused: 4 }

/** How far the user has come with settling in. Nobody is asked to apply before that is known. */
export function useSettlingStatus() {
  const status = ref<number>()
  const application = ref<MemberInfo['cooperate']>()
  async function load() {
    const last = status.value ?? settlingStatuses.none
    status.value = undefined
    const member = await loadMember().catch(tellFailure)
    if (member) application.value = member.cooperate
    status.value = member ? (member.cooperate_status ?? settlingStatuses.none) : last
  }
  void load()
  onEvent('settleInSent', load)
  return { status, application }
}
