/*
 * Holds the restaurants of the farms and tells when they are open and by which rules they take
 * guests. A farm may have no restaurant: openingOf then answers with empty values, changeOpening
 * founds one, and restaurantOf refuses. The profile of a farm knows a single opening and closing
 * time, while a restaurant may keep several periods, so the two functions translate between these.
 * restaurantRecord joins the restaurant with its farm for the pages.
 */
import type { CateringRules } from '../../src/features/restaurant/restaurant.ts'
import type { TradeTime } from '../../src/features/restaurant/schedule.ts'
import { scoreOf } from '../bookings/scores.ts'
import { calendar, find, lacking, type Domain, type World } from '../domain.ts'
import type { Farm } from '../farm/farms.ts'
import { regionName } from '../places/regions.ts'

declare module '../domain.ts' {
  interface World {
    restaurants: Restaurant[]
  }
}

export interface Restaurant {
  farm_id: number
  name: string
  mobile: string
  trade: 0 | 1
  trade_time: Required<TradeTime>
  seting_reservation: CateringRules
  seting_scan: CateringRules
  /** 2: its papers are in order. */
  qualification: number
}

export const restaurantOf = ({ restaurants }: World, farm_id: unknown) =>
  find(restaurants, 'farm_id', farm_id, '这个农场没有餐厅')

/** When a farm receives guests, as its profile tells it. */
export function openingOf({ restaurants }: World, farm_id: number) {
  // Without a restaurant the times are empty strings and both flags 0, the same shape as for one
  // that exists.
  const restaurant = restaurants.find((one) => one.farm_id === farm_id)
  // Only the outer ends are told. Periods of 10:30-14:00 and 17:00-21:00 read as 10:30 to 21:00,
  // and the break between them isn't seen.
  const { period = [] } = restaurant?.trade_time ?? {}
  return {
    open_start: period[0]?.start ?? '',
    open_end: period.at(-1)?.end ?? '',
    catering: restaurant?.seting_reservation.status ?? 0,
    is_open: restaurant?.trade ?? 0,
  }
}

/** Sets when a farm receives guests; its restaurant begins with that where there was none. */
export function changeOpening(world: World, farm: Farm, changed: ReturnType<typeof openingOf>) {
  const { farm_id, name, farm_user_id } = farm
  const { open_start: start, open_end: end, catering, is_open } = changed
  // Taken before anything changes, as the last line compares the new times with these.
  const before = openingOf(world, farm_id)
  let restaurant = world.restaurants.find((one) => one.farm_id === farm_id)
  if (!restaurant) {
    // A new restaurant takes its phone number from the user who owns the farm.
    const { mobile } = find(world.users, 'user_id', farm_user_id)
    restaurant = { ...common(), farm_id, name, mobile, trade_time: { day: [], period: [] } }
    world.restaurants.push(restaurant)
  }
  restaurant.trade = is_open
  // Only the rules for reservations follow the profile; those for scans keep their status.
  restaurant.seting_reservation.status = catering
  // The periods are replaced by a single one only if an outer end differs. Sending back 07:00 and
  // 23:59 unchanged thus keeps a restaurant's two periods, where writing them always would lose
  // the break.
  if (start !== before.open_start || end !== before.open_end) restaurant.trade_time.period = [{ start, end }]
}

const rules = (given: Partial<CateringRules> = {}): CateringRules => {
  return { status: 1, together: 0, spell: 0, pay: 0, cancel: 0, breach: 0, settle: 0, number: 0, ...given }
}
/**
 * Expects times of fixed width: "07:00-13:59" is cut into its first five characters and all that
 * follows the dash.
 */
const period = (...times: string[]) => times.map((time) => ({ start: time.slice(0, 5), end: time.slice(6) }))

/**
 * A function rather than a constant, so that each restaurant gets rule objects of its own. With
 * shared ones, changing the rules of one restaurant would change them for others.
 */
const common = () => ({ trade: 1 as const, qualification: 2, seting_reservation: rules(), seting_scan: rules() })

function seedRestaurants(): Restaurant[] {
  // All weekdays but today. Sunday is 7 in this list, and the remainder turns it into 0 for the
  // comparison.
  const others = [1, 2, 3, 4, 5, 6, 7].filter((weekday) => weekday % 7 !== calendar().weekday)
  const ahead = rules({ together: 1, pay: 1, cancel: 7200, breach: 30, settle: 1 })
  return [
    {
      ...common(),
      farm_id: 201,
      name: '崇禾田园餐厅',
      mobile: '028-00000201,13800001002',
      trade_time: { day: [], period: period('07:00-13:59', '14:00-23:59') },
      seting_reservation: ahead,
      seting_scan: rules({ together: 1, number: 1, pay: 1 }),
    },
    {
      ...common(),
      farm_id: 202,
      name: '阿婆灶头',
      mobile: '028-00000202',
      trade_time: { day: [], period: period('07:00-23:59') },
    },
    {
      ...common(),
      farm_id: 206,
      name: '听江鱼庄',
      mobile: '028-00000206',
      trade: 0,
      trade_time: { day: [], period: period('10:30-14:00', '17:00-21:00') },
    },
    {
      ...common(), // closed today
      farm_id: 203,
      name: '山茶小馆',
      mobile: '',
      trade_time: { day: others, period: period('10:00-20:00') },
    },
    {
      ...common(), // without dishes
      farm_id: 205,
      name: '果园食堂',
      mobile: '028-00000205',
      trade_time: { day: [], period: period('08:00-20:00') },
    },
  ]
}

/** The restaurant as its pages show it; one has told no phone number, and nobody has rated it. */
export function restaurantRecord(world: World, { farm_id, qualification: _, ...restaurant }: Restaurant) {
  const farm = find(world.farms, 'farm_id', farm_id)
  const { period } = restaurant.trade_time
  // The later keys win over the spread, so trade_time goes out as JSON text while the stored
  // object stays as it is. The qualification was taken out above and has a service of its own.
  const record = {
    ...restaurant,
    image: farm.image,
    latitude: String(farm.coordinate.lat),
    longitude: String(farm.coordinate.lng),
    address: [farm.city_id, farm.district_id].map(regionName).join(''),
    address_detail: farm.address,
    comment: scoreOf(world, farm_id),
    trade_time: JSON.stringify(restaurant.trade_time),
    trade_start: period[0]?.start ?? '',
    trade_end: period.at(-1)?.end ?? '',
  }
  return record.mobile ? record : lacking(record, 'mobile', 'comment')
}

export const restaurants: Domain = {
  seed: () => ({ restaurants: seedRestaurants() }),

  services: {
    '/api/farmCatering': ({ world, body }) => {
      // Having no restaurant is an ordinary answer here, null, where restaurantOf would refuse.
      const restaurant = world.restaurants.find(({ farm_id }) => farm_id === Number(body.farm_id))
      return restaurant ? restaurantRecord(world, restaurant) : null
    },
    '/api/ma/farmBusinessProfile/qualificationStatus biz_type=2': ({ world, body }) => ({
      status: restaurantOf(world, body.farm_id).qualification,
    }),

    /** By hand: `{ farm_id: 201, qualification: 1, seting_scan: { status: 0 } }`. */
    '/sandbox/restaurantRules': ({ world, body: { farm_id, seting_scan, seting_reservation, ...more } }) => {
      // The two sets of rules are taken out of the body and merged key by key, so `seting_scan: {
      // status: 0 }` leaves the other scan rules alone. Assigned with the rest, it would replace
      // the whole set. A set that isn't given changes nothing.
      const restaurant = restaurantOf(world, farm_id)
      Object.assign(restaurant.seting_scan, seting_scan)
      Object.assign(restaurant.seting_reservation, seting_reservation)
      Object.assign(restaurant, more)
    },
  },
}
