import { getStore } from '@/host'
import type { Lacking } from '@/utils/api'
import { askList } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    /** With the tables that are taken at a time, or now. */
    '/api/ma/cateringTable/list': (sent: { search: TableSearch }) => Lacking<TableRegion, 'table'>[]
    /** The caller's own meal at this table. It refuses when others have booked the table for now. */
    '/api/cateringTableScan': (sent: { table_id: number }) => { order?: { order_id: number } | null } | null
  }
}

interface TableSearch {
  farm_id: string | number
  /** In seconds. */
  dinner_time?: number
}
export interface Table {
  table_id: number
  region_id: number
  name: string
  image: string
  min: number
  max: number
  /** Somebody else has it at the time that was asked for. */
  is_use: boolean
}
export interface TableRegion {
  id: number
  name: string
  table: Table[]
}

const freeFirst = (tables: Table[]) => [...tables].sort((one, other) => Number(one.is_use) - Number(other.is_use))

/** The regions that have tables, after one that holds all of them; free tables come first. */
export function arrangeRegions(regions: TableRegion[]): TableRegion[] {
  const filled = regions
    .filter(({ table }) => table.length)
    .map((region) => ({ ...region, table: freeFirst(region.table) }))
  return [{ id: 0, name: '全部', table: freeFirst(filled.flatMap(({ table }) => table)) }, ...filled]
}

/** The restaurant's tables at a time, in seconds; without one, as they are now. Nothing when they did not arrive. */
export async function loadTables(farm_id: number | string, dinner_time?: number): Promise<TableRegion[] | undefined> {
  const search = { farm_id, dinner_time }
  const found = await askList('/api/ma/cateringTable/list', { search })
  const own = getStore('ownTable') || undefined
  const readTable = ({ is_use, ...table }: Table): Table => {
    const table_id = Number(table.table_id)
    const isOwn = own?.table_id === table_id && own.dinner_time === dinner_time
    return { ...table, table_id, region_id: Number(table.region_id), is_use: is_use && !isOwn }
  }
  return found?.map(({ id, table = [], ...region }) => ({ ...region, id: Number(id), table: table.map(readTable) }))
}

/** For those who come when their friends have ordered already. */
export const toLateFriends = '好友已在这里点餐？请好友帮您加菜'

type Seats = Partial<Pick<Table, 'min' | 'max'>>
/** How many people a table is for, such as "2-4人"; not every restaurant has said it. */
export const seatRange = ({ min = 0, max = 0 }: Seats) => `${min}-${max}人`
export const seatsText = (table: Seats) => `${seatRange(table)}桌`
