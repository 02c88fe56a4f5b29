/*
 * Works out how to open the pages that need more than a bare address: who is signed in, what the
 * query says and what lies on the device beforehand. Ids and records come mostly from a world
 * seeded here, partly through the sandbox's own record functions, so they fit one another. All of
 * it is computed once, on import, and a seed without one of the bookings or requests looked up
 * here fails at that point, before any page opens. The clock has to stay the first import, as the
 * seed and the dates below read the time.
 */
import './clock'
import type { Address } from '../src/host'
import { participants } from '../sandbox/activities/places'
import { bookingRecord } from '../sandbox/bookings/bookingRecords'
import { farmRecord } from '../sandbox/bookings/farmBookings'
import { orderOfItem, type Step } from '../sandbox/orders/afterSales'
import { holdingRecord } from '../sandbox/plots/holdings'
import { lineRecord } from '../sandbox/orders/sellerOrders'
import { seed } from '../sandbox/world'
import type { PropertyPlot } from '../src/features/plots/property'
import type { Start } from './walk'

/**
 * Adds the address to what open takes. The query is written without its question mark, which the
 * walk puts in front; the fields inherited from Start, such as as and stored, are handed on as
 * they are. Without leadsTo the walk expects to stay at the address it opened.
 */
interface Opening extends Start {
  query?: string
  /** Where the page leads at once. */
  leadsTo?: Address
}

/**
 * One world serves all lookups, so a request, its order and its line belong together. Seeding
 * again for one of them would lean on both seeds being equal.
 */
const world = seed()
/**
 * The table takes the first of dishReturns for the serveDetail page, so that list must not be
 * empty, or building the table throws.
 */
const { orders, skus, afterSales, bookings, dishReturns } = world
/**
 * Gives the order id of the first booking of user 1001 with this status. The table asks for 3, 5
 * and 7, so the seed has to hold one of each for this user; a status without a booking throws here
 * instead of putting undefined into an address.
 */
const bookingOf = (status: number) => bookings.find((one) => one.user_id === 1001 && one.status === status)!.order_id
/**
 * bookingRecord takes the whole booking, so the id is turned back into one, and the first dish of
 * its detail is kept. The applyRefund page finds this dish on the device and the id of the same
 * booking in its query; whoever changes the status here has to change it there too.
 */
const orderedDish = bookingRecord(
  world,
  bookings.find(({ order_id }) => order_id === bookingOf(7))!,
).detail[0]
/** A request at a step, and its line as the farm sees it. */
const requested = (step: Step) => {
  // The step alone isn't enough: the item also has to come from an order of farm 201, which is
  // found through orderOfItem. Otherwise the farm's pages could be handed a line that another farm
  // sold.
  const { aftersale_id, item_id } = afterSales.find(
    (one) => one.step === step && orderOfItem(world, one.item_id).farm_id === 201,
  )!
  const order = orderOfItem(world, item_id)
  // lineRecord takes the item itself and not its id, so it is searched for in the goods list of
  // the order that orderOfItem has just given.
  const line = lineRecord(
    world,
    order,
    order.farm.goods_list.find((item) => item.item_id === item_id)!,
  )
  // line is a finished piece of a query. The record is encoded as a whole, so a quote, & or = in a
  // name can't split the address. The table can put more in front: the shipments page gets
  // log_type=3&index=0&orderDetail= followed by the encoded JSON.
  return {
    id: aftersale_id,
    item_id,
    group_id: order.group_id,
    line: `index=0&orderDetail=${encodeURIComponent(JSON.stringify(line))}`,
  }
}
/**
 * The table shares these out by step: saleDetail and sendBack open the agreed request, the farm's
 * refuses and refund pages the applied one, shipments and remark the checked one. as const keeps
 * the three words as literal types, which requested needs for its parameter; as plain strings they
 * would not compile.
 */
const [applied, agreed, checked] = (['applied', 'agreed', 'checked'] as const).map(requested)
/**
 * Asks for an order with more than one parcel, so that the order_details page has several to deal
 * with. The evaluate page gets the same group_id and the goods of the same farm, which keeps the
 * two in agreement.
 */
const { group_id, farm } = orders.find(({ parcels }) => parcels.length > 1)!
/**
 * Whichever sku the seed lists first; the pay page gets its price and its goods through riceLine.
 */
const [rice] = skus
/**
 * Goes back to the order by its group_id, as only group_id and farm were kept above. Its first
 * parcel supplies the courier, the number and the item for the delivery news.
 */
const [parcel] = orders.find((order) => order.group_id === group_id)!.parcels
/**
 * Reaches the deliverdetails page as JSON within its query, encoded by URLSearchParams. The keys
 * are spelled as they are sent, top_tittle included, so correcting one here alone would cut the
 * page off from its value. detail_id is an item that really lies in the parcel, while order_sn is
 * simply written out.
 */
const delivery = {
  image: farm.goods_list[0].goods_sku_image,
  top_tittle: farm.goods_list[0].goods_name,
  order_sn: '2025118220',
  logistics: [{ log_type: 1, detail_id: parcel.item_ids[0], logistics_name: parcel.courier, logistics_sn: parcel.num }],
}
/**
 * Kept once because riceLine carries it under two names, unit_price and goods_sku_real_price,
 * which have to agree.
 */
const amount = rice.real_price
/**
 * The one line in goodsPay for the pay page. The fields of the sku stand at the top and again
 * under goods_sku, and goods is found by the goods_id they share. What follows the spread wins
 * over it, so a qty of the sku's own would give way to 1. With that quantity the line costs just
 * its unit price.
 */
const riceLine = {
  ...rice,
  goods_sku: rice,
  goods: { ...world.goods.find(({ goods_id }) => goods_id === rice.goods_id)! },
  qty: 1,
  unit_price: amount,
  goods_sku_real_price: amount,
  serveObj: null,
}

/**
 * Wants a holding of user 1001 with something left: one without stock drops out, and so does one
 * whose surplus is 0. With no match greens is undefined, and the record below would have nothing
 * to be made from.
 */
const [greens] = world.holdings.filter(({ user_id, stock }) => user_id === 1001 && stock?.surplus)
/**
 * Lies on the device as propertylist when the retrieve page opens. The cast only tells the
 * compiler which shape to expect; nothing is checked when it runs, so a change in holdingRecord
 * can slip through here.
 */
const harvested = holdingRecord(world, greens, 1) as PropertyPlot

/**
 * Finds the activity with the most participants. Only a larger count takes over, so the earlier
 * one stays on a tie: of 2, 5 and 5 the second is chosen. reduce has no starting value here and
 * throws if there are no activities.
 */
const busiest = world.activities.reduce((one, other) =>
  participants(world, one.activity_id, true).length < participants(world, other.activity_id, true).length ? other : one,
)
/**
 * The participant page opens with the list made for the organizer (true), viewDetails with the
 * other one (false), both for the same activity. joinList is JSON in a string, not an array, and
 * the title is read from tittle, as the sandbox spells it.
 */
const participation = (isForOrganizer: boolean) => ({
  joinList: JSON.stringify(participants(world, busiest.activity_id, isForOrganizer)),
  activeName: busiest.tittle,
})

/**
 * 86,400,000 ms are 24 hours, so this is the same time tomorrow, by the clock that the first
 * import has moved. A date written out would in time lie in the past.
 */
const soon = new Date(Date.now() + 86_400_000)
/**
 * The choices made before the bookingInf page, which finds them in dataAll beside the farm's id
 * and name. The indices count from 0 and have to stay within their lists: datesCurrent 0 is the
 * only day, dateIndex 0 is 12:00. slice(5, 10) leaves month and day of the ISO text, and the year
 * goes separately. table_id has to match the tableId in that page's query.
 */
const seat = {
  dates: [{ date: soon.toISOString().slice(5, 10), dateTo: '', text: '明天', year: soon.getFullYear() }],
  datesCurrent: 0,
  dateArr: ['12:00'],
  dateIndex: 0,
  regionIndex: 0,
  leiIndex: 0,
  table_id: 6101,
  member_name: '林晓雨',
  mobile: '13800001001',
  current: 1,
  goCount: 2,
  memo: '',
}
/**
 * Written out by hand instead of taken from the world, and stored as recorddetails for the page of
 * that name. sizeList is JSON in a string, so the compiler doesn't look into it, and its price has
 * to be kept equal to the one above by hand: both say 3990.
 */
const submittedGoods = {
  apply_id: 79_001,
  status: 3,
  name: '新米 5斤装',
  images: '/images/1f33e.svg',
  cate_name: '粮油米面',
  create_time: 1_760_000_000,
  price: 3990,
  sizeList: '[{"name":"5斤","num":100,"price":3990}]',
  freight: 800,
  delivery: '四川省成都市崇州市',
  agent: 1,
  info_string: '今年的稻花香，现碾现发。',
}
const today = new Date()
/**
 * getMonth counts from 0, hence the 1, and nothing is padded: January ends in -1, not in -01. The
 * category page gets this from the device, setBudget and setBudgetChild as date in their query, so
 * a change of form touches all three.
 */
const ledgerMonth = `${today.getFullYear()}-${today.getMonth() + 1}`

/** How the walk over all pages opens those that need more than a signed-in buyer. */
export const openings: { [address in Address]?: Opening } = {
  '/pages/login/login': { as: 'nobody' },
  '/pages/login/loginname': { as: 'nobody' },
  '/pages/login/smsLogin': { as: 'nobody' },
  '/pages/login/loginOption': { as: 'nobody' },
  '/pages/login/appLogin': { as: 'nobody', query: 'index=2' },
  '/package3/pages/mimelist/fans/fans': { query: 'type=1' },
  '/package3/pages/activity/activity': { query: 'id=41001' },
  '/package2/pages/activity/activitytxt/activitytxt': { query: 'id=3&customer=1' },
  '/manager/pages/resource/resource': { as: 'farmer' },
  '/package1/pages/resourceDetail/resourceDetail': {
    as: 'farmer',
    query: 'id=5105&resource=51505&is_agent=0&is_self=0',
  },
  '/package1/pages/investment/investment': { as: 'farmer', query: 'id=5105&resource=51505' },
  '/package1/pages/farmPM/farmPM': { query: 'id=201' },
  '/package2/pages/project/project': { as: 'farmer' },
  '/package2/pages/project/publishproduct/publishproduct': { as: 'farmer' },
  '/package2/pages/project/publishproduct/projectassoclation': { as: 'farmer' },
  '/package2/pages/project/cultivateproject/cultivateproject': { as: 'farmer' },
  '/package2/pages/project/record/record': { as: 'farmer' },
  '/package2/pages/project/record/recorddetails/recorddetails': {
    as: 'farmer',
    query: 'id=2',
    stored: { recorddetails: submittedGoods },
  },
  '/package2/pages/activity/activity': { as: 'farmer' },
  '/pages/particulars/participant/participant': { as: 'farmer', stored: participation(true) },
  '/pages/particulars/viewDetails/viewDetails': { stored: participation(false) },
  '/package2/pages/create/create': { as: 'farmer' },
  '/package2/pages/create/works/works': { as: 'farmer' },
  '/package2/pages/create/imagetext/imagetext': { as: 'farmer' },
  '/package2/pages/create/imagetext/association': { query: 'id=2', as: 'farmer' },
  '/package2/pages/create/trends/trends': { as: 'farmer' },
  '/package2/pages/create/trends/food/food': { as: 'farmer' },
  '/package2/pages/create/trends/food/add': { as: 'farmer' },
  '/package2/pages/activity/release/release': { as: 'farmer' },
  '/package1/pages/mEditor/mEditor': { query: 'type=1', as: 'farmer' },
  '/package2/pages/agreement/agreement': { query: 'url=privacy&title=隐私政策' },
  '/package2/pages/search/searchInfo': { query: 'searchKey=茶' },
  '/package2/pages/search/moreSearch': { query: 'searchKey=茶&type=2' },
  '/package3/pages/order/order_details/order_details': { query: `group_id=${group_id}` },
  '/package3/pages/chat/chat': { query: 'user_id=201' },
  '/package3/pages/community/gather': { query: 'type=1' },
  '/package3/pages/news/deliverynews/deliverdetails': {
    query: new URLSearchParams({ orderDetail: JSON.stringify(delivery) }).toString(),
  },
  '/package3/pages/order/evaluate/evaluate': {
    stored: { goodsDetail: { group_id, goodsOrderItem: farm.goods_list } },
  },
  '/package3/pages/order/pickUp/pickUp': { query: 'farmId=202' },
  '/package3/pages/order/pickUp/searchPickUp': { query: 'farmId=202' },
  '/package3/pages/bankCard/withdrawalDetail/withdrawalDetail': { query: 'id=7103' },
  '/package2/pages/edit/edit': { query: 'pay=1' },
  '/package2/pages/edit/editdie': { query: 'isEdit=1&id=7001' },
  '/package1/pages/comment/comment': { query: 'id=3001' },
  '/package1/pages/goodsDetail/goodsDetail': { query: 'id=3001' },
  '/package1/pages/landDetail/landDetail': { query: 'id=5101' },
  '/package3/pages/property/retrieve/retrieve': { stored: { propertylist: harvested } },
  '/package1/pages/subscribe/subscribe': { query: 'id=5101' },
  '/package1/pages/addDish/addDish': {
    query: `order_id=${bookingOf(7)}`,
  },
  '/package1/pages/applyRefund/applyRefund': {
    query: `id=${bookingOf(7)}&farmId=201&farmName=崇禾生态农场&isAddDish=0`,
    stored: { applyDishObj: { ...orderedDish, isPay: 1 } },
  },
  '/package1/pages/bookingBox/bookingBox': { query: 'farmId=201' },
  '/package1/pages/reservationDetail/reservationDetail': { query: `id=${bookingOf(7)}` },
  '/package1/pages/checkout/checkout': { query: `orderId=${bookingOf(5)}` },
  '/package1/pages/postCom/postCom': { query: `farmId=201&order_id=${bookingOf(3)}` },
  '/package1/pages/serveDetail/serveDetail': { query: `id=${dishReturns[0].order_id}` },
  '/package3/pages/restaurant/appraise': { query: 'id=201' },
  '/package1/pages/bookingInf/bookingInf': {
    query: 'tableId=6101',
    stored: { dataAll: { farmId: 201, farmName: '崇禾生态农场', ...seat } },
  },
  '/package1/pages/pay/pay': {
    stored: {
      goodsPay: [{ farm_id: 201, fram_header: '', fram_name: '崇禾生态农场', methodList: [3, 1], group: [riceLine] }],
    },
  },
  '/package1/pages/ticket/ticket': { query: 'id=201' },
  '/pages/particulars/homepage/homepage': { query: 'id=1002' },
  '/pages/particulars/article/article': { query: 'id=31001&index=0' },
  '/package1/pages/spaceDetail/spaceDetail': { query: 'id=32001&index=0' },
  '/package1/pages/videoApp/videoApp': { query: 'index=2' },
  '/package1/pages/video/video': { query: 'index=1&villageId=311' },
  '/package3/pages/community/userDetail': { query: 'id=1002' },
  '/package3/pages/farm/farm': { query: 'id=201' },
  '/package1/pages/farmers/farmers': { query: 'id=201' },
  '/package1/pages/fans/fans': { query: 'type=1&id=1002&farmId=201' },
  '/package2/pages/farmPrivilege/membership': { query: 'id=201&farmName=崇禾生态农场' },
  '/package2/pages/farmPrivilege/integral': { query: 'id=201' },
  '/package2/pages/farmPrivilege/exclusive': { query: 'id=201' },
  '/package2/pages/farmPrivilege/badgeRules': { query: 'farmName=崇禾生态农场' },
  '/package2/pages/farmPrivilege/badgeWall': { query: 'targetId=1001' },
  '/package3/pages/couponsAll/couponsPick': { query: 'q=id=8001' },
  '/manager/pages/order/history/history': { as: 'farmer' },
  '/manager/pages/order/detail/detail': {
    as: 'farmer',
    stored: {
      orderDetail: farmRecord(
        world,
        bookings.find(({ status, farm_id, remark }) => status === 1 && farm_id === 201 && remark)!,
      ),
    },
  },
  '/manager/pages/canteen/canteen': { as: 'farmer' },
  '/manager/pages/canteen/uploadMenu/uploadMenu': { as: 'farmer' },
  '/manager/pages/canteen/group/group': { as: 'farmer' },
  '/manager/pages/canteen/diningTable/diningTable': { as: 'farmer' },
  '/league/pages/audit/audit': { query: 'id=201' },
  '/league/pages/home/home': { query: 'id=201' },
  '/league/pages/application/application': { query: 'id=201&type=4' },
  '/league/pages/businessApply/businessApply': { query: 'id=203&status=2&applyId=79003' },
  '/league/pages/investmentApply/investmentApply': { query: 'id=204&status=3&applyId=79004' },
  '/league/pages/resource/resource': { query: 'farmId=201&applyId=79004' },
  '/league/pages/farmDetail/farmDetail': { query: 'id=5601&applyId=79004' },
  '/league/pages/projectDetail/projectDetail': { query: 'id=5501&applyId=79004' },
  '/manager/pages/myFarm/myFarm': { as: 'farmer' },
  '/manager/pages/edit/edit': { as: 'farmer' },
  '/manager/pages/shop/add/add': { as: 'farmer', query: 'id=66001' },
  '/manager/pages/shop/shop/shop': { as: 'farmer' },
  '/manager/pages/shop/detail/detail': { as: 'farmer' },
  '/manager/pages/record/record': { as: 'farmer' },
  '/manager/pages/project/project/project': { as: 'farmer' },
  '/manager/pages/project/myProject/myProject': { as: 'farmer' },
  '/manager/pages/model/shop/shop': { as: 'farmer' },
  '/manager/pages/model/project/project': { as: 'farmer' },
  '/manager/pages/project/add/add': { as: 'farmer', query: 'id=67001' },
  '/manager/pages/project/splitPlot/splitPlot': { as: 'farmer', query: 'id=5101&name=稻鸭共养水稻田' },
  '/monitoring/pages/area/area': { as: 'farmer' },
  '/monitoring/pages/areaSet/areaSet': {
    as: 'farmer',
    query: 'group_id=65001&name=三号稻田&location=103.6243,30.5861',
  },
  '/monitoring/pages/detail/detail': { as: 'farmer', query: 'id=65001&name=三号稻田' },
  '/monitoring/pages/facility/facility': { as: 'farmer' },
  '/monitoring/pages/monitor/monitor': { as: 'farmer', query: 'device_id=66006&name=稻田全景' },
  '/package3/pages/monitor/monitor': { query: 'id=201' },
  '/accountBook/pages/menuBookAll/menuBookAll': { as: 'farmer' },
  '/accountBook/pages/remember/remember': { as: 'farmer', query: 'account_id=78001' },
  '/accountBook/pages/category/category': {
    as: 'farmer',
    stored: {
      category: { id: [80_001], name: '种植', type: 2, month: ledgerMonth, bookId: '78001', start: '', end: '' },
    },
  },
  '/accountBook/pages/setBudget/setBudget': { as: 'farmer', query: `account_id=78001&date=${ledgerMonth}` },
  '/accountBook/pages/setBudgetChild/setBudgetChild': {
    as: 'farmer',
    query: `account_id=78001&entry_id=80001&date=${ledgerMonth}&budgetAllNum=8010-30000&fitem=${encodeURIComponent(
      JSON.stringify({
        entry_id: 80_001,
        name: '种植',
        image: '',
        level: 1,
        budget: 800_000,
        consume: 0,
        balance: 800_000,
      }),
    )}`,
  },
  '/accountBook/pages/addClassify/addClassify': {
    as: 'farmer',
    query: 'account_id=78001&cate=0&parent_id=80001&type_id=80001',
  },
  '/accountBook/pages/manageType/manageType': { as: 'farmer', query: 'account_id=78001&cate=0' },
  '/accountBook/pages/ally/ally': { as: 'farmer', query: 'id=78002' },
  '/accountBook/pages/manageBook/manageBook': { as: 'farmer' },
  '/accountBook/pages/export/export': { as: 'farmer' },
  '/package3/pages/order/saleDetail/saleDetail': { query: `id=${agreed.id}` },
  '/package3/pages/order/sendBack/sendBack': { query: `id=${agreed.id}` },
  '/package3/pages/order/scheduleDetail/scheduleDetail': { query: `id=${agreed.id}` },
  '/package3/pages/mimelist/aftersales/returned/returned': {
    query: `group_id=${applied.group_id}&id=${applied.item_id}&orderSN=2027&reapply=1`,
  },
  '/package3/pages/mimelist/aftersales/service/service': { query: `farmId=201&detailId=${applied.item_id}` },
  '/package3/pages/mimelist/aftersales/oddnumbers/oddnumbers': {
    stored: { orderDetai: { order_id: 1, detail_id: agreed.item_id, address_id: 1, address_info: { address_id: 1 } } },
  },
  '/package1/pages/farmOrderAll/farmOrder/farmOrder': { as: 'farmer' },
  '/package1/pages/farmOrderAll/shipments/shipments': { as: 'farmer', query: `log_type=3&${checked.line}` },
  '/package1/pages/farmOrderAll/remark/remark': { as: 'farmer', query: checked.line },
  '/package1/pages/farmOrderAll/logistics/logistics': { as: 'farmer', query: checked.line },
  '/package1/pages/farmOrderAll/AfterSales/AfterSales': { as: 'farmer', query: applied.line },
  '/package1/pages/farmOrderAll/refuseReturn/refuseReturn': { as: 'farmer', query: `type=1&${applied.line}` },
  '/package1/pages/farmOrderAll/refuses/refuses': { as: 'farmer', query: applied.line },
  '/package1/pages/farmOrderAll/reply/reply': { as: 'farmer', query: applied.line },
  '/package1/pages/farmOrderAll/refund/refund': { as: 'farmer', query: applied.line },
  '/package1/pages/ticketManage/ticketManage': { as: 'farmer' },
  '/package1/pages/ticketIssue/ticketIssue': { as: 'farmer' },
  '/package_country/pages/ruralColumn/index': { query: 'id=301' },
  '/package_country/pages/chatRoom/index': { query: 'villageId=301' },
  '/package_country/pages/sampleReels/index': { query: 'id=301&key=all' },
  '/package_country/pages/countryNotice/index': { query: 'villageId=301&key=all' },
  '/package_country/pages/noticePreview/index': {
    query: 'url=/images/applet_image/image/agreement/settled.pdf&title=在村里开店',
  },
  '/package_country/pages/countryAlbum/index': { query: 'id=37013&villageId=301&name=竹编老师傅' },
}
