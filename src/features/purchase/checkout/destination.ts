import { computed, reactive } from 'vue'
import type { AddressRecord } from '@/features/addresses/addresses'
import { loadSelfPickup, type TimeWindow } from '@/features/goods/goods'
import { currentPosition, getStore, remember, removeStore, toast, withLoading, type Position } from '@/host'
import { loadPickupPoints, type PickupPoint } from '../pickupPoints'
import { useAddress } from './address'
import { askWhenShown } from './askWhenShown'
import { addressAt, anyAddress, recipientOf, regionIds } from './recipients'

interface Options {
  farm_id: number
  goods_ids: () => number[]
  /** The goods go elsewhere now, or to somebody else there. */
  moved: (isElsewhere?: boolean) => unknown
  isShown: () => boolean
}

/** Where the goods of one farm go: to an address, or to a buyer who fetches them. */
export function useDestination({ farm_id, goods_ids, moved, isShown }: Options) {
  const user = getStore('user_Info') || undefined
  const home = useAddress({ goods_ids, moved, onNone: (isEmpty) => isEmpty && showPrices() })

  const place = reactive({
    home,
    /** For buyers who have no address: somewhere near, only to tell them prices. */
    standIn: undefined as AddressRecord | undefined,
    /** What the screen shows. */
    address: computed((): AddressRecord | undefined => home.address ?? place.standIn),

    pickUp: false,
    /** When the farm hands goods out; nothing when it doesn't. */
    windows: undefined as TimeWindow[] | undefined,
    /** The nearest one. */
    point: undefined as PickupPoint | undefined,
    reservedPhone: user?.mobile ?? '',
    userPosition: undefined as Position | undefined,
    isLocationRefused: false,

    /** True when the goods go the other way now. Whoever fetches them has to be found first, for the nearest point. */
    async choose(pickUp: boolean) {
      if (pickUp && !place.point) {
        const failure = await withLoading(locate().catch((error) => error))
        if (String(failure?.errMsg).includes('auth')) place.isLocationRefused = true
        else if (failure) toast('没能找到您的位置，请稍后再试')
        if (failure) return false
      }
      const isChanged = place.pickUp !== pickUp
      place.pickUp = pickUp
      return isChanged
    },

    /** Nothing can be sent there. */
    drop() {
      home.address = undefined
      place.standIn = undefined
    },

    /** As quotes and orders carry it; nothing while it isn't known. */
    recipient() {
      const { address, pickUp, point, userPosition, reservedPhone } = place
      if (!pickUp) return address && recipientOf(address)
      if (!point) return
      return {
        address: regionIds(point),
        address_detail: point.address,
        recipient_name: user?.user_name ?? '',
        recipient_mobile: reservedPhone,
        coordinate: (userPosition ? [userPosition.longitude, userPosition.latitude] : []) as [number, number] | [],
      }
    },
  })

  async function showPrices() {
    const near = place.userPosition && (await addressAt(place.userPosition).catch(() => undefined))
    if (home.address) return
    place.standIn = near ?? place.standIn ?? anyAddress
    moved()
  }

  async function locate() {
    place.userPosition = await currentPosition()
    if (place.standIn) void showPrices()
    if (!place.windows) return
    const { longitude: lon, latitude: lat } = place.userPosition
    const points = await loadPickupPoints(farm_id, { lon, lat })
    if (!points) return
    place.point = points[0]
    if (place.pickUp) moved()
  }

  const chosen = computed({
    get() {
      const { pickUp, windows, reservedPhone, point, userPosition } = place
      return { pickUp, windows, reservedPhone, point, userPosition }
    },
    set: (kept) => Object.assign(place, kept),
  })
  const isBack = remember('place', chosen)

  if (!isBack) removeStore('address') // it was chosen for something else
  if (!home.address) void home.resolveAddress()
  askWhenShown(isShown, async () => {
    const pickup = await loadSelfPickup(farm_id)
    if (pickup?.is_self_pickup) place.windows = pickup.info?.date_list ?? []
    await locate().catch(() => {}) // only those who want to fetch their goods need to be told
  })

  return place
}
