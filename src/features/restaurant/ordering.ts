import { computed, reactive, ref, shallowRef } from 'vue'
import { getStore, hideLoading, open, setStore, showLoading, toast } from '@/host'
import { tellFailure } from '@/utils/api'
import { oneAtATime } from '@/utils/oneAtATime'
import { isSignedIn, openSignIn } from '@/utils/session'
import { useDishCart } from './dishCart'
import { hasOptions, isCombo, type CateringDish } from './dishes'
import type { DishLine } from './lines'
import { personalCart, type CartSource } from './personalCart'
import { useRequiredDishes } from './requiredDishes'
import { distanceTo, loadRestaurant, type FarmCateringSettings } from './restaurant'
import { isOpenNow, isToday } from './schedule'
import { useSeat } from './seat'

/** How friends share the order, as far as ordering depends on it. */
export interface Sharing {
  /** Their cart is used instead of the user's own. */
  isOn: boolean
  isOwner: boolean
  /** Empty until the user has joined. */
  roomId: string
  source?: CartSource
  /** The owner has changed the seat. */
  seatChanged(): void
}

interface Place {
  farm_id: string
  /** The table at which the guests sit already. */
  scannedTable?: number
  /** Where a sign-in leads back to. */
  address: string
  sharing: Sharing
}

/** From the first look at a restaurant's menu to the page that confirms the order. */
export function useOrdering({ farm_id, scannedTable, address, sharing }: Place) {
  const isScan = Boolean(scannedTable)
  const restaurant = shallowRef<FarmCateringSettings>()
  const distance = ref('')
  const farmName = ref('')

  const isGuest = computed(() => sharing.isOn && Boolean(sharing.roomId) && !sharing.isOwner)
  /** The seat has been confirmed; the first time also starts the ordering. */
  const isConfirmed = ref(false)
  const hasStarted = ref(false)
  const isClosed = ref(false)
  const isSeatOpen = ref(false)
  const isCartOpen = ref(false)

  const seat = useSeat({ farm_id: () => farm_id, restaurant: () => restaurant.value })
  const ownCart = personalCart(farm_id, () => seat.form.tableId)
  const cart = useDishCart(() => (sharing.isOn && sharing.source) || ownCart)
  const required = useRequiredDishes({ farm_id: () => farm_id, isScan, seat, cart })

  function signIn() {
    if (isSignedIn()) return true
    openSignIn(address)
    return false
  }

  /** Asks for the restaurant, and offers the times at which it is open unless a form names one already. */
  async function loadRestaurantSettings(isRestored: boolean) {
    const found = await loadRestaurant(farm_id)
    if (!found) return
    restaurant.value = found
    void distanceTo(found).then((text) => (distance.value = text))
    if (isScan) return void (isClosed.value = !found.trade || !isOpenNow(found.trade_time))
    if (!isRestored && found.trade) {
      seat.offerDates()
      isClosed.value = !seat.time || !isToday(seat.day!)
    } else if (!found.trade) isClosed.value = true
    await seat.loadTableRegions()
  }

  function openBookingForm() {
    if (isGuest.value || !signIn()) return
    isSeatOpen.value = true
  }

  /** Whether people can order this dish now; if not, they are led to what comes first. */
  function mayOrder(dish: Pick<CateringDish, 'cate_id' | 'is_check'>) {
    if (!restaurant.value?.trade) return false
    const isPlain = !isCombo(dish) && !hasOptions(dish)
    const isFree = isPlain ? hasStarted.value || Boolean(sharing.isOn && sharing.roomId) : isGuest.value
    if (isConfirmed.value || isFree) return signIn()
    openBookingForm()
    return false
  }

  async function changeDish(line: DishLine, step: number) {
    if (!signIn()) return
    const isNew = !cart.findLine(line)
    if (isNew && (isCombo(line.catering) || hasOptions(line.catering))) showLoading()
    await cart.change(line, step).finally(hideLoading)
  }

  function confirmed() {
    isConfirmed.value = true
    hasStarted.value = true
  }

  /** "直接订座" goes on to the confirmation, "继续选菜" back to the menu. */
  const confirmSeat = oneAtATime(async (isDirect: boolean) => {
    if (!seat.check()) return
    const filling =
      !isConfirmed.value && required.wantsFilling && hasStarted.value ? required.fill().catch(tellFailure) : undefined
    confirmed()
    isClosed.value = false
    isSeatOpen.value = false
    sharing.seatChanged()
    if (isDirect) {
      await filling
      await handOverBooking()
    }
    await required.load()
  })

  /** Leads to the page that confirms the order, once the cart knows all that was tapped. */
  const handOverBooking = oneAtATime(async () => {
    if (!signIn()) return
    if (isScan) {
      if (!isGuest.value && !isConfirmed.value) return openBookingForm()
      if (!cart.lines.length) return toast('请选择菜品')
    }
    if (!seat.check(!isScan)) return
    showLoading()
    const isKnown = await cart.settle().finally(hideLoading)
    if (!isKnown) return
    confirmed()
    setStore('dataAll', { ...seat.toBookingForm(), farmId: farm_id, farmName: farmName.value })
    isCartOpen.value = false
    open('/package1/pages/bookingInf/bookingInf', {
      tableId: seat.form.tableId,
      isOnline: isScan ? 'true' : undefined,
      isCommon: sharing.isOn ? 'true' : undefined,
      roomId: sharing.isOn ? sharing.roomId : undefined,
      isRoomOwner: sharing.isOn && sharing.isOwner ? 'true' : undefined,
    })
  })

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
    distance,
    farmName,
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
    loadRestaurantSettings,
    openBookingForm,
    mayOrder,
    changeDish,
    confirmSeat,
    handOverBooking,
    fillContact,
  })
}
export type Ordering = ReturnType<typeof useOrdering>
