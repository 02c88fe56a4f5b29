/*
 * Takes in the goods and land projects that farms offer, and carries each through the platform's
 * review. An endpoint checks what is special to its kind, then handIn checks the rest and stores
 * the submission with status 3 and an answer time 60 seconds ahead. Due lists those still open,
 * and when their time comes approve publishes them in the form that a shop or a project needs.
 * Until then their sender can revoke them. Both kinds share one record and one list, newest first.
 */
import {
  day,
  find,
  newId,
  now,
  onePage,
  picture,
  refuse,
  signedIn,
  type BodyOf,
  type Domain,
  type World,
} from '../domain.ts'
import { farmsOf } from '../farm/farms.ts'
import { publishGoods } from '../goods/publishing.ts'
import { regionName } from '../places/regions.ts'
import { projectsInShop } from '../plots/farmProjects.ts'
import { publishProject } from '../plots/publishing.ts'

declare module '../domain.ts' {
  interface World {
    submissions: Submission[]
  }
}

/** Goods, or land to rent, that a farm has handed in for the platform's review. */
interface Submission {
  apply_id: number
  kind: 'goods' | 'project'
  user_id: number
  farm_id: number
  /** 1 approved, 3 under review, 4 refused, 5 revoked. */
  status: 1 | 3 | 4 | 5
  create_time: number
  /** When the platform approves it by itself. */
  answer_at?: number
  name: string
  images: string
  cate_id: number
  /** Fen. */
  price: number
  info: string
  agent: 0 | 1
  /** Where the goods are, or the land lies. */
  place: string
  /** Of goods: a size, its stock, and fen for sending it. */
  unit: string
  stock: number
  freight: number
  /** Of land: how many plots, and until when it can be rented. */
  count: number
  end_date: number
  /** What an agent gets, in percent. */
  commission: number
  /** 1 when others may invest in it. */
  invest: 0 | 1
}

const landKinds = ['水稻', '蔬菜', '果树', '茶园', '养殖'].map((name, i) => ({ cate_id: 71 + i, name }))
/**
 * The cate_id of 养殖, the fifth of the land kinds (71 + 4). It has to follow if that list is
 * reordered, since projectOf chooses the project's category by it.
 */
const breeding = 75

// Kind, status, name, sign, yuan, category, introduction.
const past = `
goods|1|崇禾稻鸭香米|🍚|39.9|1|今年的稻花香，现碾现发。
goods|1|稻田鸭蛋|🥚|36|4|稻田里放养的鸭子下的蛋。
goods|4|自酿米酒|🍶|58|7|按老方子酿的米酒。
goods|1|甜糯玉米|🌽|29.9|2|早上摘，当天发走。
goods|5|红薯 10斤|🍠|25|2|沙地红薯，蒸烤都甜。
goods|1|手工米粉|🍜|12.8|1|早稻米磨浆，太阳下晾干。
goods|3|稻田鱼 2条|🐟|68|5|吃稻花长大的鲤鱼。
goods|4|腊肉 2斤|🥓|88|8|柏树枝熏的土猪肉。
goods|1|稻田老鸭|🦆|89|4|在稻田里养了一年多。
goods|5|南瓜 1个|🎃|15|2|老品种蜜本南瓜。
goods|1|稻草编织篮|🧺|45|10|村里的婆婆手编。
goods|3|糍粑 3斤|🍡|30|1|糯米打的，煎着吃最香。
project|1|稻田认养一分地|🌾|680|71|一块地约一分，秋天收六十斤新米。
project|5|油菜花田|🌼|260|72|春天看花，夏天分油。
project|4|鱼塘垂钓位|🎣|500|75|一个钓位包一年。
project|3|冬水田养鸭|🦆|420|75|十只鸭子，养足一百二十天。`

/**
 * Builds one submission from its line. Later lines are younger: the first was handed in 60 days
 * ago, the sixteenth 15 days ago. Yuan become fen, rounded because fractions may not multiply to a
 * whole number: 39.9 is stored as 3990. No answer_at is set, so a seeded submission under review
 * is not approved by the passing of time.
 */
const pastSubmission = (line: string, i: number): Submission => {
  const [kind, status, name, sign, yuan, cate_id, info] = line.split('|')
  return {
    apply_id: 79_001 + i,
    kind: kind as Submission['kind'],
    user_id: 1002,
    farm_id: 201,
    status: Number(status) as Submission['status'],
    create_time: now() - (60 - i * 3) * day,
    name,
    images: picture(sign),
    cate_id: Number(cate_id),
    price: Math.round(Number(yuan) * 100),
    info,
    agent: i % 3 ? 1 : 0,
    place: status === '4' ? '' : '四川省成都市崇州市', // one of the reasons to refuse it
    unit: '份',
    stock: 100,
    freight: i % 2 ? 800 : 0,
    count: 12,
    end_date: now() + 90 * day,
    commission: 5,
    invest: 1,
  }
}

/**
 * Holds the checks that goods and land have in common, and is the step that stores. The typed name
 * is taken out of the other fields, so that spreading those at the end cannot put the untrimmed
 * one back.
 */
function handIn(
  world: World,
  user_id: number,
  body: BodyOf<'/api/goodsAlly'> | BodyOf<'/api/projectAlly'>,
  kind: Submission['kind'],
  { name: typed, ...more }: Partial<Submission>,
) {
  // Searched only among the farms of the sender, so somebody else's farm is refused just like one
  // that does not exist.
  const farm = farmsOf(world, user_id).find(({ farm_id }) => farm_id === Number(body.farm_id))
  if (!farm) throw refuse(403, '只能为自己的农场提交申请')
  const name = String(typed ?? '').trim()
  if (!name || !body.images || !String(body.info ?? '').trim()) throw refuse(400, '请填写完整')
  // The price is in whole fen, and a number sent as text is refused, as it is not converted first.
  if (!Number.isSafeInteger(body.price) || body.price <= 0) throw refuse(400, '请填写正确的价格')
  // Starts with blanks for the fields that belong to one kind, which the caller's fields then
  // replace. Goods so keep a count of 0, and land keeps a stock of 0.
  const submission: Submission = {
    apply_id: newId(world),
    kind,
    user_id,
    farm_id: farm.farm_id,
    status: 3,
    create_time: now(),
    answer_at: now() + 60,
    name,
    images: body.images,
    cate_id: Number(body.cate_id),
    price: body.price,
    info: body.info,
    agent: body.agent ? 1 : 0,
    place: '',
    unit: '',
    stock: 0,
    freight: 0,
    count: 0,
    end_date: 0,
    commission: 0,
    invest: 0,
    ...more,
  }
  // Put in front, which keeps the list newest first, the order that the seed sets up by reversing.
  world.submissions.unshift(submission)
}

/** What passes the review stands in the farm's shop, or among its projects. */
function approve(world: World, submission: Submission) {
  // With this status the submission drops out of due, which looks only for 3, so it is not
  // published a second time.
  submission.status = 1
  if (submission.kind === 'goods') publishGoods(world, submission.farm_id, goodsOf(submission))
  else publishProject(world, submission.farm_id, projectOf(submission))
}

/**
 * Agent means something else on each side: here it carries the commission in percent, not the 0 or
 * 1 of the submission. The renting starts at the moment of approval, not when it was handed in.
 * The count becomes text in both number and plant_number.
 */
const projectOf = ({ images, name, cate_id, price, info, place, count, commission, invest, end_date }: Submission) => ({
  images,
  name,
  cate_id: cate_id === breeding ? (2 as const) : (1 as const),
  price,
  number: String(count),
  seed: find(landKinds, 'cate_id', cate_id).name,
  seed_image: images.split(',')[0],
  plant_number: String(count),
  plant_unit: '块',
  operate_start: now(),
  operate_end: end_date,
  delivery_detail: place,
  info_string: info,
  info_images: images,
  agent: commission,
  invest,
})

/**
 * The goods get a single size, named after the unit, whose price and stock are repeated on the
 * goods themselves. For the seeded rice that is 份 at 3990 fen with 100 in stock. The one place
 * serves as both where they are sent from and where they are produced.
 */
const goodsOf = ({ images, name, cate_id, price, info, agent, place, unit, stock, freight }: Submission) => ({
  images,
  name,
  cate_id,
  tag: '',
  sizeList: JSON.stringify([{ name: unit, price, num: stock, header: '' }]),
  delivery: place,
  delivery_id: '',
  producer: place,
  producer_id: '',
  producer_detail: '',
  invoice: 0 as const,
  quality: 0 as const,
  returned: 0 as const,
  info_string: info,
  info_images: images,
  attestations: '',
  dfm: null,
  qgp: '',
  price,
  stock,
  freight,
  agent,
  wholesale: 0,
  threshold: 0,
  model: 0 as const,
  contrast: '',
  cycle_start: null,
  cycle_end: null,
})

const applicationsOf = (world: World, user_id: number, kind: Submission['kind'], page: object) =>
  onePage(
    world.submissions.filter((one) => one.user_id === user_id && one.kind === kind),
    page,
  )

/**
 * Only what is still under review can be taken back. Status 5 also removes it from due, so the
 * approval that was waiting no longer comes.
 */
function revoke(world: World, user_id: number, apply_id: unknown) {
  const submission = find(world.submissions, 'apply_id', apply_id)
  if (submission.user_id !== user_id) throw refuse(403, '只能撤销自己的申请')
  if (submission.status !== 3) throw refuse(400, '申请已经审核，不能撤销')
  submission.status = 5
}

const common = ({ apply_id, status, create_time, images, price, agent, info }: Submission) => ({
  apply_id,
  status,
  create_time,
  images,
  price,
  agent,
  info_string: info,
})

/**
 * Accepts text that reads as a number, so '12' gives 12. Something missing becomes NaN and is
 * refused, as are 0, 1.5 and whatever exceeds the limit: with 500 as the most, 501 fails.
 */
function wholeNumber(value: unknown, what: string, most = 1_000_000) {
  const number = Number(value)
  if (!Number.isSafeInteger(number) || number < 1 || number > most) throw refuse(400, `${what}应为1到${most}的整数`)
  return number
}

export const submissions: Domain = {
  // Ids are given out before the reversal, so the last line comes first in the list, with 79016.
  seed: () => ({ submissions: past.trim().split('\n').map(pastSubmission).reverse() }),

  // A submission without answer_at gets Infinity as its time, and stays open until it is revoked.
  due: (world) =>
    world.submissions
      .filter(({ status }) => status === 3)
      .map((submission) => ({ at: submission.answer_at ?? Infinity, happen: () => approve(world, submission) })),

  services: {
    '/api/projectCate': () => landKinds,

    '/api/goodsAlly': signedIn(({ world, me, body }) => {
      // In fen, and 0 is allowed for free sending.
      if (!(Number.isSafeInteger(body.transport) && body.transport >= 0)) throw refuse(400, '请填写正确的运费')
      const { farm_id, project_id, unit, sale } = body
      if (!String(unit ?? '').trim()) throw refuse(400, '请填写规格')
      // Called for its refusal alone; the category it finds is not used.
      find(world.categories, 'cate_id', body.cate_id, '请选择商品分类')
      const offered = projectsInShop(world, Number(farm_id))
      if (project_id && !offered.some((project) => project.project_id === Number(project_id)))
        throw refuse(400, '只能关联自己农场的项目')
      handIn(world, me.user_id, body, 'goods', {
        name: body.goods_name,
        unit,
        stock: wholeNumber(sale, '库存'),
        freight: body.transport,
        place: [body.province_id, body.city_id, body.district_id].map((id) => regionName(Number(id))).join(''),
      })
    }),
    '/api/projectAlly': signedIn(({ world, me, body }) => {
      // Written as a negation because a comparison with undefined or NaN is false: a missing date
      // is refused too, while a plain test for a date in the past would let it through. The
      // commission below works the same way.
      if (!(body.end_date > now())) throw refuse(400, '结束时间已经过去')
      const commission = Number(body.commission)
      if (!(commission >= 0 && commission <= 100)) throw refuse(400, '代理佣金应在0到100之间')
      find(landKinds, 'cate_id', body.cate_id, '请选择云耕类型')
      handIn(world, me.user_id, body, 'project', {
        name: body.name,
        count: wholeNumber(body.count, '地块数量', 500),
        end_date: body.end_date,
        place: body.address,
        commission,
        invest: Number(body.contract) > 0 ? 1 : 0,
      })
    }),

    '/api/goodsAllyList': signedIn(({ world, me, body }) =>
      applicationsOf(world, me.user_id, 'goods', body).map((one) => ({
        ...common(one),
        goods_name: one.name,
        cate_name: find(world.categories, 'cate_id', one.cate_id).name,
        sizeList: JSON.stringify([{ name: one.unit, num: one.stock, price: one.price }]),
        freight: one.freight,
        delivery: one.place,
      })),
    ),
    '/api/projectAllyList': signedIn(({ world, me, body }) =>
      applicationsOf(world, me.user_id, 'project', body).map((one) => ({
        ...common(one),
        name: one.name,
        cate_name: find(landKinds, 'cate_id', one.cate_id).name,
        number: one.count,
        ...(one.place && { plant_unit: '块', delivery_detail: one.place }),
      })),
    ),
    '/api/goodsAllyEdit': signedIn(({ world, me, body }) => revoke(world, me.user_id, body.apply_id)),
    '/api/projectAllyEdit': signedIn(({ world, me, body }) => revoke(world, me.user_id, body.apply_id)),

    '/api/settleInAdd': signedIn(() => {}),
  },
}
