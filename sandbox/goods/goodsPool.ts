/*
 * Lets farms offer their goods to other farms and take such goods into their own shops. The pool
 * gives each offered goods a resources_id, while a row in goodsAgencies records that a farm has
 * taken goods in. The list hands out both ids: taking in goes by resources_id, taking out by
 * goods_id, and withdrawing an offer by type_id, which the list fills with the goods_id. What a
 * farm may change follows from the farm that ownFarm finds for whoever asks.
 */
import { find, onePage, refuse, signedIn, type Domain, type World } from '../domain.ts'
import { ownFarm } from '../farm/farms.ts'
import { findOnSale, isInShop, skusOf, type Goods } from './goods.ts'

declare module '../domain.ts' {
  interface World {
    /** Goods that farms offer other farms for their shops. */
    goodsPool: { resources_id: number; goods_id: number }[]
  }
}

/** The sizes of some goods, with what was sold of each. */
function sizesOf(world: World, { goods_id, sale }: Goods) {
  // Sales are known for the goods as a whole, so they are split evenly: 100 sold in three sizes
  // show as 33 each, and the parts need not add up to the total.
  const skus = skusOf(world, goods_id)
  return skus.map(({ real_price: price, stock }) => ({ price, stock, sale: Math.round(sale / skus.length) }))
}

export const goodsPool: Domain = {
  seed({ goods }) {
    // The index counts all goods, also those left out for their status, so a new row in goodsTable
    // changes which ones are offered after it.
    const offered = goods.filter(({ status, deleted_status }, i) => i % 5 === 0 && status && !deleted_status)
    // 有机小米 stands at index 45 of goodsTable and so is among each fifth; if it moved off such a
    // place, this destructuring would throw.
    const { goods_id } = offered.find(({ name }) => name === '有机小米')!
    return {
      goodsPool: offered.map(({ goods_id }, i) => ({ resources_id: 52_001 + i, goods_id })),
      goodsAgencies: [{ farm_id: 201, goods_id }],
    }
  },

  services: {
    '/api/resourcesList type=1': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      // Goods are looked up anew for each request, so those taken down since then drop out of the
      // list while their pool row stays.
      const offered = world.goodsPool.flatMap(({ resources_id, goods_id }) => {
        const goods = find(world.goods, 'goods_id', goods_id)
        return goods.status && !goods.deleted_status ? { ...goods, resources_id } : []
      })
      // A filter that the body leaves out lets everything through. Paging comes after filtering,
      // so pages count matches.
      const found = offered.filter(
        ({ name, goods_cate_id }) =>
          name.includes(String(body.key_word ?? '')) && (!body.cate_id || goods_cate_id === Number(body.cate_id)),
      )
      return {
        list: onePage(found, body).map((goods) => ({
          resources_id: goods.resources_id,
          goods_id: goods.goods_id,
          type_id: goods.goods_id,
          header: goods.header,
          name: goods.name,
          info: goods.info,
          agent_sizeList: JSON.stringify(sizesOf(world, goods)),
          is_self: goods.farm_id === farm_id,
          is_agent: goods.farm_id !== farm_id && isInShop(world, farm_id, goods),
        })),
      }
    }),

    '/api/goodsResourcesIn': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      const { goods_id } = find(world.goodsPool, 'resources_id', body.resources_id, '该商品已下架')
      const goods = findOnSale(world, goods_id)
      if (goods.farm_id === farm_id) throw refuse(400, '这是您自己的商品')
      // Taking the same goods in twice succeeds without a second row.
      if (!isInShop(world, farm_id, goods)) world.goodsAgencies.push({ farm_id, goods_id })
    }),
    '/api/goodsResourcesOut': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      world.goodsAgencies = world.goodsAgencies.filter(
        (one) => one.farm_id !== farm_id || one.goods_id !== Number(body.goods_id),
      )
    }),
    /** The shops of other farms lose them too. */
    '/api/outResources type=1': signedIn(({ world, me, body }) => {
      const { goods_id, farm_id } = find(world.goods, 'goods_id', body.type_id)
      // Ownership is checked before either list changes. The goods themselves stay as they are in
      // the farm's own shop.
      if (farm_id !== ownFarm(world, me)) throw refuse(403, '只能下架自己农场的商品')
      world.goodsPool = world.goodsPool.filter((one) => one.goods_id !== goods_id)
      world.goodsAgencies = world.goodsAgencies.filter((one) => one.goods_id !== goods_id)
    }),
  },
}
