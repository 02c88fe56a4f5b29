import { tellAll, topPage } from '@/host'
import { change } from '@/utils/api'

declare module '@/utils/api' {
  interface Services {
    '/api/ma/village/followAdd': (sent: { village_id: number }) => void
    '/api/ma/village/followDel': (sent: { village_id: number }) => void
  }
}

/**
 * Subscribes to a village, or ends it; true when the server agreed. Every page that shows the village then hears of it.
 * `reload` reads anew what the page shows of it.
 */
export async function subscribe(village_id: number, wanted: boolean, reload: () => unknown = () => {}) {
  const address = wanted ? '/api/ma/village/followAdd' : '/api/ma/village/followDel'
  const page = topPage.value
  if (!(await change(address, { village_id }, reload, { mayLeave: true }))) return false
  tellAll('essayUpdataItem', { name: 'is_follow_farm', value: wanted ? 1 : 0, user_id: village_id })
  if (topPage.value !== page) tellAll('refreshFollowVillage') // else the village's page does so when it closes
  return true
}
