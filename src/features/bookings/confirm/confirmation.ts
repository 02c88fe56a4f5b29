/*
 * Runs the page that confirms an order, whether a table is booked ahead, dishes are ordered at the
 * table, friends order in a room, or dishes are added to a meal. The data handed over by the page
 * before fills the seat form, and `record` then loads the restaurant and dishes, or the booking
 * that is added to. `order` passes a chain of checks before anything is sent. `isDone`, shared
 * with `outcome`, blocks further orders once one has ended here.
 */
import { computed, onBeforeUnmount, reactive, ref, shallowRef, watch } from 'vue'
import type { CateringCartLine } from '@/features/restaurant/lines'
import { loadPersonalCart } from '@/features/restaurant/personalCart'
import { distanceTo, loadRestaurant, type FarmCateringSettings } from '@/features/restaurant/restaurant'
import { contactFaults, useSeat } from '@/features/restaurant/seat'
import { mealTime } from '@/features/restaurant/seatForm'
import {
  getStore,
  handed,
  onShow,
  pageQuery,
  remember,
  replace,
  setStore,
  toast,
  toastThen,
  useLeave,
  usePage,
} from '@/host'
import { usePaymentChoice } from '@/records/payment'
import { HandledError } from '@/utils/failures'
import { passes } from '@/utils/forms'
import { sum } from '@/utils/money'
import { oneAtATime } from '@/utils/oneAtATime'
import { useRecord } from '@/utils/record'
import { sameUser } from '@/utils/session'
import { useAddedDishes } from './addedDishes'
import { cateringData, myBookings, type NewBooking } from './order'
import { useOutcome } from './outcome'
import { usePlacing } from './placing'
import { useRequiredQuestion } from './requiredQuestion'
import { useSharedOrder } from './sharedOrder'
import { useUnpaidBooking } from './unpaidBooking'

/** The last step to a table and its dishes, ahead, at the table or with friends, or to more dishes during a meal. */
export function useConfirmation() {
  const leave = useLeave()
  const { tableId, isOnline, order_id, isCommon, roomId } = pageQuery()
  const isAtTable = Boolean(isOnline)
  const isShared = isCommon === 'true' && Boolean(roomId)
  const given = handed('dataAll')
  const farm_id = given?.farmId ?? ''

  const lines = ref<CateringCartLine[]>([])
  // In fen: two portions at 1800 and one at 500 give 2 * 1800 + 500 = 4100.
  const total = computed(() => sum(lines.value.map((line) => line.total * line.count)))
  const payment = usePaymentChoice({ amount: () => total.value })
  const outcome = useOutcome(payment)
  const { isDone } = outcome

  const restaurant = shallowRef<FarmCateringSettings>()
  const distance = ref('')
  const seat = useSeat({ farm_id: () => farm_id, restaurant: () => restaurant.value, isFixed: () => true })
  // `order` is declared further down, so `isPaying` may be called only after the setup has passed
  // that line; an earlier call would throw.
  const shared = useSharedOrder({ farm_id, seat, isOn: isShared, checkSeat, isPaying: () => order.busy })
  const isGuest = computed(() => isShared && !shared.room.isOwner)
  // In a room the dishes come from here and not from the personal cart; each new list replaces the
  // whole of `lines`.
  watch(
    () => shared.room.lines,
    (found) => (lines.value = found),
  )
  seat.fill(given)
  seat.fill({ tableId })
  remember('seat', seat.form)

  const unpaid = useUnpaidBooking({ isOrdering: () => order.busy, isDone })
  const hasRequired = useRequiredQuestion({ farm_id, isAtTable, lines, seat })
  const place = usePlacing({ shared, outcome, unpaid })
  const addition = order_id
    ? useAddedDishes(order_id, { lines, remark: () => seat.form.disRemark, payment, outcome })
    : undefined
  // Undefined until the booking or the restaurant is loaded, and until then `isPaidAhead` is
  // false.
  const rules = computed(() => {
    if (addition) return addition.rules.value
    return isAtTable ? restaurant.value?.seting_scan : restaurant.value?.seting_reservation
  })
  const isPaidAhead = computed(() => rules.value?.pay === 1)

  function chooseTableAnew(message: string) {
    // Set before leaving, so that no order starts meanwhile and a later check of the table doesn't
    // report it a second time.
    isDone.value = true
    setStore('isUpdataRegion', [])
    toastThen(message, leave)
  }

  /** Whether the chosen table can still be had; it can't be looked up while there is no network. */
  async function checkSeat() {
    const isFree = await seat.loadTableRegions()
    const isHeld = isDone.value || isGuest.value // by the order that was made here, or by a friend's
    if (isFree === false && !isHeld) chooseTableAnew('餐桌已被停用或已预订')
    // A taken table still gives true, as the lookup itself worked and `chooseTableAnew` has dealt
    // with it; only a failed lookup makes loading fail.
    return isFree !== undefined
  }
  async function loadSeat() {
    const found = await loadRestaurant(farm_id)
    if (!found) return false
    restaurant.value = found
    // Not awaited, so that a slow position doesn't hold up the page; the distance appears when it
    // is known.
    void distanceTo(found).then((text) => (distance.value = text))
    return checkSeat()
  }
  async function loadDishes() {
    const found = await loadPersonalCart(farm_id)
    if (found) lines.value = found
    return Boolean(found)
  }

  /** Nothing is ordered before all of it is known. */
  const record = useRecord(async () => {
    // When entering the room leads away, the loader ends without a record and without an error,
    // since the notice has already told why.
    if (isShared && !(await shared.enter(roomId!))) return
    // An addition needs neither the seat nor the cart. In a room, `true` stands in for the dishes,
    // which the watcher above delivers.
    const parts = await Promise.all(addition ? [addition.load()] : [loadSeat(), isShared || loadDishes()])
    if (!parts.every(Boolean)) throw new HandledError('refused')
    return true
  })
  const isReady = record.found
  // With nothing handed over the record is never loaded here, so `order` stops at its check of
  // `isReady`.
  if (given) void record.load()
  else if (usePage().isRestored) toastThen('刚才的预订已经提交', () => replace(myBookings.address))
  else toastThen('数据加载失败，请重新选择', leave)
  onShow(payment.loadWallet)

  const contact = () => {
    const { user_name = '', mobile = '' } = getStore('user_Info') || {}
    return isAtTable
      ? { member_name: user_name, mobile }
      : { member_name: seat.form.member_name, mobile: seat.form.member_mobile }
  }

  function booking(): NewBooking {
    const { goCount: member_number, disRemark: remark, genderCurrent, tableId: table_id } = seat.form
    return {
      farm_id: Number(farm_id),
      total: total.value,
      ...contact(),
      member_sex: isAtTable || !genderCurrent ? 1 : 2,
      dinner_time: mealTime(seat.form),
      member_number,
      table_id,
      remark,
      catering_data: cateringData(lines.value),
      pay_info: payment.payInfo(),
      type: isAtTable ? 1 : 0,
      shopping_users: shared.members(),
    }
  }

  // Contact fields are checked only for a booking ahead, because at the table `contact` takes name
  // and phone from the stored user and not from the form.
  function isOrderable() {
    if (!isAtTable && !passes(contactFaults(seat.form))) return false
    if (seat.table) return true
    chooseTableAnew('缺少餐桌信息')
    return false
  }

  const order = oneAtATime(async () => {
    if (isGuest.value) return toast('请等待好友提交订单~')
    if (isDone.value || !isReady.value) return
    // The dishes as text, to be compared after the waits below. If a friend raises a count from 1
    // to 2 meanwhile, `number` and `total` in the text differ and nothing is sent.
    const agreed = cateringData(lines.value)
    if (payment.channel !== 1 && !payment.isCovered && isPaidAhead.value) return toast('余额不足', { icon: 'error' })
    if (!addition && !(await hasRequired())) return
    // Asks for the amount that is due now: with a total of 4100 that is 4100 when the rules want
    // payment ahead, otherwise 0.
    if (!(await outcome.mayPay(isPaidAhead.value ? total.value : 0, `restaurant ${farm_id}`))) return
    if (addition) return addition.order()
    // An addition has left by now, as it takes no new table. An earlier unpaid booking is dealt
    // with first, and the room is asked only if that succeeds.
    if (!(await unpaid.freeTable()) || !(await shared.isReady())) return
    if (cateringData(lines.value) !== agreed) return toast('好友更新了菜品，请确认后再提交') // they choose on meanwhile
    if (isOrderable()) await place(booking(), lines.value, isPaidAhead.value)
  })

  const isTheirs = sameUser()
  // Before the menu shows again, which takes it over.
  onBeforeUnmount(() => {
    // Keeps the seat only for the same user and a new order. Alone, that ends once the order is
    // placed; in a room, it starts once the room's seat has filled the form.
    if (!given || addition || !isTheirs() || (isShared ? !shared.isKnown() : outcome.isPlaced.value)) return
    const form = { ...seat.toRecord(), isDis: Boolean(seat.form.tableId), farmId: farm_id }
    setStore('keepDish', form)
    setStore('keepDishTo', form)
  })

  // `reactive` unwraps the refs, so the page reads `order.total` as a plain number that stays up
  // to date.
  const shown = reactive({
    isAtTable,
    isAdding: Boolean(addition),
    isGuest,
    shared,
    farmName: computed(() => (addition ? given?.farmName : restaurant.value?.name) ?? ''),
    restaurant,
    distance,
    rules,
    isPaidAhead,
    lines,
    total,
    payment,
    seat,
    isReady,
    isDone,
    freeTable: unpaid.freeTable,
    hasRequired,
    order,
  })
  return { record, order: shown }
}
