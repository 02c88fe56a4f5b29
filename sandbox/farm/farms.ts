/*
 * Keeps the list of farms in world.farms, builds it from a text table and answers requests about
 * farms, their pickup points and who manages them. Services look a farm up in that list, and
 * farmUpdate changes the record in place, so later answers show the new values. ownFarm is the
 * gate to the back office: it turns a signed-in user into the id of a farm or refuses. Cards are
 * put together from farmProfile, marks and the opening kept by the restaurant code.
 */
import { followersOf, isFollowed } from '../account/follows.ts'
import {
  find,
  lacking,
  newId,
  onePage,
  picture,
  refuse,
  signedIn,
  sparse,
  type Domain,
  type User,
  type World,
} from '../domain.ts'
import { distance, type Point } from '../places/places.ts'
import { regionName } from '../places/regions.ts'
import type { FreightRule, ShippingMethod } from '../purchase/delivery.ts'
import { changeOpening, openingOf } from '../restaurant/restaurants.ts'

declare module '../domain.ts' {
  interface World {
    farms: Farm[]
  }
}

/** Times of day, as ['09:00', '12:00']. */
type TimeWindow = [start: string, end: string]

export interface Farm {
  farm_id: number
  /** The owner. */
  farm_user_id: number
  name: string
  header: string
  image: string
  tips: string
  province_id: number
  city_id: number
  district_id: number
  address: string
  coordinate: Point
  /** Members pay member prices here. */
  has_members: boolean
  is_self_pickup: boolean
  pickup_times: TimeWindow[]
  pickup_points: PickupPoint[]
  /** When the farm itself brings goods, and how far, in metres. */
  delivery_times: TimeWindow[]
  /**
   * In metres, like the 30_000 that delivery sets, which is 30 km.
   */
  delivery_distance: number
  freight: Record<ShippingMethod, FreightRule>
}

interface PickupPoint {
  repository_id: number
  title: string
  address: string
  address_text: string
  coordinate_point: Point
  province_id: number
  city_id: number
  district_id: number
  street_id: number
}

// Name, sign, owner, district, position, village, what it offers, introduction.
const farmTable = `
崇禾生态农场|🌾|1002|510184|30.5861 103.6243|桤泉镇荷风村3组|自提 会员|稻鸭共生十年，不打除草剂
阿婆的菜园子|🥬|1014|510115|30.7102 103.8120|寿安镇岷江村|自提 会员|清晨摘菜，上午送到家
街子山茶坊|🍵|1009|510184|30.8155 103.5478|街子镇天顺村|会员|海拔一千二百米的老川茶
道明竹林鸡场|🐔|1008|510184|30.6621 103.5889|道明镇红旗村|自提|竹林散养，满一百八十天才出栏
西江河果园|🍑|1011|510115|30.6687 103.8874|金马街道蓉西村|自提 会员|桃李梨橘，四季都有果子摘
三江鱼塘|🐟|1010|510184|30.5690 103.7154|三江镇听江村||山泉水养鱼，现捞现杀
雅臣稻花香合作社|🍚|1018|230184|44.8120 127.3201|民乐乡新村|会员|黑土地上一年只种一季
沙河子山货铺|🍄|1012|230184|44.6288 127.5290|沙河子镇福太村||跟着老把头上山采的
顺意家庭农场|🍅|1025|110113|40.2190 116.7015|杨镇沙子营村|自提 会员|周末来摘，孩子能喂羊
燕山蜂场|🍯|1028|110113|40.2250 116.5402|赵全营镇北郎中村||荆条花开了才摇蜜
元通酱园|🌶️|1021|510184|30.7421 103.6302|元通镇双凤街|会员|三代人守着一百口老缸
春苗农具种子店|🌱|1038|510184|30.6318 103.6699|崇阳街道蜀州北路|自提|怎么种，来问老吕
白塔湖藕塘|🪷|1005|510184|30.5402 103.6011|白头镇五星村|会员|踩泥挖藕，七月看荷花
九龙沟猕猴桃园|🥝|1015|510184|30.7811 103.4702|怀远镇龙潭村|会员|一千米坡地，自然软熟
文井江豆花坊|🫘|1020|510184|30.7012 103.5230|怀远镇文井江村|会员|井水点豆花，每天只做两锅
鸡冠山药材园|🌿|1024|510184|30.8420 103.3911|鸡冠山乡琉璃村|会员|川芎、黄连，都有批次记录
金马河草莓棚|🍓|1027|510115|30.6531 103.8522|金马街道蓉西村|会员|草莓地里放蜜蜂，不打药
万春花木场|🌷|1029|510115|30.7390 103.8601|寿安镇岷江村|会员|三角梅、绣球，包教包活
踏水小龙虾塘|🦞|1030|510115|30.7205 103.7911|寿安镇东岳村|会员|稻田养虾，五月开钓
公平蚕桑园|🐛|1032|510115|30.7009 103.8310|公平街道正宗村|会员|春天养蚕，夏天吃桑葚
龙凤山羊场|🐐|1034|230184|44.7502 127.4020|民乐乡新村|会员|羊吃青草，也吃玉米秸
拉林河鹅场|🪿|1035|230184|44.7901 127.2502|民乐乡富胜村|会员|大鹅下河，一年只出一茬
浅山板栗林|🌰|1037|110113|40.2602 116.6420|杨镇沙子营村|会员|老栗树一百二十岁
潮白河花生地|🥜|1039|110113|40.1503 116.7322|杨镇汉石桥村|会员|沙地花生，现挖现煮`

/**
 * A charge that does not grow with the order: both extra_num and extra_fee are 0.
 */
const fixedFee = (fee: number): FreightRule => {
  return { charge_type: 1, rule_type: 1, start_num: 0, start_fee: fee, extra_num: 0, extra_fee: 0 }
}
/**
 * A first lot for one fee, then a fee per further piece: pieces(2, 800, 200) sets start_num 2 for
 * 800 and 200 for each extra one.
 */
const pieces = (start_num: number, start_fee: number, extra_fee: number): FreightRule => {
  return { charge_type: 2, rule_type: 1, start_num, start_fee, extra_num: 1, extra_fee }
}
/**
 * Dealt out in turn by a farm's place in the table, so farms 201, 204 and 207 share the first
 * rule.
 */
const byPost = [pieces(2, 800, 200), fixedFee(600), pieces(3, 1000, 150)]
const byFarm: FreightRule = {
  charge_type: 2,
  rule_type: 2,
  start_num: 10_000,
  start_fee: 500,
  extra_num: 5000,
  extra_fee: 200,
}

/** Where goods can be fetched besides the farm; one farm uses them all. */
const stations = [
  ['便民驿站', '农贸市场南门'],
  ['城区自提柜', '客运中心对面'],
  ['人民医院门店', '永康路口'],
  ['实验小学门店', '文庙街88号'],
  ['花园小区驿站', '锦绣花园东门'],
  ['老城供销社', '十字街口'],
  ['体育馆自提柜', '体育馆西侧'],
  ['图书馆自提柜', '图书馆一楼'],
  ['政务中心驿站', '政务中心停车场旁'],
  ['火车站驿站', '出站口右手边'],
  ['工业园门店', '园区食堂楼下'],
]

/**
 * Reads one table row by the position of its columns, so a column without content must keep its
 * bars, as 三江鱼塘 does where it offers nothing.
 */
function seedFarm(line: string, i: number): Farm {
  const [name, sign, owner, district, position, village, offers, tips] = line.split('|')
  const [lat, lng] = position.split(' ').map(Number)
  // The id follows from the row's place, and other code names farms such as 201, 202 and 204
  // directly. New rows belong at the end, or those numbers would point at other farms.
  const farm_id = 201 + i
  const district_id = Number(district)
  // Province and city are read off the district code by clearing its last four or two digits:
  // 510184 gives 510000 and 510100.
  const region = {
    province_id: district_id - (district_id % 10_000),
    city_id: district_id - (district_id % 100),
    district_id,
  }
  const address_text = [region.province_id, region.city_id, district_id].map(regionName).join('')
  const is_self_pickup = offers.includes('自提')
  // The n of a point must differ within a farm, as it ends the repository_id. Farm 202 has twelve
  // points, 2021 to 2032, which reach into the numbers of farm 203; these do not clash because
  // farm 203 offers no pickup. The offset away moves a point from the farm, by half as much again
  // in longitude as in latitude.
  const point = (n: number, title: string, address: string, away: number): PickupPoint => ({
    repository_id: farm_id * 10 + n,
    title,
    address,
    address_text,
    coordinate_point: { lat: lat + away, lng: lng + away * 1.5 },
    ...region,
    street_id: district_id * 1000 + 1 + (n % 4),
  })
  return {
    farm_id,
    farm_user_id: Number(owner),
    name,
    header: picture(sign),
    image: `/images/scene/farm-${farm_id}.svg`,
    tips,
    ...region,
    address: village,
    coordinate: { lat, lng },
    has_members: offers.includes('会员'),
    is_self_pickup,
    pickup_times: is_self_pickup
      ? [
          ['08:00', '12:00'],
          ['14:00', '19:00'],
        ]
      : [],
    pickup_points: is_self_pickup
      ? [
          point(1, `${name}门口`, village, 0),
          ...stations
            .slice(0, farm_id === 202 ? 11 : 2)
            .map(([title, address], n) => point(2 + n, regionName(district_id) + title, address, 0.017 * (n + 1))),
        ]
      : [],
    ...delivery(i),
  }
}

/**
 * The freight rules are shared objects, not copies: changing one in place through a farm would
 * change it for the other farms that use it.
 */
const delivery = (i: number): Pick<Farm, 'delivery_times' | 'delivery_distance' | 'freight'> => ({
  delivery_times: [
    ['09:00', '12:00'],
    ['15:00', '18:30'],
  ],
  delivery_distance: 30_000,
  freight: { 1: byPost[i % byPost.length], 3: byFarm },
})

type NewFarm = Pick<
  Farm,
  'farm_user_id' | 'name' | 'header' | 'province_id' | 'city_id' | 'district_id' | 'address' | 'coordinate'
>

/** A farm that has just settled in: it has neither goods nor members yet. */
export function addFarm(world: World, farm: NewFarm) {
  // The given fields are spread first, so the defaults below win wherever the names overlap. With
  // delivery(0) a new farm gets the first postal rule.
  world.farms.push({
    ...farm,
    farm_id: newId(world),
    image: '/images/scene/new-farm.svg',
    tips: '',
    has_members: false,
    is_self_pickup: false,
    pickup_times: [],
    pickup_points: [],
    ...delivery(0),
  })
}

/** The farm as its page and many cards show it. */
export const farmProfile = (world: World, farm: Farm, viewer?: number) => ({
  farm_id: farm.farm_id,
  farm_user_id: farm.farm_user_id,
  name: farm.name,
  header: farm.header,
  image: farm.image,
  tips: farm.tips,
  follow: followersOf(world, 1, farm.farm_id).length,
  is_fans: isFollowed(world, viewer, 1, farm.farm_id),
})

/** The farms that somebody manages. */
export const farmsOf = (world: World, user_id: number) => world.farms.filter((farm) => farm.farm_user_id === user_id)

/** The farm whose back office somebody is in; refuses everybody who has none. */
export function ownFarm(world: World, { user_id }: User) {
  // Somebody who manages several farms gets the one that stands first in world.farms.
  const [farm] = farmsOf(world, user_id)
  if (!farm) throw refuse(403, '您还没有农场')
  return farm.farm_id
}

/** What a farm's card has a label for. */
const marks = ({ activities }: World, { farm_id }: Farm) => ({
  activity: { all: activities.filter((activity) => activity.farm_id === farm_id).length },
})

export const farms: Domain = {
  // Trimming removes the line break after the opening backtick; otherwise the first row would be
  // blank and each id would move up by one.
  seed: () => ({ farms: farmTable.trim().split('\n').map(seedFarm) }),

  services: {
    '/api/farm': ({ world, me, body }) => {
      const farm = find(world.farms, 'farm_id', body.farm_id)
      const profile = sparse(farmProfile(world, farm, me?.user_id), 'follow', 'is_fans')
      return { list: [farm.name === '浅山板栗林' ? lacking(profile, 'header', 'image', 'tips') : profile] } // it has told only its name
    },

    '/api/bodyContent cate_id=4': ({ world, me, body }) => {
      // Gives 1 for the requested farm and 0 for others. As sorting is stable, that farm comes
      // first and the rest keep their order; without a farm_id nothing moves.
      const isFirst = (farm: Farm) => Number(farm.farm_id === Number(body.farm_id))
      // The copy keeps the sort below from reordering world.farms itself, whose order decides
      // which farm ownFarm picks.
      const wanted = body.create_id ? farmsOf(world, Number(body.create_id)) : [...world.farms]
      const farms = wanted.sort((one, other) => isFirst(other) - isFirst(one))
      return {
        list: onePage(farms, body).map((farm) => ({
          ...farmProfile(world, farm, me?.user_id),
          ...marks(world, farm),
          ...openingOf(world, farm.farm_id),
          latitude: farm.coordinate.lat,
          longitude: farm.coordinate.lng,
        })),
      }
    },
    '/api/farmUpdate': signedIn(({ world, me, body }) => {
      // This is the record in world.farms, not a copy, so assigning to it is what saves the
      // change.
      const farm = find(world.farms, 'farm_id', ownFarm(world, me))
      const texts = [body.name, body.header, body.tips, body.image, body.open_start, body.open_end]
      // A missing field becomes empty text rather than "undefined", so the check below catches it,
      // as it does a field of blanks.
      const [name, header, tips, image, open_start, open_end] = texts.map((text) => String(text ?? '').trim())
      const place = { lat: Number(body.latitude), lng: Number(body.longitude) }
      // A missing or unreadable coordinate becomes NaN or 0, and both are refused; a latitude or
      // longitude of exactly 0 is therefore refused too.
      if (!name || !header || !tips || !image || !open_start || !open_end || !place.lat || !place.lng)
        throw refuse(400, '请填写完整')
      // The farm itself is left out of the comparison, so it can save other changes under its
      // present name.
      if (world.farms.some((one) => one !== farm && one.name === name)) throw refuse(400, '名称已占用')
      // Comes after the checks, so a refused request leaves the farm as it was.
      Object.assign(farm, { name, header, tips, image, coordinate: place })
      // Turns a flag into 1 or 0: "1" gives 1, while "0", a missing value or other text gives 0.
      const isOn = (value: unknown) => (Number(value) ? 1 : 0)
      changeOpening(world, farm, { open_start, open_end, catering: isOn(body.catering), is_open: isOn(body.is_open) })
    }),

    '/api/followList type=1': signedIn(({ world, me, body }) => {
      // The list follows the order of world.farms, not the time at which somebody followed.
      const farms = world.farms.filter(({ farm_id }) => isFollowed(world, me.user_id, 1, farm_id))
      // A follow_id is made up from both ids: user 1002 and farm 201 give 1002201.
      const list = onePage(farms, body).map((farm) => ({
        follow_id: me.user_id * 1000 + farm.farm_id,
        farm_id: farm.farm_id,
        name: farm.name,
        header: farm.header,
        image: farm.image,
        tips: farm.farm_id === 203 ? '' : farm.tips,
        view: farm.farm_id % 2,
        preferential: Number(farm.farm_id % 3 === 0),
        ...marks(world, farm),
      }))
      // The count is of every followed farm, not of those on the page.
      return { list, count: farms.length }
    }),

    '/api/ally/isFarmMaster': signedIn(({ world, me }) => ({
      farmIds: farmsOf(world, me.user_id).map(({ farm_id }) => farm_id),
    })),

    '/api/ma/goods/selfPickupInfo/:farm': ({ world, params }) => {
      // A farm without self-pickup answers with info null, not with a list that has no times.
      const { is_self_pickup, pickup_times } = find(world.farms, 'farm_id', params.farm)
      return { is_self_pickup, info: is_self_pickup ? { date_list: pickup_times } : null }
    },

    '/api/ma/goods/user/selfPickupList/:farm': ({ world, params, body }) => {
      // The request calls longitude lon, while points use lng. A missing position counts as 0, 0,
      // so distances are then measured from there.
      const here = { lat: Number(body.lat ?? 0), lng: Number(body.lon ?? 0) }
      // The search runs on the title and the short address, before the region names are put in
      // front, so a word found only in address_text does not match.
      const points = find(world.farms, 'farm_id', params.farm)
        .pickup_points.filter(({ title, address }) => (title + address).includes(body.search ?? ''))
        .map((point) => ({
          ...point,
          address: point.address_text + point.address,
          distance: distance(here, point.coordinate_point),
        }))
        .sort((one, other) => one.distance - other.distance)
      // Paging comes after sorting, so the first page holds the nearest points of the whole list.
      return { items: onePage(points, body) }
    },
  },
}
