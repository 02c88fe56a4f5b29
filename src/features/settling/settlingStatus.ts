import { ref } from 'vue'
import { onEvent, withLoading } from '@/host'
import { tellFailure } from '@/utils/api'
import { loadMember, type MemberInfo } from '@/utils/member'

export const statuses = { none: 0, approved: 1, waiting: 3, refused: 4 }

/** How far the user has come with settling in. */
export function useSettlingStatus() {
  const status = ref(statuses.none)
  const application = ref<MemberInfo['cooperate']>()
  let isLoading = false
  async function load() {
    isLoading = true
    const member = await loadMember()
      .catch(tellFailure)
      .finally(() => (isLoading = false))
    if (!member) return
    status.value = member.cooperate_status ?? statuses.none
    application.value = member.cooperate
  }
  let loading = load()
  onEvent('settleInSent', () => (loading = load()))
  /** For what must not be done before the status is known. */
  const loaded = async () => void (isLoading && (await withLoading(loading)))
  return { status, application, loaded }
}
