/*
 * Seeds the dining tables of the farms from a compact text, and lets a member list, add and remove
 * those of their own farm. Every table belongs to a region. Removing one only sets isGone: the row
 * stays in the world for the bookings that name it, while the list leaves it out.
 */
import type { TableType } from '../../src/features/farmRestaurant/canteen.ts'
import { find, newId, onePage, picture, refuse, signedIn, type Domain } from '../domain.ts'
import { ownFarm } from '../farm/farms.ts'

declare module '../domain.ts' {
  interface World {
    tableRegions: { id: number; farm_id: number; name: string }[]
    tables: DiningTable[]
  }
}

/** A table, or several of one kind. */
interface DiningTable extends TableType {
  farm_id: number
  region_id: number
  image: string
  /** Only old bookings still name it. */
  isGone: boolean
}

// Farm, region, then its tables with their seats; the last region of the first farm has none.
const seating = `
201|大厅|🪑|一号桌2-4 二号桌2-4 三号桌4-6 四号桌4-6
201|包间|🏮|荷塘厅6-10 稻香厅10-16
201|院坝|🌳|葡萄架下4-8 老槐树下4-8 井台边2-3
201|露台|🌄|
202|堂屋|🪑|八仙桌1-8 小方桌1-4
202|灶屋|🔥|灶边桌1-2
203|茶室|🍵|临窗2-4 里间4-6
205|食堂|🍑|长桌1-12`

export const tables: Domain = {
  seed() {
    const rows = seating.trim().split('\n')
    const regions = rows.map((row, i) => {
      const [farm_id, name, sign, places] = row.split('|')
      // A region without tables has an empty last field, and splitting that would give one empty
      // place, on which the pattern below finds nothing.
      return { id: 601 + i, farm_id: Number(farm_id), name, sign, places: places ? places.split(' ') : [] }
    })
    let table_id = 6100
    return {
      tableRegions: regions.map(({ id, farm_id, name }) => ({ id, farm_id, name })),
      tables: regions.flatMap(({ id: region_id, farm_id, sign, places }) =>
        places.map((place) => {
          // 一号桌2-4 gives the name 一号桌 and the seats 2 and 4. The name runs up to the first digit,
          // so it can hold none itself.
          const [, name, min, max] = /^(\D+)(\d+)-(\d+)$/.exec(place)!
          const image = sign === '🪑' ? '' : picture(sign)
          const seats = { min: Number(min), max: Number(max), number: 1 }
          return { table_id: ++table_id, farm_id, region_id, name, image, ...seats, isGone: false }
        }),
      ),
    }
  },

  services: {
    '/api/cateringTable': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      const tables = world.tables.filter((table) => table.farm_id === farm_id && !table.isGone)
      return onePage(tables, body)
    }),

    '/api/cateringTableAdd': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      const name = String(body.name ?? '').trim()
      const [min, max, number] = [body.min, body.max, body.number].map(Number)
      if (!name) throw refuse(400, '请填写餐桌名称')
      // A field left out has become NaN, which is no integer. Min must stay below max, so 4 to 4
      // is refused.
      if (![min, max, number].every(Number.isInteger) || min < 0 || min >= max) throw refuse(400, '餐桌人数有误')
      if (number < 1) throw refuse(400, '餐桌数量有误')
      let region = world.tableRegions.find((one) => one.farm_id === farm_id)
      // The new region is assigned inside the push, so that the table below can take its id.
      if (!region) world.tableRegions.push((region = { id: newId(world), farm_id, name: '餐桌' }))
      const table = { table_id: newId(world), farm_id, region_id: region.id, name, image: '', min, max, number }
      world.tables.push({ ...table, isGone: false })
    }),

    '/api/cateringTableDel': signedIn(({ world, me, body }) => {
      const mine = world.tables.filter(({ farm_id }) => farm_id === ownFarm(world, me))
      const chosen = String(body.table_id)
        .split(',')
        .map((id) => find(mine, 'table_id', id, '餐桌不存在'))
      const isBooked = ({ table_id }: DiningTable) =>
        world.bookings.some((booking) => booking.table_id === table_id && [0, 1, 5, 7].includes(booking.status))
      const booked = chosen.find(isBooked)
      // Thrown before the first table is marked, so one booked table keeps all the chosen ones.
      if (booked) throw refuse(400, `${booked.name}还有预订，暂时不能删除`)
      chosen.forEach((table) => (table.isGone = true))
    }),
  },
}
