import { picture, type Domain } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    tableRegions: { id: number; farm_id: number; name: string }[]
    tables: DiningTable[]
  }
}

export interface DiningTable {
  table_id: number
  farm_id: number
  region_id: number
  name: string
  image: string
  min: number
  max: number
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
      return { id: 601 + i, farm_id: Number(farm_id), name, sign, places: places ? places.split(' ') : [] }
    })
    let table_id = 6100
    return {
      tableRegions: regions.map(({ id, farm_id, name }) => ({ id, farm_id, name })),
      tables: regions.flatMap(({ id: region_id, farm_id, sign, places }) =>
        places.map((place) => {
          const [, name, min, max] = /^(\D+)(\d+)-(\d+)$/.exec(place)!
          const image = sign === '🪑' ? '' : picture(sign)
          return { table_id: ++table_id, farm_id, region_id, name, image, min: Number(min), max: Number(max) }
        }),
      ),
    }
  },
}
