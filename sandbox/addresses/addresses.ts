/*
 * Keeps the buyers' delivery addresses and tells at checkout which of them the chosen goods can
 * reach. The services look addresses up through `addressesOf`, so users see and change just their
 * own. One service both adds and edits, depending on whether `address_id` is given. Records store
 * region ids, and the names are looked up when an address is sent out.
 */
import { find, newId, onePage, refuse, signedIn, type BodyOf, type Domain, type User, type World } from '../domain.ts'
import type { Goods } from '../goods/goods.ts'
import { regionName } from '../places/regions.ts'
import { commonMethods } from '../purchase/delivery.ts'

/**
 * Merges the list into the shared `World` type; `seed` below supplies its first value.
 */
declare module '../domain.ts' {
  interface World {
    addresses: Address[]
  }
}

export interface Address {
  address_id: number
  user_id: number
  name: string
  mobile: string
  province_id: number
  city_id: number
  /** 0 where the address has fewer levels. */
  district_id: number
  /**
   * Also 0 when no street is given, which `readAddress` accepts.
   */
  street_id: number
  /** Street, number and door. */
  address: string
  /**
   * `addressAdd` clears the user's other marks before it sets a new one. A user may also have no
   * default, for instance after deleting it.
   */
  default: 0 | 1
  /** Longitude and latitude; empty in old addresses. */
  coordinate: [lng: number, lat: number] | []
}

/** The address with the names of its regions. */
const addressRecord = ({ user_id: _, ...address }: Address) => ({
  ...address,
  province: regionName(address.province_id),
  city: regionName(address.city_id),
  district: regionName(address.district_id),
  street: regionName(address.street_id),
})

/** An address in one line, as it stands on a parcel. */
export const addressLine = (address: Address) =>
  [address.province_id, address.city_id, address.district_id, address.street_id].map(regionName).join('') +
  address.address

/**
 * The array is new but the addresses in it are the stored objects, so changing one changes the
 * world; `addressAdd` relies on this.
 */
const addressesOf = (world: World, me: User) => world.addresses.filter(({ user_id }) => user_id === me.user_id)

/** Whether every farm can bring its share of these goods there, all of it in one way. */
function canReceive({ farms }: World, { province_id, coordinate: [lng, lat] }: Address, goods: Goods[]) {
  // Without coordinates the destination has a province but no point. A 0 in either coordinate
  // counts as missing too.
  const to = { province_id, point: lng && lat ? { lng, lat } : undefined }
  const sellers = farms.filter((farm) => goods.some(({ farm_id }) => farm_id === farm.farm_id))
  // Goods are split by farm, and one farm without a common method for its whole share makes the
  // address unfit. With no goods there are no sellers, and the answer is true.
  return sellers.every((farm) => {
    const share = goods.filter(({ farm_id }) => farm_id === farm.farm_id)
    return commonMethods(farm, share, to).length > 0
  })
}

/**
 * `readAddress` unpacks the values by position, so this order, from largest region to smallest,
 * must match its destructuring.
 */
const levels = ['province_id', 'city_id', 'district_id', 'street_id'] as const

function readAddress(body: BodyOf<'/api/addressAdd'>) {
  // Missing or unreadable ids become 0. Province and city must then have a known name, while
  // district and street may stay 0.
  const [province_id, city_id, district_id, street_id] = levels.map((level) => Number(body[level]) || 0)
  const name = String(body.name ?? '').trim()
  const address = String(body.address ?? '').trim()
  // A missing number turns into the text "undefined", which the pattern below refuses like any
  // other wrong number.
  const mobile = String(body.mobile)
  if (!name || !address) throw refuse(400, '请填写收货人和详细地址')
  if (!/^1[3-9]\d{9}$/.test(mobile)) throw refuse(400, '手机号格式错误')
  if (!regionName(province_id) || !regionName(city_id)) throw refuse(400, '请选择所在地区')
  const [lng, lat] = (body.coordinate ?? []).map(Number)
  const coordinate: Address['coordinate'] = lng && lat ? [lng, lat] : []
  // Going through `Number` makes the string "0" count as not set, although a non-empty string is
  // truthy.
  const isDefault: 0 | 1 = Number(body.default) ? 1 : 0
  return { name, mobile, province_id, city_id, district_id, street_id, address, default: isDefault, coordinate }
}

export const addresses: Domain = {
  seed({ users: [buyer] }) {
    const home = { user_id: buyer.user_id, name: '林晓雨', mobile: buyer.mobile, default: 0 as const }
    // Derives the upper levels from the district's digits: 510115 gives province 510000 and city
    // 510100, and street 2 becomes 510115002. A street of 0 stays 0.
    const region = (district_id: number, street: number) => ({
      province_id: district_id - (district_id % 10_000),
      city_id: district_id - (district_id % 100),
      district_id,
      street_id: street && district_id * 1000 + street,
    })
    return {
      addresses: [
        {
          ...home,
          address_id: 7001,
          ...region(510115, 2),
          address: '光华大道三段66号芙蓉苑3栋2单元501',
          default: 1,
          coordinate: [103.8552, 30.6811],
        },
        // The farms around Chongzhou send by courier this far, but don't drive.
        {
          ...home,
          address_id: 7002,
          ...region(510107, 1),
          address: '人民南路四段27号商鼎国际1201',
          coordinate: [104.0668, 30.6212],
        },
        // Nobody delivers there.
        {
          ...home,
          address_id: 7003,
          name: '林建国',
          mobile: '13908910327',
          ...region(540102, 0),
          address: '江苏路15号边防家属院',
          coordinate: [91.1322, 29.6469],
        },
        // From the days before addresses had a place on the map.
        {
          ...home,
          address_id: 7004,
          name: '外婆',
          mobile: '13688021945',
          ...region(510184, 1),
          address: '老街12号',
          coordinate: [],
        },
      ],
    }
  },

  services: {
    '/api/addressList': signedIn(({ world, me }) => ({ list: addressesOf(world, me).map(addressRecord) })),

    '/api/ma/goodsOrder/recipientAddress': signedIn(({ world, me, body }) => {
      const goods = (body.goods_ids ?? []).map((id: unknown) => find(world.goods, 'goods_id', id))
      // Without a requested page size up to 100 addresses are asked for, and delivery is worked
      // out just for those on the page.
      return onePage(addressesOf(world, me), { ...body, page_size: body.page_size ?? 100 }).map((address) => ({
        ...addressRecord(address),
        goods_rule_validate: canReceive(world, address, goods),
      }))
    }),

    '/api/addressAdd': signedIn(({ world, me, body }) => {
      // Validation comes first, so a refused form can't leave the user without a default address.
      const fields = readAddress(body)
      const mine = addressesOf(world, me)
      const known = body.address_id && find(mine, 'address_id', body.address_id)
      // The cleared addresses include the one being edited, so this has to run before
      // `Object.assign` puts its 1 back; the other way round the edited address would lose its
      // mark.
      if (fields.default) mine.forEach((other) => (other.default = 0))
      if (known) Object.assign(known, fields)
      else world.addresses.push({ address_id: newId(world), user_id: me.user_id, ...fields })
    }),

    '/api/addressDel': signedIn(({ world, me, body }) => {
      const address = find(addressesOf(world, me), 'address_id', body.address_id)
      world.addresses = world.addresses.filter((one) => one !== address)
    }),
  },
}
