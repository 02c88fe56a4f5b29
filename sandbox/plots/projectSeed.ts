import { ageOf, day, find, now, picture, type World } from '../domain.ts'
import type { Farm } from '../farm/farms.ts'
import { photo as photoOf } from '../goods/goodsSeed.ts'
import { regionName } from '../places/regions.ts'
import type { Project } from './projects.ts'

// Farm, name, yuan for a plot, days until it starts and that it lasts, introduction, what grows there, its sign, how
// much of what a plot has, what it yields, and its plots: . free, - resting, x taken, g a group with two of five people,
// G a full one, s in shares, b rented by the buyer; B and i are the buyer's investments, F and f the farmer's, capitals in shares.
const table = `
201|稻鸭共养水稻田|680|-40|150|一块地约一分，秋天收六十斤新米。插秧和收割都可以来，平时由我们照看，每周发照片。|稻花香水稻|🌾|0.1 亩|60 斤|..b.x.-.gx.Gs.i..xB.x...
202|阿婆的包月菜地|360|-10|90|二十平方米，种什么您来定。每周五采摘，周六上午送到家。|时令蔬菜|🥬|20 平方米|48 斤|.b.x..x.....
203|老川茶茶树认养|1280|-60|300|认养十棵老茶树，明前采一次、谷雨采一次，炒好了寄给您，约一斤半干茶。|老川茶|🍵|10 棵|1.5 斤|.b.x..
204|竹林跑山鸡认养|520|-20|180|四只小鸡戴上您的脚环，在竹林里养足一百八十天，鸡蛋每月寄一次。|跑山鸡|🐓|4 只|4 只|..x.b...
205|一棵水蜜桃树|398|-70|160|一棵挂果八年的桃树，保底三十斤，多出来的也归您。|水蜜桃|🍑|1 棵|30 斤|f.bF..x...
207|五常稻花香一亩田|4800|-30|170|一整亩黑土地，收成约六百斤米，分四次寄，随吃随磨。|五常稻花香|🍚|1 亩|600 斤|..x...
209|亲子红薯地|199|5|140|孩子自己栽、自己挖的十五平方米沙地，工具和秧苗都备好了。|红薯|🍠|15 平方米|80 斤|b....x......
210|荆条花蜂箱|880|-15|120|一箱中蜂，荆条花开后摇蜜，保底十斤，附蜂箱照片。|荆条蜜|🍯|1 箱|10 斤|.x......
211|二荆条辣椒地|320|-25|130|地里的辣椒晒干后，可以留在酱园做成您自己的一缸豆瓣。|二荆条|🌶️|12 平方米|25 斤|xxxxxxxx
201|甜糯玉米小地块|168|10|85|三十平方米，一季约一百根，熟了就摘，当天发走。|甜糯玉米|🌽|30 平方米|100 根|b..x........
205|蜜橘采摘树|288|-90|260|两棵十年的青皮蜜橘，十月起随时来摘，来不了我们代摘代寄。|蜜橘|🍊|2 棵|60 斤|...x..
202|冬储萝卜地|148|20|100|霜打过的萝卜最甜。收成约一百斤，可以分给邻居。|白萝卜|🥕|18 平方米|100 斤|........
208|椴木木耳棒|260|-35|200|五十根椴木，在林下出三茬耳，晒干寄到约四斤。|黑木耳|🍄|50 根|4 斤|.x....
214|一棵猕猴桃藤|228|-60|190|十月下果，保底二十斤，软了才甜，附催熟说明。|红心猕猴桃|🥝|1 棵|20 斤|..x.....
201|糯稻小田|420|-35|150|种的是本地老糯稻，春节前打好糍粑寄给您。|糯稻|🌾|60 平方米|45 斤|...x..
201|再生稻二季田|360|-15|90|头季收割后留茬再长，米粒小，味道更香。|再生稻|🍚|60 平方米|30 斤|.x....
201|稻田鸭棚|268|-20|120|两只麻鸭在稻田里吃虫长大，过年前送到家。|麻鸭|🦆|2 只|2 只|..x...
201|油菜花田|180|-50|190|春天来看花，五月收籽榨油。|油菜|🌼|40 平方米|8 斤|......
201|田埂黄豆|128|-30|130|种在田埂上的老品种黄豆，磨豆浆特别浓。|黄豆|🫘|30 平方米|12 斤|.x....
201|荷塘莲藕|320|-45|180|冬天下塘挖藕，炖汤粉糯。|七孔藕|🪷|25 平方米|60 斤|...x..
201|红苕沙地|118|-25|140|霜降后起窖，蒸着吃流糖。|红苕|🍠|20 平方米|80 斤|......
201|二荆条辣椒垄|138|-20|110|一垄八十株，晒干或者做豆瓣都行。|二荆条|🌶️|20 平方米|35 斤|..x...
201|川西小院菜畦|198|-10|100|四季时蔬轮着种，每周五采摘。|时令蔬菜|🥬|15 平方米|40 斤|.x....`

/** The first day of a month in UTC, some months after a moment: growth is told by months. */
function monthOf(time: number, later = 0) {
  const date = new Date(time * 1000)
  return Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + later, 1) / 1000
}

/** What the farm's owner tells of themselves, and what only the platform may know. */
function farmerOf({ users }: World, { farm_user_id }: Farm) {
  const { header, user_name: name, sex, birthday, mobile: phone, info } = find(users, 'user_id', farm_user_id)
  return JSON.stringify({
    header,
    name,
    sex: sex === 0 ? '男' : '女',
    age: String(ageOf(birthday)),
    phone,
    idCard: '110101199003077539',
    introduce: info,
  })
}

const story = `<h3>一箱蜂的一年</h3><p>每年五月底，山上的<b>荆条</b>开花，蜂群从山脚搬到半坡。花期二十天左右，<span style="color:#b8651b">只摇一次蜜</span>，剩下的留给蜜蜂过冬。</p>
<p><img src="/images/scene/bees.svg" alt=""></p><ul><li>蜂箱上写您的名字</li><li>每月发一次照片</li><li>摇蜜那天可以来看</li></ul>`

export const projectLines = table
  .trim()
  .split('\n')
  .map((line) => line.split('|'))

export function seedProjects(world: World) {
  return projectLines.map((line, i): Project => {
    const [farm_id, name, price, start, days, info_string, seed, sign, area, yields, plots] = line
    const farm = find(world.farms, 'farm_id', farm_id)
    const [plant_number, plant_unit] = area.split(' ')
    const [yield_number, yield_unit] = yields.split(' ')
    const inAll = (each: string) => Number((Number(each) * plots.length).toFixed(1))
    const photo = (place: number) => photoOf(picture(sign), place)
    const operate_start = now() + Number(start) * day
    const operate_end = operate_start + Number(days) * day
    const growsInCycles = farm.farm_id !== 204
    return {
      project_id: 5101 + i,
      farm_id: farm.farm_id,
      cate_id: farm.farm_id === 204 || farm.farm_id === 210 ? 2 : 1,
      name,
      header: `/images/scene/project-${i}.svg`,
      images: `/images/scene/project-${i}.svg,/images/scene/project-${i}-field.svg,,${photo(i)},`,
      delivery: [farm.province_id, farm.city_id, farm.district_id].map(regionName).join('-'),
      delivery_detail: farm.address,
      operate_start,
      operate_end,
      farmer: farmerOf(world, farm),
      seed,
      seed_image: picture(sign),
      plant_number: inAll(plant_number),
      plant_unit,
      yield_number: inAll(yield_number),
      yield_unit,
      profit: Number(price) * plots.length * 120,
      price: Number(price) * 100,
      cycle_start: growsInCycles ? monthOf(operate_start) : 0,
      cycle_end: growsInCycles ? monthOf(operate_end, 1) : 0,
      product: `${photo(i + 20)},${photo(i + 40)}`,
      info: farm.farm_id === 210 ? story : '',
      info_string,
      info_images: `/images/scene/project-${i}-farm.svg,${photo(i + 60)}`,
      agent: i % 3 === 2 ? 0 : 5,
      invest: i % 4 === 3 ? 0 : 1,
      resources_id: i % 5 === 2 ? 0 : 51_501 + i,
      is_on_shelf: true,
      reviewed_at: operate_start - 20 * day,
    }
  })
}
