import { atHour, day, find, newId, now, type Domain, type World } from '../domain.ts'
import { servicesOf } from '../goods/goods.ts'
import { billFarm } from '../purchase/bill.ts'
import { priceShares } from '../purchase/quotes.ts'
import { entryOf, refundOf, type Step } from './afterSales.ts'
import { makeOrder, sendItems, timeToPay, type Order } from './orders.ts'
import { readRecipient } from './recipients.ts'
import type { Shipment } from './shipments.ts'

const minute = 60

/** What happens to a request for an exchange, and for a return. */
const roads: Record<1 | 2, Step[]> = {
  1: ['applied', 'agreed', 'sentBack', 'checked', 'replaced', 'done'],
  2: ['applied', 'agreed', 'sentBack', 'received', 'paidBack'],
}
/** After how many steps a request can end otherwise. */
const turnings: Partial<Record<Step, number>> = { refused: 1, withdrawn: 1, rejected: 3 }

/** The buyer's orders so far: some in every state that an order can be in. */
function seedOrders(world: World) {
  const [buyer] = world.users
  const [home] = world.addresses
  const toHome = {
    address: [home.province_id, home.city_id, home.district_id, home.street_id],
    address_detail: home.address,
    recipient_name: home.name,
    recipient_mobile: home.mobile,
    coordinate: home.coordinate,
  }

  /** Some pieces of the goods' first packing. */
  function line(name: string, number = 1, service?: string) {
    const goods = find(world.goods, 'name', name)
    const sku = find(world.skus, 'goods_id', goods.goods_id)
    sku.stock += number // it was there when it was bought
    const goods_service_id = service && find(servicesOf(world, goods), 'name', service).service_id
    return { goods_sku_id: sku.goods_sku_id, number, goods_service_id }
  }

  /** An order of one farm's goods, made this many days ago and paid soon after, unless it is still open. */
  function order(days: number, status: number, goods_sku: ReturnType<typeof line>[], more: object = {}) {
    const goods_order = { ...toHome, ...more }
    const [share] = priceShares(world, buyer, { goods_sku, goods_order })
    const made = makeOrder(world, buyer, share, { recipient: readRecipient(goods_order) })
    const create_time = now() - days * day
    const pay_time = [0, 5].includes(status) ? 0 : create_time + 2 * minute
    return Object.assign(made, {
      status,
      isWallet: !!pay_time,
      create_time,
      pay_time,
      expired_time: create_time + timeToPay,
    })
  }

  /** To be fetched from the farm's first point, tomorrow. */
  function fetched(made: Order) {
    const [point] = find(world.farms, 'farm_id', made.farm_id).pickup_points
    const { repository_id, address: address_detail, province_id, city_id, district_id, street_id } = point
    made.pickup = { repository_id, expect_pickup_time: atHour(10, 1) }
    Object.assign(made.recipient, { address_detail, region_ids: [province_id, city_id, district_id, street_id] })
    return made
  }
  const pickup = { expected_delivery_type: 2 as const }

  /** Sends all lines, or some of them, this many days ago; by courier if there is a number. */
  function sent(made: Order, days: number, way: number, num = '', items = made.farm.goods_list) {
    const courier = num && (num.startsWith('SF') ? '顺丰速运' : '百世快递')
    const sent_at = now() - days * day
    const item_ids = items.map(({ item_id }) => item_id)
    const { status } = made
    sendItems(world, made, {
      delivery_type: num ? 1 : 3,
      courier,
      num,
      item_ids,
      sent_at,
      arrives_at: sent_at + way * day,
    })
    return Object.assign(made, { status, receipt_time: status > 2 ? sent_at + way * day : 0 })
  }

  /** The buyer complained about the order's first line, and it has come so far. */
  function complained(made: Order, serve_type: 1 | 2, step: Step, hours = 5) {
    const [item] = made.farm.goods_list
    const sku = { goods_sku_id: item.goods_sku_id, name: item.goods_sku_name }
    const aftersale_id = newId(world)
    const cause = '收到商品时有破损或胀包'
    const road = roads[serve_type]
    const steps = [...road.slice(0, turnings[step] ?? road.indexOf(step)), step]
    const filed_at = now() - hours * 3600
    const sent_at = now() - hours * 1800
    const back = { courier: '顺丰速运', num: `SF${aftersale_id}`, sent_at, arrives_at: sent_at + 10 * minute }
    const replacement = {
      courier: '京东快递',
      num: `JD${aftersale_id}`,
      sent_at: sent_at + 15 * minute,
      arrives_at: sent_at + 25 * minute,
    }
    const told = ({ courier, num }: Shipment) => ({ courier_name: courier, courier_num: num })
    const details: Partial<Record<Step, object>> = {
      applied: { apply_cause: cause },
      refused: { refuse_cause: '影响二次售后' },
      sentBack: told(back),
      replaced: told(replacement),
    }
    world.afterSales.push({
      aftersale_id,
      code: `SH${aftersale_id}`,
      item_id: item.item_id,
      serve_type,
      cause,
      detail: '盒子压扁了，里面也碎了一些',
      detail_images: [item.goods_sku_image],
      ...(serve_type === 1 && { new_sku: sku, recipient: made.recipient }),
      step,
      refund: refundOf(made, item.item_id),
      ...(steps.includes('sentBack') && { back }),
      ...(steps.includes('replaced') && { replacement }),
      history: steps.map((one, i) => ({
        ...entryOf(one, details[one]),
        at: i < 2 ? filed_at + i * 10 * minute : sent_at + [0, 10, 15, 25][i - 2] * minute,
      })),
      is_hidden: false,
    })
    return made
  }

  // To be paid.
  const byCourier = { farm_id: 201, shipping_method_type: 1 }
  order(0, 0, [line('稻田鸭蛋', 2), line('胚芽糙米')], { farm_extra: [byCourier] })

  // Paid: one comes tomorrow morning, one will be fetched.
  const window = {
    farm_id: 202,
    remark: '到了请放门口，孩子在睡觉',
    expect_start_time: atHour(9, 1),
    expect_end_time: atHour(10, 1),
  }
  order(0.1, 1, [line('当日青菜组合'), line('沙瓤西红柿')], { farm_extra: [window] })
  fetched(order(0.2, 1, [line('脆甜水蜜桃', 2)], pickup))

  // On the way: in two parcels, brought to the door already, and ready to be fetched.
  const far = order(3, 2, [line('稻花香大米'), line('有机小米', 2)])
  sent(far, 2.5, 2, 'SF1390027718846', far.farm.goods_list.slice(0, 1))
  sent(far, 1.5, 3, '558800236617402', far.farm.goods_list.slice(1))
  sent(order(1, 2, [line('带刺小黄瓜'), line('紫长茄子')]), 0.5, 0.2)
  sent(fetched(order(1.2, 2, [line('再生稻新米')], pickup)), 0.5, 0)

  // Arrived and not yet reviewed.
  sent(order(5, 3, [line('高山绿茶'), line('胎菊花茶', 2)]), 4, 2.5, 'SF1390027655120')
  sent(order(7, 3, [line('手工米粉', 3)]), 6.5, 0.3)

  // Finished: a fish that was lighter than thought, a jar that the farm gave for less, rice that stays in the barn.
  const fish = order(9, 4, [line('鲜活草鱼', 1, '去骨切片')], { beans: [{ farm_id: 206, number: 200 }] })
  sent(fish, 8.9, 0.1).refunds.push({
    refund_type: 1,
    goods_order_item_id: fish.farm.goods_list[0].item_id,
    refund_money: 320,
    refund_beans: 20,
    create_time: fish.receipt_time,
    content: [{ title: '实际重量', value: '1.38kg' }],
  })

  const used = find(world.coupons, 'title', '下饭券')
  const held = world.couponUsers.find((one) => one.coupon_id === used.coupon_id && one.user_id === buyer.user_id)!
  held.status = 1 // until it is used here
  const jars = order(8, 4, [line('红油豆瓣酱', 2), line('糍粑辣椒')], { coupon: [held] })
  const [jar] = jars.farm.goods_list
  jar.change_price = 200
  jar.unit_price -= 100
  jars.bill = billFarm(jars.farm.goods_list, jars.bill)
  sent(jars, 7.5, 2, 'SF1390027601733')

  order(30, 4, [line('稻花香大米', 4)]).goods_type = 2

  // Ended otherwise.
  Object.assign(order(12, 5, [line('红富士苹果')]), { cancel_reason: '价格有点贵', cancel_time: now() - 11.9 * day })
  Object.assign(order(16, 8, [line('竹林老母鸡')]), {
    cancel_reason: '地址信息填写错误',
    cancel_time: now() - 15.9 * day,
  })
  order(60, 10, [line('番茄苗')])

  // Complaints in every state, each at an order of its own.
  complained(sent(order(2, 3, [line('翠冠梨')]), 1.5, 0.2), 2, 'applied')
  complained(sent(order(14, 4, [line('开口榛子')]), 13, 3, 'SF1390027540218'), 2, 'received')
  complained(sent(order(20, 4, [line('荆条蜜')]), 19, 3, 'SF1390027498835'), 2, 'paidBack')
  for (const [i, step] of (['refused', 'agreed', 'sentBack', 'rejected', 'withdrawn'] as const).entries())
    complained(sent(order(6 + i, 4, [line('胚芽糙米')]), 5 + i, 1, `SF139002750010${i}`), 2, step)
  for (const [i, step] of (['applied', 'agreed', 'sentBack', 'checked', 'replaced', 'done'] as const).entries())
    complained(sent(order(6.5 + i, 4, [line('手工米粉')]), 5.5 + i, 1, `SF139002750020${i}`), 1, step)
  // One jar of two is broken, and can still be complained about.
  sent(order(3, 3, [line('稻田鸭蛋', 2), line('崇禾稻鸭香米')]), 2.5, 1, 'SF1390027500300')
  // What neighbours have bought.
  for (const [i, neighbour] of world.users.slice(3, 7).entries()) {
    const made = order(
      0.5 + i,
      i % 2 ? 2 : 1,
      [line('胚芽糙米', 1 + i, i === 0 ? '真空小包装' : undefined)],
      i === 0 ? { farm_extra: [{ farm_id: 201, remark: '麻烦挑当天碾的' }] } : {},
    )
    Object.assign(made, { user_id: neighbour.user_id })
    Object.assign(made.recipient, {
      recipient_name: neighbour.user_name,
      recipient_mobile: neighbour.mobile,
      address_detail: `天府二街${88 + 10 * i}号${i + 1}栋${12 + i}03`,
    })
    if (i % 2) sent(made, i, 2, `SF139002750040${i}`)
  }
}

export const pastOrders: Domain = {
  seed(world) {
    seedOrders(world)
    return {}
  },
}
