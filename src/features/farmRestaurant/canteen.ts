import { ask } from '@/utils/api'
import { managedFarm } from '@/utils/managedFarm'

declare module '@/utils/api' {
  interface Answers {
    '/api/cateringTypeAdd': void
    '/api/cateringTypeEdit': void
    '/api/cateringTypeDel': void
    '/api/cateringTable': TableType[]
    '/api/cateringTableAdd': void
    '/api/cateringTableDel': void
    /** The dishes of a group, and how many the whole farm has. */
    '/api/cateringList': {
      count_all: number
      count_normal: number
      count_sellout: number
      count_quit: number
      list: OwnDish[]
    }
    '/api/cateringUpdate': void
    '/api/cateringAdd': void
    '/api/cateringEdit': void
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
  /** 1: must be booked so many hours ahead. */
  reserve: 0 | 1
  reserve_time: number
  /** What it is made of, or what a set meal consists of. */
  material: string
  sellout: 0 | 1
  /** 0: off the shelf. */
  status: 0 | 1
}

export const loadGroups = async (page_size: number): Promise<DishGroup[] | undefined> =>
  ask('/api/cateringType', { page_size, current_page: 0, farm_id: await managedFarm() }, { quiet: true })
