/*
 * Keeps the tree of regions and translates between ids and names. Provinces, cities and districts
 * are loaded once into `allRegions`, and `byId` indexes them. Streets below a district are not
 * stored: `regionsIn` derives them whenever they are asked for, and `regionName` finds a street
 * through the same derivation.
 */
import { areaList } from '@vant/area-data'
import { chance, find, lacking, type Domain } from '../domain.ts'

export interface Region {
  id: number
  parent_id: number
  name: string
  /** 1 province, 2 city, 3 district, 4 street. */
  level: 1 | 2 | 3 | 4
}

const list = (names: Record<string, string>, level: 1 | 2 | 3, parent: (id: number) => number): Region[] =>
  Object.entries(names).map(([id, name]) => ({ id: Number(id), parent_id: parent(Number(id)), name, level }))

/** Cities whose next level are streets already, as Dongguan. */
export const withoutDistricts = [441900, 442000, 460400, 620200]
/**
 * The last two digits count within a city: 510184 lies in 510100.
 */
const cityOf = (id: number) => id - (id % 100)
const isStreet = ({ parent_id }: Region) => withoutDistricts.includes(parent_id)

const towns = ['城关镇', '东街街道', '新华街道', '河湾镇', '柳树镇', '桥头镇', '石板乡', '青龙镇', '白塔街道', '双河镇']

/** Provinces, cities and districts are the real ones, streets are made up. */
export const allRegions: Region[] = [
  ...list(areaList.province_list, 1, () => 0),
  ...list(areaList.city_list, 2, (id) => id - (id % 10_000)),
  ...list(areaList.county_list, 3, cityOf).map((region) =>
    isStreet(region) ? { ...region, level: 4 as const } : region,
  ),
]

/** The regions right below one; 0 stands above the provinces. */
function regionsIn(parent_id: number): Region[] {
  const known = allRegions.filter((region) => region.parent_id === parent_id)
  // Only a district without listed children gets invented streets; an unknown id or a street gets
  // an empty list.
  if (known.length || byId.get(parent_id)?.level !== 3) return known
  const first = chance(`streets of ${parent_id}`)(towns.length)
  // Steps of 3 through ten names give four different ones: from 8 they are 8, 1, 4 and 7. District
  // 510184 gets ids 510184001 to 510184004, so dividing by 1000 leads back to it.
  return [0, 1, 2, 3].map((i) => ({
    id: parent_id * 1000 + i + 1,
    parent_id,
    name: towns[(first + i * 3) % towns.length],
    level: 4,
  }))
}

/**
 * `regionsIn` reads this constant, so it must not be called before this line has run.
 */
const byId = new Map(allRegions.map((region) => [region.id, region]))
export const regionName = (id: number) =>
  (byId.get(id) ?? regionsIn(Math.floor(id / 1000)).find((street) => street.id === id))?.name ?? ''

/** The ids of regions that are told by their names, from the province down. */
export function regionIds(names: unknown[]) {
  // Each name is sought only right below the region found before it, since names can repeat
  // elsewhere. Blank names are skipped.
  let above = 0
  return names.filter(Boolean).map((name) => (above = find(regionsIn(above), 'name', name, '地区不存在').id))
}

export const regions: Domain = {
  services: {
    '/api/addressGet': ({ body }) => ({
      list: regionsIn(Number(body.parent_id ?? 0)).map(({ id, name, level }) => ({ id, name, level })),
    }),
    '/api/system/index/areaNameToIds': ({ body }) => {
      // The grandparent counts too, so a district can be matched by its province when the city
      // wasn't found.
      const isIn = ({ parent_id }: Region, above?: Region) =>
        !above || [parent_id, byId.get(parent_id)?.parent_id].includes(above.id)
      const named = (level: number, name: unknown, above?: Region) =>
        allRegions.find((region) => region.level === level && region.name === name && isIn(region, above))
      const province = named(1, body.province)
      const city = named(2, body.city, province)
      const area = named(3, body.area, city ?? province)
      // Streets that lie right below a city have level 4, so they end here as well.
      if (!area) return { province, city }
      const told = { ...area, parent_name: regionName(area.parent_id) }
      if (province?.id === 410000) return { province, city, area: lacking(told, 'parent_id') }
      if (province?.id === 420000) return { province, city: city ?? { id: 0, name: '' }, area: told }
      return { province, city, area: province?.id === 460000 ? lacking(told, 'parent_name') : told }
    },
  },
}
