import { listFilms } from '@/records/videos'

/** One of the farm's latest landscape videos, whichever; nothing when all stand upright. */
export async function loadFarmVideo(farm_id: number) {
  const found = (await listFilms({ farm_id, current_page: 0, page_size: 10 })) ?? []
  const wide = found.filter(({ width = 0, height = 0 }) => width > height)
  return wide[Math.floor(Math.random() * wide.length)]
}
export type FarmVideo = Awaited<ReturnType<typeof loadFarmVideo>>
