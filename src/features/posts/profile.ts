import type { PersonProfile } from '@/records/people'
import { ask } from '@/utils/api'
import { isSameId } from '@/utils/ids'

/** Whole years since a birthday such as "1990-05-12"; nothing when there is none. */
export function ageOf(birthday: string, today = new Date()) {
  const [year, month = 1, day = 1] = birthday.split('-').map(Number)
  if (!year) return
  const isAhead = month > today.getMonth() + 1 || (month === today.getMonth() + 1 && day > today.getDate())
  return Math.max(0, today.getFullYear() - year - Number(isAhead))
}

/** Province and city of somebody's home; nothing when they are not known. */
export async function homeRegion({ province_id, city_id }: PersonProfile) {
  const regions = async (parent_id: number) => (await ask('/api/addressGet', { parent_id }))?.list ?? []
  const [provinces, cities] = await Promise.all([regions(0), province_id ? regions(province_id) : []])
  const province = provinces.find(({ id }) => isSameId(id, province_id))
  const city = cities.find(({ id }) => isSameId(id, city_id))
  return province && city && province.name + city.name
}
