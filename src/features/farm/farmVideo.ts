import { ask } from '@/utils/api'

/** One of the farm's latest landscape videos, whichever; nothing when all stand upright. */
export async function loadFarmVideo(farm_id: number) {
  const page = { farm_id, current_page: 0, page_size: 10 }
  const found = (await ask('/api/bodyContent cate_id=2', page, { quiet: true }))?.list ?? []
  const wide = found.filter(({ width = 0, height = 0 }) => width > height)
  return wide[Math.floor(Math.random() * wide.length)]
}
export type FarmVideo = Awaited<ReturnType<typeof loadFarmVideo>>
