/*
 * Gathers the short facts that a chat shows about goods, an order or a booking, and lists a user's
 * own orders and bookings with one farm. Order and booking cards pass checkSide before anything is
 * told, while the goods card asks for no sign-in. The two lists filter by farm and time, put the
 * newest first and shape only the rows of the page asked for.
 */
import type { CateringOrder } from '../../src/features/bookings/bookings.ts'
import { bookingRecord } from '../bookings/bookingRecords.ts'
import { findBooking, settlementOf } from '../bookings/bookings.ts'
import { find, onePage, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { farmsOf } from '../farm/farms.ts'
import { ordersOf } from '../orders/orders.ts'

/**
 * The position is the booking's status, so the gap at 6 has to stay for 7 to give 进行中.
 */
const bookingStatus = ['待接单', '已接单', '已拒绝', '已完成', '已取消', '待结账', '', '进行中']
export const bookingStatusText = ({ status }: Pick<CateringOrder, 'status'>) => bookingStatus[status]

/** Refuses whoever is neither the buyer nor the farm. */
function checkSide(world: World, me: User, { user_id, farm_id }: { user_id: number; farm_id: number }) {
  // One person can have several farms; it is enough that one of them is the seller.
  const isFarm = farmsOf(world, me.user_id).some((farm) => farm.farm_id === farm_id)
  if (user_id !== me.user_id && !isFarm) throw refuse(403, '只能查看自己的内容')
}

/** What the cards in a chat show, and what can be sent as one. */
export const cards: Domain = {
  services: {
    '/api/chatRoom/messags/card/1': ({ world, body }) => {
      const goods = find(world.goods, 'goods_id', body.params?.goods_id)
      const skus = world.skus.filter(({ goods_id }) => goods_id === goods.goods_id)
      // A missing or unknown sku id matches nothing, and the card then shows all skus of the
      // goods.
      const wanted = skus.filter(({ goods_sku_id }) => goods_sku_id === Number(body.params.goods_sku_id))
      const goods_sku = (wanted.length ? wanted : skus).map(({ name, real_price, image }) => ({
        name,
        real_price,
        image,
      }))
      // The price beside the name is that of the first sku, even if the card is about another one,
      // so goods need at least one sku.
      return { images: goods.header, goods: { name: goods.name, real_price: skus[0].real_price, goods_sku } }
    },
    '/api/chatRoom/messags/card/2': signedIn(({ world, me, body }) => {
      // Looked up by group_id, and the third argument is the message for an order that isn't
      // there.
      const order = find(world.orders, 'group_id', body.params?.group_id, '订单不存在或已删除')
      checkSide(world, me, order)
      const { goods_list } = order.farm
      return {
        images: goods_list[0].goods_sku_image,
        name: goods_list.map(({ goods_name }) => goods_name).join('、'),
        goodsOrderGroup: {
          group_id: order.group_id,
          goods_order_item: goods_list.map(({ qty }) => ({ qty })),
          total_prices: order.bill.reality_price,
        },
      }
    }),
    '/api/chatRoom/messags/card/4': signedIn(({ world, me, body }) => {
      const booking = findBooking(world, body.params?.order_id)
      checkSide(world, me, booking)
      const { farmCatering, image, table_name } = bookingRecord(world, booking, me)
      // The picture is the first one of the first dish; a booking without dishes shows the image
      // from its record. Dishes added during the meal are not looked at.
      return {
        images: booking.detail[0]?.images[0] ?? image,
        name: `${farmCatering.name} ${table_name}`,
        status_str: bookingStatusText(booking),
        cateringOrder: { order_id: booking.order_id, dinner_time: booking.dinner_time },
      }
    }),

    '/api/ma/goodsOrder/group/splitList': signedIn(({ world, me, body }) => {
      const { farm_id, create_time_between = [] } = body.search ?? {}
      // Both ends belong to the span. Without times they are undefined, every comparison is false
      // and the list is empty, not complete.
      const [from, to] = create_time_between.map(Number)
      const found = ordersOf(world, me)
        .filter((order) => order.farm_id === Number(farm_id) && order.create_time >= from && order.create_time <= to)
        .sort((one, other) => other.create_time - one.create_time)
      // The goods lines go out under another name, goodsOrderItem, as they stand in the order.
      return onePage(found, body).map(({ group_id, group_code, status, farm }) => ({
        group_id,
        group_code,
        status,
        goodsOrderItem: farm.goods_list,
      }))
    }),
    '/api/ma/user/cateringOrder': signedIn(({ world, me, body }) => {
      const [from, to] = body.create_time_arr ?? []
      // Nothing is sorted here: the newest come first only as long as world.bookings is in the
      // order of creation. The filters have made a copy, so reverse leaves the world's own list
      // alone.
      const found = world.bookings
        .filter(
          ({ user_id, farm_id, isHidden }) => user_id === me.user_id && farm_id === Number(body.farm_id) && !isHidden,
        )
        .filter(({ create_time }) => create_time >= from && create_time <= to)
        .reverse()
      return onePage(found, body).map((booking) => {
        const { table_name, detail, additional } = bookingRecord(world, booking, me)
        // Wraps the pictures of each line in catering, for ordered and added dishes alike.
        const dishes = (lines: typeof detail) => lines.map(({ images }) => ({ catering: { images } }))
        return {
          order_id: booking.order_id,
          order_sn: booking.order_sn,
          status: booking.status,
          dinner_time: booking.dinner_time,
          member_name: booking.member_name,
          member_sex: booking.member_sex,
          mobile: booking.mobile,
          member_number: booking.member_number,
          table: { name: table_name },
          detail: dishes(detail),
          additional: dishes(additional),
          settlement: { total: settlementOf(booking).total },
        }
      })
    }),
  },
}
