import { managedFarm } from '@/records/managedFarm'
import { ask, type Lacking } from '@/utils/api'
import { askList, listIn, type PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    '/api/cateringTypeAdd': (sent: { name: string; sort: number }) => void
    '/api/cateringTypeEdit': (sent: { type_id: number; name: string; sort: number }) => void
    '/api/cateringTypeDel': (sent: { type_id: number }) => void
    '/api/cateringTable': (sent: PageRequest & { farm_id?: number }) => TableType[]
    '/api/cateringTableAdd': (sent: { name: string; min: string | 0; max: string | 0; number: string | 0 }) => void
    '/api/cateringTableDel': (sent: { table_id: string }) => void
    /** The dishes of a group, and how many the whole farm has. */
    '/api/cateringList': (sent: PageRequest & { farm_id?: number; type_id: number; sell_type: SellType }) => {
      count_all?: number
      count_normal?: number
      count_sellout?: number
      count_quit?: number
      list?: Lacking<OwnDish, keyof typeof untold>[]
    }
    '/api/cateringUpdate': (sent: DishChange) => void
    '/api/cateringAdd': (sent: NewDish) => void
    '/api/cateringEdit': (sent: NewDish & { catering_id: number }) => void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** A dish group is new, or gone. */
    typeUpdate: 1
    /** The dish that its owner wants to change. */
    menuEdit: OwnDish
    /** The group of a dish that was saved. */
    menuUpdate: number
  }
}

/** A dish as its owner writes it down; numbers are as they were typed. */
export interface NewDish {
  /** The addresses of five places, joined by commas; free ones leave nothing between them. */
  images: string
  /** 1: a set meal. */
  cate_id: 0 | 1
  name: string
  material: string
  /** Fen. */
  price: number
  number: string
  reserve: 0 | 1
  /** Hours; 0 where it need not be booked ahead. */
  reserve_time: string | 0
  type_id: number
  sort: 1
}

/** One field of a dish: how many there are each day, whether it is sold out, or 0 off the shelf. */
export type DishChange = { catering_id: number } & (
  { update_name: 'number'; update_value: string } | { update_name: 'sellout' | 'status'; update_value: 0 | 1 }
)

/** 1 all dishes, 2 those on sale, 3 sold out, 4 off the shelf. */
export type SellType = 1 | 2 | 3 | 4

/** A group of the menu, as its owner keeps it. They stand by falling `sort`. */
export interface DishGroup {
  type_id: number
  name: string
  sort: number
}

/** Tables of one kind. */
export interface TableType {
  table_id: number
  name: string
  /** How many people sit at one. */
  min: number
  max: number
  /** How many of them there are. */
  number: number
}

/** A dish as its owner keeps it. */
export interface OwnDish {
  catering_id: number
  /** 1: a set meal. */
  cate_id: 0 | 1
  type_id: number
  name: string
  /** Joined by commas, the cover first; free places leave nothing between them. */
  images: string
  /** Fen. */
  price: number
  /** How many there are each day. */
  number: number
  month_sale: number
  /** 1: must be booked this many hours ahead. */
  reserve: 0 | 1
  reserve_time: number
  /** What it is made of, or what a set meal consists of. */
  material: string
  sellout: 0 | 1
  /** 0: off the shelf. */
  status: 0 | 1
}

export const loadTables = async (page: PageRequest = { current_page: 0, page_size: 100 }) =>
  askList('/api/cateringTable', { ...page, farm_id: await managedFarm() })

/** What a farm need not have told of a dish. */
const untold = {
  cate_id: 0,
  name: '',
  images: '',
  number: 0,
  month_sale: 0,
  reserve: 0,
  reserve_time: 0,
  material: '',
} as const

/** Some dishes, and how many there are in each tab of the list. */
export async function loadDishes(wanted: PageRequest & { type_id: number; sell_type: SellType }) {
  const found = await ask('/api/cateringList', { ...wanted, farm_id: await managedFarm() })
  const { count_all = 0, count_normal = 0, count_sellout = 0, count_quit = 0 } = found ?? {}
  const list = listIn(found, 'list')?.map((dish): OwnDish => ({ ...untold, ...dish }))
  return list && { list, counts: [count_all, count_normal, count_sellout, count_quit] }
}

export async function loadGroups(page_size: number): Promise<DishGroup[] | undefined> {
  const wanted = { page_size, current_page: 0, farm_id: await managedFarm() }
  return askList('/api/cateringType', wanted)
}
