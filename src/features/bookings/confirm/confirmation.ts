import { computed, onBeforeUnmount, reactive, ref, shallowRef, watch } from 'vue'
import { handOverKeys, mealTime } from '@/features/restaurant/handOver'
import type { CateringCartLine } from '@/features/restaurant/lines'
import { loadPersonalCart } from '@/features/restaurant/personalCart'
import { loadRequiredDishPlans, missingNames } from '@/features/restaurant/plans'
import {
  distanceTo,
  loadRestaurant,
  type CateringRules,
  type FarmCateringSettings,
} from '@/features/restaurant/restaurant'
import { contactFaults, useSeat } from '@/features/restaurant/seat'
import {
  alert,
  decide,
  getStore,
  handed,
  leave,
  leavePages,
  onShow,
  pageQuery,
  remember,
  removeStore,
  replace,
  setStore,
  switchTab,
  tellAll,
  toast,
  toastThen,
  usePage,
  type WeChatPayParams,
  withLoading,
} from '@/host'
import { usePay, usePaymentChoice } from '@/records/payment'
import { apiRequest, ask, submit, unnamed } from '@/utils/api'
import { HandledError } from '@/utils/failures'
import { passes } from '@/utils/forms'
import { isSameId } from '@/utils/ids'
import { sum } from '@/utils/money'
import { oneAtATime } from '@/utils/oneAtATime'
import { useRecord } from '@/utils/record'
import { sendOnce, type Deed } from '@/utils/sendOnce'
import { sameUser } from '@/utils/session'
import { loadBooking, type BookingRecord } from '../bookingRecord'
import { bookingDeed, cateringData, myBookings } from './order'
import { useSharedOrder } from './sharedOrder'

/** The last step to a table and its dishes, or to more dishes during a meal. */
export function useConfirmation() {
  const { tableId, isOnline, order_id, isCommon, roomId } = pageQuery()
  const isAtTable = Boolean(isOnline)
  const isAdding = Boolean(order_id)
  const isShared = isCommon === 'true' && Boolean(roomId)
  const given = handed('dataAll')
  const added = handed('setArr')
  const farm_id = given?.farmId ?? ''

  const restaurant = shallowRef<FarmCateringSettings>()
  /** The rules of the meal to which dishes are added. */
  const orderRules = shallowRef<CateringRules>()
  const rules = computed(
    () => orderRules.value ?? (isAtTable ? restaurant.value?.seting_scan : restaurant.value?.seting_reservation),
  )
  const distance = ref('')
  const lines = ref<CateringCartLine[]>([])
  const total = computed(() => sum(lines.value.map((line) => line.total * line.count)))
  const payment = usePaymentChoice({ amount: () => total.value })

  const seat = useSeat({ farm_id: () => farm_id, restaurant: () => restaurant.value, isFixed: () => true })
  const shared = useSharedOrder({ farm_id, seat, isOn: isShared, checkSeat, isPaying: () => order.busy })
  const isGuest = computed(() => isShared && !shared.room.isOwner)
  watch(
    () => shared.room.lines,
    (found) => (lines.value = found),
  )
  seat.fill(given)
  seat.fill({ tableId })
  remember('seat', seat.form)

  /** Nothing more can be ordered here. */
  const isDone = ref(false)
  const isPlaced = ref(false)
  remember('isPlaced', isPlaced) // so that the page comes back, to tell it
  /** A booking whose payment did not go through. */
  const unpaid = ref<number>()
  remember('unpaid', unpaid)
  let isLeft = false

  function chooseTableAnew(message: string) {
    isDone.value = true
    setStore('isUpdataRegion', [])
    toastThen(message, leave)
  }

  /** Whether the chosen table can still be had; it can't be looked up while there is no network. */
  async function checkSeat() {
    const isFree = await seat.loadTableRegions()
    const isHeld = isDone.value || isGuest.value // by the order that was made here, or by a friend's
    if (isFree === false && !isHeld) chooseTableAnew('餐桌已被停用或已预订')
    return isFree !== undefined
  }
  async function loadSeat() {
    const found = await loadRestaurant(farm_id)
    if (!found) return false
    restaurant.value = found
    void distanceTo(found).then((text) => (distance.value = text))
    return checkSeat()
  }
  async function loadDishes() {
    const found = await loadPersonalCart(farm_id)
    if (found) lines.value = found
    return Boolean(found)
  }
  /** What has been added to the meal before. */
  let additions: number[] = []
  async function loadMeal() {
    lines.value = added ?? []
    const order = await loadBooking(order_id, { tell: 'always' })
    orderRules.value = order?.order_seting
    additions = order?.additional.map(({ detail_id }) => detail_id) ?? []
    return Boolean(order)
  }

  /** Nothing is ordered before all of it is known. */
  const record = useRecord(async () => {
    if (isShared && !(await shared.enter(roomId!))) return
    const parts = await Promise.all(isAdding ? [loadMeal()] : [loadSeat(), isShared || loadDishes()])
    if (!parts.every(Boolean)) throw new HandledError('refused')
    return true
  })
  const isReady = record.found
  if (given) void record.load()
  else if (usePage().isRestored) toastThen('刚才的预订已经提交', () => replace(myBookings.address))
  else toastThen('数据加载失败，请重新选择', leave)
  onShow(payment.loadWallet)

  /** The missing dishes that will be ordered at the table. */
  let later = ''
  /** Without the dishes that a restaurant wants for this many guests it ends no meal: false when they are to be chosen first. */
  async function hasRequired() {
    const plans = lines.value.length
      ? await withLoading(loadRequiredDishPlans(farm_id).catch(() => undefined))
      : undefined
    const portionsOf = (id: number) =>
      sum(lines.value.map(({ catering_id, count }) => (catering_id === id ? count : 0)))
    const visit = { isScan: isAtTable, region_id: seat.table?.region_id, people: seat.form.goCount, portionsOf }
    const names = missingNames(plans ?? [], visit)
    if (!names || names === later) return true
    const message = `${visit.people}人用餐，餐厅要求再点${names}。没有点够，用餐后不能结账。`
    const goesBack = await decide('提示', message, '去加菜', '到店再点')
    if (goesBack) await leave()
    if (goesBack === false) later = names
    return goesBack === false
  }

  const contact = () => {
    const { user_name = '', mobile = '' } = getStore('user_Info') || {}
    return isAtTable
      ? { member_name: user_name, mobile }
      : { member_name: seat.form.member_name, mobile: seat.form.member_mobile }
  }

  function booking() {
    const { goCount: member_number, disRemark: remark, genderCurrent, tableId: table_id } = seat.form
    return {
      farm_id: Number(farm_id),
      total: total.value,
      ...contact(),
      member_sex: isAtTable ? 1 : genderCurrent + 1,
      dinner_time: mealTime(seat.form),
      member_number,
      table_id,
      remark,
      catering_data: dishes(),
      pay_info: payment.payInfo(),
      type: isAtTable ? 1 : 0,
      shopping_users: shared.members(),
    }
  }

  function isOrderable() {
    if (!isAtTable && !passes(contactFaults(seat.form))) return false
    if (seat.table) return true
    chooseTableAnew('缺少餐桌信息')
    return false
  }

  /** Says what the server has against the order, and leads back to where it can be changed. */
  function refused(message: string, pages = 1) {
    isDone.value = true
    toastThen(message || '没有下单成功，请重新选择', () => leavePages(pages))
  }

  const { mayPay, wechatPay } = usePay()
  async function pay(params?: WeChatPayParams | never[]) {
    if (!params || Array.isArray(params) || payment.channel !== 1) return true
    const isPaid = (await wechatPay(params)) === 1
    if (!isPaid) toast('支付失败', { icon: 'error' })
    return isPaid
  }

  function finished(message: string) {
    isDone.value = isPlaced.value = true
    toastThen(message, () => switchTab('/pages/mine/mine'), { icon: 'success' })
  }

  /** Nobody can pay for it once this page is gone. */
  async function dropUnpaid() {
    if (!unpaid.value || !(await submit('/api/cateringOrderDel', { order_id: unpaid.value }, { tell: 'refusals' })))
      return
    removeStore('ownTable')
    toast('未支付的预订已取消')
  }

  /** Cancels a booking, for another one; false when it may be paid by now. One that is still unpaid ends by itself. */
  async function giveUp(order_id: number) {
    const { code, message } = await apiRequest('/api/cateringOrderDel', { order_id }, { tell: 'never' })
    if (code === 200) {
      removeStore('ownTable')
      return true
    }
    const isUnpaid = (await loadBooking(order_id).catch(console.error))?.pay_status === 0
    if (!isUnpaid && message) toast(message)
    return isUnpaid
  }

  /** The booking that was not paid holds the table, so that goes before another is made; false when it leads elsewhere. */
  async function freeTable() {
    if (unpaid.value && !(await withLoading(giveUp(unpaid.value)))) {
      isDone.value = true
      await replace(myBookings.address)
      return false
    }
    unpaid.value = undefined
    return true
  }

  /** A phone may close the app while WeChat is open, so it is under way until it is paid; if it isn't, all stays here. */
  const sendAndPay = <Reply extends { isPaid: boolean }>(deed: Deed, send: () => Promise<Reply>) =>
    sendOnce({ ...deed, replacesPage: true }, send, ({ isPaid }) => isPaid)

  async function bookAndPay() {
    const wanted = booking()
    const reply = await withLoading(apiRequest('/api/cateringOrderAdd', wanted, { tell: 'never' }))
    if (reply.code !== 200) return { ...reply, isPaid: false }
    if (!reply.data?.order_id) throw unnamed()
    setStore('ownTable', { table_id: wanted.table_id, dinner_time: wanted.dinner_time })
    const isPaid = await pay(reply.data.payment)
    if (!isPaid) unpaid.value = reply.data.order_id // without an answer it may be paid
    return { ...reply, isPaid }
  }

  /** What has been ordered must not wait in the cart, and friends hear that the order is made. */
  async function clearUp(ordered: CateringCartLine[]) {
    const late = await shared.close(ordered)
    const ids = ordered.flatMap(({ shopping_cart_id }) => shopping_cart_id ?? [])
    if (ids.length)
      void submit('/api/ma/cateringShoppingCart/delete', { ids }, { tell: 'refusals' }).catch(console.error)
    handOverKeys.forEach(removeStore)
    if (late.length) await alert('提示', `好友后来点的还没有下单：${late.join('、')}。到店后可以用“追加服务”加上`)
  }

  /** Looks among the bookings for one whose answer got lost; one that is still to be paid ends by itself. */
  async function wasPlaced() {
    const { farm_id, dinner_time, member_number } = booking()
    const found = await ask('/api/cateringOrderListV2', { current_page: 0, page_size: 10 })
    const isSame = (one: BookingRecord) =>
      isSameId(one.farm_id, farm_id) && one.dinner_time === dinner_time && one.member_number === member_number
    return found?.list?.some(
      (one) => isSame(one) && (one.status ?? 0) < 2 && (one.pay_status || rules.value?.pay !== 1),
    )
  }

  async function placeBooking() {
    if (!isOrderable()) return
    const ordered = lines.value
    const reply = await sendAndPay(myBookings, bookAndPay)
    if (!reply) {
      isDone.value = true
      if (await wasPlaced().catch(console.error)) await clearUp(ordered)
      return
    }
    const { code, data, message, isPaid } = reply
    if (code !== 200 || !data) {
      setStore(data?.errCode === 1 ? 'isUpdataRegion' : 'bookingSetArr', [])
      if (code === 403 && isShared) await shared.removeDishes(data?.catering_id)
      return refused(message)
    }
    if (!isPaid) return isLeft ? dropUnpaid() : shared.refresh()
    isDone.value = isPlaced.value = true
    setStore('bookOrderId', data.order_id)
    await clearUp(ordered)
    finished('下单成功')
  }

  async function addAndPay() {
    const body = {
      order_id: Number(order_id),
      catering_data: dishes(),
      remarks: seat.form.disRemark,
      pay_info: payment.payInfo(),
    }
    const reply = await withLoading(apiRequest('/api/orderDetailAdd', body, { tell: 'never' }))
    return { ...reply, isPaid: reply.code === 200 && (await pay(reply.data?.additionalPay)) }
  }

  async function addDishes() {
    setStore('addedBefore', additions)
    const reply = await sendAndPay(bookingDeed('加菜', order_id), addAndPay)
    if (!reply) {
      isDone.value = true
      return setStore('addedBefore', additions) // whoever has gone back meanwhile may have looked too early
    }
    removeStore('addedBefore')
    if (reply.code !== 200) return refused(reply.message, 2)
    if (!reply.isPaid) return
    tellAll('dishesAdded')
    setStore('bookOrderIdTo', order_id!)
    handOverKeys.forEach(removeStore)
    finished('加菜成功')
  }

  /** What is about to be ordered. */
  const dishes = () => cateringData(lines.value, isAdding)
  const order = oneAtATime(async () => {
    if (isGuest.value) return toast('请等待好友提交订单~')
    if (isDone.value || !isReady.value) return
    const agreed = dishes()
    if (payment.channel !== 1 && !payment.isCovered && rules.value?.pay === 1)
      return toast('余额不足', { icon: 'error' })
    if (!isAdding && !(await hasRequired())) return
    if (!(await mayPay(rules.value?.pay === 1 ? total.value : 0, `restaurant ${farm_id}`))) return
    if (isAdding) return addDishes()
    if (!(await freeTable()) || !(await shared.isReady())) return
    if (dishes() !== agreed) return toast('好友更新了菜品，请确认后再提交') // they choose on meanwhile
    await placeBooking()
  })

  const isTheirs = sameUser()
  // Before the menu shows again, which takes it over.
  onBeforeUnmount(() => {
    isLeft = true
    if (!order.busy) void dropUnpaid().catch(console.error)
    if (!given || isAdding || !isTheirs() || (isShared ? !shared.isKnown() : isPlaced.value)) return
    const form = { ...seat.toRecord(), isDis: Boolean(seat.form.tableId), farmId: farm_id }
    setStore('keepDish', form)
    setStore('keepDishTo', form)
  })

  const shown = reactive({
    isAtTable,
    isAdding,
    isGuest,
    shared,
    farmName: computed(() => (isAdding ? given?.farmName : restaurant.value?.name) ?? ''),
    restaurant,
    distance,
    rules,
    lines,
    total,
    payment,
    seat,
    isReady,
    isDone,
    freeTable,
    hasRequired,
    order,
  })
  return { record, order: shown }
}
