/*
 * Takes the goods that a farm applies to sell, puts them on sale a minute later, and keeps
 * templates for similar goods. Applying, publishing and editing a template all go through
 * readApplication, which refuses bad input before anything is stored and strips off who asked. An
 * application is checked twice, once while the farm waits for the reply and once more when the
 * timer publishes it. Templates belong to a farm, and ownTemplate guards reading, editing and
 * deleting a single one.
 */
import type { GoodsApplication, GoodsSpecLine, GoodsTemplate } from '../../src/features/farmGoods/application.ts'
import {
  day,
  find,
  lacking,
  newId,
  now,
  onePage,
  picture,
  refuse,
  signedIn,
  type BodyOf,
  type Domain,
  type User,
  type World,
} from '../domain.ts'
import { ownFarm } from '../farm/farms.ts'
import { keepTemplate } from '../farm/templates.ts'
import type { Goods } from './goods.ts'
import { goodsKinds, photo } from './goodsSeed.ts'

declare module '../domain.ts' {
  interface World {
    /** What farms publish similar goods from, the newest first. */
    goodsTemplates: (GoodsTemplate & { farm_id: number })[]
  }
}

/**
 * Takes numbers as they are: the text '5' fails, because isSafeInteger converts nothing.
 */
const isSum = (value: unknown) => Number.isSafeInteger(value) && Number(value) >= 0
const pictures = (text: unknown) => String(text ?? '').split(',')

/** With who asks. */
type Body = BodyOf<'/api/goodsApply'> & { user_id?: unknown; token?: unknown }

/** What a request tells about some goods; refuses what could not be sold. */
function readApplication({ categories }: World, body: Body): GoodsApplication {
  // Sizes travel as JSON text. Without any, the list is empty and the next line refuses it.
  const lines: GoodsSpecLine[] = JSON.parse(body.sizeList || '[]')
  if (!String(body.name ?? '').trim() || !lines.length) throw refuse(400, '请填写完整')
  // Splitting always yields at least one part, so a request without pictures fails here, and so
  // does a gap between two commas.
  if (!pictures(body.images).every(Boolean)) throw refuse(400, '请上传封面图')
  // A price must be a number above 0, while stock may be 0 and may come as text, which is why just
  // num is converted. A size without num gives NaN and is refused.
  if (lines.some(({ name, price, num }) => !name || !price || !isSum(price) || !isSum(Number(num))))
    throw refuse(400, '价格或库存错误')
  // Both sums may be left out and then count as 0.
  if (![body.freight, body.wholesale].every((sum) => isSum(sum ?? 0))) throw refuse(400, '金额错误')
  // Called for its refusal alone; the category it finds is not used.
  find(categories, 'cate_id', body.cate_id, '请选择商品分类')
  // Neither credential may end up in the goods or in a template, which both store what is returned
  // here.
  const { token: _, user_id: __, ...application } = body
  return application
}

/** Puts some goods on sale: buyers find them before all others, and in the farm's shop. */
export function publishGoods(world: World, farm_id: number, fields: GoodsApplication) {
  // submitGoods passes on the raw request, so the stripped copy has to be made here again.
  const application = readApplication(world, fields)
  const { name, cate_id, images, tag, freight, invoice, quality, returned } = application
  // The category was checked against world.categories, but it must be in goodsKinds as well, or
  // this destructuring throws.
  const { shipping_methods, hours } = goodsKinds.find((kind) => kind.cate_id === Number(cate_id))!
  const [header] = pictures(images)
  // Each promise given turns into its place in the list, so invoice 1, quality 1 and returned 0
  // become rights [1, 2]. Freight of 0 or none makes delivery free. The application is kept with
  // the goods, since info stays empty here.
  const goods: Goods = {
    goods_id: newId(world),
    farm_id,
    goods_cate_id: Number(cate_id),
    name,
    header,
    tags: tag ? tag.split(',') : [],
    info: '',
    status: 1,
    deleted_status: 0,
    shipping_methods,
    rights: [invoice, quality, returned].flatMap((isGiven, i) => (isGiven ? i + 1 : [])),
    max_shipping_time: hours[0] * 3600,
    max_delivery_time: hours[1] * 3600,
    expect_time_show: [1, 2],
    sale: 0,
    is_free_freight: !freight,
    goods_service_group_id: 0,
    application,
  }
  world.goods.unshift(goods)
  // A size without a picture of its own shows the first picture of the goods. Stock may have come
  // as text, so it is converted.
  for (const line of JSON.parse(application.sizeList) as GoodsSpecLine[])
    world.skus.push({
      goods_sku_id: newId(world),
      goods_id: goods.goods_id,
      name: line.name,
      image: line.header || header,
      real_price: line.price,
      farm_member_real_price: 0,
      marketing_real_price: 0,
      stock: Number(line.num),
      status: 1,
      deleted_status: 0,
    })
  return goods
}

/** Has some goods reviewed, which takes a minute, and then puts them on sale. */
function submitGoods(world: World, farm_id: number, fields: GoodsApplication) {
  // Checked at once so that the farm gets the refusal as its reply; an error inside the timer
  // would come after the reply.
  readApplication(world, fields)
  setTimeout(() => publishGoods(world, farm_id, fields), 60_000)
}

/** A template of the farm that somebody manages. */
function ownTemplate(world: World, me: User, model_id: unknown) {
  // An unknown id is refused as deleted, one of another farm as not yours.
  const template = find(world.goodsTemplates, 'model_id', model_id, '模板不存在或已删除')
  if (template.farm_id !== ownFarm(world, me)) throw refuse(403, '这不是您的模板')
  return template
}

const line = (name: string, price: number, num: number, header: string) => ({ name, price, num, header })

function seedTemplates() {
  const [rice, duck] = [picture('🍚'), picture('🦆')]
  // Seconds at the start of a month of last year, in UTC. Date.UTC counts months from 0, so
  // monthStart(5) is the first of May.
  const monthStart = (month: number) => Date.UTC(new Date().getUTCFullYear() - 1, month - 1) / 1000
  // A template with everything filled in. dfm is cut down to the start of a day, 30 days back. The
  // second size has no picture, so it would be published with the first one of images.
  const whole: GoodsApplication = {
    images: [rice, ...[1, 2, 3].map((place) => photo(rice, place))].join(','),
    name: '崇禾稻鸭香米',
    cate_id: 1,
    tag: '当季新米,产地直发,现碾',
    sizeList: JSON.stringify([line('2.5kg袋装', 2990, 120, rice), line('5kg真空装', 5680, 60, '')]),
    delivery: '四川省-成都市-崇州市',
    delivery_id: '510000,510100,510184',
    producer: '四川省-成都市-崇州市',
    producer_id: '510000,510100,510184',
    producer_detail: '桤泉镇荷风村3组',
    invoice: 1,
    quality: 1,
    returned: 0,
    info_string: '稻田里养鸭，不打除草剂。\n收割后低温存放，下单了才碾米。',
    info_images: [4, 5, 6].map((place) => photo(rice, place)).join(','),
    attestations: photo(rice, 7),
    dfm: Math.floor(now() / day) * day - 30 * day,
    qgp: 180,
    price: 2990,
    stock: 120,
    freight: 800,
    agent: 8,
    wholesale: 2650,
    threshold: 20,
    model: 1,
    contrast: photo(rice, 8),
    cycle_start: monthStart(5),
    cycle_end: monthStart(9),
  }
  // Later spreads win: the duck keeps every field of the rice that is not named here.
  const sold = {
    ...whole,
    ...{ images: duck, name: '稻田老鸭', cate_id: 4, price: 8900, stock: 30, info_images: photo(duck, 1) },
    sizeList: JSON.stringify([line('整只约1.5kg', 8900, 30, '')]),
  }
  const facts = ['tag', 'invoice', 'quality', 'info_string', 'attestations', 'contrast', 'agent', 'wholesale'] as const
  const origin = ['delivery', 'delivery_id', 'producer', 'producer_id', 'producer_detail', 'dfm', 'qgp'] as const
  const bare = lacking(sold, ...facts, ...origin, 'cycle_start', 'cycle_end', 'freight', 'threshold')
  // Gives the ids 66001 and 66002, both for farm 201; other farms start without templates.
  return [whole, bare].map((fields, i) => ({ ...fields, model_id: 66_001 + i, farm_id: 201 }))
}

export const publishing: Domain = {
  seed: () => ({ goodsTemplates: seedTemplates() }),

  services: {
    '/api/goodsApply': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      // Comes before the template is made, so a refused application leaves none behind.
      submitGoods(world, farm_id, body)
      // The ids stand after the spread, so a farm_id or model_id in the body cannot replace them.
      const template = { ...readApplication(world, body), model_id: newId(world), farm_id }
      if (body.model) world.goodsTemplates = keepTemplate(world.goodsTemplates, template)
    }),
    '/api/goodsModelList': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      const own = world.goodsTemplates.filter((template) => template.farm_id === farm_id)
      return { list: onePage(own, body) }
    }),
    '/api/goodsModelDel': signedIn(({ world, me, body }) => {
      const gone = ownTemplate(world, me, body.model_id)
      world.goodsTemplates = world.goodsTemplates.filter((template) => template !== gone)
    }),
    '/api/goodsModelDetail': signedIn(({ world, me, body }) => ({ model: ownTemplate(world, me, body.model_id) })),
    '/api/goodsModelEdit': signedIn(({ world, me, body }) => {
      const template = ownTemplate(world, me, body.model_id)
      const { model_id, farm_id } = template
      // Changes the template in place, so it keeps its position in the list, and fields that the
      // body leaves out keep their old value. The check runs before anything is assigned, and the
      // ids come last so that the body cannot alter them.
      Object.assign(template, readApplication(world, body), { model_id, farm_id })
    }),
  },
}
