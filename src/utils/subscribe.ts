import { emit } from '@/host'
import { submit } from './api'

declare module './api' {
  interface Answers {
    '/api/ma/village/followAdd': void
    '/api/ma/village/followDel': void
  }
}

/** Subscribes to a village, or ends it; true when the server agreed. Every page that shows the village then hears of it. */
export async function subscribe(village_id: number, wanted = true) {
  const agreed = await submit(wanted ? '/api/ma/village/followAdd' : '/api/ma/village/followDel', { village_id })
  if (agreed) emit('essayUpdataItem', { name: 'is_follow_farm', value: wanted ? 1 : 0, user_id: village_id })
  return agreed
}
