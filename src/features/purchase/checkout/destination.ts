import { reactive } from 'vue'
import { openAddressChooser, type AddressRecord } from '@/features/addresses/addresses'
import { loadSelfPickup, type TimeWindow } from '@/features/goods/goods'
import {
  currentPosition,
  getStore,
  hideLoading,
  removeStore,
  showLoading,
  takeStore,
  toast,
  type Position,
} from '@/host'
import { loadPickupPoints, type PickupPoint } from '../pickupPoints'
import { addressAt, anyAddress, findAddress, recipientOf, regionIds } from './recipients'

interface Options {
  farm_id: () => number
  goods_ids: () => number[]
  /** The goods go elsewhere now. */
  moved: () => unknown
}

/** Where the goods of one farm go: to an address, or to a buyer who fetches them. */
export function useDestination({ farm_id, goods_ids, moved }: Options) {
  const user = () => getStore('user_Info') || undefined
  const fresh = () => ({
    pickUp: false,
    isLooking: false,
    address: undefined as AddressRecord | undefined,
    /** When the farm hands goods out; nothing when it doesn't. */
    windows: undefined as TimeWindow[] | undefined,
    /** The nearest one. */
    point: undefined as PickupPoint | undefined,
    phone: user()?.mobile ?? '',
  })
  const place = reactive({
    ...fresh(),
    /** The buyer has no address at all: the one shown only serves to tell prices. */
    hasNone: false,
    position: undefined as Position | undefined,
    isLocationRefused: false,
  })
  let round = 0

  /** Another purchase begins. */
  async function start() {
    const started = ++round
    removeStore('address') // it was chosen for something else
    Object.assign(place, fresh())
    void lookForAddress()
    const pickUp = await loadSelfPickup(farm_id(), { quiet: true })
    if (started !== round) return
    if (pickUp?.is_self_pickup) place.windows = pickUp.info?.date_list ?? []
    await locate().catch(() => {}) // only those who want to fetch their goods need to be told
  }

  async function lookForAddress() {
    const started = round
    place.isLooking = true
    const found = await findAddress(goods_ids()).finally(() => {
      if (started === round) place.isLooking = false
    })
    if (!found || started !== round) return
    if (found !== 'none') return takeAddress(found)
    place.hasNone = true
    return standIn()
  }

  function takeAddress(address: AddressRecord) {
    place.address = address
    place.hasNone = false
    moved()
  }

  /** An address for the prices, near the buyer where that is known. */
  async function standIn() {
    const started = round
    const near = place.position && (await addressAt(place.position))
    if (started !== round || !place.hasNone) return
    place.address = near ?? place.address ?? anyAddress
    moved()
  }

  async function locate() {
    const started = round
    place.position = undefined
    const position = await currentPosition()
    if (started !== round) return
    place.position = position
    if (place.hasNone) void standIn()
    if (!place.windows) return
    const points = await loadPickupPoints(farm_id(), { lon: position.longitude, lat: position.latitude })
    if (!points || started !== round) return
    place.point = points[0]
    if (place.pickUp) moved()
  }

  /** True when the goods go the other way now. Whoever fetches them has to be found first, for the nearest point. */
  async function choose(pickUp: boolean) {
    if (pickUp && !place.point) {
      showLoading('定位中')
      const failure = await locate().catch((error) => error)
      hideLoading()
      if (String(failure?.errMsg).includes('auth')) place.isLocationRefused = true
      else if (failure) toast('没能找到您的位置，请稍后再试')
      if (failure) return false
    }
    const isChanged = place.pickUp !== pickUp
    place.pickUp = pickUp
    return isChanged
  }

  const openChooser = () => openAddressChooser(1, goods_ids())

  /** Takes what the buyer has chosen there, or has written meanwhile. */
  async function comeBack() {
    const chosen = takeStore('address')
    if (chosen) takeAddress(chosen)
    else if (place.hasNone) await lookForAddress()
  }

  /** As quotes and orders carry it; nothing while it isn't known. */
  function recipient() {
    const { address, pickUp, point, position, phone } = place
    if (!pickUp) return address && recipientOf(address)
    if (!point) return
    return {
      address: regionIds(point),
      address_detail: point.address,
      recipient_name: user()?.user_name ?? '',
      recipient_mobile: phone,
      coordinate: (position ? [position.longitude, position.latitude] : []) as [number, number] | [],
    }
  }

  return Object.assign(place, { recipient, start, choose, openChooser, comeBack })
}
export type Destination = ReturnType<typeof useDestination>
