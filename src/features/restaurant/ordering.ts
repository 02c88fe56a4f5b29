import { computed, reactive, ref, shallowRef } from 'vue'
import { open, remember, setStore, toast, withLoading } from '@/host'
import { tellFailure } from '@/utils/failures'
import { oneAtATime } from '@/utils/oneAtATime'
import { isSignedIn, openSignIn } from '@/utils/session'
import { useDishCart } from './dishCart'
import { hasOptions, isCombo, type CateringDish } from './dishes'
import type { DishLine } from './lines'
import { personalCart, type Party } from './personalCart'
import { useRequiredDishes } from './requiredDishes'
import { distanceTo, loadRestaurant, type FarmCateringSettings } from './restaurant'
import { hasTimesToday } from './schedule'
import { useSeat } from './seat'
import { useSeatHandOver } from './seatHandOver'
import { useStand, type Stand } from './stand'

interface Place {
  farm_id: string
  /** The table at which the guests sit already. */
  table?: { id?: number }
  /** Where a sign-in leads back to. */
  address: () => string
  /** The room that can be joined. */
  friends?: Party
  /** The seat has been confirmed. */
  onSeat?: () => void
  /** On a farm's page, where people order from a cart that knows no table. */
  onFarmPage?: {
    /** Those who order with friends go on at the menu page; true when this has led there. */
    leadOn: () => boolean
  }
}

/** From the first look at a restaurant's menu to the page that confirms the order. */
export function useOrdering({ farm_id, table, address, friends, onSeat, onFarmPage }: Place) {
  const isScan = Boolean(table)
  const restaurant = shallowRef<FarmCateringSettings>()
  const distance = ref('')
  const farmName = ref('')
  const isSeatOpen = ref(false)
  const isCartOpen = ref(false)

  const guest = useStand()
  const { stand, isAt, setStand, isServing, isServed, hasSeat, hadSeat, sitDown } = guest
  const lookUpStand = (find: () => Promise<Stand>) =>
    guest.lookUpStand(find).then(() => void (isSeatOpen.value &&= isServing())) // it may be back after a reload

  const seat = useSeat({
    farm_id: () => farm_id,
    restaurant: () => restaurant.value,
    onlyTable: () => (stand.value.at === 'menu' && stand.value.isTaken ? undefined : table?.id),
    isFixed: () => Boolean(friends?.roomId && !friends.isOwner),
    keepsPeople: () => isScan && isAt('room'),
  })
  const { keepContact, ...handedOver } = useSeatHandOver({
    farm_id,
    isScan,
    seat,
    guest,
    isOwner: () => party.value.isOwner,
    openBookingForm,
  })
  remember('isSeatOpen', isSeatOpen)

  const alone = personalCart(farm_id, () => (onFarmPage ? undefined : seat.form.tableId))
  const party = computed<Party>(() => (isAt('room') ? friends! : alone))
  const cart = useDishCart(() => party.value)
  const required = useRequiredDishes({ farm_id: () => farm_id, isScan, seat, cart })

  const leadOn = () => Boolean(onFarmPage?.leadOn())
  function signIn() {
    if (isSignedIn()) return true
    openSignIn(address())
    return false
  }

  /** Gets to know the restaurant; answers only where that is the end of it. */
  async function checkRestaurant(known?: FarmCateringSettings): Promise<Stand | undefined> {
    const found = known ?? (await loadRestaurant(farm_id))
    if (!found) return { at: found === null ? 'none' : 'failed' }
    restaurant.value = found
    void distanceTo(found).then((text) => (distance.value = text))
    if (!found.trade) return { at: 'shut' }
  }

  /** Opens the form for the seat: at a scanned table the one that asks how many people there are. */
  async function openBookingForm() {
    if (!(await isServed()) || !party.value.isOwner || (!isScan && !signIn()) || leadOn()) return
    isSeatOpen.value = true
    if (!seat.regions.length) void seat.loadTableRegions().catch(tellFailure) // they did not arrive before
  }

  async function openCartSheet() {
    if (!(await isServed())) return
    if (!hasSeat.value && !isScan && party.value.isOwner) return openBookingForm()
    if (!leadOn()) isCartOpen.value = cart.lines.length > 0
  }

  /** Whether people can order this dish now; if not, they are led to what comes first. */
  async function mayOrder(dish: Pick<CateringDish, 'cate_id' | 'is_check'>) {
    if (!(await isServed()) || leadOn()) return false
    const isPlain = !isCombo(dish) && !hasOptions(dish)
    const isFree = isPlain && !onFarmPage ? hadSeat() : !party.value.isOwner
    if (hasSeat.value || isFree) return signIn()
    void openBookingForm()
    return false
  }

  async function changeDishQuantity(line: DishLine, step: number) {
    if (!signIn() || !(await isServed())) return // a choice may be back before the cart is
    const isChosen = isCombo(line.catering) || hasOptions(line.catering)
    const change = cart.change(line, step)
    await (isChosen && cart.isAdding ? withLoading(change) : change)
  }

  /** The dishes that the restaurant wants are on their way into the cart. */
  let filling: Promise<unknown> | undefined
  async function settleCart() {
    await filling
    return cart.settle()
  }

  /** "直接订座" goes on to the confirmation, "继续选菜" back to the menu. */
  const confirmSeat = oneAtATime(async (isDirect: boolean) => {
    if (!(await seat.settle()) || !seat.check()) return
    // On the menu the first confirmation fills in nothing: the guests are still to choose.
    const isFillingDue = !hasSeat.value && (onFarmPage || hadSeat()) && required.wantsFilling
    if (isFillingDue) filling = required.fill({ again: Boolean(onFarmPage) }).catch(tellFailure)
    sitDown()
    isSeatOpen.value = false
    keepContact()
    onSeat?.()
    if (isDirect) await handOverBooking()
    await required.load()
  })

  /** Leads to the page that confirms the order, once the cart knows all that was tapped. */
  const handOverBooking = oneAtATime(async () => {
    if (!signIn() || !(await isServed())) return
    const { isOwner, roomId } = party.value
    if (isScan) {
      if (isOwner && !hasSeat.value) return openBookingForm()
      if (!cart.all.length) return toast('请选择菜品')
      if (isOwner) seat.offerNow()
    }
    if (!seat.check(!isScan) || leadOn() || !(await party.value.isReady())) return
    if (!(await withLoading(settleCart()))) return
    if (isOwner) sitDown()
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
      ...(roomId && { isCommon: 'true', roomId, isRoomOwner: isOwner ? 'true' : undefined }),
    })
  })

  return reactive({
    ...handedOver,
    farm_id,
    isScan,
    restaurant,
    distance,
    farmName,
    stand,
    party,
    hasSeat,
    /** It is open on other days only, or has no time left today. */
    isResting: computed(() => isAt('menu') && !isScan && !hadSeat() && !hasTimesToday(restaurant.value!.trade_time)),
    /** Of the button that ends the choice. */
    doneText: computed(() => ((party.value.roomId ? party.value.isOwner : !isScan) ? '确认预订' : '选好了')),
    isSeatOpen,
    isCartOpen,
    seat,
    cart,
    required,
    isServing,
    setStand,
    lookUpStand,
    checkRestaurant,
    sitDown,
    signIn,
    leadOn,
    openBookingForm,
    openCartSheet,
    mayOrder,
    changeDishQuantity,
    confirmSeat,
    handOverBooking,
  })
}
export type Ordering = ReturnType<typeof useOrdering>
