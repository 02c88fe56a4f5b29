import { computed, reactive, ref, shallowRef } from 'vue'
import { getStore, open, setStore, takeStore, toast, withLoading } from '@/host'
import { tellFailure } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import { oneAtATime } from '@/utils/oneAtATime'
import { isSignedIn, openSignIn } from '@/utils/session'
import { useDishCart } from './dishCart'
import { hasOptions, isCombo, type CateringDish } from './dishes'
import { isToCome, readSeatForm } from './handOver'
import type { DishLine } from './lines'
import { personalCart } from './personalCart'
import { useRequiredDishes } from './requiredDishes'
import { distanceTo, loadRestaurant, type FarmCateringSettings } from './restaurant'
import type { Room } from './room'
import { isOpenNow, isToday } from './schedule'
import { useSeat } from './seat'

/** An order that friends fill together. */
export interface Sharing {
  /** Their cart is used instead of the user's own. */
  isOn: boolean
  room: Pick<Room, 'roomId' | 'isOwner' | 'source' | 'isReady'>
}

interface Place {
  farm_id: string
  /** The table at which the guests sit already. */
  scannedTable?: () => number | undefined
  /** Where a sign-in leads back to. */
  address: () => string
  sharing?: Sharing
  /** The seat has been confirmed. */
  onSeat?: () => void
  /** On a farm's page, where people order from a cart that knows no table. */
  onFarmPage?: {
    /** Those who order with friends go on at the menu page; true when this has led there. */
    leadOn: () => boolean
  }
}

/** From the first look at a restaurant's menu to the page that confirms the order. */
export function useOrdering({ farm_id, scannedTable, address, sharing, onSeat, onFarmPage }: Place) {
  const isScan = Boolean(scannedTable)
  const restaurant = shallowRef<FarmCateringSettings>()
  const state = ref<'loading' | 'failed' | 'none' | 'ready'>('loading')
  const distance = ref('')
  const farmName = ref('')

  const isShared = computed(() => Boolean(sharing?.isOn && sharing.room.roomId))
  const isGuest = computed(() => isShared.value && !sharing!.room.isOwner)
  const isConfirmed = ref(false)
  /** From the first confirmed seat on. */
  const hasStarted = ref(false)
  const isClosed = ref(false)
  const isSeatOpen = ref(false)
  const isCartOpen = ref(false)

  const seat = useSeat({
    farm_id: () => farm_id,
    restaurant: () => restaurant.value,
    onlyTable: scannedTable,
    isFixed: () => isGuest.value,
    keepsPeople: () => isScan && isShared.value && (isConfirmed.value || seat.form.goCount > 1),
  })
  const ownCart = personalCart(farm_id, () => (onFarmPage ? undefined : seat.form.tableId))
  const cart = useDishCart(() => (isShared.value ? sharing!.room.source : ownCart))
  const required = useRequiredDishes({ farm_id: () => farm_id, isScan, seat, cart })

  const leadOn = () => Boolean(onFarmPage?.leadOn())
  function signIn() {
    if (isSignedIn()) return true
    openSignIn(address())
    return false
  }

  /** Asks for the restaurant, and offers the times at which it is open unless a form names one already. */
  async function loadRestaurantSettings(isRestored = false, known?: FarmCateringSettings) {
    state.value = 'loading'
    const found = known ?? (await loadRestaurant(farm_id).catch(tellFailure))
    state.value = found ? 'ready' : found === null ? 'none' : 'failed'
    if (!found) return
    restaurant.value = found
    void distanceTo(found).then((text) => (distance.value = text))
    isClosed.value = !found.trade
    if (isScan) isClosed.value ||= !isOpenNow(found.trade_time)
    else {
      if (found.trade && !isRestored) {
        seat.offerDates()
        isClosed.value = !seat.time || !isToday(seat.day!)
      } else seat.renewDates()
      await seat.loadTableRegions()
    }
    return found
  }

  /** Opens the form for the seat: at a scanned table the one that asks how many people there are. */
  function openBookingForm() {
    if (isGuest.value || !signIn() || leadOn()) return
    isSeatOpen.value = true
    if (!seat.regions.length) void seat.loadTableRegions().catch(tellFailure) // they did not arrive before
  }

  function openCart() {
    if (!isConfirmed.value && !isScan && !isGuest.value) return openBookingForm()
    if (!leadOn()) isCartOpen.value = cart.lines.length > 0
  }

  /** Whether people can order this dish now; if not, they are led to what comes first. */
  function mayOrder(dish: Pick<CateringDish, 'cate_id' | 'is_check'>) {
    if (!restaurant.value?.trade || leadOn()) return false
    const isPlain = !isCombo(dish) && !hasOptions(dish)
    const isFree = isPlain && !onFarmPage ? hasStarted.value || isShared.value : isGuest.value
    if (isConfirmed.value || isFree) return signIn()
    openBookingForm()
    return false
  }

  async function changeDish(line: DishLine, step: number) {
    if (!signIn()) return
    const isChosen = isCombo(line.catering) || hasOptions(line.catering)
    const change = cart.change(line, step)
    await (isChosen && cart.isAdding ? withLoading(change) : change)
  }

  function confirmed() {
    isConfirmed.value = true
    hasStarted.value = true
  }

  /** The dishes that the restaurant wants are on their way into the cart. */
  let filling: Promise<unknown> | undefined
  async function settleCart() {
    await filling
    return cart.settle()
  }

  /** "直接订座" goes on to the confirmation, "继续选菜" back to the menu. */
  const confirmSeat = oneAtATime(async (isDirect: boolean) => {
    if (!seat.check()) return
    // On the menu the first confirmation fills in nothing: the guests are still to choose.
    const isFillingDue = !isConfirmed.value && (onFarmPage || hasStarted.value) && required.wantsFilling
    if (isFillingDue) filling = required.fill({ again: Boolean(onFarmPage) }).catch(tellFailure)
    confirmed()
    isClosed.value = false
    isSeatOpen.value = false
    onSeat?.()
    if (isDirect) await handOverBooking()
    await required.load()
  })

  /** Leads to the page that confirms the order, once the cart knows all that was tapped. */
  const handOverBooking = oneAtATime(async () => {
    if (!signIn()) return
    if (isScan) {
      if (!isGuest.value && !isConfirmed.value) return openBookingForm()
      if (!cart.all.length) return toast('请选择菜品')
      if (!isGuest.value) seat.offerNow()
    }
    if (!seat.check(!isScan) || leadOn()) return
    if (isShared.value && !(await sharing!.room.isReady())) return
    if (!(await withLoading(settleCart()))) return
    confirmed()
    isCartOpen.value = false
    const form = { ...seat.toBookingForm(), farmId: farm_id, farmName: farmName.value }
    if (onFarmPage) {
      const { trade_start, trade_end } = restaurant.value!
      setStore('dataAll', { ...form, open_start: trade_start || '0', open_end: trade_end || '0' })
      return open('/package1/pages/bookingInf/bookingInf')
    }
    setStore('dataAll', form)
    open('/package1/pages/bookingInf/bookingInf', {
      tableId: seat.form.tableId,
      isOnline: isScan ? 'true' : undefined,
      ...(isShared.value && {
        isCommon: 'true',
        roomId: sharing!.room.roomId,
        isRoomOwner: isGuest.value ? undefined : 'true',
      }),
    })
  })

  /** Takes over a form that another page has left; a seat whose time has passed must be confirmed anew. */
  function restore(record: object, wasConfirmed: boolean) {
    const form = readSeatForm(record)
    const isValid = isScan || isToCome(form)
    seat.fill(isValid ? form : { ...form, dates: undefined, dateArr: undefined })
    isConfirmed.value = wasConfirmed && isValid
    return isValid
  }
  /** The chosen table can't be had any more; no other is chosen in its place. */
  async function chooseTableAnew() {
    isConfirmed.value = false
    const { goCount } = seat.form
    await seat.loadTableRegions()
    Object.assign(seat.form, { tableId: 0, goCount })
    openBookingForm()
  }
  /** Takes over what a page above has left when it closed; false when that is nothing. */
  async function takeBack(key: 'keepDish' | 'keepDishTo', tableLost = chooseTableAnew) {
    const stored = takeStore(key)
    const kept = stored && isSameId(stored.farmId ?? farm_id, farm_id) ? stored : undefined
    // What was typed here stays where that page knows nothing.
    const known = Object.fromEntries(Object.entries(kept ?? {}).filter(([, value]) => value !== ''))
    if (kept) restore(known, kept.isDis)
    const isOver = !isScan && !isGuest.value && seat.form.dates.length > 0 && !isToCome(seat.form)
    if (isOver) {
      seat.offerDates()
      isConfirmed.value = false
    } else seat.renewDates()
    if (takeStore('isUpdataRegion')) await tableLost()
    else if ((kept || isOver) && (await seat.loadTableRegions()) === false) isConfirmed.value = false
    return Boolean(kept)
  }

  /** Takes the contact from what the device knows. */
  function fillContact() {
    const { mobile = '' } = getStore('user_Info') || {}
    seat.form.member_mobile ||= isScan ? '' : mobile
    seat.form.member_name ||= getStore('order_linkman') || ''
  }

  return reactive({
    farm_id,
    isScan,
    restaurant,
    state,
    distance,
    farmName,
    isShared,
    isGuest,
    isConfirmed,
    hasStarted,
    isClosed,
    isSeatOpen,
    isCartOpen,
    seat,
    cart,
    required,
    signIn,
    leadOn,
    loadRestaurantSettings,
    openBookingForm,
    openCart,
    mayOrder,
    changeDish,
    confirmed,
    confirmSeat,
    handOverBooking,
    restore,
    takeBack,
    fillContact,
  })
}
export type Ordering = ReturnType<typeof useOrdering>
