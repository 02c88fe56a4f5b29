import { computed, reactive, ref, watch } from 'vue'
import { invitationCard } from '@/features/restaurant/invitation'
import { useMenu } from '@/features/restaurant/menu'
import { useOrdering } from '@/features/restaurant/ordering'
import { allowsTogether, type FarmCateringSettings } from '@/features/restaurant/restaurant'
import { bookingRoom } from '@/features/restaurant/roomServices'
import { contactFaults } from '@/features/restaurant/seat'
import { hasTable, readSeatForm } from '@/features/restaurant/seatForm'
import { onEvent, onShow, open, toastThen, withLoading } from '@/host'
import { ask } from '@/utils/api'
import { tellFailure } from '@/utils/failures'
import { isSameId } from '@/utils/ids'
import { oneAtATime } from '@/utils/oneAtATime'
import { isSignedIn, promptLogin } from '@/utils/session'
import { shareToWeChat } from '@/utils/share'
import { soon } from './soon'

interface Options {
  farm_id: number
  farmName: () => string
  /** What the farm's page knows of the restaurant already. */
  known: () => FarmCateringSettings | undefined
  /** The restaurant is what the panel shows. */
  isOpen: () => boolean
  /** Shows as much of it as the screen holds. */
  pullUp: () => void
}

/** The restaurant on a farm's page without its screen: a table and its dishes, or the way to the friends' order. */
export function useRestaurantPanel({ farm_id, farmName, known, isOpen, pullUp }: Options) {
  /** The user has begun an order that friends fill, too. It goes on at the menu page. */
  const isTogetherOwner = ref(false)
  const offersTogether = computed(() => allowsTogether(ordering.restaurant?.seting_reservation))

  const ordering = useOrdering({
    farm_id: String(farm_id),
    address: () => `/package3/pages/farm/farm?id=${farm_id}&open=2`,
    onSeat: pullUp,
    onFarmPage: {
      leadOn() {
        if (!isTogetherOwner.value || !offersTogether.value || !ordering.hasSeat) return false
        void openTogetherOrder(true)
        return true
      },
    },
  })
  const { seat, cart, required } = ordering
  const menu = useMenu(() => farm_id)
  watch(farmName, (name) => (ordering.farmName = name), { immediate: true })

  const room = () => bookingRoom(farm_id)
  const confirmedForm = () => (ordering.hasSeat ? seat.toRecord() : undefined)

  const openTogetherOrder = oneAtATime(async (isTogether: boolean) => {
    if (!isSignedIn()) return promptLogin()
    if (isTogether && !ordering.hasSeat) return toastThen('请先填写就餐信息', ordering.openBookingForm)
    await withLoading(cart.settle()) // that page shows the same cart
    ordering.isSeatOpen = false
    await open('/package1/pages/bookingBox/bookingBox', {
      farmId: farm_id,
      farmName: farmName(),
      dataAll: JSON.stringify(confirmedForm() ?? {}),
      isCommon: String(isTogether || (isTogetherOwner.value && offersTogether.value)),
    })
  })

  /** Sends friends the way to the order, then goes there. */
  const inviteTogetherOrder = oneAtATime(async () => {
    const { name, image } = ordering.restaurant!
    const card = invitationCard({ farm_id, name, image, roomId: room(), form: confirmedForm() })
    const isSent = await shareToWeChat(card).then(
      () => true,
      () => false,
    )
    if (isSent) await openTogetherOrder(true)
  })

  /** The seat of the order that was begun with friends. */
  async function ownRoomSeat() {
    if (!isSignedIn() || !offersTogether.value) return {}
    const asked = ask('GET /orderfood/api/order/room/:room', { room: room() })
    const found = await soon(asked.catch(() => undefined)) // a table can be booked without it
    const form = readSeatForm(found?.room.info)
    const { member_name = '', member_mobile = '', dates, dateArr } = form
    const isComplete = !contactFaults({ member_name, member_mobile }).some(([isFault]) => isFault)
    if (!isComplete || !dates || !dateArr || !hasTable(form)) return {}
    isTogetherOwner.value = true
    return form
  }

  async function startOrdering() {
    ordering.fillContact()
    if (!menu.categories.length) void menu.loadMenuCategories().catch(tellFailure)
    await ordering.lookUpStand(
      async () => (await ordering.checkRestaurant(known())) ?? ordering.resumeSeat(await ownRoomSeat()),
    )
  }
  let started = startOrdering()

  /** What other pages have changed. */
  async function refresh() {
    await started
    if (!isOpen() || !ordering.isServing()) return
    await ordering.restoreBookingForm('keepDish')
    if (isSignedIn()) await Promise.all([cart.load(), required.load()])
  }
  const refreshSoon = () => void refresh().catch(tellFailure)
  onShow(refreshSoon)
  watch(isOpen, (isShown) => isShown && refreshSoon())
  onEvent('togetherOrderOwnerChanged', ({ farmId, isOwner }) => {
    if (isSameId(farmId, farm_id)) isTogetherOwner.value = isOwner
  })

  return reactive({
    ordering,
    menu,
    isTogetherOwner,
    offersTogether,
    openTogetherOrder,
    inviteTogetherOrder,
    startOrdering: () => void (started = startOrdering()),
  })
}
