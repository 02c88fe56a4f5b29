/*
 * Lets the signed-in owner of a farm arrange its dishes and the groups they stand in. Each service
 * first narrows the world to the caller's own farm, through ownGroups or ownDishes, and looks up
 * ids only in that selection, so a foreign id isn't found. What is typed passes through readDish
 * or readNumber, which refuse before anything is written. The services then change the shared
 * lists in world directly, and cateringList reads the result back as tabs, counts and records.
 */
import type { OwnDish } from '../../src/features/farmRestaurant/canteen.ts'
import {
  find,
  lacking,
  newId,
  onePage,
  refuse,
  signedIn,
  type BodyOf,
  type Domain,
  type User,
  type World,
} from '../domain.ts'
import { ownFarm } from '../farm/farms.ts'
import { groupsOf, type Dish } from './dishes.ts'

const ownGroups = (world: World, me: User) => groupsOf(world, ownFarm(world, me))
const ownDishes = (world: World, me: User) => {
  const farm_id = ownFarm(world, me)
  return world.dishes.filter((dish) => dish.farm_id === farm_id)
}
/**
 * Sorts count down to 1, so the first of three groups gets 3 and the last 1. The order of the
 * array handed in decides all, whatever sorts the groups had before.
 */
const number = (groups: { sort: number }[]) => groups.forEach((group, i) => (group.sort = groups.length - i))

/**
 * Turns a stored dish back into the form the owner fills in. Images are joined with commas, as
 * readDish splits them, and reserve_time is divided by the 60 it was multiplied with: 1.5 is kept
 * as 90 and comes out as 1.5.
 */
const wholeRecord = (dish: Dish): OwnDish => ({
  catering_id: dish.catering_id,
  cate_id: dish.is_combo ? 1 : 0,
  type_id: dish.type_id,
  name: dish.name,
  images: dish.images.join(),
  price: dish.price,
  number: dish.number,
  month_sale: dish.month_sale,
  reserve: dish.reserve,
  reserve_time: dish.reserve_time / 60,
  material: dish.material,
  sellout: dish.surplus > 0 ? 0 : 1,
  status: dish.status,
})

const ownRecord = (dish: Dish) =>
  dish.reserve ? wholeRecord(dish) : lacking(wholeRecord(dish), 'reserve', 'reserve_time')

/** As the tabs of the list have them: 2 on sale, 3 sold out, 4 off the shelf. */
const sellType = ({ status, surplus }: Dish) => (!status ? 4 : surplus > 0 ? 2 : 3)

function readNumber(typed: unknown) {
  // Digits alone are taken, so "0" and "12" pass, while an empty string, "-1", "1.5" and a missing
  // value are refused.
  if (!/^\d+$/.test(String(typed))) throw refuse(400, '请填写正确的份数')
  return Number(typed)
}

function readDish(world: World, me: User, body: BodyOf<'/api/cateringAdd'>) {
  const { type_id } = find(ownGroups(world, me), 'type_id', body.type_id, '请选择菜品分组')
  const name = String(body.name ?? '').trim()
  const material = String(body.material ?? '').trim()
  // Empty pieces are dropped: "a,,b" gives two images, and an empty string gives none, which the
  // check below refuses.
  const images = String(body.images ?? '')
    .split(',')
    .filter(Boolean)
  const price = Number(body.price)
  if (!name || !material || !images.length) throw refuse(400, '请填写完整')
  if (!Number.isInteger(price) || price <= 0) throw refuse(400, '价格有误')
  const reserve: 0 | 1 = Number(body.reserve) ? 1 : 0
  // Without reserve this is 0 whatever was typed. With it, the time must come to at least 1 after
  // rounding. The comparison below is negated so that NaN, from text that is no number, is refused
  // too.
  const reserve_time = reserve && Math.round(Number(body.reserve_time) * 60)
  if (!(reserve_time >= reserve)) throw refuse(400, '提前预订的时间有误')
  return { type_id, name, material, images, price, number: readNumber(body.number), reserve, reserve_time }
}

/** A set meal that is only described goes into a cart as a whole. */
const describedMeal = (world: World, child_id: number): Dish['detail'] => [
  {
    tag_name: '套餐内容',
    fixed: 1,
    required: 0,
    items: [{ detail_id: newId(world), child_id, price: 0, number: 1 }],
  },
]

/** What the owner of a restaurant does with its menu. */
export const ownMenu: Domain = {
  services: {
    '/api/cateringTypeAdd': signedIn(({ world, me, body }) => {
      const groups = ownGroups(world, me)
      const name = String(body.name ?? '').trim()
      if (!name) throw refuse(400, '请填写分组名称')
      if (groups.some((group) => group.name === name)) throw refuse(400, '已经有这个分组了')
      const group = { type_id: newId(world), farm_id: ownFarm(world, me), name, sort: 0 }
      world.dishGroups.push(group)
      // The new group goes to the end: beside two others it gets 1 and they get 3 and 2. The sort
      // of 0 it was made with never stays.
      number([...groups, group])
    }),

    '/api/cateringTypeEdit': signedIn(({ world, me, body }) => {
      const group = find(ownGroups(world, me), 'type_id', body.type_id, '分组已被删除')
      const others = ownGroups(world, me).filter((one) => one !== group)
      const sort = Number(body.sort)
      const isUpwards = sort > group.sort
      // Counts the groups that stay ahead, which serves as an index only while the others stand
      // from high to low. The group stops short of the one that holds the wanted sort, from
      // whichever side it comes. With A4, B3, C2, D1, moving D to 3 gives A, B, D, C, and moving A
      // to 2 gives B, A, C, D.
      const place = others.filter((one) => (isUpwards ? one.sort >= sort : one.sort > sort)).length
      others.splice(place, 0, group)
      if (sort !== group.sort) number(others)
      group.name = String(body.name ?? '').trim() || group.name
    }),

    '/api/cateringTypeDel': signedIn(({ world, me, body }) => {
      const group = find(ownGroups(world, me), 'type_id', body.type_id, '分组已被删除')
      // A dish keeps only the type_id of its group, so removing a group in use would leave dishes
      // that no group lists.
      if (world.dishes.some(({ type_id }) => type_id === group.type_id))
        throw refuse(400, '分组里还有菜品，请先把它们改到别的分组')
      world.dishGroups = world.dishGroups.filter((one) => one !== group)
    }),

    '/api/cateringList': signedIn(({ world, me, body }) => {
      const all = ownDishes(world, me)
      // Counts run over the whole menu, not just the chosen group. Each dish has exactly one
      // sellType, so the three counts add up to count_all.
      const count = (type: number) => all.filter((dish) => sellType(dish) === type).length
      const wanted = Number(body.sell_type)
      const list = all.filter(
        (dish) => dish.type_id === Number(body.type_id) && (wanted === 1 || sellType(dish) === wanted),
      )
      return {
        count_all: all.length,
        count_normal: count(2),
        count_sellout: count(3),
        count_quit: count(4),
        list: onePage(list, { ...body, page_size: 15 }).map(ownRecord), // however many are asked for
      }
    }),

    '/api/cateringUpdate': signedIn(({ world, me, body: { catering_id, update_name, update_value } }) => {
      const dish = find(ownDishes(world, me), 'catering_id', catering_id, '菜品不存在')
      // A new daily number also refills what is left. Marking as sold out only empties surplus and
      // keeps number, so undoing it can restore the full number. With a number of 0 the dish would
      // stay sold out, hence the refusal.
      if (update_name === 'number') dish.surplus = dish.number = readNumber(update_value)
      else if (update_name === 'status') dish.status = Number(update_value) ? 1 : 0
      else if (update_name !== 'sellout') throw refuse(400, '无法修改')
      else if (!Number(update_value) && !dish.number) throw refuse(400, '每日库存是0，请先修改库存')
      else dish.surplus = Number(update_value) ? 0 : dish.number
    }),

    '/api/cateringAdd': signedIn(({ world, me, body }) => {
      // Read before an id is taken or a dish pushed, so that refused input leaves the menu as it
      // was.
      const read = readDish(world, me, body)
      const catering_id = newId(world)
      const is_combo = Number(body.cate_id) === 1
      world.dishes.push({
        ...read,
        catering_id,
        farm_id: ownFarm(world, me),
        is_combo,
        tag: '',
        price_cate: 0,
        unit: '份',
        surplus: read.number,
        month_sale: 0,
        status: 1,
        sku: [],
        action: [],
        material_groups: [],
        detail: is_combo ? describedMeal(world, catering_id) : [],
      })
    }),

    '/api/cateringEdit': signedIn(({ world, me, body }) => {
      const dish = find(ownDishes(world, me), 'catering_id', body.catering_id, '菜品不存在')
      const read = readDish(world, me, body)
      // Must run before Object.assign, which overwrites the old number. With 5 left of 20, a
      // change to 30 leaves 30 and an unchanged 20 leaves 5. A dish that is sold out stays so.
      if (dish.surplus > 0 && read.number !== dish.number) dish.surplus = read.number
      const is_combo = Number(body.cate_id) === 1
      // Only a change of kind replaces the detail, so editing the name or price of a set meal
      // keeps its contents. It compares with the old is_combo and so also comes before the
      // assignment.
      if (is_combo !== dish.is_combo) dish.detail = is_combo ? describedMeal(world, dish.catering_id) : []
      Object.assign(dish, read, { is_combo })
    }),
  },
}
