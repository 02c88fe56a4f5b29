import { find, newId, onePage, refuse, signedIn, type BodyOf, type Domain, type User, type World } from '../domain.ts'
import { findOnSale, goodsCard, servicesOf, skuFor } from '../goods/goods.ts'

declare module '../domain.ts' {
  interface World {
    cart: CartLine[]
  }
}

interface CartLine {
  shopping_cart_id: number
  user_id: number
  goods_sku_id: number
  qty: number
  goods_service_id: number | null
}

/** Somebody's lines, the newest first. */
const cartOf = (world: World, me: User) => world.cart.filter(({ user_id }) => user_id === me.user_id).reverse()

type Wanted = Pick<CartLine, 'goods_sku_id' | 'qty' | 'goods_service_id'>

/** What a request wants to have in the cart; refuses what can't be had. */
function readLine(world: World, body: BodyOf<'/api/ma/shoppingCart/add'>): Wanted {
  const { goods_sku_id, goods_id, stock } = find(world.skus, 'goods_sku_id', body.goods_sku_id, '商品规格不存在')
  const qty = Number(body.qty)
  if (!Number.isInteger(qty) || qty < 1) throw refuse(400, '数量错误')
  if (stock < qty) throw refuse(400, '库存不足')
  const services = servicesOf(world, findOnSale(world, goods_id))
  const service = body.goods_service_id && find(services, 'service_id', body.goods_service_id)
  return { goods_sku_id, qty, goods_service_id: service?.service_id ?? null }
}

/** Puts goods into the cart; with those of the same kind that lie there already, up to what is in stock. */
function lay(world: World, me: User, wanted: Wanted) {
  const { goods_sku_id, goods_service_id, qty } = wanted
  const known = cartOf(world, me).find(
    (line) => line.goods_sku_id === goods_sku_id && line.goods_service_id === goods_service_id,
  )
  const { stock } = find(world.skus, 'goods_sku_id', goods_sku_id)
  if (known) known.qty = Math.min(known.qty + qty, stock)
  else world.cart.push({ shopping_cart_id: newId(world), user_id: me.user_id, ...wanted })
}

/** Puts goods of an old order into the cart, as far as they can be had; answers with what lies there now. */
export function buyAgain(world: World, me: User, items: { goods_sku_id: number; qty: number }[]) {
  return items.flatMap(({ goods_sku_id, qty }) => {
    const { goods_id, stock, status } = find(world.skus, 'goods_sku_id', goods_sku_id)
    if (!stock || !status || !find(world.goods, 'goods_id', goods_id).status) return []
    lay(world, me, { goods_sku_id, qty: Math.min(qty, stock), goods_service_id: null })
    return goods_sku_id
  })
}

export function takeFromCart(world: World, me: User, ids: unknown[]) {
  const taken = ids.map(Number)
  world.cart = world.cart.filter((line) => line.user_id !== me.user_id || !taken.includes(line.shopping_cart_id))
}

/** The line as the cart shows it. */
function lineRecord(world: World, me: User, { user_id: _, ...line }: CartLine) {
  const sku = find(world.skus, 'goods_sku_id', line.goods_sku_id)
  const goods = goodsCard(world, find(world.goods, 'goods_id', sku.goods_id))
  return { ...line, goods_id: goods.goods_id, stock: sku.stock, goods, goods_sku: skuFor(world, sku, goods, me) }
}

/** One page of the lines, farm by farm: a farm may go on over the next one. */
function cartRecord(world: World, me: User, page: object) {
  const lines = onePage(cartOf(world, me), page).map((line) => lineRecord(world, me, line))
  const farm_ids = [...new Set(lines.map(({ goods }) => goods.farm_id))]
  return farm_ids.map((farm_id) => {
    const { name, header } = find(world.farms, 'farm_id', farm_id)
    return { farm_id, farm: { farm_id, name, header }, group: lines.filter(({ goods }) => goods.farm_id === farm_id) }
  })
}

// Goods, packing (counted from 0), quantity; the last one lies on top.
const seedLines: [name: string, packing: number, qty: number][] = [
  ['鲜活草鱼', 0, 1],
  ['明前老川茶', 1, 1], // sold out
  ['高山绿茶', 0, 1],
  ['稻田老鸭', 1, 1],
  ['崇禾稻鸭香米', 1, 2],
]

export const cart: Domain = {
  seed: ({ users: [buyer], goods, skus }) => ({
    cart: seedLines.map(([name, packing, qty], i) => {
      const { goods_id } = find(goods, 'name', name)
      const { goods_sku_id } = skus.filter((sku) => sku.goods_id === goods_id)[packing]
      return { shopping_cart_id: 7101 + i, user_id: buyer.user_id, goods_sku_id, qty, goods_service_id: null }
    }),
  }),

  services: {
    '/api/ma/shoppingCart/list': signedIn(({ world, me, body }) => ({ list: cartRecord(world, me, body) })),
    '/api/ma/shoppingCart/count': signedIn(({ world, me }) => cartOf(world, me).length),
    '/api/ma/shoppingCart/add': signedIn(({ world, me, body }) => lay(world, me, readLine(world, body))),

    '/api/ma/shoppingCart/edit': signedIn(({ world, me, body }) => {
      const line = find(cartOf(world, me), 'shopping_cart_id', body.shopping_cart_id)
      Object.assign(line, readLine(world, body))
    }),

    '/api/ma/shoppingCart/delete': signedIn(({ world, me, body }) =>
      takeFromCart(world, me, body.shopping_cart_ids ?? []),
    ),
  },
}
