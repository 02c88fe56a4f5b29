/*
 * Keeps the ids of the users who share one booking and derives from them the viewer's role,
 * whether joining is offered, and the card to send to friends. `load` fills the group; `join` adds
 * the current user on success, and the role follows either change. Ids are kept as strings, so
 * that the server's numbers can match the stored id.
 */
import { computed, ref } from 'vue'
import { getStore, pageQuery, withQuery } from '@/host'
import { ask, change } from '@/utils/api'
import { tellFailure } from '@/utils/failures'
import { isSameId } from '@/utils/ids'
import { oneAtATime } from '@/utils/oneAtATime'
import { useShare } from '@/utils/share'
import { bookingCard, type CateringOrder, type Viewer } from '../bookings'

declare module '@/utils/api' {
  interface Services {
    /** Who shares a booking. */
    '/api/ma/cateringShoppingCart/group': (sent: { order_id: string }) => { user_id: number }[]
    '/api/ma/cateringShoppingCart/join': (sent: { order_id: string }) => void
  }
}

/** The friends at a table: who sees its booking as what, and how others join. */
export function useSharing(order_id: string, order: () => CateringOrder | undefined, changed: () => unknown) {
  const { isCommon } = pageQuery()
  const group = ref<string[]>([])
  const isInvited = ref(false)
  const me = () => String(getStore('user_id') || '')

  async function load() {
    const found = await ask('/api/ma/cateringShoppingCart/group', { order_id }).catch(tellFailure)
    group.value = (found ?? []).map(({ user_id }) => String(user_id))
    // All three must hold: the link came with `isCommon`, the group isn't empty, and the user
    // isn't in it yet. A failed request leaves the group empty and so invites nobody.
    isInvited.value = Boolean(isCommon && group.value.length && !group.value.includes(me()))
  }
  const join = oneAtATime(async () => {
    if (!(await change('/api/ma/cateringShoppingCart/join', { order_id }, load))) return
    group.value.push(me())
    isInvited.value = false
    await changed()
  })

  const share = useShare(() => {
    const known = order()
    if (!known) return
    const card = bookingCard(known)
    const query = { id: order_id, isCommon: group.value.length ? 1 : undefined }
    return { ...card, path: withQuery(card.path.split('?')[0]!, query) }
  })

  const viewer = computed<Viewer>(() => {
    // Asked first, so that an owner who is also listed in the group stays 'owner'.
    if (isSameId(order()?.user_id, getStore('user_id'))) return 'owner'
    return group.value.includes(me()) ? 'member' : 'visitor'
  })
  return { group, isInvited, load, join, share, viewer }
}
