import { apiRequest } from './api'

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

/** The regions right below the one at the end of a path, or the provinces; down to `depth` they have others below. */
export async function loadRegions(path: string, depth: number): Promise<RegionNode[]> {
  const parent_id = Number(path.split('-').at(-1))
  const { code, data } = await apiRequest<{ list: { id: number; name: string; level: number }[] }>('/api/addressGet', {
    parent_id,
  })
  if (code !== 200) throw new Error(`no regions below ${parent_id}: ${code}`)
  return data.list.map(({ id, name, level }) => ({
    id,
    text: name,
    level,
    value: path ? `${path}-${id}` : String(id),
    ...(level < depth && { children: [] }),
  }))
}

/** The provinces, with all that leads down to the end of a path. */
export async function loadRegionTree(path: string, depth: number) {
  const ids = path.split('-').filter(Boolean)
  const parents = ids.map((_, i) => ids.slice(0, i).join('-'))
  const [provinces = [], ...below] = await Promise.all(
    (ids.length ? parents : ['']).map((parent) => loadRegions(parent, depth)),
  )
  let level = provinces
  for (const [i, regions] of below.entries()) {
    const parent = level.find(({ id }) => String(id) === ids[i])
    if (!parent) break
    level = parent.children = regions
  }
  return provinces
}

/** The regions on the way to the end of a path, as far as the tree knows them. */
export function regionsOn(path: string, tree: RegionNode[]): RegionNode[] {
  const node = tree.find(({ value }) => path === value || path.startsWith(`${value}-`))
  return node ? [node, ...regionsOn(path, node.children ?? [])] : []
}
