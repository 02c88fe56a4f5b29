import { ask } from '@/utils/api'
import { HandledError } from '@/utils/failures'
import type { AddressComponent } from '@/utils/map'
import { askList } from '@/utils/pager'

/** A province, or something below one, as the region picker shows it. */
export interface RegionNode {
  id: number
  text: string
  /** 1 province, 2 city, 3 district, 4 street. */
  level: number
  /** The ids from the province down to here, joined by "-". */
  value: string
  /** Empty until somebody looks into it; missing where the picker ends. */
  children?: RegionNode[]
}

declare module '@/utils/api' {
  interface Services {
    /** What lies right below a region. */
    '/api/addressGet': (sent: { parent_id: number }) => { list?: { id: number; name: string; level: number }[] }
    '/api/system/index/areaNameToIds': (sent: {
      province: string
      city: string
      area: string
      county: string
      is_relation: 0
    }) => { province?: NamedRegion; city?: NamedRegion; area?: NamedArea }
  }
}

/** The regions right below the one at the end of a path, or the provinces; down to `depth` they have others below. */
async function loadRegions(path: string, depth: number): Promise<RegionNode[]> {
  const parent_id = Number(path.split('-').at(-1))
  const found = await askList('/api/addressGet', { parent_id }, { tell: 'always' })
  if (!found) throw new HandledError(`no regions below ${parent_id}`)
  return found.map(({ id, name, level }) => ({
    id,
    text: name,
    level,
    value: path ? `${path}-${id}` : String(id),
    ...(level < depth && { children: [] }),
  }))
}

/** Hangs in what lies right below a region. */
export async function loadRegionChildren(node: RegionNode, depth: number) {
  const regions = await loadRegions(node.value, depth)
  node.children = regions.length ? regions : undefined
}

/** The provinces, with all that leads down to the end of a path, and what lies below it. */
export async function loadRegionTree(path: string, depth: number) {
  const ids = path.split('-').filter(Boolean)
  const parents = ['', ...ids.map((_, i) => ids.slice(0, i + 1).join('-'))].slice(0, depth)
  const [provinces = [], ...below] = await Promise.all(parents.map((parent) => loadRegions(parent, depth)))
  let level = provinces
  for (const [i, regions] of below.entries()) {
    const parent = level.find(({ id }) => String(id) === ids[i])
    if (!parent) break
    parent.children = regions.length ? regions : undefined
    level = regions
  }
  return provinces
}

/** The regions on the way to the end of a path, as far as the tree knows them. */
export function regionsOn(path: string, tree: RegionNode[]): RegionNode[] {
  const node = tree.find(({ value }) => path === value || path.startsWith(`${value}-`))
  return node ? [node, ...regionsOn(path, node.children ?? [])] : []
}

/** A region with all above it: the ids joined by "-", and the names. */
export interface RegionPath {
  path: string
  names: string[]
}
export const noRegion: RegionPath = { path: '', names: [] }

interface NamedRegion {
  id: number
  name: string
}
interface NamedArea extends NamedRegion {
  /** One of them may be missing. */
  parent_id?: number
  parent_name?: string
}

/** Some servers tell an empty record for a region that they don't find. */
const named = <Region extends NamedRegion>(region?: Region) => (region?.name ? region : undefined)

/** The region that the map names; nothing when the server does not know it. */
export async function findRegion({ province, city, district }: AddressComponent): Promise<RegionPath | undefined> {
  const names = { province, city, area: district, county: district, is_relation: 0 } as const
  const found = await ask('/api/system/index/areaNameToIds', names)
  const [top, below, area] = [named(found?.province), named(found?.city), named<NamedArea>(found?.area)]
  if (!top) return
  // A county may lie right below its province: the map then calls it a city, and the server has a made-up one there.
  const madeUp = async ({ parent_id, parent_name }: NamedArea) =>
    parent_id && parent_name
      ? { id: parent_id, name: parent_name }
      : (await loadRegions(String(top.id), 2))
          .map(({ id, text }) => ({ id, name: text }))
          .find(({ id, name }) => id === parent_id || name === parent_name)
  const above = below ?? (area && (await madeUp(area)))
  if (!above) return
  const regions = [top, above, ...(area ? [area] : [])]
  return { path: regions.map(({ id }) => id).join('-'), names: regions.map(({ name }) => name) }
}
