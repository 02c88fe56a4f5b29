import { computed, reactive, ref, shallowRef } from 'vue'
import { getStore, open, remember, setStore, takeStore, toast, withLoading } from '@/host'
import { tellFailure } from '@/utils/failures'
import { isSameId } from '@/utils/ids'
import { oneAtATime } from '@/utils/oneAtATime'
import { isSignedIn, openSignIn } from '@/utils/session'
import { useDishCart } from './dishCart'
import { hasOptions, isCombo, type CateringDish } from './dishes'
import { isToCome, readSeatForm } from './handOver'
import type { DishLine } from './lines'
import { personalCart, type Party } from './personalCart'
import { useRequiredDishes } from './requiredDishes'
import { distanceTo, loadRestaurant, type FarmCateringSettings } from './restaurant'
import { hasTimesToday } from './schedule'
import { useSeat } from './seat'

/** Where a guest stands on the way to a meal. */
export type Stand =
  /** That is being looked up, or the page is about to close: nothing can be ordered, and taps wait. */
  | { at: 'door' }
  /** There is no restaurant, or it did not arrive. */
  | { at: 'none' | 'failed' }
  /** Nobody can order here, which is said over the whole page. */
  | { at: 'barred'; why: string; /** Others have booked the table. */ isTaken?: boolean }
  /** The restaurant doesn't trade, or not at this hour for those who sit there. */
  | { at: 'shut' }
  /** Looks around; the first dish asks for the seat. */
  | {
      at: 'menu'
      /** Others have the scanned table. */ isTaken?: boolean
      /** There was a seat before. */ hadSeat?: boolean
    }
  /** Orders alone. */
  | { at: 'seat' }
  /** Orders with friends. Who owns the room may still lack a seat. */
  | { at: 'room'; hasSeat: boolean }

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

  const stand = shallowRef<Stand>({ at: 'door' })
  const isAt = (...places: Stand['at'][]) => places.includes(stand.value.at)
  const setStand = (next: Stand) => void (stand.value = next)
  let looking: Promise<void> | undefined
  /** Finds out where the guest stands; a look-up that fails leads to another try. */
  function lookUpStand(find: () => Promise<Stand>) {
    setStand({ at: 'door' })
    return (looking = find()
      .catch((error: unknown): Stand => {
        tellFailure(error)
        return { at: 'failed' }
      })
      .then((end) => {
        setStand(end)
        isSeatOpen.value &&= isServing() // after a reload
      }))
  }
  const isServing = () => isAt('menu', 'seat', 'room')
  /** Whether somebody can order here, once that is known. */
  async function isServed() {
    if (isAt('door') && looking) await withLoading(looking)
    return isServing()
  }

  const hasSeat = computed(() => isAt('seat') || (stand.value.at === 'room' && stand.value.hasSeat))
  const hadSeat = () => isAt('room') || (stand.value.at === 'menu' && stand.value.hadSeat)
  const sitDown = () => setStand(isAt('room') ? { at: 'room', hasSeat: true } : { at: 'seat' })
  /** Whoever loses the seat stays in the room. */
  function loseSeat() {
    if (hasSeat.value) setStand(isAt('room') ? { at: 'room', hasSeat: false } : { at: 'menu', hadSeat: true })
  }

  const seat = useSeat({
    farm_id: () => farm_id,
    restaurant: () => restaurant.value,
    onlyTable: () => (stand.value.at === 'menu' && stand.value.isTaken ? undefined : table?.id),
    isFixed: () => Boolean(friends?.roomId && !friends.isOwner),
    keepsPeople: () => isScan && isAt('room'),
  })
  /** When the phone has closed the app meanwhile, the form comes back as it was, and confirmed if it was. */
  const wasSeated = ref(false)
  const isBack = remember('seat', seat.form)
  const isSeated = () => hasSeat.value || (isAt('door', 'failed') && wasSeated.value)
  remember('isSeated', computed({ get: isSeated, set: (was) => (wasSeated.value = was) }))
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

  /** Takes over a form; without a time that is still to come it offers the next ones. */
  function fillSeatForm(record: object) {
    const form = readSeatForm(record)
    const isValid = isScan || isToCome(form)
    seat.fill(isValid ? form : { ...form, dates: undefined, dateArr: undefined })
    if (!isValid) seat.offerDates()
    return isValid
  }
  /** Whether a form that another page has filled in still holds: its table may be gone by now. */
  async function resumeSeat(record: object): Promise<Stand> {
    const isValid =
      fillSeatForm(isBack ? seat.form : record) && (isBack ? wasSeated.value : Boolean(seat.form.member_name))
    const isFree = (await seat.loadTableRegions()) !== false
    return { at: isValid && isFree ? 'seat' : 'menu' }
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
    setStore('order_linkman', seat.form.member_name)
    setStore('order_gender', seat.form.genderCurrent)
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

  /** The chosen table can't be had any more; no other is chosen in its place. */
  async function chooseTableAnew() {
    loseSeat()
    const { goCount } = seat.form
    await seat.loadTableRegions()
    Object.assign(seat.form, { tableId: 0, goCount })
    return openBookingForm()
  }
  /** Takes over what a page above has left when it closed; false when that is nothing. */
  async function restoreBookingForm(key: 'keepDish' | 'keepDishTo', tableLost = chooseTableAnew) {
    const stored = takeStore(key)
    const kept = stored && isSameId(stored.farmId ?? farm_id, farm_id) ? stored : undefined
    const isOver = !kept && !isScan && party.value.isOwner && seat.form.dates.length > 0 && !isToCome(seat.form)
    if (kept) {
      // What was typed here stays where that page knows nothing.
      const holds = fillSeatForm(Object.fromEntries(Object.entries(kept).filter(([, value]) => value !== '')))
      if (holds && kept.isDis) sitDown()
      else loseSeat()
    } else if (isOver) {
      seat.offerDates()
      loseSeat()
    } else seat.renewDates()
    if (takeStore('isUpdataRegion')) await tableLost()
    else if ((kept || isOver) && (await seat.loadTableRegions()) === false) loseSeat()
    return Boolean(kept)
  }

  /** Takes the contact from what the device knows. */
  function fillContact() {
    const { mobile = '' } = getStore('user_Info') || {}
    seat.form.member_mobile ||= isScan ? '' : mobile
    if (seat.form.member_name) return
    seat.form.member_name = getStore('order_linkman') || ''
    seat.form.genderCurrent = getStore('order_gender') || 0
  }

  return reactive({
    farm_id,
    isScan,
    restaurant,
    distance,
    farmName,
    stand,
    party,
    hasSeat,
    isSeated,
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
    fillSeatForm,
    resumeSeat,
    sitDown,
    signIn,
    leadOn,
    openBookingForm,
    openCartSheet,
    mayOrder,
    changeDishQuantity,
    confirmSeat,
    handOverBooking,
    restoreBookingForm,
    fillContact,
  })
}
export type Ordering = ReturnType<typeof useOrdering>
