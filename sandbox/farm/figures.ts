/*
 * Works out a farm's figures for its back office: today's sales by kind, sales by day over a week
 * or month, customers, and goods by number sold. Sales come from world.earnings, where refunds are
 * negative; customers are gathered from orders, bookings, holdings and sign-ups; the goods list
 * relies on the sale count kept on each item. Every service begins with ownFarm, so the figures
 * are those of the user's own farm.
 */
import { dateTime, now, onePage, signedIn, type Domain, type World } from '../domain.ts'
import { paidFor } from '../bookings/bookings.ts'
import { skusOf } from '../goods/goods.ts'
import type { EarningSource } from './earnings.ts'
import { ownFarm } from './farms.ts'

/**
 * Serves as label and filter at once: a source without a name here, such as investments, is left
 * out of sales.
 */
const names: Partial<Record<EarningSource, string>> = {
  goods: '商品',
  restaurant: '餐厅',
  plots: '云耕',
  activities: '活动',
}
const dateOf = (seconds: number) => dateTime(seconds).slice(0, 10)

/** What a farm sold, less what it paid back; what is invested in it is no sale. */
const salesOf = ({ earnings }: World, farm_id: number) =>
  earnings.filter((one) => one.farm_id === farm_id && names[one.source])

const total = (rows: { money: number }[]) => rows.reduce((sum, { money }) => sum + money, 0)

/** The days from Monday to Sunday, or of a whole month, such as "2026-05-31". */
function daysAround(today: string, isMonth: boolean) {
  const [year, month, date] = today.split('-').map(Number)
  // Sunday is 0 in JavaScript and becomes 7, so that it ends the week. For "2026-05-31", a Sunday,
  // first is 31 - 7 + 1 = 25, the Monday.
  const weekday = new Date(today).getUTCDay() || 7
  const first = isMonth ? 1 : date - weekday + 1
  // Day 0 of the following month is the last day of this one; month counts from 1 here but from 0
  // in Date.UTC, so it already names the following month.
  const count = isMonth ? new Date(Date.UTC(year, month, 0)).getUTCDate() : 7
  return Array.from({ length: count }, (_, i) =>
    new Date(Date.UTC(year, month - 1, first + i)).toISOString().slice(0, 10),
  )
}

/** When each of a farm's customers came first. */
function customersOf({ orders, bookings, holdings, signUps, activities }: World, farm_id: number) {
  // A sign-up is tied to a farm only through its activity.
  const isHere = (activity_id: number) =>
    activities.some((one) => one.activity_id === activity_id && one.farm_id === farm_id)
  // Orders without pay_time, bookings not paid for and sign-ups still held make nobody a customer.
  const visits = [
    ...orders.filter((one) => one.farm_id === farm_id && one.pay_time),
    ...bookings.filter((one) => one.farm_id === farm_id && paidFor(one)),
    ...holdings.filter((one) => one.farm_id === farm_id),
    ...signUps.filter((one) => isHere(one.activity_id) && !one.held_until),
  ]
  // Keeps the earliest time per user, so somebody with five orders counts once.
  const first = new Map<number, number>()
  for (const { user_id, create_time } of visits)
    first.set(user_id, Math.min(create_time, first.get(user_id) ?? Infinity))
  return [...first.values()]
}

/** How a farm's business goes. */
export const figures: Domain = {
  services: {
    '/api/realTime': signedIn(({ world, me }) => {
      const today = salesOf(world, ownFarm(world, me)).filter(
        ({ create_time }) => dateOf(create_time) === dateOf(now()),
      )
      const sums = Object.entries(names).map(([source, name]) => [
        name,
        total(today.filter((one) => one.source === source)),
      ])
      return { proportion: Object.fromEntries(sums) }
    }),

    '/api/saleOrder': signedIn(({ world, me, body }) => {
      const isMonth = Number(body.type) === 2
      const days = daysAround(dateOf(now()), isMonth)
      const sales = salesOf(world, ownFarm(world, me)).filter(({ create_time }) => days.includes(dateOf(create_time)))
      // Refunds lower order_sum but are not counted as orders. A day whose sales come to 0 has no
      // v.
      return {
        order_sum: total(sales),
        order_count: sales.filter(({ money }) => money > 0).length,
        order_list: days.map((date, i) => ({
          n: i + 1,
          v: total(sales.filter(({ create_time }) => dateOf(create_time) === date)) || undefined,
        })),
      }
    }),

    '/api/farmCustomer': signedIn(({ world, me }) => {
      const customers = customersOf(world, ownFarm(world, me))
      const month = dateOf(now()).slice(0, 7)
      return { customer: customers.length, new: customers.filter((time) => dateOf(time).startsWith(month)).length }
    }),

    '/api/goodSaleList': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      const goods = world.goods.filter((one) => one.farm_id === farm_id).sort((one, other) => other.sale - one.sale)
      return {
        list: onePage(goods, body).map(({ goods_id, header, name, sale }) => {
          // A plain average over the variants, whatever each one sold; without variants it is 0,
          // as the divisor is then 1.
          const prices = skusOf(world, goods_id).map(({ real_price }) => real_price)
          const avg = Math.round(prices.reduce((sum, price) => sum + price, 0) / (prices.length || 1))
          return { header, goods_name: name, avg, count: sale }
        }),
      }
    }),
  },
}
