/*
 * Fills the world with bookings to start from: the buyer's in many states, those of other guests,
 * dishes sent back, and reviews of past meals. Bookings are made by `book`, which turns dish names
 * into orders through `wantDish`, and `pay` records what was paid. The users, tables, dishes and
 * restaurants must already be in the world, because they are looked up there. Returns are attached
 * to bookings made earlier in the run, and the list is sorted at the end.
 */
import { atHour, day, find, newId, now, picture, type Domain, type World } from '../domain.ts'
import { takeDishes, type Wanted } from '../restaurant/dishes.ts'
import { restaurantOf } from '../restaurant/restaurants.ts'
import { addBooking, linesOf, orderDish, paidFor, settlementOf, type Booking, type OrderedDish } from './bookings.ts'
import { addReturn } from './dishReturns.ts'

const hour = 3600

/** A dish by its name, with the first of everything that must be chosen; a set meal with its fixed dishes and the first others. */
function wantDish(world: World, farm_id: number, [name, number]: [string, number]): Wanted {
  const menu = world.dishes.filter((dish) => dish.farm_id === farm_id)
  const { catering_id, sku, action, material_groups, detail } = find(menu, 'name', name)
  const portions: Wanted['portions'] = {}
  for (const { fixed, required, items } of detail)
    items.forEach(({ detail_id, number }, i) => {
      // Fixed 1 keeps the set number; fixed 2 gives one to each of the first `required` items;
      // otherwise the first item takes them all. With three items and `required` 2, that is 1, 1,
      // 0 against 2, 0, 0.
      const count = fixed === 1 ? number : fixed === 2 ? Number(i < required) : i ? 0 : required
      // Items with a count of 0 get no entry at all.
      if (count) portions[detail_id] = count
    })
  return {
    catering_id,
    sku_id: sku[0]?.log_id ?? 0,
    action_id: action.map(({ list }) => list[0].id),
    material_id: material_groups.map(({ list }) => list[0].id),
    portions,
    number,
  }
}

/** The buyer's bookings, some in every state, and what other guests have booked. */
function seedBookings(world: World) {
  // The second and third users are skipped, so `others` begins with the fourth.
  const [buyer, , , ...others] = world.users

  // Books a table by its name, which also settles the farm. `added` and `isPaid` steer this
  // function and are taken out of `given`, so they don't end up in the booking.
  function book(
    place: string,
    dinner_time: number,
    dishes: Record<string, number>,
    {
      added = {},
      isPaid = true,
      ...given
    }: Partial<Booking> & { added?: Record<string, number>; isPaid?: boolean } = {},
    guest = buyer,
  ) {
    const { farm_id, table_id, min } = find(world.tables, 'name', place)
    const order = (wanted: Record<string, number>) =>
      Object.entries(wanted).map((line) => orderDish(world, wantDish(world, farm_id, line)))
    const rules = restaurantOf(world, farm_id).seting_reservation
    // A day before the meal, or before now if the meal is still ahead, and a minute earlier for
    // each booking already there, which spreads the times.
    const create_time = Math.min(now(), dinner_time) - day - world.bookings.length * 60
    const { status = 0 } = given
    // `given` is spread last and can replace what is set here. With `isLive` false, `nextStep`
    // neither accepts a waiting booking nor closes a paid one, so these states last; a visit in
    // status 7 still ends after `longestVisit`.
    const booking = addBooking(world, rules, {
      user_id: guest.user_id,
      farm_id,
      table_id,
      dinner_time,
      detail: order(dishes),
      additional: order(added),
      member_name: guest.user_name,
      member_sex: guest.sex === 1 ? 2 : 1,
      mobile: guest.mobile,
      member_number: min,
      create_time,
      accept_time: status && status !== 2 ? create_time + 300 : 0,
      reach_time: [3, 5, 7].includes(status) ? dinner_time : 0,
      isLive: false,
      ...given,
    })
    // An advance payment covers just the dishes booked ahead, not those added at the table, and
    // happens only where the restaurant's rules ask for it.
    if (isPaid && booking.order_seting.pay) pay(booking, create_time + 60, booking.detail)
    return booking
  }
  /** By phone, at today's bill. */
  function pay(booking: Booking, pay_time: number, dishes = linesOf(booking)) {
    const isPaid = (dish: OrderedDish) => dishes.includes(dish)
    // The bill is worked out on a copy without the added dishes that aren't being paid, so the
    // amount matches the dishes marked below.
    const { amount } = settlementOf({ ...booking, additional: booking.additional.filter(isPaid) })
    const payment = { user_id: booking.user_id, isWallet: false, money: amount }
    for (const dish of dishes) dish.paidWith = payment
    // Replaces earlier payments instead of adding to them, so a booking paid ahead and then passed
    // to `payAll` ends with one payment for the whole bill.
    Object.assign(booking, { payments: [payment], pay_time })
  }
  const payAll = (booking: Booking, ended: number) => {
    pay(booking, ended - 600)
    // A booking in status 5 is paid but not completed, so it gets no completion time.
    if (booking.status === 3) booking.complete_time = ended
  }
  const dinner = { 回锅肉: 1, 番茄炒蛋: 1, 柴火米饭: 3 }

  payAll(book('小方桌', atHour(12, -40), { 腊肠蒸饭: 2, 番茄圆子汤: 1 }, { status: 3 }), atHour(14, -40))
  payAll(
    book('荷塘厅', atHour(18, -26), { 一家三口套餐: 1, 柴火米饭: 6, 老鸭汤: 1 }, { status: 3, added: { 米酒: 1 } }),
    atHour(20, -26),
  )
  const late = book('一号桌', atHour(18, -21), dinner, { status: 4, del_time: atHour(17, -21), refund: 2 })
  // Set afterwards because it depends on what was paid: 5000 paid at a breach of 30 percent would
  // cost 1500.
  late.breach_total = Math.floor((paidFor(late) * late.order_seting.breach) / 100)
  book('二号桌', atHour(12, -18), dinner, { status: 4, del_time: atHour(9, -19), refund: 1 })
  book('二号桌', atHour(12, -16), dinner, { status: 4, del_time: atHour(9, -17), isPaid: false })
  book(
    '稻香厅',
    atHour(18, -12),
    { 全羊宴: 1, 柴火米饭: 10 },
    { status: 2, refund: 1, remark: '有两位老人，请安排一楼' },
  )
  const shared = book(
    '葡萄架下',
    atHour(12, -9),
    { 柴火土鸡: 1, 炒时蔬: 1, 老川茶: 4 },
    { status: 3, group: [buyer.user_id, others[0].user_id] },
  )
  // The discount and the lower price come before `payAll`, so the payment is for the reduced bill.
  shared.discounts.push({ type: 1, remark: '等菜久了', money: 1000 })
  shared.detail[1].real_total -= 300
  payAll(shared, atHour(14, -9))

  const sat = now() - hour
  book(
    '老槐树下',
    sat,
    { 稻田鸭烧魔芋: 1, 柴火米饭: 4, 老川茶: 4 },
    { status: 5, order_status: 1, added: { 葱油饼: 2 } },
  )
  payAll(book('八仙桌', sat, { 手撕包菜: 1, 青椒炒蛋: 1, 白米饭: 2 }, { status: 5, order_status: 2 }), now())
  book('四号桌', sat + 1800, { 水煮牛肉: 1, 煎饺: 1, 阳春面: 2, 柴火米饭: 4 }, { status: 7, afoot_status: 1, type: 1 })
  book('里间', sat, { 茶叶蛋: 4 }, { status: 7, afoot_status: 2 })
  const cheaper = book('临窗', sat, { 茶香鸡: 1, 明前老川茶: 1 }, { status: 7, afoot_status: 3, added: { 茶叶蛋: 2 } })
  pay(cheaper, sat)
  // Here the price drops by 1200 after payment, so this guest has paid more than the bill now
  // asks.
  cheaper.detail[0].real_total -= 1200

  const friends = { group: [buyer.user_id, others[1].user_id] }
  book(
    '荷塘厅',
    atHour(18, 2),
    { 一家三口套餐: 1, 菌菇汤: 1, 柴火米饭: 6 },
    { status: 1, remark: '带一个宝宝椅', ...friends },
  )
  // Less than two hours ahead, so `seatGuests` already lets the guest confirm arriving.
  book('一号桌', now() + 1.5 * hour, dinner, { status: 1 })
  book('小方桌', atHour(12, 5), {}, { status: 1 })
  book('葡萄架下', atHour(12, 3), { 豆瓣鲫鱼: 1, 柴火米饭: 4, 老川茶: 4 }, { status: 0 })

  book('三号桌', sat, dinner, { status: 7, afoot_status: 3 }, others[2])
  book('井台边', now() + hour, {}, { status: 1 }, others[3])
  // Nine bookings for other guests: three tables on three days, with the hour and the guest
  // changing by table.
  for (const [i, place] of ['二号桌', '稻香厅', '老槐树下'].entries())
    for (const days of [0, 1, 2]) book(place, atHour(18 + i, days), {}, { status: 1 }, others[4 + i])
  seedReturns()
  seedReviews()
  // Later calls of `book` can get earlier creation times, so the list is put in order here;
  // `cateringOrderListV2` reverses it to show the newest first.
  world.bookings.sort((one, other) => one.create_time - other.create_time)

  /** Dishes that the buyer has sent back: one booking with three of them, and each outcome somewhere. */
  function seedReturns() {
    // `place` is the dish's position in the booking and also the minutes added to its time, so
    // returns from one meal don't share a moment. `given` can replace the computed fields.
    const sendBack = (booking: Booking, place: number, status: number, given = {}) => {
      const { detail_id, total_price, number } = booking.detail[place]
      const parts = [{ log_id: 0, number: 1, total: total_price }]
      const create_time = Math.min(booking.dinner_time, now()) + place * 60
      return addReturn(world, {
        order_id: booking.order_id,
        detail_id,
        parts,
        cause: number > 1 ? '点多了' : '等待太久',
        status,
        create_time,
        isLive: false,
        ...given,
      })
    }
    // More than two dishes are required because positions up to 2 are sent back below.
    const mine = world.bookings.filter(({ user_id, detail }) => user_id === buyer.user_id && detail.length > 2)
    const [feast] = mine.filter(({ status }) => status === 3)
    sendBack(feast, 0, 3, { refuse: '菜品已经上桌' })
    sendBack(feast, 1, 4)
    sendBack(feast, 2, 2, { remark: '米饭点多了，麻烦退一份' })
    const eating = mine.filter(({ status }) => status === 7)
    sendBack(eating[0], 0, 0, { create_time: now() })
    sendBack(shared, 2, 5)
    // The assertion relies on the bookings above: at least one confirmed booking of the buyer must
    // keep three or more dishes.
    const ahead = mine.find(({ status }) => status === 1)!
    // The meal is still ahead, so the usual time would be about now; this places the return an
    // hour after booking.
    sendBack(ahead, 0, 1, { create_time: ahead.create_time + hour })
  }

  function seedReviews() {
    // The dishes must be on the menu of the farm that owns the table, since `wantDish` searches no
    // other.
    const places: [string, string[]][] = [
      ['荷塘厅', ['柴火土鸡', '炒时蔬', '柴火米饭']],
      ['一号桌', ['回锅肉', '番茄炒蛋']],
      ['小方桌', ['腊肠蒸饭']],
      ['葡萄架下', ['豆瓣鲫鱼', '老川茶']],
    ]
    // Four places and seven opinions share no divisor, so the first 28 rounds bring every pairing
    // once.
    for (let i = 0; i < 36; i++) {
      const [place, dishes] = places[i % places.length]
      const guest = others[i % others.length]
      const [star, content, sign, answer] = opinions[i % opinions.length]
      // Portions run from 1 to 3: round 4 orders two of its first dish and three of its second.
      const wanted = Object.fromEntries(dishes.map((name, n) => [name, 1 + ((i + n) % 3)]))
      // One meal a day going back in time, from three days ago in round 0 to 38 days ago in round
      // 35.
      const eaten = atHour(12, -i - 3)
      const booking = book(place, eaten, wanted, { status: 3, complete_time: eaten + 2 * hour }, guest)
      takeDishes(
        world,
        booking.detail.map((dish) => dish.wanted),
        true,
      )
      // Later rounds are older and go to the front, so these reviews run from oldest to newest.
      // Every fifth has no author. The limits keep marks within 1 to 5: round 5 has one star, so
      // environment gets 2 and service stays at 1 instead of 0. `Array.from` splits the signs by
      // character, where plain indexing would cut an emoji in half.
      world.mealReviews.unshift({
        comment_id: newId(world),
        order_id: booking.order_id,
        farm_id: booking.farm_id,
        author: i % 5 ? guest.user_name : '',
        author_header: i % 5 ? guest.header : '',
        star,
        environment: Math.min(5, star + (i % 2)),
        taste: star,
        service: Math.max(1, star - (i % 2)),
        content,
        image: Array.from(sign, (one) => picture(one)).join(),
        create_time: eaten + 3 * hour,
        reply: answer ? { content: answer, image: '' } : null,
      })
    }
  }
}

/** Stars, words, what the pictures show, and what the restaurant replied. */
const opinions: [number, string, string, string][] = [
  [5, '鸡是真的土鸡，汤很鲜，老人孩子都爱吃。', '🐔🍲', '谢谢您，下次来给您留靠窗的桌子。'],
  [5, '', '', ''],
  [4, '菜很新鲜，就是周末人多，上菜慢了一点。', '🥬', '周末我们加了人手，欢迎再来。'],
  [3, '味道可以，份量比图上小。', '', ''],
  [5, '坐在院子里吃饭，风吹着很舒服。', '🌳🌾🍚', ''],
  [1, '等了快一个小时，菜都凉了。', '', '实在抱歉，那天停电，我们已经备了发电机。'],
  [4, '米饭是柴火烧的，有锅巴，香！', '🍚', ''],
]

export const pastBookings: Domain = {
  // The seeding writes straight into `world`, so there is nothing left to return.
  seed(world) {
    seedBookings(world)
    return {}
  },
}
