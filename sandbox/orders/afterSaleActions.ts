/*
 * Carries out what buyers do about goods they complain of: file a request, withdraw or hide it,
 * send goods back, confirm a replacement. Every service first makes sure that the order or request
 * belongs to the caller. Filing runs through apply, which checks the order and any earlier request
 * before it stores a new one. Later moves check the current step and hand over to advanceRequest,
 * along with the details to be told.
 */
import { find, newId, now, refuse, signedIn, type Domain, type World } from '../domain.ts'
import { regionIds } from '../places/regions.ts'
import {
  advanceRequest,
  checkStep,
  guaranteedUntil,
  orderOfItem,
  ownRequest,
  refundOf,
  requestOf,
  type AfterSale,
} from './afterSales.ts'
import type { Order } from './orders.ts'
import { readRecipient } from './recipients.ts'
import { couriers, sendNow } from './shipments.ts'

/**
 * Buyers send the number and the request keeps the text; a number that isn't listed gives
 * undefined, which the service refuses.
 */
const causes: Record<number, string> = {
  1: '收到商品时有破损或胀包',
  2: '质量问题',
  3: '卖家发错货',
  4: '拍错/多拍/不喜欢',
  5: '商品瑕疵',
  6: '少件/漏发/发错货',
}

/** Files a request, after it was checked; the earlier one ends when this is to replace it. */
function apply(
  world: World,
  order: Order,
  item_id: number,
  wish: Pick<AfterSale, 'serve_type' | 'cause' | 'detail' | 'detail_images' | 'new_sku' | 'recipient'>,
  replaces = false,
) {
  const item = find(order.farm.goods_list, 'item_id', item_id, '商品不存在')
  // The request already known for this item decides most of what follows, as one item can't have
  // two under way.
  const earlier = requestOf(world, item_id)
  if (![3, 4].includes(order.status)) throw refuse(400, '订单还不能申请售后')
  if (earlier?.step === 'paidBack') throw refuse(400, '该商品已经退款')
  // The time limit counts for a first request only; an item with an earlier one gets past this
  // line after the guarantee has ended.
  if (!earlier && guaranteedUntil(order, item) <= now()) throw refuse(400, '已超过售后保障时间')
  // A request that is still running blocks a new one, with one exception: the buyer asked to
  // replace it and it is still at 'applied'. Once the farm has agreed, it can't be replaced this
  // way.
  if (earlier && !['refused', 'rejected', 'done'].includes(earlier.step)) {
    if (!replaces || earlier.step !== 'applied') throw refuse(400, '该商品已有售后正在处理')
  }
  // The first change to the world, placed after every check, so a refused application leaves the
  // earlier request as it was.
  if (earlier && replaces) advanceRequest(world, earlier, 'withdrawn', {}, '买家修改了申请')
  const aftersale_id = newId(world)
  const request: AfterSale = {
    aftersale_id,
    code: `SH${aftersale_id}`,
    item_id,
    ...wish,
    step: 'applied',
    refund: refundOf(order, item_id),
    history: [],
    is_hidden: false,
  }
  // The request goes into the list with an empty history; the call to advanceRequest then passes
  // on the buyer's words under the names that readers of the history expect.
  const { cause: apply_cause, detail, detail_images } = wish
  world.afterSales.push(request)
  advanceRequest(world, request, 'applied', { apply_cause, detail, detail_images })
  return request
}

/**
 * Anything but a list becomes an empty one, and entries after the third are dropped.
 */
const texts = (list: unknown) => (Array.isArray(list) ? list.map(String) : []).slice(0, 3)

/** An address as the forms for after-sales send it. */
const readAddress = ({ address, name, mobile, detail }: any = {}) =>
  readRecipient({ address, recipient_name: name, recipient_mobile: mobile, address_detail: detail })

/** What buyers do with their requests. */
export const afterSaleActions: Domain = {
  services: {
    '/api/ma/goodsOrder/afterSale/apply': signedIn(({ world, me, body }) => {
      const order = orderOfItem(world, body.goods_order_item_id)
      if (order.user_id !== me.user_id) throw refuse(403, '只能处理自己的订单')
      // 1 asks for an exchange; any other value, a missing one included, is taken as a return for
      // money.
      const serve_type = Number(body.serve_type) === 1 ? 1 : 2
      const cause = causes[Number(body.apply_cause)]
      if (!cause) throw refuse(400, '请选择售后原因')
      const wish = {
        serve_type,
        cause,
        detail: String(body.detail ?? '').slice(0, 200),
        detail_images: texts(body.detail_images),
      }
      // A return needs no new goods and no address, so it is filed here, before the checks on the
      // exchange.
      if (serve_type === 2)
        return {
          id: apply(world, order, Number(body.goods_order_item_id), { ...wish, serve_type }, body.is_undo).aftersale_id,
        }

      const item = find(order.farm.goods_list, 'item_id', body.goods_order_item_id)
      const sku = find(world.skus, 'goods_sku_id', body.new_goods_sku_id, '请选择换货规格')
      if (sku.goods_id !== item.goods_id) throw refuse(400, '只能换成同一商品的规格')
      // The new kind must cover the whole line: for 3 pieces a stock of 2 is refused. Nothing is
      // set aside here, the stock is just compared.
      if (sku.stock < item.qty) throw refuse(400, '该规格已售罄，请换一个')
      const exchange = {
        new_sku: { goods_sku_id: sku.goods_sku_id, name: sku.name },
        recipient: readAddress(body.recipient_address),
      }
      return { id: apply(world, order, item.item_id, { ...wish, serve_type, ...exchange }, body.is_undo).aftersale_id }
    }),

    '/api/ma/goodsOrder/afterSale/undo/:id': signedIn(({ world, me, params }) => {
      const request = ownRequest(world, me, params.id)
      // Asking twice is answered quietly; without this line checkStep would meet a step that it
      // isn't told to accept.
      if (request.step === 'withdrawn') return
      advanceRequest(world, checkStep(request, 'applied', 'agreed'), 'withdrawn')
    }),
    '/api/ma/goodsOrder/afterSale/hidden/:id': signedIn(({ world, me, params }) => {
      // Accepts requests that have come to an end, so a running one can't vanish from the buyer's
      // list. The flag changes nothing else about the request.
      checkStep(ownRequest(world, me, params.id), 'refused', 'rejected', 'paidBack', 'done', 'withdrawn').is_hidden =
        true
    }),
    '/api/ma/goodsOrder/afterSale/returnBackConfirm/:id': signedIn(({ world, me, params }) => {
      const request = ownRequest(world, me, params.id)
      if (request.step === 'done') return
      advanceRequest(world, checkStep(request, 'replaced'), 'done')
    }),
    '/api/ma/goodsOrder/afterSale/sendBackGoods/:id': signedIn(({ world, me, params, body }) => {
      const request = ownRequest(world, me, params.id)
      if (request.step === 'sentBack') return
      // Stands before the parcel is read, so that goods can't be sent back before the farm agreed.
      checkStep(request, 'agreed')
      const isByCourier = Number(body.type) === 1
      const courier = isByCourier ? find(couriers, 'code', body.logistics?.code, '请选择快递公司') : undefined
      const num = String(body.logistics?.num ?? '').trim()
      // A courier's number needs six or more letters, digits, underscores or hyphens. Goods
      // brought by hand have no courier and skip this.
      if (courier && !/^[\w-]{6,}$/.test(num)) throw refuse(400, '快递单号不正确')
      // The region is split off because it has to pass through regionIds before readAddress can
      // take it.
      const { address = [], ...sender } = body.sender_address ?? {}
      // The right side is worked out in full before it is assigned, so an address that is refused
      // leaves request.back untouched. Without a courier the name is undefined, which marks a
      // delivery by hand.
      request.back = {
        ...sendNow(courier?.name, num),
        detail: body.detail,
        detail_images: texts(body.detail_images),
        sender: isByCourier ? undefined : readAddress({ ...sender, address: regionIds(address) }),
      }
      const told = {
        courier_name: courier?.name,
        courier_num: num,
        detail: body.detail,
        detail_images: texts(body.detail_images),
      }
      // Goods brought by hand get a title of their own; undefined for a courier works as if the
      // argument were left out.
      advanceRequest(world, request, 'sentBack', told, isByCourier ? undefined : '买家送回了商品')
    }),

    // An older road to an application.
    '/api/substitution': signedIn(({ world, me, body }) => {
      const order = orderOfItem(world, body.detail_id)
      if (order.user_id !== me.user_id) throw refuse(403, '只能处理自己的订单')
      const serve_type = Number(body.type) === 1 ? 1 : 2
      // Here the cause is free text and not a number from the table, and the address is that of
      // the order. The last argument is left out, so this road never replaces a running request.
      apply(world, order, Number(body.detail_id), {
        serve_type,
        cause: String(body.reason),
        detail: '',
        detail_images: [],
        recipient: order.recipient,
      })
    }),
    '/api/orderLogisticsCustomer': signedIn(({ world, me, body }) => {
      // Finds the request by the item's id, whereas the services above go by the request's own id.
      const request = requestOf(world, Number(body.detail_id))
      if (!request || orderOfItem(world, request.item_id).user_id !== me.user_id) throw refuse(400, '没有待寄回的商品')
      // checkStep hands back the request it was given, so the parcel is stored on the request
      // itself, and not at all when the step is wrong.
      checkStep(request, 'agreed').back = sendNow(body.logistics_name, body.logistics_sn)
      const told = { courier_name: body.logistics_name, courier_num: body.logistics_sn }
      advanceRequest(world, request, 'sentBack', told)
    }),
  },
}
